// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Currency.h"
#include "Localization.h"

#include <QtTest>

using namespace Orvanta::Abacon;

/// Of somebody in Sweden, where "kr" are kronor.
class CurrencyTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void meaning_data();
    void meaning();
};

void CurrencyTest::meaning_data()
{
    QTest::addColumn<QString>("symbol");
    QTest::addColumn<QString>("language");
    QTest::addColumn<QString>("code"); // none: the own one

    QTest::newRow("own") << "kr" << "" << "";
    QTest::newRow("own, with its country") << "kr" << "sv-SE" << "";
    // Without a language the code is compared with that of the user, which is SEK here.
    QTest::newRow("own, by its code") << "SEK" << "" << "";
    QTest::newRow("the same symbol in another country") << "kr" << "nb-NO" << "NOK";
    QTest::newRow("dollars of two countries: United States") << "$" << "en-US" << "$";
    // isoCode() makes CAD of it, which has no symbol in ofIsoCode() and so keeps its code. USD
    // becomes "$" there.
    QTest::newRow("dollars of two countries: Canada") << "$" << "en-CA" << "CAD";
    QTest::newRow("by code") << "USD" << "" << "$";
}

void CurrencyTest::meaning()
{
    QFETCH(QString, symbol);
    QFETCH(QString, language);
    Currency currency(symbol);
    currency.setLanguage(language);
    const Value::Format format = currency.valueFormat(Localization());
    // Money stands for the workbook's own currency and holds no table index, so it must not reach
    // of().
    QTEST(format == Value::Format::Money ? QString() : Currency::of(format).code(), "code");
}

// Written out because QTEST_MAIN would create the application before the variable could be set.
// valueFormat() also keeps the user's symbol and code from its first call.
int main(int argc, char **argv)
{
    qputenv("LC_ALL", "sv_SE.UTF-8"); // before anything asks for the system's language
    QCoreApplication application(argc, argv);
    CurrencyTest test;
    return QTest::qExec(&test, argc, argv);
}

#include "CurrencyTest.moc"
