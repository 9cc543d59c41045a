// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "Currency.h"

#include <VyXmlDocument.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <QBuffer>
#include <QDomDocument>
#include <QTest>

using namespace Orvanta::Abacon;

// Checks that calculation settings and a locale keep their values through saving and loading, and
// that texts lead to the right currency. load() wraps a fragment in a spreadsheet element and
// saved() returns what the settings write, so the output of one can be fed to the other. The
// currency checks go from a text to a table entry, and in currencyOfACountry() through a value
// format and back. Expected indices are positions in the currency table, so moving its entries
// breaks them.
class CalculationSettingsTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void settingsSurviveSaving();
    void odfDefaults();
    void localeSurvivesSaving();
    void emptySymbolsAreLeftOut();
    void currencies_data();
    void currencies();
    void currencyList();
    void currencyOfACountry();
};

// The root element declares both prefixes because the fragments use them without declaring them. A
// failed QVERIFY returns from this helper only: the calling test goes on with its settings
// untouched.
static void load(CalculationSettings &settings, const QByteArray &body)
{
    VyXmlDocument document;
    QVERIFY(document.setContent("<office:spreadsheet xmlns:office=\"" + VyXmlNS::office.toUtf8() + "\" xmlns:table=\""
                                    + VyXmlNS::table.toUtf8() + "\">" + body + "</office:spreadsheet>",
                                true));
    settings.loadOdf(document.documentElement());
}

static QByteArray saved(const CalculationSettings &settings)
{
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    settings.saveOdf(writer);
    writer.device();
    return buffer.data();
}

void CalculationSettingsTest::settingsSurviveSaving()
{
    CalculationSettings settings;
    load(settings, "<table:calculation-settings table:case-sensitive=\"false\" table:use-regular-expressions=\"false\" table:null-year=\"1950\">"
                   "<table:null-date table:date-value=\"1904-01-01\"/><table:iteration table:status=\"enable\"/></table:calculation-settings>");
    CalculationSettings reloaded;
    load(reloaded, saved(settings));
    // The directly loaded settings are checked too, so a value that loading drops can't pass just
    // because both objects lack it.
    for (const CalculationSettings *s : {&settings, &reloaded}) {
        QCOMPARE(s->referenceDate(), QDate(1904, 1, 1));
        QCOMPARE(s->referenceYear(), 1950);
        QCOMPARE(s->caseSensitiveComparisons(), Qt::CaseInsensitive);
        QCOMPARE(s->searchPattern(), CalculationSettings::SearchPattern::PlainText);
        // Iteration is looked for in the written text, where the other values are read through
        // getters.
        QVERIFY(saved(*s).contains("table:status=\"enable\""));
    }
}

void CalculationSettingsTest::odfDefaults()
{
    CalculationSettings settings;
    load(settings, saved(settings)); // those of a new workbook are others
    QCOMPARE(settings.caseSensitiveComparisons(), Qt::CaseInsensitive);
    QCOMPARE(settings.searchPattern(), CalculationSettings::SearchPattern::Wildcards);

    // No settings element is in here, so loading must put the ODF defaults in place of what the
    // same object held: case-insensitive becomes case-sensitive.
    load(settings, "");
    QCOMPARE(settings.caseSensitiveComparisons(), Qt::CaseSensitive);
    QCOMPARE(settings.searchPattern(), CalculationSettings::SearchPattern::RegularExpressions);
    // Values equal to the ODF defaults are not written, and reading nothing yields them again.
    QCOMPARE(saved(settings), QByteArray());
}

static VyXmlDocument parsed(const QByteArray &xml)
{
    VyXmlDocument document;
    document.setContent(xml, true);
    return document;
}

void CalculationSettingsTest::localeSurvivesSaving()
{
    Localization locale;
    locale.setDecimalSymbol(",");
    locale.setThousandsSeparator(" ");
    locale.setNegativePrefixCurrencySymbol(false);
    locale.setMonetaryDecimalPlaces(3);
    QDomDocument doc;
    // The element must be a child of the document, or toByteArray() would not write it.
    doc.appendChild(locale.save(doc));

    Localization loaded;
    loaded.load(parsed(doc.toByteArray()).documentElement());
    QCOMPARE(loaded.decimalSymbol(), QString(","));
    QCOMPARE(loaded.thousandsSeparator(), QString(" "));
    QCOMPARE(loaded.negativePrefixCurrencySymbol(), false);
    QCOMPARE(loaded.monetaryDecimalPlaces(), 3);
}

void CalculationSettingsTest::emptySymbolsAreLeftOut()
{
    Localization locale;
    // The parsed document is a temporary that lives until the end of this statement, long enough
    // for load() to read its element.
    locale.load(parsed("<locale decimalSymbol=\"\" negativeSign=\"\" timeFormat=\"\"/>").documentElement());
    // An empty attribute must not replace a symbol: numbers would lose their decimal point or
    // sign. The time format may be any text but an empty one.
    QCOMPARE(locale.decimalSymbol(), QString("."));
    QCOMPARE(locale.negativeSign(), QString("-"));
    QVERIFY(!locale.timeFormat().isEmpty());
}

void CalculationSettingsTest::currencies_data()
{
    QTest::addColumn<QString>("text");
    QTest::addColumn<int>("index");
    QTest::addColumn<QString>("symbol");

    // EUR has an entry of its own at 34, apart from that of the sign at 8.
    QTest::newRow("code") << "[$EUR]" << 34 << "EUR";
    QTest::newRow("symbol of its own") << "[$ALL]" << 31 << "Lek";
    QTest::newRow("symbol among digits") << QString::fromUtf8("12,50 €") << 8 << QString::fromUtf8("€");
    // The pound wins although it stands second, as the dollar is tried last.
    QTest::newRow("pound before dollar") << QString::fromUtf8("$ £") << 27 << QString::fromUtf8("£");
    // A text without an entry gets index 1 and serves as its own symbol.
    QTest::newRow("unknown") << "XYZ" << 1 << "XYZ";
    QTest::newRow("no closing bracket") << "[$ABC" << 1 << "[$ABC";
    QTest::newRow("last of former tables") << "[$ZWD]" << 295 << "ZWD";
    QTest::newRow("later than those") << "[$TRY]" << 316 << "TRY";
    QTest::newRow("symbol beyond ASCII") << "[$PLN]" << 225 << QString::fromUtf8("zł");
}

void CalculationSettingsTest::currencies()
{
    QFETCH(QString, text);
    const Currency currency(text, Currency::Bracketed);
    QTEST(currency.index(), "index");
    QTEST(currency.symbol(), "symbol");
}

void CalculationSettingsTest::currencyList()
{
    // Must start as true, since chooseString() only ever sets it to false.
    bool ok = true;
    QCOMPARE(Currency::chooseString(3, ok), QString("Dollar (Australia)"));
    QCOMPARE(Currency::chooseString(29, ok), QString("Afghanistan (Afghani (old))"));
    QVERIFY(ok);
    Currency::chooseString(99999, ok);
    QVERIFY(!ok);
    // An index outside the table becomes 0, whose code is empty.
    QCOMPARE(Currency(99999).code(), QString());
}

void CalculationSettingsTest::currencyOfACountry()
{
    const auto codeOf = [](const char *symbol, const char *language) {
        Currency currency(QString::fromUtf8(symbol));
        currency.setLanguage(language);
        return Currency::of(currency.valueFormat(Localization())).code();
    };
    QCOMPARE(codeOf("kr", "sv-SE"), QString("SEK"));
    QCOMPARE(codeOf("kr", "nb-NO"), QString("NOK"));
    QCOMPARE(codeOf("zł", "pl-PL"), QString("PLN"));
    // The symbol of en-US isn't "kr", so the language can't turn it into a code.
    QCOMPARE(codeOf("kr", "en-US"), QString()); // nobody knows which
    QCOMPARE(codeOf("EUR", ""), QString::fromUtf8("€")); // as files say it
}

QTEST_GUILESS_MAIN(CalculationSettingsTest)
#include "CalculationSettingsTest.moc"
