// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Conversion.h"

#include <QtTest>

using namespace WordBin::Word97;

// Checks the numbers of Word against the strings that ODF should get. Each shading goes through
// both shadingColor() and automaticFontColor(), without a background or font colour, so the two
// answers are tested as a pair. In the second table the functions run while the rows are built,
// and values() merely compares.
class ConversionTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void shading_data();
    void shading();
    void values_data();
    void values();
};

void ConversionTest::shading_data()
{
    QTest::addColumn<uint>("fore");
    QTest::addColumn<uint>("back");
    QTest::addColumn<int>("pattern");
    QTest::addColumn<QString>("color");
    QTest::addColumn<QString>("textColor");

    // Empty as nothing is painted; the letters then stand on white and are black.
    QTest::newRow("none") << automaticColor << automaticColor << 0 << "" << "#000000";
    QTest::newRow("clear shows the back colour") << automaticColor << 0x000080u << 0 << "#000080" << "#ffffff";
    QTest::newRow("solid shows the fore colour") << 0xFFFF00u << 0u << 1 << "#FFFF00" << "#000000";
    QTest::newRow("solid black hides black text") << automaticColor << automaticColor << 1 << "#000000" << "#ffffff";
    // Small letters, as the name comes from QColor; the row below takes the path for gray, which
    // writes capitals.
    QTest::newRow("half black on white") << 0u << 0xFFFFFFu << 8 << "#7f7f7f" << "#000000";
    QTest::newRow("half of automatic colours") << automaticColor << automaticColor << 8 << "#7F7F7F" << "#000000";
}

void ConversionTest::shading()
{
    QFETCH(uint, fore);
    QFETCH(uint, back);
    QFETCH(int, pattern);
    SHD shading;
    shading.cvFore = fore;
    shading.cvBack = back;
    shading.ipat = quint16(pattern);
    QTEST(Conversion::shadingColor(shading, QString()), "color");
    QTEST(Conversion::automaticFontColor(shading, QString()), "textColor");
}

void ConversionTest::values_data()
{
    QTest::addColumn<QString>("value");
    QTest::addColumn<QString>("expected");
    BRC single, raised, triple;
    single.brcType = 1;
    single.dptLineWidth = 4;
    raised.brcType = 26;
    raised.dptLineWidth = 6;
    // Black stored outright, which edges of types 26 and 27 turn into gray.
    raised.cv = 0;
    triple.brcType = 10;
    triple.dptLineWidth = 8;

    QTest::newRow("blanks in names of styles") << Conversion::escapeStyleName("Heading 1") << "Heading_20_1";
    QTest::newRow("names that begin with a digit") << Conversion::escapeStyleName("1st Style") << "s1st_20_Style";
    // None of the three may stand in a name, so only the letter put in front is left.
    QTest::newRow("names of signs") << Conversion::escapeStyleName("*:½") << "s";
    QTest::newRow("border") << Conversion::setBorderAttributes(single) << "0.500000pt solid #000000";
    QTest::newRow("border of a button") << Conversion::setBorderAttributes(raised) << "0.750000pt outset #C0C0C0";
    QTest::newRow("triple border") << Conversion::borderLineWidths(triple) << "1pt 3pt 1pt";
    QTest::newRow("Roman note") << Conversion::noteNumber(14, 2) << "xiv";
    QTest::newRow("note after z") << Conversion::noteNumber(27, 4) << "aa";
    // Four signs make a round, so the fifth is the first one twice.
    QTest::newRow("fifth sign") << Conversion::noteNumber(5, 9) << "**";
}

void ConversionTest::values()
{
    QFETCH(QString, value);
    QTEST(value, "expected");
}

QTEST_GUILESS_MAIN(ConversionTest)
#include "ConversionTest.moc"
