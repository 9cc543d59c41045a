// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormulaDecoder.h"

#include <QtTest>

using namespace Brantel;

// Runs FormulaDecoder on tokens written as hex digits and compares the text, for Biff8 alone. A
// shared set of references supplies the sheets, books and names that the tokens point to by
// number. The table covers what can be told as well as what must give null; charts and whole
// references have tests of their own, because they are decoded without a cell.
class FormulaDecoderTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void decode_data();
    void decode();
    void cellsOfCharts();
    void wholeReference();
};

namespace
{
References references()
{
    References all;
    all.sheets = QStringList{"Jan", "It's May", QString(), "Dec"}; // the third one holds macros
    all.books = {{References::Book::Own, {}}, {References::Book::AddIn, {"EDATE"}}, {References::Book::Other, {}}};
    // Tokens choose these by position: 0 is Jan, 1 is Jan to Dec, 2 is It's May, 3 the add-in, 4
    // the other workbook, 5 a deleted sheet and 6 the one with macros. Inserting an entry would
    // shift the tokens below.
    all.sheetRanges = {{0, 0, 0}, {0, 0, 3}, {0, 1, 1}, {1, -2, -2}, {2, 0, 0}, {0, -1, -1}, {0, 2, 2}};
    References::DefinedName rate;
    rate.text = "Rate";
    // The second name has no text, which makes the token with index 2 fail.
    all.names = {rate, References::DefinedName()};
    return all;
}
}

void FormulaDecoderTest::decode_data()
{
    QTest::addColumn<QByteArray>("tokens");
    QTest::addColumn<QString>("formula");
    QTest::addColumn<QByteArray>("arrays");
    const auto row = [](const char *name, const char *tokens, const QString &formula, const char *arrays = "") {
        // fromHex passes over the blanks, which merely set the fields apart. Numbers have their
        // low byte first, so 0100 is 1.
        QTest::newRow(name) << QByteArray::fromHex(tokens) << formula << QByteArray::fromHex(arrays);
    };
    row("relative and absolute", "44 0100 02C0 44 0100 0200 03", "[.C2]+[.$C$2]");
    row("whole columns", "25 0000 FFFF 0040 0140", "[.A$1:.B$1048576]");
    row("function with a fixed count", "1E0100 1E0200 41 1B00", "ROUND(1;2)");
    row("function without arguments", "41 1300", "PI()");
    row("sum as an attribute", "25 0000 0900 0000 0100 19 10 0000", "SUM([.$A$1:.$B$10])");
    // Index 3 leads to the add-in's book and its name 1, EDATE. The count of 3 includes that name.
    row("add-in function", "44 0000 00C0 39 0300 0100 0000 44 0000 01C0 1E0100 42 03 FF00 03", "[.A1]+EDATE([.B1];1)");
    row("quotes in a text", "17 03 00 612262", "\"a\"\"b\"");
    row("all digits of a number", "1F 00000000 87D63241", "1234567");
    row("truth is a function", "44 0000 00C0 1D01 0B", "[.A1]=TRUE()");
    row("other sheet", "5A 0200 0000 00C0", "[$'It''s May'.A1]");
    row("cells of several sheets", "5A 0100 0400 01C0 42 01 0400", "SUM([$Jan.B5:$Dec.B5])");
    row("deleted sheet", "5A 0500 0000 00C0", "[#REF!]");
    row("deleted cells", "2A 0000 0000", "[#REF!]");
    row("name", "44 0000 00C0 23 0100 0000 05", "[.A1]*Rate");
    // The size 01 0100 gives the last column and row, so two by two values follow.
    row("array constant", "60 00000000000000 42 01 0400", "SUM({1;\"x\"|TRUE;#N/A})",
        "01 0100 01 000000000000F03F 02 0100 00 78 04 0100000000000000 10 2A00000000000000");
    // Shared by the cell E11; offsets wrap round.
    row("column to the left, row above", "4C FFFF FFC0", "[.D10]");
    row("fixed corners stay", "4D 0000 0900 0300 04C0", "[.$D$1:.I20]");
    // Column offset FA is 250: 250 + 4 is 254, or IU, two columns before the first when wrapped
    // round.
    row("beyond the first column", "4C 0000 FAC0", "[.IU11]");

    // The stored value is all that can be had.
    row("another workbook", "5A 0400 0000 00C0", QString());
    row("sheet of macros", "5A 0600 0000 00C0", QString());
    row("unknown name", "23 0200 0000", QString());
    row("unknown token", "18 01 00000000", QString());
    row("cut off", "44 0100", QString());
    row("too few operands", "1E0100 03", QString());
}

void FormulaDecoderTest::decode()
{
    QFETCH(QByteArray, tokens);
    QFETCH(QByteArray, arrays);
    const References all = references();
    // The column comes first: (4, 10) is E11, from which the offsets in the table count.
    QTEST(FormulaDecoder(all, Biff8, nullptr).decode(tokens, arrays, QPoint(4, 10)), "formula");
}

/// Some programs store them as relative, to nothing.
void FormulaDecoderTest::cellsOfCharts()
{
    const References all = references();
    const QByteArray cells = QByteArray::fromHex("3B 0000 0100 0100 00C0 02C0");
    // Outside of names the places are no offsets, so the flags merely take away the "$" and
    // nothing is moved.
    QCOMPARE(FormulaDecoder(all, Biff8, nullptr).decode(cells, QByteArray(), nowhere), QString("[$Jan.A2:.C2]"));
}

void FormulaDecoderTest::wholeReference()
{
    const References all = references();
    const FormulaDecoder decoder(all, Biff8, nullptr);
    const auto reference = [&](const char *tokens) { return decoder.wholeReference(QByteArray::fromHex(tokens)); };
    QCOMPARE(reference("3B 0000 0000 0800 0000 0000"), QString("$Jan.$A$1:.$A$9"));
    QCOMPARE(reference("3B 0000 0000 0800 0000 0000 42 01 0400"), QString()); // a sum is no area
    QCOMPARE(reference("3A 0000 0000 00C0"), QString()); // where it is depends on the cell
}

QTEST_GUILESS_MAIN(FormulaDecoderTest)
#include "FormulaDecoderTest.moc"
