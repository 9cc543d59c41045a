// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCellStyle.h"
#include "VyGenStyles.h"
#include "VyRawCellChild.h"
#include "VyTable.h"
#include "VyXmlWriter.h"

#include <QBuffer>
#include <QtTest>

#include <functional>

using Building = std::function<void(VyTable &)>;
// addColumn() and QFETCH pass values through QVariant, so the std::function type has to be known
// to the meta-type system before a data column can hold it.
Q_DECLARE_METATYPE(Building)

namespace
{
/// The table without names and with short tags: C a column, H the header, R a row, c a cell, x a covered one.
QByteArray shape(VyTable &table, VyGenStyles &styles)
{
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    table.saveOdf(writer, styles);
    QByteArray markup = buffer.data();
    // The order counts. "table:table" also begins the names of cells, columns and rows, so it
    // comes after them; replaced first, it would turn "table:table-row" into "T-row". The style
    // name has to go while its quotes are still there, because the last pair strips every quote.
    for (const auto &[from, to] : QList<QPair<QByteArray, QByteArray>>{
             // clang-format off
             {" table:style-name=\"Table1\"", ""}, {"table:covered-table-cell", "x"}, {"table:table-cell", "c"}, {"table:table-column", "C"},
             {"table:table-row", "R"}, {"table:table-header-rows", "H"}, {"table:table", "T"}, {"table:number-columns-repeated", "n"}, {"table:number-rows-repeated", "n"},
             {"table:number-columns-spanned", "w"}, {"table:number-rows-spanned", "h"}, {"<text:p/>", ""}, {"\"", ""}})
        // clang-format on
        markup.replace(from, to);
    return markup;
}
}

class VyTableTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void grid_data();
    void grid();
    void styles();
    void borders_data();
    void borders();
};

// Stretches that nobody touched must come out as one repeated element. A single cell at row
// 100000, column 15999 gives 16000 columns, one row element for the 100000 rows before it and one
// cell element for the 15999 gaps to its left.
void VyTableTest::grid_data()
{
    QTest::addColumn<Building>("build");
    QTest::addColumn<QByteArray>("shape");
    // The values follow the order of addColumn(). The text is converted because QTest would store
    // a bare const char pointer as a QString, which does not match the column's type.
    const auto row = [](const char *name, const Building &build, const char *shape) { QTest::newRow(name) << build << QByteArray(shape); };

    // Both counts are 0 here, yet one column and one row with one cell are expected.
    row("nothing", [](VyTable &) { }, "<T><C/><R><c></c></R></T>");
    row("content", [](VyTable &t) { t.cellAt(0, 0)->appendChild(new VyRawCellChild("<text:p>a</text:p>")); }, "<T><C/><R><c><text:p>a</text:p></c></R></T>");
    // clang-format off
    row("far column and row", [](VyTable &t) { t.cellAt(100000, 15999); },
        "<T><C n=16000/><R n=100000><c n=16000></c></R><R><c n=15999></c><c></c></R></T>");
    // clang-format on
    row("span both ways", [](VyTable &t) {
        t.cellAt(0, 0)->setColumnSpan(2);
        t.cellAt(0, 0)->setRowSpan(2);
        // Only one of the three covered places is marked. The two in row 1 are never touched and
        // must be derived from the span, as x n=2.
        t.cellAt(0, 1)->setCovered(true);
        t.cellAt(2, 2); }, "<T><C n=3/><R><c w=2 h=2></c><x/><c></c></R><R><x n=2/><c></c></R><R><c n=2></c><c></c></R></T>");
    row("span beyond the table", [](VyTable &t) {
        // Both spans are cut to what is left of the 2 by 2 table, one column and one row, and a
        // span of 1 by 1 is not written.
        t.cellAt(0, 1)->setColumnSpan(5);
        t.cellAt(1, 0)->setRowSpan(2000000000); }, "<T><C n=2/><R><c></c><c></c></R><R><c></c><c></c></R></T>");
    row("span into a span", [](VyTable &t) {
        // The cell above claims row 1, column 1 first. The span from the left is therefore cut to
        // 1, and the covered cell's own span is dropped, which leaves column 2 an ordinary cell.
        t.cellAt(0, 1)->setRowSpan(2);
        t.cellAt(1, 0)->setColumnSpan(2);
        t.cellAt(1, 1)->setColumnSpan(2);
        t.columnAt(2); }, "<T><C n=3/><R><c></c><c w=1 h=2></c><c></c></R><R><c></c><x/><c></c></R></T>");
    // Rows 0 to 2 are equally empty, but the header ends after row 1, so their run is split into
    // two rows inside it and one behind it.
    row("header rows", [](VyTable &t) { t.cellAt(3, 0); t.setHeaderRowCount(2); }, "<T><C/><H><R n=2><c></c></R></H><R><c></c></R><R><c></c></R></T>");
    // The flag alone is not enough: no span reaches this cell, so it is written as an ordinary
    // one.
    row("covered by nothing", [](VyTable &t) { t.cellAt(0, 0)->setCovered(true); }, "<T><C/><R><c></c></R></T>");
}

void VyTableTest::grid()
{
    QFETCH(Building, build);
    QFETCH(QByteArray, shape);
    VyTable table;
    build(table);
    // Fresh for each data row, so that the table's style is named Table1, the name that shape()
    // removes.
    VyGenStyles styles;
    // The scope operator is needed because QFETCH declared a local variable that hides the
    // function.
    QCOMPARE(::shape(table, styles), shape);
}

void VyTableTest::styles()
{
    VyTable table("Table");
    for (int column = 0; column < 3; ++column) {
        // Columns 0 and 1 get separate style objects with equal content. They must still share co1
        // and be written as one repeated column.
        const auto style = VyColumnStyle::create();
        style->setWidth(column == 2 ? 50 : 100);
        table.columnAt(column)->setStyle(style);
    }
    const auto rowStyle = VyRowStyle::create();
    rowStyle->setHeight(12);
    table.rowAt(0)->setStyle(rowStyle);
    table.setTableStyle(VyTblStyle::create());
    VyGenStyles styles;
    const QByteArray markup = shape(table, styles);
    QVERIFY2(markup.contains("<C table:style-name=co1 n=2/><C table:style-name=co2/><R table:style-name=ro1>"), markup);
    // Saving put the sum of the columns into the table's style: 100 + 100 + 50.
    QCOMPARE(styles.style(table.tableStyle()->name())->property("style:width"), QString("250pt"));
    QCOMPARE(styles.style("ro1")->property("style:min-row-height"), QString("12pt"));
}

// A width of -1 tells borders() to leave that pen's width alone.
void VyTableTest::borders_data()
{
    QTest::addColumn<int>("style");
    QTest::addColumn<double>("outer");
    QTest::addColumn<double>("inner");
    QTest::addColumn<QString>("border");
    QTest::newRow("width in the inner pen") << int(VyBorder::Solid) << -1.0 << 2.0 << "2pt solid #ff0000";
    QTest::newRow("width in the outer pen") << int(VyBorder::Dotted) << 3.0 << -1.0 << "3pt dotted #ff0000";
    // A double line counts more than the inner pen: 0.5 is set here, and the other 1 comes from
    // what this row leaves unset.
    QTest::newRow("double") << int(VyBorder::Double) << -1.0 << 0.5 << "1.5pt double #ff0000";
    QTest::newRow("none") << int(VyBorder::NoBorder) << 1.0 << 2.0 << "none";
}

void VyTableTest::borders()
{
    QFETCH(int, style);
    QFETCH(double, outer);
    QFETCH(double, inner);
    VyBorder::BorderData border;
    border.style = VyBorder::BorderStyle(style);
    // Only the outer pen is coloured, so the expected red has to come from it.
    border.outerPen.setColor(Qt::red);
    if (outer >= 0)
        border.outerPen.setWidthF(outer);
    if (inner >= 0)
        border.innerPen.setWidthF(inner);
    const auto cell = VyCellStyle::create();
    cell->setBorder(VyCellStyle::Left, border);
    cell->setBackgroundColor(Qt::black);
    // The opacity must be mixed into the colour, over white: 255 * 0.5 is 127.5, rounded to 128,
    // which is 80 in hex.
    cell->setBackgroundOpacity(0.5);
    VyGenStyle text(VyGenStyle::TextAutoStyle);
    text.addProperty("fo:color", "#112233");
    cell->setTextStyle(text);
    VyGenStyles styles;
    const VyGenStyle *saved = styles.style(cell->saveOdf(styles));
    QVERIFY(saved);
    QTEST(saved->property("fo:border-left"), "border");
    QCOMPARE(saved->property("fo:background-color"), QString("#808080"));
    // The text style is merged into the cell's style, where its properties are kept under a type
    // of their own.
    QCOMPARE(saved->property("fo:color", VyGenStyle::TextType), QString("#112233"));
}

QTEST_GUILESS_MAIN(VyTableTest)
#include "VyTableTest.moc"
