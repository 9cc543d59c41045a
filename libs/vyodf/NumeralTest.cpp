// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Numeral.h"

#include <QtTest>

class NumeralTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void text_data();
    void text();
};

void NumeralTest::text_data()
{
    QTest::addColumn<int>("number");
    QTest::addColumn<QString>("format");
    QTest::addColumn<QString>("text");

    QTest::newRow("Roman") << 1994 << "I" << "MCMXCIV";
    QTest::newRow("small Roman") << 14 << "i" << "xiv";
    QTest::newRow("beyond all Roman digits") << 1000000000 << "I" << "1000000000";
    QTest::newRow("letters") << 26 << "A" << "Z";
    QTest::newRow("behind z") << 28 << "a" << "ab";
    QTest::newRow("nothing counted yet") << 0 << "a" << "0";
    QTest::newRow("figures") << 7 << "1" << "7";
}

void NumeralTest::text()
{
    QFETCH(int, number);
    QFETCH(QString, format);
    QTEST(numeral(number, format), "text");
    QCOMPARE(numeral(28, "a", LettersBehindZ::Repeat), "bb");
}

QTEST_GUILESS_MAIN(NumeralTest)
#include "NumeralTest.moc"
