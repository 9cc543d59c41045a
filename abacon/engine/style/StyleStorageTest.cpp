// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Map.h"
#include "Region.h"
#include "StyleManager.h"
#include "StyleStorage.h"
#include "StyleSteps.h"

#include <QRandomGenerator>
#include <QRegion>
#include <QTest>
#include <QVariant>

#include <functional>

using namespace Orvanta::Abacon;

// Checks StyleStorage against simpler models of what it should say. Random edits go both to a
// storage and to a grid of font sizes, which are then compared cell by cell, and a copy of the
// storage is taken back one step to see whether its undo data brings the former looks back. Other
// tests compare loading with inserting one by one, and pin down how precision steps, named styles
// and whole rows or columns behave. The random generators have fixed seeds, so a failing run can
// be repeated. The tests share one map, so a named style put there by one test is still there for
// the next and needs a name of its own.
class StyleStorageTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void followsAGrid();
    void loadsLikeInserting();
    void manyRangesAtOnce();
    void steps_data();
    void steps();
    void wholeLooksReplace();
    void ownDecimalsStayWhenTheParentChanges();
    void wholeLines();

private:
    Map map;
};

namespace
{
constexpr int edge = 30; // behind it nothing happens but to whole lines

/// What the storage should say, cell by cell; 0 for the default look.
using Grid = QVector<QVector<int>>; // by column and row from 0

Grid gridOf(const StyleStorage &storage)
{
    // Indices count from 0 and cells from 1, so grid[0][0] stands for the cell at column 1, row 1.
    Grid grid(edge, QVector<int>(edge));
    for (int column = 0; column < edge; ++column) {
        for (int row = 0; row < edge; ++row) {
            const Style look = storage.contains(QPoint(column + 1, row + 1));
            // The default look has a font size as well, so it is told apart by isDefault() and not
            // by its size. The sizes used here are whole numbers, so nothing is lost in the int.
            grid[column][row] = look.isDefault() ? 0 : look.fontSize();
        }
    }
    return grid;
}

/// 0 for the default look.
Style size(int points)
{
    Style style;
    // Zero needs setDefault(): the tests insert size(0) to take a look away, which a style that
    // says nothing would not do.
    if (points == 0)
        style.setDefault();
    else
        style.setFontSize(points);
    return style;
}

/// Each cell takes its content from where `source` says.
Grid moved(const Grid &grid, const std::function<QPoint(int, int)> &source)
{
    Grid result = grid;
    for (int column = 0; column < edge; ++column) {
        for (int row = 0; row < edge; ++row) {
            const QPoint from = source(column, row);
            // A source behind the edge is read from the last line instead. With 3 rows removed,
            // index 28 would ask for 31 and gets 29. This holds as long as the lines from there on
            // look like the last one, which is why edits stay near the top left.
            result[column][row] = grid[qMin(from.x(), edge - 1)][qMin(from.y(), edge - 1)];
        }
    }
    return result;
}
}

void StyleStorageTest::followsAGrid()
{
    QRandomGenerator random(7);
    // The upper end of bounded() is exclusive, hence the + 1: number(1, 3) gives 1, 2 or 3.
    const auto number = [&](int from, int to) { return random.bounded(from, to + 1); };

    for (int round = 0; round < 150; ++round) {
        StyleStorage storage(&map);
        Grid grid = gridOf(storage);
        for (int step = 0; step < 8; ++step) {
            // Starting at 2 leaves a line before the change for new cells to copy: with left = 2,
            // l is 1 and l - 1 is the valid index 0.
            const int left = number(2, 9);
            const int top = number(2, 9);
            QRect rect(left, top, number(1, 3), number(1, 3));
            const Grid before = grid;
            StyleStorage::UndoData undo;
            // Moves the cells back, without bringing back looks that were lost. The lambdas
            // assigned below refer to locals of this step, so it must be called before the step
            // ends.
            std::function<void(StyleStorage &)> reverse;

            // Where new cells come from is the line before them.
            const int l = left - 1, t = top - 1, w = rect.width(), h = rect.height();
            // Like the grid, these count from 0: top = 4 and a height of 2 give t = 3, so indices
            // 3 and 4 stand for rows 4 and 5.
            const auto inRows = [&](int row) { return row >= t && row < t + h; };
            const auto inColumns = [&](int column) { return column >= l && column < l + w; };
            switch (number(0, 9)) {
            // With top = 4 and h = 2, indices 0 to 2 stay, 3 and 4 both take the look of index 2,
            // and 5 takes what was at 3.
            case 0:
                undo = storage.insertRows(top, h);
                reverse = [&](StyleStorage &undone) { undone.removeRows(top, h); };
                grid = moved(grid, [&](int c, int r) { return QPoint(c, r < t ? r : (r < t + h ? t - 1 : r - h)); });
                break;
            case 1:
                // With the same numbers index 3 now takes what was at 5. The looks of the removed
                // rows are found only in the undo data: inserting rows again just copies the row
                // before them.
                undo = storage.removeRows(top, h);
                reverse = [&](StyleStorage &undone) { undone.insertRows(top, h); };
                grid = moved(grid, [&](int c, int r) { return QPoint(c, r < t ? r : r + h); });
                break;
            case 2:
                undo = storage.insertColumns(left, w);
                reverse = [&](StyleStorage &undone) { undone.removeColumns(left, w); };
                grid = moved(grid, [&](int c, int r) { return QPoint(c < l ? c : (c < l + w ? l - 1 : c - w), r); });
                break;
            case 3:
                undo = storage.removeColumns(left, w);
                reverse = [&](StyleStorage &undone) { undone.insertColumns(left, w); };
                grid = moved(grid, [&](int c, int r) { return QPoint(c < l ? c : c + w, r); });
                break;
            // Unlike whole columns, a shift moves cells in the rows of the rectangle alone, so
            // other rows keep their source, as do cells to the left of it.
            case 4:
                undo = storage.insertShiftRight(rect);
                reverse = [&](StyleStorage &undone) { undone.removeShiftLeft(rect); };
                grid = moved(grid, [&](int c, int r) { return !inRows(r) || c < l ? QPoint(c, r) : QPoint(c < l + w ? l - 1 : c - w, r); });
                break;
            case 5:
                undo = storage.removeShiftLeft(rect);
                reverse = [&](StyleStorage &undone) { undone.insertShiftRight(rect); };
                grid = moved(grid, [&](int c, int r) { return !inRows(r) || c < l ? QPoint(c, r) : QPoint(c + w, r); });
                break;
            // The same as the shift to the right with the roles swapped: cells outside the columns
            // of the rectangle, or above it, stay where they are.
            case 6:
                undo = storage.insertShiftDown(rect);
                reverse = [&](StyleStorage &undone) { undone.removeShiftUp(rect); };
                grid = moved(grid, [&](int c, int r) { return !inColumns(c) || r < t ? QPoint(c, r) : QPoint(c, r < t + h ? t - 1 : r - h); });
                break;
            case 7:
                undo = storage.removeShiftUp(rect);
                reverse = [&](StyleStorage &undone) { undone.insertShiftDown(rect); };
                grid = moved(grid, [&](int c, int r) { return !inColumns(c) || r < t ? QPoint(c, r) : QPoint(c, r + h); });
                break;
            default: {
                // One in six is a whole column and one in six a whole row. The other four values
                // keep the small rectangle.
                const int shape = number(0, 5);
                if (shape == 0)
                    rect = QRect(left, 1, 1, lastRow);
                else if (shape == 1)
                    rect = QRect(1, top, lastColumn, 1);
                const int points = number(0, 3) * 5;
                // Has to be taken before the insertion, while the storage still tells the former
                // looks. No cell moves here, so there is nothing to reverse.
                undo = storage.undoData(Region(rect));
                reverse = [](StyleStorage &) { };
                storage.insert(Region(rect), size(points));
                // QRect::right() is the last column itself, counted from 1, and so serves as an
                // exclusive end when counting from 0: columns 4 and 5 become indices 3 and 4.
                // Whole rows are cut off at the edge of the grid.
                for (int c = rect.left() - 1; c < qMin(rect.right(), edge); ++c) {
                    for (int r = rect.top() - 1; r < qMin(rect.bottom(), edge); ++r)
                        grid[c][r] = points;
                }
            }
            }
            QCOMPARE(gridOf(storage), grid);

            // A copy is taken back, so that the storage itself goes on with its changes and later
            // steps meet more and more fragmented runs.
            StyleStorage restored(storage);
            reverse(restored);
            // The undo data names cells by their places before the change, so they must be moved
            // back first. Restored earlier, the looks would be shifted along with the cells.
            restored.restore(undo);
            QCOMPARE(gridOf(restored), before);
        }
    }
}

void StyleStorageTest::loadsLikeInserting()
{
    QRandomGenerator random(3);
    QList<QPair<QRegion, Style>> styles;
    StyleStorage inserted(&map);
    for (int i = 0; i < 60; ++i) {
        QRect rect(random.bounded(1, 15), random.bounded(1, 15), random.bounded(1, 8), random.bounded(1, 8));
        if (i % 20 == 0)
            rect = QRect(rect.left(), 1, rect.width(), lastRow);
        Style style;
        // A style that starts from the default look covers what lies below it, while the others
        // leave through what they don't mention, such as bold.
        if (i % 3 == 0)
            style.setDefault();
        // Each style gets a size of its own, so a wrong order among overlapping regions shows up.
        style.setFontSize(i + 1);
        if (i % 4 == 0)
            style.setFontBold(i % 8 == 0);
        // Two rectangles, 9 columns and 9 rows apart, make regions of several parts. Their parts
        // are inserted in the order of the list, so the later style lies on top, as load()
        // promises.
        styles.append({QRegion(rect) + QRegion(rect.translated(9, 9)), style});
        for (const QRect &part : styles.last().first)
            inserted.insert(Region(part), style);
    }
    StyleStorage loaded(&map);
    loaded.load(styles);

    for (int column = 1; column <= edge; ++column) {
        for (int row = 1; row <= edge; ++row)
            QVERIFY(loaded.contains(QPoint(column, row)) == inserted.contains(QPoint(column, row)));
    }
}

/// In any order, and some of them on top of others.
void StyleStorageTest::manyRangesAtOnce()
{
    QRandomGenerator random(5);
    const auto number = [&](int from, int to) { return random.bounded(from, to + 1); };
    StyleStorage storage(&map);
    Grid grid = gridOf(storage);
    for (int round = 0; round < 200; ++round) {
        const Grid before = grid;
        const int points = number(1, 3) * 5;
        Region region;
        for (int i = number(1, 12); i > 0; --i) {
            const QRect rect(number(1, 20), number(1, 20), number(1, 3), number(1, 3));
            region.append(Region(rect));
            // Ranges of one round may overlap, which makes no difference to the grid as they share
            // one size. They reach column and row 22 at most, well within the edge.
            for (int c = rect.left() - 1; c < rect.right(); ++c)
                std::fill_n(grid[c].begin() + rect.top() - 1, rect.height(), points);
        }
        const StyleStorage::UndoData undo = storage.undoData(region);
        storage.insert(region, size(points));
        QCOMPARE(gridOf(storage), grid);

        StyleStorage restored(storage);
        restored.restore(undo);
        QCOMPARE(gridOf(restored), before);
    }
}

void StyleStorageTest::steps_data()
{
    QTest::addColumn<QVector<int>>("precisionSteps");
    QTest::addColumn<int>("precision");
    QTest::newRow("the first one counts from nothing") << QVector<int>{8} << 8;
    QTest::newRow("steps add up to ten at most") << QVector<int>{8, 4} << 10;
    QTest::newRow("fewer than none") << QVector<int>{-3} << 0;
    QTest::newRow("none, then more") << QVector<int>{PrecisionStep::toNone, 2} << 2;
    // A step of 0 doesn't leave the 3 as it is but takes the decimals away, and −1 tells that none
    // are set.
    QTest::newRow("taken away") << QVector<int>{3, 0} << -1;
}

void StyleStorageTest::steps()
{
    QFETCH(QVector<int>, precisionSteps);
    StyleStorage storage(&map);
    // Each step is inserted on top of the one before, so 8 and then 4 would make 12 and end at 10.
    for (int step : precisionSteps) {
        Style style;
        style.setPrecision(step);
        storage.insert(Region(QRect(1, 1, 2, 2)), style);
    }
    QTEST(storage.contains(QPoint(1, 1)).precision(), "precision");
}

void StyleStorageTest::wholeLooksReplace()
{
    auto *heading = new CustomStyle("Heading of the test");
    heading->setFontItalic(true);
    heading->setPrecision(2);
    heading->setIndentation(10);
    map.styleManager()->insertStyle(heading);

    StyleStorage storage(&map);
    Style bold;
    bold.setFontBold(true);
    storage.insert(Region(QRect(1, 1, 2, 1)), bold);
    Style named;
    named.setParentName(heading->name());
    named.setPrecision(1);
    // Naming a parent replaces the look of the cell, so bold goes, while the precision of 1 counts
    // as a step on the parent's 2 and gives 3. The neighbour keeps its bold.
    storage.insert(Region(1, 1), named);
    const Style look = storage.contains(QPoint(1, 1));
    QVERIFY(!look.bold());
    QVERIFY(look.italic());
    QCOMPARE(look.precision(), 3);
    QVERIFY(storage.contains(QPoint(2, 1)).bold());

    // Copied from cell to cell, a look must not grow.
    storage.insert(Region(2, 1), look);
    // Were the precision of 3 taken as a step again, this second insertion would make it 6.
    storage.insert(Region(2, 1), look);
    QVERIFY(storage.contains(QPoint(2, 1)) == look);

    heading->setFontItalic(false);
    // The storage keeps composed styles, so a change to a named style shows only after this call.
    storage.invalidateCache();
    QVERIFY(!storage.contains(QPoint(1, 1)).italic());
}

void StyleStorageTest::ownDecimalsStayWhenTheParentChanges()
{
    auto *const amount = new CustomStyle("Amount");
    map.styleManager()->insertStyle(amount);
    Style style;
    style.setParentName(amount->name());
    style.setPrecision(2);
    style.setIndentation(10);
    StyleStorage storage(&map);
    storage.insert(Region(1, 1), style);
    const StyleStorage::UndoData undo = storage.undoData(Region(1, 1));

    // The parent said nothing of either value when the cell was styled, so 2 and 10 were counted
    // from nothing. They must stay so now, and not become 5 and 15.
    amount->setPrecision(3);
    amount->setIndentation(5);
    storage.invalidateCache();
    QCOMPARE(storage.contains(QPoint(1, 1)).precision(), 2);
    QCOMPARE(storage.contains(QPoint(1, 1)).indentation(), 10.0);

    storage.insert(Region(1, 1), size(0));
    QCOMPARE(storage.contains(QPoint(1, 1)).precision(), -1);
    // The undo data is older than the change of the parent and still has to give back 2 and 10.
    storage.restore(undo);
    QCOMPARE(storage.contains(QPoint(1, 1)).precision(), 2);
    QCOMPARE(storage.contains(QPoint(1, 1)).indentation(), 10.0);
}

void StyleStorageTest::wholeLines()
{
    StyleStorage storage(&map);
    storage.insert(Region(QRect(5, 1, 2, lastRow)), size(20));
    storage.insert(Region(QRect(1, 3, lastColumn, 1)), size(30));
    // Cells that look as their whole row or column says don't count as used, so the area is empty:
    // its right and bottom end lie before its start.
    QCOMPARE(storage.usedArea(), QRect(QPoint(1, 1), QPoint(0, 0)));
    QCOMPARE(storage.firstColumnIndexInRow(3), 0);

    // The default look differs from the 20 of column 6, so this one cell counts as styled, and the
    // used area reaches from the first cell to it.
    storage.insert(Region(QRect(6, 8, 1, 1)), size(0));
    QCOMPARE(storage.firstColumnIndexInRow(8), 6);
    QCOMPARE(storage.usedArea(), QRect(1, 1, 6, 8));
    QCOMPARE(storage.nextRowEdge(3), 4);
    QCOMPARE(storage.nextRowEdge(4), 8);

    // The new columns 6 and 7 look like column 5 and the old column 6 becomes 8, which gives 5 to
    // 8. The new row 3 looks like row 2, so the row with a style moves to 4.
    storage.insertColumns(6, 2);
    storage.insertRows(3, 1);
    QList<int> columns;
    for (int column = storage.nextColumnStyleIndex(0); column != 0; column = storage.nextColumnStyleIndex(column))
        columns += column;
    QCOMPARE(columns, QList<int>({5, 6, 7, 8}));
    QCOMPARE(storage.nextRowStyleIndex(0), 4);
    QCOMPARE(storage.nextRowStyleIndex(4), 0);

    storage.insert(Region(QRect(1, 9, 16384, 1)), size(40)); // a whole row in other programs
    // No column stands before the new first one, so its looks are expected from the rows: 30 from
    // row 4, and 40 from row 9, although that range was given as 16384 columns and not as
    // lastColumn.
    storage.insertColumns(1, 1);
    QCOMPARE(storage.contains(QPoint(1, 9)).fontSize(), 40.0);
    QCOMPARE(storage.contains(QPoint(1, 4)).fontSize(), 30.0);
}

QTEST_MAIN(StyleStorageTest)
#include "StyleStorageTest.moc"
