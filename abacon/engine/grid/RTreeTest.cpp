// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Limits.h"
#include "RTree.h"

#include <QTest>

#include <random>

using namespace Orvanta::Abacon;

// Checks the tree of cell rectangles against simpler counterparts. A tree loaded at once is
// compared with one filled by single insertions, removal is tried with right and wrong arguments,
// and a table gives the pieces into which a CellShift turns a rectangle. The last test applies
// random insertions and shifts to a tree and to a Grid, which keeps a list of data for each cell,
// and compares both cell by cell after every step. The random generators have fixed seeds and are
// passed on by reference, so the order of the picks decides what is tested.
Q_DECLARE_METATYPE(Orvanta::Abacon::CellShift::Type)
Q_DECLARE_METATYPE(Orvanta::Abacon::RectData)

class RTreeTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void loadEqualsInsertion();
    void removesOnlyWhatMatches();
    void rectanglesFollow_data();
    void rectanglesFollow();
    void equalsGrid();
};

namespace
{
using Random = std::mt19937;

int pick(Random &random, int first, int last)
{
    // Both ends are included.
    return std::uniform_int_distribution<int>(first, last)(random);
}

QRect pickRect(Random &random, const QRect &within, int most)
{
    // The corner lies inside the given area, so the clipped rectangle holds at least one cell. Its
    // sides are at most as long as asked for, but often shorter near the right and lower edge.
    const QPoint corner(pick(random, within.left(), within.right()), pick(random, within.top(), within.bottom()));
    return QRect(corner, QSize(pick(random, 1, most), pick(random, 1, most))) & within;
}

const QRect sheet(1, 1, lastColumn, lastRow);

QString name(int number)
{
    return QString::number(number);
}

/// The data on each cell, the latest on top, for the corner of a sheet that is large enough never to show its far edges.
class Grid
{
public:
    // Indexes 0 to 129, of which 0 stays unused since cells count from 1. A round has ten shifts
    // by at most four cells, so the emptiness that removals pull in from beyond the grid gets no
    // nearer than index 90, while only 40 rows and columns are compared.
    static constexpr int size = 130;
    using Stack = std::vector<int>;

    const Stack &at(int column, int row) const { return m_cells[row * size + column]; }
    Stack &at(int column, int row) { return m_cells[row * size + column]; }

    void insert(const QRect &rect, int datum)
    {
        // Rectangles may reach to the last row of the sheet, so they are clipped to the grid.
        // Appending keeps each stack in the order of insertion.
        for (int row = rect.top(); row <= std::min(rect.bottom(), size - 1); ++row) {
            for (int column = rect.left(); column <= std::min(rect.right(), size - 1); ++column)
                at(column, row).push_back(datum);
        }
    }

    void shift(CellShift::Type type, Qt::Orientation direction, const QRect &cells, bool wholeLines)
    {
        // Cells are overwritten while the loops run, so everything is read from this copy.
        const Grid before = *this;
        const QPoint step = direction == Qt::Horizontal ? QPoint(cells.width(), 0) : QPoint(0, cells.height());
        const QPoint one = direction == Qt::Horizontal ? QPoint(1, 0) : QPoint(0, 1);
        // Behind the grid, and in row or column 0, there is nothing. Thus an insertion at the
        // first line has no cell before it to take over from.
        const auto old = [&](const QPoint &cell) {
            return cell.x() > 0 && cell.y() > 0 && cell.x() < size && cell.y() < size ? before.at(cell.x(), cell.y()) : Stack();
        };
        for (int row = cells.top(); row < size; ++row) {
            for (int column = cells.left(); column < size; ++column) {
                const QPoint cell(column, row);
                const bool follows = direction == Qt::Horizontal ? row <= cells.bottom() : column <= cells.right();
                if (!follows)
                    continue;
                if (type == CellShift::Remove) {
                    // A removal closes the gap: with two rows removed at 5, row 5 gets what was in
                    // row 7.
                    at(column, row) = old(cell + step);
                } else if (!cells.contains(cell)) {
                    at(column, row) = old(cell - step);
                } else {
                    // The remaining case is an inserted cell. It takes over the stack of the cell
                    // just before the inserted ones, in its own row or column.
                    const QPoint first = direction == Qt::Horizontal ? QPoint(cells.left(), row) : QPoint(column, cells.top());
                    Stack stack = old(first - one);
                    const Stack behind = old(first);
                    if (wholeLines) {
                        // With whole lines, only what lies on both sides of the insertion goes on
                        // in between. If rows 3 to 5 are covered and two rows are inserted at 5,
                        // rows 4 and 5 both had the datum, so the new rows get it; if only rows 1
                        // to 4 were covered, they don't. For a block, all data of the cell before
                        // spread.
                        stack.erase(std::remove_if(stack.begin(), stack.end(), [&](int datum) {
                                        return std::find(behind.begin(), behind.end(), datum) == behind.end();
                                    }),
                                    stack.end());
                    }
                    at(column, row) = stack;
                }
            }
        }
    }

private:
    std::vector<Stack> m_cells = std::vector<Stack>(size * size);
};
}

void RTreeTest::loadEqualsInsertion()
{
    Random random(1);
    RTree<QString> inserted;
    QList<QPair<QRegion, QString>> list;
    for (int i = 0; i < 10000; ++i) {
        const QRect rect = pickRect(random, QRect(1, 1, 300, 300), 20);
        inserted.insert(rect, name(i));
        // A region of a single rectangle gives one entry, so numbers are handed out in the same
        // order as by the insertions. The comparison of the pairs by number needs that.
        list.append({rect, name(i)});
    }
    RTree<QString> loaded;
    loaded.load(list);
    const RTree<QString> copy = loaded;
    // Covers every cell that had data. If the copy shared its nodes with the loaded tree, the
    // queries below would find this entry in it.
    loaded.insert(QRect(1, 1, 300, 300), "new");
    for (int i = 0; i < 2000; ++i) {
        // Goes beyond 300, so that cells and rectangles without any data are asked for, too.
        const QPoint cell(pick(random, 1, 310), pick(random, 1, 310));
        QCOMPARE(copy.contains(cell), inserted.contains(cell));
        QCOMPARE(copy.topmost(cell).second, inserted.topmost(cell).second);
        const QRect rect = pickRect(random, QRect(1, 1, 310, 310), 10);
        QCOMPARE(copy.intersects(rect), inserted.intersects(rect));
        QCOMPARE(copy.contains(rect), inserted.contains(rect));
        QCOMPARE(copy.intersectingPairs(rect), inserted.intersectingPairs(rect));
    }
}

void RTreeTest::removesOnlyWhatMatches()
{
    Random random(2);
    RTree<QString> tree;
    QList<QRect> rects;
    for (int i = 0; i < 500; ++i) {
        rects.append(pickRect(random, QRect(1, 1, 30, 30), 10));
        tree.insert(rects.last(), name(i));
    }
    // The rectangle fits but the data don't; the entry has to stay. The final count depends on it,
    // as each of the 500 removals below must still find its entry.
    QVERIFY(!tree.remove(rects.first(), name(1000)));
    QVERIFY(!tree.remove(rects.first(), name(0), 7));
    for (int i = 0; i < 500; ++i) {
        QVERIFY(tree.remove(rects.at(i), name(i)));
        // Many rectangles overlap here. Exactly one entry may go each time, so 499 are left after
        // the first removal and none after the last.
        QCOMPARE(tree.intersects(sheet).size(), 499 - i);
    }
    QVERIFY(tree.isEmpty());
    QVERIFY(tree.boundingBox().isNull());
}

void RTreeTest::rectanglesFollow_data()
{
    QTest::addColumn<CellShift::Type>("type");
    QTest::addColumn<Qt::Orientation>("direction");
    QTest::addColumn<QRect>("cells");
    QTest::addColumn<RectData>("data");
    QTest::addColumn<QRect>("before");
    QTest::addColumn<QVector<QRect>>("after");

    const auto insert = CellShift::Insert;
    const auto remove = CellShift::Remove;
    const QRect twoRows(1, 5, lastColumn, 2);
    const QRect block(4, 4, 2, 2);
    // Rectangles in column 2 only, given by first and last row, both included.
    const auto rows = [](int first, int last) { return QRect(QPoint(2, first), QPoint(2, last)); };
    using Rects = QVector<QRect>;

    QTest::newRow("inserted row pushes its own") << insert << Qt::Vertical << twoRows << RectData::Note << rows(5, 5) << Rects{rows(7, 7)};
    QTest::newRow("format stretches around inserted rows") << insert << Qt::Vertical << twoRows << RectData::Format << rows(3, 5) << Rects{rows(3, 7)};
    // Cut in two at row 5: rows 3 and 4 stay and the old row 5 moves to 7, with nothing on the new
    // rows between.
    QTest::newRow("inserted rows have no comments") << insert << Qt::Vertical << twoRows << RectData::Note << rows(3, 5) << Rects{rows(3, 4), rows(7, 7)};
    QTest::newRow("ends before inserted rows") << insert << Qt::Vertical << twoRows << RectData::Format << rows(1, 4) << Rects{rows(1, 4)};
    QTest::newRow("pushed off the sheet") << insert << Qt::Vertical << twoRows << RectData::Note << rows(lastRow - 1, lastRow) << Rects{};
    // Rows 9 to lastRow - 1 would end one row behind the sheet, so the end is clipped.
    QTest::newRow("pushed over the edge") << insert << Qt::Vertical << twoRows << RectData::Note << rows(9, lastRow - 1) << Rects{rows(11, lastRow)};
    QTest::newRow("removed with its rows") << remove << Qt::Vertical << twoRows << RectData::Note << rows(5, 6) << Rects{};
    QTest::newRow("loses rows at its end") << remove << Qt::Vertical << twoRows << RectData::Note << rows(4, 5) << Rects{rows(4, 4)};
    // Only rows 7 and 8 remain, and they move up by two to 5 and 6.
    QTest::newRow("loses rows at its start") << remove << Qt::Vertical << twoRows << RectData::Note << rows(6, 8) << Rects{rows(5, 6)};
    // A rectangle that reaches the last row keeps its end there, although two of its rows were
    // removed.
    QTest::newRow("whole column stays whole") << remove << Qt::Vertical << twoRows << RectData::Format << rows(1, lastRow) << Rects{rows(1, lastRow)};
    // Row 0 is no position in the sheet, so nothing moves.
    QTest::newRow("position outside the sheet") << insert << Qt::Vertical << QRect(1, 0, lastColumn, 2) << RectData::Note << rows(5, 6) << Rects{rows(5, 6)};

    QTest::newRow("format of the cell before spreads") << insert << Qt::Horizontal << block << RectData::Format << QRect(3, 4, 1, 2) << Rects{QRect(3, 4, 3, 2)};
    QTest::newRow("comment of the cell before doesn't") << insert << Qt::Horizontal << block << RectData::Note << QRect(3, 4, 1, 2) << Rects{QRect(3, 4, 1, 2)};
    // The moved piece comes first, then what stays above and below. The order matters, as RTree
    // keeps the first piece in its place and inserts the others anew.
    QTest::newRow("cut where only some rows move") << insert << Qt::Horizontal << block << RectData::Note << QRect(6, 3, 1, 4)
                                                   << Rects{QRect(8, 4, 1, 2), QRect(6, 3, 1, 1), QRect(6, 6, 1, 1)};
    // The block moves rows 4 and 5 only, while the area spans rows 3 to 6. It can't be cut, so it
    // stays whole where it is.
    QTest::newRow("merged area isn't cut") << insert << Qt::Horizontal << block << RectData::Area << QRect(6, 3, 1, 4) << Rects{QRect(6, 3, 1, 4)};
    QTest::newRow("merged area moves whole") << insert << Qt::Horizontal << block << RectData::Area << QRect(6, 4, 2, 2) << Rects{QRect(8, 4, 2, 2)};
    QTest::newRow("named area shrinks") << remove << Qt::Horizontal << block << RectData::Range << QRect(3, 4, 2, 2) << Rects{QRect(3, 4, 1, 2)};
}

void RTreeTest::rectanglesFollow()
{
    QFETCH(CellShift::Type, type);
    QFETCH(Qt::Orientation, direction);
    QFETCH(QRect, cells);
    QFETCH(RectData, data);
    QFETCH(QRect, before);
    QFETCH(QVector<QRect>, after);
    // Compared as a list, so number and order of the pieces must fit as well as their cells.
    const auto moved = CellShift(type, direction, cells).moved(before, data);
    QCOMPARE(QVector<QRect>(moved.begin(), moved.end()), after);
}

void RTreeTest::equalsGrid()
{
    Random random(3);
    for (int round = 0; round < 60; ++round) {
        RTree<int> tree;
        // Datum and step number are the same, so data are unique within a round and the grid can
        // recognise an entry by its datum.
        Grid grid;
        // Inserted lines take over what goes on behind them. After a block was moved that may be two pieces.
        const bool blocks = round % 2;
        for (int step = 0; step < 40; ++step) {
            // Every fourth step shifts, beginning with a shift of the empty tree; the others
            // insert.
            if (step % 4) {
                QRect rect = pickRect(random, QRect(1, 1, 24, 24), 12);
                // About one in ten covers whole columns, which keep their end at the last row when
                // rows are removed.
                if (pick(random, 0, 9) == 0)
                    rect.setCoords(rect.left(), 1, rect.right(), lastRow);
                tree.insert(rect, step);
                grid.insert(rect, step);
            } else {
                const auto type = pick(random, 0, 1) ? CellShift::Insert : CellShift::Remove;
                const auto direction = pick(random, 0, 1) ? Qt::Horizontal : Qt::Vertical;
                // Starts at 2, so that there is always a row and column before the shifted cells.
                QRect cells = pickRect(random, QRect(2, 2, 24, 24), 4);
                if (blocks) {
                    tree.shift(CellShift(type, direction, cells), RectData::Format);
                } else if (direction == Qt::Horizontal) {
                    tree.shift(CellShift(type, direction, cells.left(), cells.width()), RectData::Format);
                    // The tree was given only position and count; the grid needs the same lines as
                    // a rectangle across the whole sheet.
                    cells.setCoords(cells.left(), 1, cells.right(), lastRow);
                } else {
                    tree.shift(CellShift(type, direction, cells.top(), cells.height()), RectData::Format);
                    cells.setCoords(1, cells.top(), lastColumn, cells.bottom());
                }
                grid.shift(type, direction, cells, !blocks);
            }
            for (int row = 1; row <= 40; ++row) {
                for (int column = 1; column <= 40; ++column) {
                    const QList<int> found = tree.contains(QPoint(column, row));
                    const Grid::Stack &expected = grid.at(column, row);
                    // The order counts, too: data have to come by ascending number, as the grid
                    // stacks them. With both ends given, lists of different length are unequal as
                    // well.
                    if (!std::equal(found.begin(), found.end(), expected.begin(), expected.end()))
                        QFAIL(qPrintable(QString("round %1, step %2, column %3, row %4").arg(round).arg(step).arg(column).arg(row)));
                }
            }
        }
    }
}

QTEST_GUILESS_MAIN(RTreeTest)
#include "RTreeTest.moc"
