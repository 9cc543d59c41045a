// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CalculationSettings.h"
#include "Cell.h"
#include "CellStorage.h"
#include "Condition.h"
#include "LineGroups.h"
#include "LoadingInfo.h"
#include "Localization.h"
#include "OdfTestDocument.h"
#include "PrintSettings.h"
#include "Style.h"
#include "Value.h"

#include <VyAsk.h>

#include <QTest>

using namespace Orvanta::Abacon;

// Checks what loading OpenDocument spreadsheets makes of cells, currencies, rows, styles, names
// and view settings, and how it copes with broken or extreme input. A test puts its markup into a
// file through m_files, opens that in a new DocBase and looks at the resulting map. Some tests
// then change cells, flush the damages and read the recalculated results, or save the document
// again. Qt Test runs a slot ending in _data first and then its namesake once for each row of that
// table, where QFETCH reads a column and QTEST compares with one.
class OdfLoadTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void cells_data();
    void cells();
    void resultsKeepTheirCurrency_data();
    void resultsKeepTheirCurrency();
    void rows();
    void sheetsWithOneName();
    void conditionsOfColumns();
    void coloursOfColumns();
    void unreadableRules();
    void firstSeenRow_data();
    void firstSeenRow();
    void names();
    void namesOfOtherSheets();
    void refused_data();
    void refused();
    void hostile_data();
    void hostile();

private:
    // Shared by all slots, for input as well as for saved documents. The names passed to path()
    // differ between the tests, while "saved.ods" is used again for each hostile row that opens.
    OdfTestDocument m_files;
};

// Each row holds the markup of one cell, the input expected for editing it and the value expected
// in it. Input and value differ where the input needs a mark of its own, as with text that looks
// like a number, or where the cell has a formula.
void OdfLoadTest::cells_data()
{
    QTest::addColumn<QByteArray>("cell");
    QTest::addColumn<QString>("input");
    QTest::addColumn<QString>("value");

    // The second argument is an attribute without its "office:" prefix, so that both "value='1'"
    // and "string-value=''" fit. The third is the text shown in the cell.
    const auto typed = [](const char *type, const char *value, const char *text) {
        return QByteArray("<table:table-cell office:value-type='") + type + "' office:" + value + "><text:p>" + text + "</text:p></table:table-cell>";
    };
    const auto text = [](const char *paragraphs) {
        return QByteArray("<table:table-cell office:value-type='string'>") + paragraphs + "</table:table-cell>";
    };
    // Here the second argument holds complete attributes with their prefixes, and it may be empty
    // for a formula that comes without a stored result.
    const auto formula = [](const char *formula, const char *value, const char *text) {
        return QByteArray("<table:table-cell table:formula='") + formula + "' " + value + "><text:p>" + text + "</text:p></table:table-cell>";
    };

    QTest::newRow("number shown rounded") << typed("float", "value='1.23456789'", "1.23") << "1.23456789" << "1.23456789";
    // The value attribute is no number, so the 7 has to come from the shown text.
    QTest::newRow("number that can't be read") << typed("float", "value='x'", "7") << "7" << "7";
    // The apostrophe keeps the input a text: typed without it, 00123 would be read as the number
    // 123, and =1+2 in the next rows as a formula.
    QTest::newRow("text like a number") << text("<text:p>00123</text:p>") << "'00123" << "00123";
    QTest::newRow("text like a formula") << text("<text:p>=1+2</text:p>") << "'=1+2" << "=1+2";
    QTest::newRow("text like a formula, without a type") << QByteArray("<table:table-cell><text:p>=1+2</text:p></table:table-cell>") << "'=1+2" << "=1+2";
    QTest::newRow("lines") << text("<text:p>a</text:p><text:p/><text:p>b</text:p>") << "a\n\nb" << "a\n\nb";
    // One literal blank and two from text:s make three blanks between a and b.
    QTest::newRow("blanks") << text("<text:p>a <text:s text:c='2'/>b<text:tab/>c</text:p>") << "a   b\tc" << "a   b\tc";
    // This row and the next belong together. Plain runs of blanks are kept, even at the start, but
    // a run that contains a line break is only indentation: it shrinks to one blank between words
    // and to nothing at the start.
    QTest::newRow("blanks of formatted text") << text("<text:p>  a<text:span>  b</text:span></text:p>") << "  a  b" << "  a  b";
    QTest::newRow("indented markup") << text("<text:p>\n    a\n    b</text:p>") << "a b" << "a b";
    QTest::newRow("text around a link") << text("<text:p>see <text:a xlink:href='http://x/'>there</text:a>.</text:p>") << "see there." << "see there.";
    QTest::newRow("field") << text("<text:p>on <text:sheet-name>Sheet1</text:sheet-name></text:p>") << "on Sheet1" << "on Sheet1";
    QTest::newRow("comment is no text") << text("<office:annotation><text:p>no</text:p></office:annotation><text:p>yes</text:p>") << "yes" << "yes";
    // B1 is empty in this file, so a recalculation would give 0. The expected 6 shows that the
    // stored result is kept on loading.
    QTest::newRow("formula") << formula("of:=[.B1]*2", "office:value-type='float' office:value='6'", "6") << "=B1*2" << "6";
    // The type is string but there is no string-value attribute, so the result is the text of the
    // paragraph.
    QTest::newRow("formula with a text") << formula("of:=[.B1]", "office:value-type='string'", "a b") << "=B1" << "a b";
    // The stored number is 0 and only the shown text tells of the error, so the text has to win
    // over the number.
    QTest::newRow("formula with an error") << formula("of:=1/0", "office:value-type='float' office:value='0'", "#DIV/0!") << "=1/0" << "#DIV/0!";
    QTest::newRow("formula that has lost its cells") << formula("of:=#REF!", "office:value-type='string' office:string-value=''", "#REF!") << "=#REF!" << "#REF!";
    // Without a formula the error itself is the input, whereas the row above keeps its equals
    // sign.
    QTest::newRow("error without a formula") << typed("string", "string-value=''", "#N/A") << "#N/A" << "#N/A";
    // A formula that is nothing but an error constant, and has no stored result, becomes that
    // constant; the input loses its equals sign.
    QTest::newRow("error as a formula without a result") << formula("of:=#N/A", "", "") << "#N/A" << "#N/A";
    // "#NV" is the German spelling of this error. The value has to carry the name used here, and
    // neither the foreign text nor the stored 0.
    QTest::newRow("error in another language") << formula("of:=NA()", "office:value-type='float' office:value='0'", "#NV") << "=NA()" << "#N/A";
    // The closing bracket is missing. The formula stays as it was written, without the "of:"
    // prefix, and keeps its stored result.
    QTest::newRow("formula nobody can read") << formula("of:=[.B1", "office:value-type='float' office:value='6'", "6") << "=[.B1" << "6";
}

// Opens a sheet whose single row holds just the cell under test, so that cell is always column 1,
// row 1.
void OdfLoadTest::cells()
{
    QFETCH(QByteArray, cell);
    DocBase doc;
    QVERIFY(doc.openFile(m_files.writeRows("<table:table-row>" + cell + "</table:table-row>")));
    const Cell first(doc.map()->sheet(0), 1, 1);
    QTEST(first.userInput(), "input");
    const Value value = first.value();
    // An error is compared by its message, as its name is what the table expects; other values are
    // compared as strings.
    QTEST(value.isError() ? value.errorMessage() : value.asVariant().toString(), "value");
}

// The formulas work on A1 to E1, which the test fills with 1.5 and 2 EUR, 7 USD, 8 CHF and 9 UAH.
// A result keeps the currency if its operands agree on one.
void OdfLoadTest::resultsKeepTheirCurrency_data()
{
    QTest::addColumn<QString>("formula");
    QTest::addColumn<QString>("shown");

    QTest::newRow("sum") << "=SUM(A1:B1)" << "€ 3.50";
    QTest::newRow("product") << "=3*A1" << "€ 4.50";
    // 2 EUR / 4 gives 0.50: dividing by a plain number keeps the currency, just as multiplying by
    // one does.
    QTest::newRow("part") << "=B1/4" << "€ 0.50";
    QTest::newRow("largest") << "=MAX(A1:B1)" << "€ 2.00";
    // The test sets "$" as the symbol of the locale, so dollars are shown with it: 7 * 2 = 14.
    QTest::newRow("the usual one") << "=C1*2" << "$ 14.00";
    QTest::newRow("without a symbol") << "=D1+1" << "CHF 9.00";
    // The style of E1 shows "₴", yet the result is expected with the code from the office:currency
    // attribute.
    QTest::newRow("another symbol") << "=E1+1" << "UAH 10.00";
    // EUR and USD are mixed here, so 1.5 + 2 + 7 comes out as a plain 10.5, without a currency and
    // without two forced decimals. The same holds for 7 - 1.5 below.
    QTest::newRow("sum of several") << "=SUM(A1:C1)" << "10.5";
    QTest::newRow("difference of two") << "=C1-A1" << "5.5";
}

/// In a workbook from another country, whose language files don't tell
void OdfLoadTest::resultsKeepTheirCurrency()
{
    QFETCH(QString, formula);
    QByteArray cells;
    // The currency code serves as the style name, too. The markup passed along below defines a
    // style for UAH alone.
    for (const auto &[value, currency] : {std::pair("1.5", "EUR"), std::pair("2", "EUR"), std::pair("7", "USD"), std::pair("8", "CHF"), std::pair("9", "UAH")})
        cells += QByteArray("<table:table-cell table:style-name='") + currency + "' office:value-type='currency' office:value='" + value + "' office:currency='" + currency + "'/>";
    DocBase doc;
    // Has to be set before the file is opened, so that the cells are loaded with this symbol in
    // place.
    doc.map()->calculationSettings()->locale()->setCurrencySymbol("$");
    QVERIFY(doc.openFile(m_files.writeRows("<table:table-row>" + cells + "</table:table-row>",
                                           "<number:currency-style style:name='N'><number:number number:decimal-places='2'/><number:currency-symbol>₴</number:currency-symbol>"
                                           "</number:currency-style><style:style style:name='UAH' style:family='table-cell' style:data-style-name='N'/>")));
    // Types the formula into row 1 of the given column. The damages have to be flushed before the
    // text is read, since that is when the recalculation takes place.
    const auto result = [](const DocBase &workbook, int column, const QString &formula) {
        Cell(workbook.map()->sheet(0), column, 1).parseUserInput(formula);
        workbook.map()->flushDamages();
        return Cell(workbook.map()->sheet(0), column, 1).displayText();
    };
    // Column 6 is F, the first one free after A to E.
    QTEST(result(doc, 6, formula), "shown");

    const QString saved = m_files.path("currencies.ods");
    QVERIFY(doc.saveNativeFormat(saved));
    DocBase again;
    again.map()->calculationSettings()->locale()->setCurrencySymbol("$");
    QVERIFY(again.openFile(saved));
    // Reads F1 as it was loaded, before anything is typed into the second document.
    QTEST(Cell(again.map()->sheet(0), 6, 1).displayText(), "shown");
    // Multiplying by 1 changes no number, so this tells whether the loaded value of F1 still has
    // its currency, and not just its look.
    QTEST(result(again, 7, "=F1*1"), "shown");
    // Repeats the formula in column H, which needs A1 to E1 to have kept their currencies through
    // saving and loading.
    QTEST(result(again, 8, formula), "shown");
}

/// Every way in which programs nest rows
void OdfLoadTest::rows()
{
    const QByteArray row = "<table:table-row><table:table-cell office:value-type='float' office:value='5'/></table:table-row>";
    DocBase doc;
    // Five equal rows follow each other: one in the header, one in plain table-rows, one in a
    // hidden group, one in a group inside that, and one outside of all groups.
    QVERIFY(doc.openFile(m_files.writeRows("<table:table-header-rows>" + row + "</table:table-header-rows><table:table-rows>" + row + "</table:table-rows>"
                                           + "<table:table-row-group table:display='false'>" + row + "<table:table-row-group>" + row
                                           + "</table:table-row-group></table:table-row-group>" + row)));
    Sheet *sheet = doc.map()->sheet(0);
    // However they are nested, the rows have to land in rows 1 to 5, without gaps.
    for (int i = 1; i <= 5; ++i)
        QCOMPARE(Cell(sheet, 1, i).value(), Value(5));
    // Only the first row is inside the header element, so the repeated rows run from 1 to 1.
    QCOMPARE(sheet->printSettings()->repeatedRows(), qMakePair(1, 1));
    const QVector<LineGroup> &groups = sheet->rowGroups().groups();
    QCOMPARE(groups.size(), 2);
    // The outer group includes the row of the inner one and so spans rows 3 to 4; display='false'
    // makes it closed. The inner group covers row 4 alone and is open, as it has no such
    // attribute. The outer group comes first in the list.
    QVERIFY(groups[0].first == 3 && groups[0].last == 4 && !groups[0].isOpen);
    QVERIFY(groups[1].first == 4 && groups[1].last == 4 && groups[1].isOpen);
}

// Two tables whose names differ only in case must both survive, in the order of the file and each
// with its own value.
void OdfLoadTest::sheetsWithOneName()
{
    const auto table = [](const char *name, const char *value) {
        return QByteArray("<table:table table:name='") + name + "'><table:table-row><table:table-cell office:value-type='float' office:value='" + value
            + "'/></table:table-row></table:table>";
    };
    DocBase doc;
    QVERIFY(doc.openFile(m_files.write("<office:spreadsheet>" + table("Data", "1") + table("data", "2") + "</office:spreadsheet>")));
    QCOMPARE(doc.map()->count(), 2);
    QCOMPARE(Cell(doc.map()->sheet(0), 1, 1).value(), Value(1));
    QCOMPARE(Cell(doc.map()->sheet(1), 1, 1).value(), Value(2));
    QVERIFY(doc.map()->sheet(0)->sheetName() != doc.map()->sheet(1)->sheetName());
}

/// A cell with a style of its own is free of its column's conditional style.
void OdfLoadTest::conditionsOfColumns()
{
    DocBase doc;
    // Both cells are in the column with the conditional default style. The first names the style
    // "plain", the second names none and so falls back on the column.
    QVERIFY(doc.openFile(m_files.writeRows("<table:table-column table:default-cell-style-name='conditional'/>"
                                           "<table:table-row><table:table-cell table:style-name='plain'/></table:table-row>"
                                           "<table:table-row><table:table-cell/></table:table-row>",
                                           "<style:style style:name='plain' style:family='table-cell'/>"
                                           "<style:style style:name='conditional' style:family='table-cell'>"
                                           "<style:map style:condition='cell-content()>5' style:apply-style-name='Default'/></style:style>")));
    QVERIFY(Cell(doc.map()->sheet(0), 1, 1).conditions().isEmpty());
    QVERIFY(!Cell(doc.map()->sheet(0), 1, 2).conditions().isEmpty());
}

// A column's default style reaches the cells that the file lists, and not the whole column.
void OdfLoadTest::coloursOfColumns()
{
    DocBase doc;
    // Columns A and B are red by default. Row 1 lists one cell only, while the repeated row stands
    // for rows 2 to 4 with two cells each.
    QVERIFY(doc.openFile(m_files.writeRows("<table:table-column table:number-columns-repeated='2' table:default-cell-style-name='red'/>"
                                           "<table:table-row><table:table-cell/></table:table-row>"
                                           "<table:table-row table:number-rows-repeated='3'><table:table-cell table:number-columns-repeated='2'/></table:table-row>",
                                           "<style:style style:name='red' style:family='table-cell'>"
                                           "<style:table-cell-properties fo:background-color='#ff0000'/></style:style>")));
    const auto isRed = [&](int column, int row) { return Cell(doc.map()->sheet(0), column, row).style().backgroundColor() == QColor(Qt::red); };
    QVERIFY(isRed(1, 1) && isRed(1, 2) && isRed(2, 2) && isRed(1, 4) && isRed(2, 4));
    // B1 is in a red column, but row 1 ends after A1.
    QVERIFY2(!isRed(2, 1), "beyond the end of a row");
    // The file ends with row 4 (1 + 3 repeated), so row 5 has to stay uncoloured.
    QVERIFY2(!isRed(1, 5), "below the last row");
}

/// A rule or condition that makes no sense refuses no input and no saving.
void OdfLoadTest::unreadableRules()
{
    // Builds a validation rule, which a cell refers to by its name.
    const auto rule = [](const char *name, const char *condition) {
        return QByteArray("<table:content-validation table:name='") + name + "' table:condition='" + condition + "'/>";
    };
    const auto cell = [](const char *rule) { return QByteArray("<table:table-cell table:style-name='c' table:content-validation-name='") + rule + "'/>"; };
    // Answers each question with Ok, so that no dialog can hold up the test while it types or
    // saves.
    VyAsk::setHandler([](const VyAsk::Question &) { return VyAsk::Answer{VyAsk::Ok, QString()}; });
    DocBase doc;
    // The rules are broken in different ways: a range with one bound, an empty condition and an
    // unknown function. The fourth cell names a rule that isn't defined at all, and the style's
    // own condition lacks a closing bracket.
    QVERIFY(doc.openFile(m_files.write("<office:spreadsheet><table:content-validations>" + rule("half", "cell-content-is-between(5)") + rule("empty", "")
                                           + rule("new", "of:cell-content-is-prime()")
                                           + "</table:content-validations><table:table table:name='A'><table:table-row>" + cell("half") + cell("empty")
                                           + cell("new") + cell("missing") + "</table:table-row></table:table></office:spreadsheet>",
                                       "<style:style style:name='c' style:family='table-cell'>"
                                       "<style:map style:condition='is-true-formula([.A1)' style:apply-style-name='Default'/></style:style>")));
    for (int column = 1; column <= 4; ++column) {
        Cell each(doc.map()->sheet(0), column, 1);
        // The rule must not reject the input: the text has to arrive in the cell unchanged.
        each.parseUserInput("x");
        QCOMPARE(each.displayText(), QString("x"));
        QVERIFY(!each.effectiveStyle().bold());
    }
    // Saving has to succeed as well, although these conditions can't be understood.
    QVERIFY(doc.saveNativeFormat(m_files.path("rules.ods")));
}

/// Constants, formulas, database ranges and what only one sheet knows
void OdfLoadTest::firstSeenRow_data()
{
    QTest::addColumn<int>("mode");
    QTest::addColumn<int>("frozen");
    QTest::addColumn<int>("first");
    QTest::addColumn<int>("cursor");
    QTest::addColumn<int>("row"); // all counted from 0
    // Without a frozen part the stored first row is expected as it is.
    QTest::newRow("whole window") << 0 << 0 << 40 << 3 << 40;
    // One row is frozen and the part below it starts with row 1, so nothing is scrolled. The view
    // begins with the frozen row itself, which is row 0.
    QTest::newRow("frozen, at the start") << 2 << 1 << 1 << 20 << 0;
    QTest::newRow("frozen, far below") << 2 << 1 << 400 << 410 << 400;
    // A view that begins with row 400 would hide the cursor in row 0, so the expected row is 0 and
    // not the stored one.
    QTest::newRow("frozen, with the cursor above") << 2 << 1 << 400 << 0 << 0;
}

/// As other programs tell it; the cursor has to be seen here, too.
void OdfLoadTest::firstSeenRow()
{
    QByteArray items;
    // Pairs the name of each setting with the column that holds its number. QFETCH takes a fixed
    // name, so the loop has to fetch the data by calling qData() with the column's name and type.
    for (const auto &[name, column] : {std::pair("VerticalSplitMode", "mode"), std::pair("VerticalSplitPosition", "frozen"), std::pair("PositionBottom", "first"), std::pair("CursorPositionY", "cursor")})
        items += QByteArray("<config:config-item config:name='") + name + "' config:type='int'>" + QByteArray::number(*static_cast<int *>(QTest::qData(column, qMetaTypeId<int>()))) + "</config:config-item>";
    DocBase doc;
    // The table itself is empty, and no styles are passed; the third argument carries the view
    // settings for sheet A.
    QVERIFY(doc.openFile(m_files.write("<office:spreadsheet><table:table table:name='A'/></office:spreadsheet>", {},
                                       "<config:config-item-set config:name='ooo:view-settings'><config:config-item-map-indexed config:name='Views'><config:config-item-map-entry>"
                                       "<config:config-item-map-named config:name='Tables'><config:config-item-map-entry config:name='A'>" + items
                                           + "</config:config-item-map-entry></config:config-item-map-named></config:config-item-map-entry></config:config-item-map-indexed>"
                                             "</config:config-item-set>")));
    Sheet *const sheet = doc.map()->sheet(0);
    QFETCH(int, row);
    // The table counts rows from 0 and rowPosition() from 1, so an expected row 40 means the
    // position of row 41.
    QCOMPARE(doc.map()->loadingInfo()->scrollingOffsets().value(sheet).y(), sheet->rowPosition(row + 1));
}

// Uses names for a constant, for a relative cell and range, for a range known to one sheet only,
// for a database range, and one that refers to itself.
void OdfLoadTest::names()
{
    // Puts the value into column A and the formula into column B. The stored result 99 is right
    // for none of the formulas, so it tells a loaded result from a calculated one.
    const auto row = [](const char *value, const char *formula) {
        return QByteArray("<table:table-row><table:table-cell office:value-type='float' office:value='") + value
            + "'/><table:table-cell table:formula='of:=" + formula + "' office:value-type='float' office:value='99'/></table:table-row>";
    };
    DocBase doc;
    QVERIFY(doc.openFile(m_files.write(
        "<office:spreadsheet><table:table table:name='A'>" + row("1", "100*VAT+[.A1]") + row("2", "Data*10") + row("3", "Local+1") + row("4", "Left+LeftRange")
        + row("5", "Ring+[.A5]")
        + "<table:named-expressions><table:named-range table:name='Local' table:base-cell-address='$A.$A$1' table:cell-range-address='$A.$A$3'/>"
          "</table:named-expressions></table:table><table:table table:name='B'>"
        + row("1", "Local+[.A1]")
        + "</table:table><table:named-expressions><table:named-expression table:name='VAT' table:expression='0.2'/>"
          "<table:named-expression table:name='Left' table:base-cell-address='$A.$B$1' table:expression='[.A1]'/>"
          "<table:named-range table:name='LeftRange' table:base-cell-address='$A.$B$1' table:cell-range-address='A.A1'/>"
          "<table:named-expression table:name='Ring' table:expression='Ring'/></table:named-expressions>"
          "<table:database-ranges><table:database-range table:name='Data' table:target-range-address='A.A1:A.A5'/></table:database-ranges>"
          "</office:spreadsheet>")));
    Sheet *const sheet = doc.map()->sheet(0);
    // Joins the texts of five cells in column B of sheet A, and after the bar adds B1 of sheet B.
    const auto results = [&](int firstRow) {
        QStringList texts;
        for (int i = 0; i < 5; ++i)
            texts += Cell(sheet, 2, firstRow + i).displayText();
        return texts.join(' ') + " | " + Cell(doc.map()->sheet(1), 2, 1).displayText();
    };
    QCOMPARE(results(1), QString("99 99 99 99 99 | 99")); // as the file has them

    // A1 to A5 become 10 to 50, which damages the formulas that depend on them.
    for (int i = 1; i <= 5; ++i)
        Cell(sheet, 1, i).setValue(Value(i * 10));
    Cell(doc.map()->sheet(1), 1, 1).setValue(Value(7));
    doc.map()->flushDamages();
    // B1 is 100 * 0.2 + 10 = 30. B2 takes from Data only the cell in its own row, so 20 * 10 =
    // 200. B3 is 30 + 1. In B4 both relative names mean the cell to the left, so 40 + 40 = 80.
    // Ring needs itself and gives a circle error. Sheet B doesn't know Local, as that belongs to
    // sheet A.
    QCOMPARE(results(1), QString("30 200 31 80 #CIRCLE! | #NAME?"));

    // Three new rows before row 2 move the former rows 3 and 4 to rows 6 and 7.
    sheet->insertRows(2, 3);
    doc.map()->flushDamages();
    Cell(sheet, 1, 6).setValue(Value(50));
    doc.map()->flushDamages();
    // Local has followed its cell from A3 to A6, so the new 50 gives 51.
    QCOMPARE(Cell(sheet, 2, 6).displayText(), QString("51"));
    // Left and LeftRange still mean the cell to the left, which is now A7 with 40.
    QCOMPARE(Cell(sheet, 2, 7).displayText(), QString("80"));
}

/// "Data.Rate" belongs to a sheet and follows it, "Data.Net" is just called so.
void OdfLoadTest::namesOfOtherSheets()
{
    const auto cell = [](const char *formula) { return QByteArray("<table:table-cell table:formula='of:=") + formula + "' office:value-type='float' office:value='99'/>"; };
    DocBase doc;
    // Rate is defined inside the sheet Data, whereas Data.Net and Twice are defined for the whole
    // document; Twice refers to Rate through the sheet's name.
    QVERIFY(doc.openFile(m_files.write(
        "<office:spreadsheet><table:table table:name='Data'><table:table-row><table:table-cell office:value-type='float' office:value='3'/></table:table-row>"
        "<table:named-expressions><table:named-range table:name='Rate' table:base-cell-address='$Data.$A$1' table:cell-range-address='$Data.$A$1'/>"
        "</table:named-expressions></table:table><table:table table:name='Sum'><table:table-row>"
        + cell("Data.Rate+1") + cell("data.rate+1") + cell("Data.Net+1") + cell("Twice+1")
        + "</table:table-row></table:table><table:named-expressions><table:named-expression table:name='Data.Net' table:expression='5'/>"
          "<table:named-expression table:name='Twice' table:expression='Data.Rate*2'/></table:named-expressions></office:spreadsheet>")));
    // The formulas on the other sheet still have to find Rate after its sheet has got another
    // name.
    QVERIFY(doc.map()->sheet(0)->setSheetName("New data"));
    Cell(doc.map()->sheet(0), 1, 1).setValue(Value(7));
    QStringList results;
    for (int turn = 0; turn < 2; ++turn)
        doc.map()->flushDamages();
    for (int column = 1; column <= 4; ++column)
        results.append(Cell(doc.map()->sheet(1), column, 1).displayText());
    // With A1 at 7, both spellings of Data.Rate give 7 + 1 = 8, so case doesn't matter. Data.Net
    // is 5 and gives 6, and Twice gives 7 * 2 + 1 = 15. None of them may still show the stored 99.
    QCOMPARE(results.join(' '), QString("8 8 6 15"));
}

// The messages are compared word for word, so a changed text has to be changed here, too.
void OdfLoadTest::refused_data()
{
    QTest::addColumn<QByteArray>("body");
    QTest::addColumn<QString>("message");

    QTest::newRow("text document") << QByteArray("<office:text/>")
                                   << "This document is not a spreadsheet, but a text document. Please try opening it with the appropriate application.";
    QTest::newRow("empty body") << QByteArray() << "Invalid OASIS OpenDocument file. No tag found inside office:body.";
    QTest::newRow("no table") << QByteArray("<office:spreadsheet/>") << "This document has no sheets (tables).";
}

void OdfLoadTest::refused()
{
    QFETCH(QByteArray, body);
    DocBase doc;
    // Opening has to fail, and the reason must be left in the document for the caller.
    QVERIFY(!doc.openFile(m_files.write(body)));
    QTEST(doc.errorMessage(), "message");
}

void OdfLoadTest::hostile_data()
{
    QTest::addColumn<QByteArray>("rows");

    // This is the largest signed 32-bit number: adding even one column to it would overflow an
    // int.
    const QByteArray all = " table:number-columns-repeated='2147483647'";
    // Continues a table-cell tag that is still open: it supplies the last attribute, ends the tag
    // and adds a text of two billion blanks. A row that uses it must leave its tag unclosed.
    const QByteArray full = " office:value-type='string'><text:p>x<text:s text:c='2000000000'/></text:p></table:table-cell>";
    QTest::newRow("one cell everywhere") << "<table:table-row table:number-rows-repeated='1048576'><table:table-cell" + all + full + "</table:table-row>";
    QTest::newRow("one formula everywhere") << "<table:table-row table:number-rows-repeated='1048576'><table:table-cell table:formula='=1'" + all + full
            + "</table:table-row>";
    // 500 cells in 1048576 rows make more than 524 million cells, though the file itself lists
    // only 500.
    QTest::newRow("many cells in every row") << "<table:table-row table:number-rows-repeated='1048576'>"
            + QByteArray("<table:table-cell office:value-type='float' office:value='1'/>").repeated(500) + "</table:table-row>";
    QTest::newRow("negative repeats") << "<table:table-row table:number-rows-repeated='-5'><table:table-cell table:number-columns-repeated='-1'" + full
            + "</table:table-row>";
    QTest::newRow("endless spans") << "<table:table-row><table:table-cell table:number-columns-spanned='2147483647' table:number-rows-spanned='2147483647'"
            + full + "</table:table-row>";
    QTest::newRow("endless matrix") << "<table:table-row><table:table-cell table:formula='=1' table:number-matrix-columns-spanned='2147483647' "
                                       "table:number-matrix-rows-spanned='2147483647'"
            + full + "</table:table-row>";
    // The style "odd" comes from hostile(), which defines it once for columns and once for rows.
    QTest::newRow("sizes that are none") << "<table:table-column table:style-name='odd'/><table:table-row table:style-name='odd'><table:table-cell"
            + full + "</table:table-row>";
    // Each of the two references has a million blanks after its opening bracket, and the second
    // one is never closed.
    QTest::newRow("blanks in a reference") << "<table:table-row><table:table-cell table:formula='of:=[" + QByteArray(1000000, ' ') + ".A1]+[" + QByteArray(1000000, ' ')
            + "'" + full + "</table:table-row>";
    // Code that calls itself for each level would be 100000 calls deep here.
    QTest::newRow("nested groups") << QByteArray("<table:table-row-group>").repeated(100000) + QByteArray("</table:table-row-group>").repeated(100000);
    // Closes the table that writeRows() has opened and ends with a new open one, so that the
    // markup stays balanced. Finding a free name for each of the sheets by trying suffixes from 1
    // on would take some 12.5 million attempts.
    QTest::newRow("sheets of one name") << "</table:table>" + QByteArray("<table:table table:name='A'/>").repeated(5000) + "<table:table table:name='A'>";
}

/// Whether such a file opens or not: it ends soon, and what opened can be saved.
void OdfLoadTest::hostile()
{
    QFETCH(QByteArray, rows);
    DocBase doc;
    // The sizes are not a number for the column and negative for the row. All rows of the table
    // get these styles, but only "sizes that are none" uses them.
    const QByteArray styles = "<style:style style:name='odd' style:family='table-column'><style:table-column-properties style:column-width='nan'/></style:style>"
                              "<style:style style:name='odd' style:family='table-row'><style:table-row-properties style:row-height='-5pt'/></style:style>";
    if (doc.openFile(m_files.writeRows(rows, styles))) {
        Sheet *const sheet = doc.map()->sheet(0);
        // Column 1 and row 1 must have a real, positive size. A width that is not a number fails
        // here as well, since comparing it gives false.
        QVERIFY(sheet->rowPosition(2) > 0 && sheet->columnPosition(2) > 0);
        // The sheet has to remain editable before it is saved, whatever was loaded into its first
        // cell.
        Cell(sheet, 1, 1).parseUserInput("1");
        QVERIFY(doc.saveNativeFormat(m_files.path("saved.ods")));
    } else {
        // A refusal is fine, but it has to give a reason.
        QVERIFY(!doc.errorMessage().isEmpty());
    }
}

// The class is defined in this source file and not in a header, so the code that moc generates for
// Q_OBJECT has to be included below it.
QTEST_MAIN(OdfLoadTest)
#include "OdfLoadTest.moc"
