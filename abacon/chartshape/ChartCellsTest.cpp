// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartCells.h"

#include <Cell.h>
#include <Map.h>
#include <QtTest>
#include <Sheet.h>

using namespace Orvanta::Abacon;

// Tests guess() and the way from cells to a source and back. fill() writes a table given as text
// into a sheet from A1 on; guesses() compares the area and its meaning for each row of data, and
// theSameTableAgain() runs source() and of() over several areas with each mix of labels and
// direction.
class ChartCellsTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void guesses_data();
    void guesses();
    void theSameTableAgain();
};

void ChartCellsTest::guesses_data()
{
    QTest::addColumn<QString>("table"); // rows from A1, cells between bars
    QTest::addColumn<QString>("selected");
    QTest::addColumn<QString>("area");
    QTest::addColumn<QString>("meaning"); // "r" for a first row of labels, "c" for a first column, "-" for series in rows

    const QString sales = "|2023|2024\nOslo|1|2\nRome|3|4\nParis|5|6";
    QTest::newRow("names above and beside") << "City|North|South\nOslo|1|2\nRome|3|4\nParis|5|6" << "A1:C4" << "Data!A1:C4" << "rc";
    QTest::newRow("years above") << sales << "A1:C4" << "Data!A1:C4" << "rc";
    // The empty fifth row ends the table, so the 9 in the sixth stays outside.
    QTest::newRow("one cell of the table") << sales + "\n\n9" << "B2" << "Data!A1:C4" << "rc";
    QTest::newRow("whole columns") << sales << "A1:C1048576" << "Data!A1:C4" << "rc";
    // The top row is not taken for labels: past its corner stands only 5, while the side has 2022
    // and 2023 in sequence.
    QTest::newRow("years beside") << "2021|5\n2022|7\n2023|4" << "A1:B3" << "Data!A1:B3" << "c";
    QTest::newRow("dates beside") << "Day|Visitors\n2024-03-01|5\n2024-03-02|7" << "A1:B3" << "Data!A1:B3" << "rc";
    QTest::newRow("wide") << "|Q1|Q2|Q3|Q4\nOslo|1|2|3|4\nRome|3|4|5|6" << "A1:E3" << "Data!A1:E3" << "rc-";
    QTest::newRow("only numbers") << "1|2\n3|4\n5|6" << "A1:B3" << "Data!A1:B3" << "";
    QTest::newRow("one column with its name") << "Sales\n5\n7\n4" << "A1:A4" << "Data!A1:A4" << "r";
    // There are more columns than rows, 3 > 1, so the series runs along the row.
    QTest::newRow("one row of numbers") << "5|7|4" << "A1:C1" << "Data!A1:C1" << "-";
    // The column of mayors has no numbers and is dropped, which splits the area in two.
    QTest::newRow("remarks between") << "City|Mayor|Size\nOslo|Ann|2\nRome|Bob|4\nParis|Cid|6" << "A1:C4" << "Data!A1:A4;Data!C1:C4" << "rc";
    QTest::newRow("columns picked one by one") << "City|North|South\nOslo|1|2\nRome|3|4\nParis|5|6" << "A1:A4;C1:C4" << "Data!A1:A4;Data!C1:C4" << "rc";
    QTest::newRow("only texts") << "a|b\nc|d" << "A1:B2" << "" << "";
    QTest::newRow("empty cells") << "1" << "F7:G9" << "" << "";
}

static Sheet *fill(Map &map, const QString &table)
{
    Sheet *const sheet = map.addNewSheet("Data");
    const QStringList rows = table.split('\n');
    for (int row = 0; row < rows.size(); ++row) {
        const QStringList cells = rows[row].split('|');
        for (int column = 0; column < cells.size(); ++column) {
            // The sheet counts columns and rows from 1, the lists from 0. Empty texts leave their
            // cell untouched, such as the corner of a table.
            if (!cells[column].isEmpty())
                Cell(sheet, column + 1, row + 1).parseUserInput(cells[column]);
        }
    }
    map.flushDamages();
    return sheet;
}

void ChartCellsTest::guesses()
{
    QFETCH(QString, table);
    QFETCH(QString, selected);
    QFETCH(QString, area);
    QFETCH(QString, meaning);
    Map map;
    Sheet *const sheet = fill(map, table);
    const ChartCells cells = ChartCells::guess(Region(selected, &map, sheet));
    QCOMPARE(cells.area.name(), area);
    QCOMPARE(QString(cells.firstRowIsLabel ? "r" : "") + (cells.firstColumnIsLabel ? "c" : "") + (cells.direction == Qt::Horizontal ? "-" : ""), meaning);
}

/// What a chart shows leads back to the cells that were chosen for it.
void ChartCellsTest::theSameTableAgain()
{
    Map map;
    Sheet *const sheet = fill(map, "a|b|c|d\n1|2|3|4\n1|2|3|4\n1|2|3|4");
    for (const char *area : {"A1:D4", "B2:B4", "A2:D2", "A1:A4;C1:D4"}) {
        // In flags, 1 labels the first row, 2 the first column, and 4 lays the series in rows; 5
        // thus means rows below a labelled first row.
        for (int flags = 0; flags < 8; ++flags) {
            const ChartCells cells{Region(area, &map, sheet), bool(flags & 1), bool(flags & 2), flags & 4 ? Qt::Horizontal : Qt::Vertical};
            const ChartSource source = cells.source();
            // B2:B4 in rows, with its only column as names, has no values left, so there is
            // nothing to find again.
            if (source.lines.isEmpty())
                continue;
            const ChartCells again = ChartCells::of(source, &map);
            QVERIFY2(!again.area.isEmpty(), area);
            QCOMPARE(again.source().categories, source.categories);
            QCOMPARE(again.source().lines.size(), source.lines.size());
        }
    }
    // The first range is a column and the second a row elsewhere, so neither direction rebuilds
    // both.
    const ChartSource scattered{QString(), {{"Data.A1:Data.A2", {}}, {"Data.C3:Data.D3", {}}}};
    QVERIFY(ChartCells::of(scattered, &map).area.isEmpty());
}

QTEST_MAIN(ChartCellsTest)
#include "ChartCellsTest.moc"
