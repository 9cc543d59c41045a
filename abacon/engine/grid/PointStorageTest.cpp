// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PointStorage.h"

#include <QMap>
#include <QTest>

#include <random>

using namespace Orvanta::Abacon;

// Drives a PointStorage<int> and an ordered map through the same commands and compares what both
// return and what they hold afterwards. The map is keyed by row, then column, so content() can
// turn a storage into a map and QCOMPARE can judge the two directly. move(), takeInside() and
// insertAll() do on the map, entry by entry, what the storage does with its own commands. Random
// commands come from generators with fixed seeds. Three tests run such sequences; the others check
// single rules, such as the edge of the sheet, a stored zero, or copies. No test shares state with
// another.
class PointStorageTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void equalsMap_data();
    void equalsMap();
    void manyPagesEqualMap();
    void shiftsInListsEqualMap();
    void limitsOfSheet_data();
    void limitsOfSheet();
    void emptyDatumIsStored();
    void copyIsIndependent();
    void rowsInOrder();
};

namespace
{
using Storage = PointStorage<int>;
/// By row and column, so that it runs in the order of the storage.
using Model = QMap<QPair<int, int>, int>;

Model content(const Storage &storage)
{
    Model model;
    for (int i = 0; i < storage.count(); ++i)
        model.insert({storage.row(i), storage.col(i)}, storage.data(i));
    return model;
}

/// Moves the entries at and behind the rectangle; those that get lost are returned.
Model move(Model &model, const QRect &rect, QPoint distance)
{
    // The result goes to a second map, because an entry written back at its target could replace
    // one that hasn't moved yet.
    Model moved;
    Model lost;
    for (auto it = model.cbegin(); it != model.cend(); ++it) {
        const QPoint cell(it.key().second, it.key().first);
        // A horizontal distance moves the rows of the rectangle from its left edge on, a vertical
        // one its columns from its top edge on. The size along the movement isn't read here; the
        // distance carries it.
        const bool inLine = distance.x() ? cell.y() >= rect.top() && cell.y() <= rect.bottom() && cell.x() >= rect.left()
                                         : cell.x() >= rect.left() && cell.x() <= rect.right() && cell.y() >= rect.top();
        const QPoint target = inLine ? cell + distance : cell;
        // Covers both ways to get lost. When columns 3 and 4 are removed, the distance is -2: an
        // entry in column 4 would land on 2, before the rectangle, and is lost, while one in
        // column 5 lands on 3 and stays. On insertion, a target behind the last column or row is
        // lost.
        if (inLine && (target.x() < rect.left() || target.y() < rect.top() || target.x() > lastColumn || target.y() > lastRow))
            lost.insert(it.key(), it.value());
        else
            moved.insert({target.y(), target.x()}, it.value());
    }
    model = moved;
    return lost;
}
}

void PointStorageTest::equalsMap_data()
{
    QTest::addColumn<QPoint>("origin");
    QTest::newRow("first cells") << QPoint(1, 1);
    // The picks below add up to 29 columns and 199 rows, so the farthest cell is exactly the last
    // one of the sheet. Insertions here push entries over the edge.
    QTest::newRow("last cells") << QPoint(lastColumn - 29, lastRow - 199);
}

void PointStorageTest::equalsMap()
{
    QFETCH(QPoint, origin);
    std::mt19937 random(5);
    const auto pick = [&](int first, int last) { return std::uniform_int_distribution<int>(first, last)(random); };
    Storage storage;
    Model model;
    for (int step = 0; step < 3000; ++step) {
        const QPoint cell = origin + QPoint(pick(0, 29), pick(0, 199));
        const QPair<int, int> key(cell.y(), cell.x());
        // Near the end of the sheet this may reach beyond the last column or row; both sides have
        // to cope with that.
        const QRect rect(cell, QSize(pick(1, 3), pick(1, 3)));
        const int operation = pick(0, 99);
        // Of a hundred picks, 80 insert, 12 take and one goes to each of the eight shifts, so that
        // the sheet fills up between the shifts.
        if (operation < 80) {
            // The former value has to be read before the model is written. For an empty cell
            // value() gives 0, and the storage must return the same.
            QCOMPARE(storage.insert(cell.x(), cell.y(), step), model.value(key));
            model.insert(key, step);
        } else if (operation < 92) {
            QCOMPARE(storage.take(cell.x(), cell.y(), -1), model.contains(key) ? model.take(key) : -1);
        } else if (operation == 92) {
            // What a shift returns are the entries that got lost, at their old cells. As QCOMPARE
            // evaluates both sides, this one line also changes the storage and the model.
            QCOMPARE(content(storage.insertColumns(cell.x(), 2)), move(model, QRect(cell.x(), 1, 2, lastRow), QPoint(2, 0)));
        } else if (operation == 93) {
            QCOMPARE(content(storage.removeColumns(cell.x(), 2)), move(model, QRect(cell.x(), 1, 2, lastRow), QPoint(-2, 0)));
        } else if (operation == 94) {
            QCOMPARE(content(storage.insertRows(cell.y(), 2)), move(model, QRect(1, cell.y(), lastColumn, 2), QPoint(0, 2)));
        } else if (operation == 95) {
            QCOMPARE(content(storage.removeRows(cell.y(), 2)), move(model, QRect(1, cell.y(), lastColumn, 2), QPoint(0, -2)));
        } else if (operation == 96) {
            QCOMPARE(content(storage.insertShiftRight(rect)), move(model, rect, QPoint(rect.width(), 0)));
        } else if (operation == 97) {
            QCOMPARE(content(storage.removeShiftLeft(rect)), move(model, rect, QPoint(-rect.width(), 0)));
        } else if (operation == 98) {
            QCOMPARE(content(storage.insertShiftDown(rect)), move(model, rect, QPoint(0, rect.height())));
        } else {
            QCOMPARE(content(storage.removeShiftUp(rect)), move(model, rect, QPoint(0, -rect.height())));
        }

        QCOMPARE(storage.lookup(cell.x(), cell.y(), -1), model.value(key, -1));
        // Keys are sorted by row first, so the last key holds the last row in use. An empty map
        // has no last key and must not be asked for it.
        QCOMPARE(storage.rows(), model.isEmpty() ? 0 : model.lastKey().first);
        // Comparing everything is slow, so it is done at every fiftieth step only.
        if (step % 50)
            continue;
        QCOMPARE(content(storage), model);

        // What the walks find must be what a look at all cells finds.
        int right = 0, left = 0, below = 0, above = 0, columns = 0;
        // The map runs in ascending order: behind the cell the first match is the nearest and is
        // kept, before it the last match is the nearest and overwrites the others. With entries in
        // columns 2, 5 and 9 and the cell in column 5, left becomes 2 and right 9.
        for (auto it = model.cbegin(); it != model.cend(); ++it) {
            const int column = it.key().second;
            const int row = it.key().first;
            columns = std::max(columns, column);
            if (row == cell.y() && column > cell.x() && !right)
                right = column;
            if (row == cell.y() && column < cell.x())
                left = column;
            if (column == cell.x() && row > cell.y() && !below)
                below = row;
            if (column == cell.x() && row < cell.y())
                above = row;
        }
        // No walk may report -1, so the first of them has to write its result here.
        int found = -1;
        QCOMPARE(storage.columns(), columns);
        // Without a neighbour the position is 0. No entry has row or column 0, so the model then
        // gives 0 as the expected value, too.
        QCOMPARE(storage.nextInRow(cell.x(), cell.y(), &found), model.value({cell.y(), right}));
        QCOMPARE(found, right);
        QCOMPARE(storage.prevInRow(cell.x(), cell.y(), &found), model.value({cell.y(), left}));
        QCOMPARE(found, left);
        QCOMPARE(storage.nextInColumn(cell.x(), cell.y(), &found), model.value({below, cell.x()}));
        QCOMPARE(found, below);
        QCOMPARE(storage.prevInColumn(cell.x(), cell.y(), &found), model.value({above, cell.x()}));
        QCOMPARE(found, above);

        const QRect part(cell, QSize(8, 90));
        Model inside;
        for (auto it = model.cbegin(); it != model.cend(); ++it) {
            // With false as second argument, cells count from the corner of the part, beginning
            // with 1. If the part begins at column 10 and row 20, the entry at column 12 and row
            // 25 is expected at column 3 and row 6.
            if (part.contains(it.key().second, it.key().first))
                inside.insert({it.key().first - part.top() + 1, it.key().second - part.left() + 1}, it.value());
        }
        QCOMPARE(content(storage.subStorage(QVector<QRect>{part}, false)), inside);
        QCOMPARE(storage.isEmpty(part), inside.isEmpty());
        QCOMPARE(storage.isEmpty(rect), content(storage.subStorage(QVector<QRect>{rect})).isEmpty());
    }
}

/// Takes the entries of these cells out of the model.
static Model takeInside(Model &model, const QRect &cells)
{
    Model inside;
    // Column 0 sorts before every cell of the top row, so the search begins with the first entry
    // of that row. The loop head has no increment, as erase() already returns the next entry.
    for (auto it = model.lowerBound({cells.top(), 0}); it != model.end() && it.key().first <= cells.bottom();) {
        if (!cells.contains(it.key().second, it.key().first)) {
            ++it;
            continue;
        }
        inside.insert(it.key(), it.value());
        it = model.erase(it);
    }
    return inside;
}

static void insertAll(Model &model, const Model &entries)
{
    for (auto it = entries.cbegin(); it != entries.cend(); ++it)
        model.insert(it.key(), it.value());
}

/// Commands that touch many rows, on a sheet so long that its pages fall into several blocks. Copies share pages all the time.
/// Rows that are filled alike, but for a few.
void PointStorageTest::shiftsInListsEqualMap()
{
    constexpr int rows = 15000, columns = 4;
    std::mt19937 random(3);
    const auto pick = [&](int first, int last) { return std::uniform_int_distribution<int>(first, last)(random); };
    Storage list;
    // Fills row by row: the number 5 gives column 2 in row 2.
    for (int i = 0; i < rows * columns; ++i)
        list.insert(i % columns + 1, i / columns + 1, i);
    for (int i = 0; i < 4; ++i)
        list.take(pick(1, columns), pick(1, rows));
    const Model modelOfList = content(list);

    for (int step = 0; step < 30; ++step) {
        // Each step starts from the same full list, so a shift always works on pages that the list
        // still holds.
        Storage storage = list;
        Model model = modelOfList;
        // Every fifth step begins at the last but one row, where a shift has hardly anything below
        // it to move. The cells may reach beyond the filled rows and columns.
        const QRect cells(pick(1, columns), step % 5 ? pick(1, rows) : rows - 1, pick(1, 2), pick(1, 3));
        const bool isInsertion = step % 2;
        const Storage dropped = isInsertion ? storage.insertShiftDown(cells) : storage.removeShiftUp(cells);
        QCOMPARE(content(dropped), move(model, cells, QPoint(0, isInsertion ? cells.height() : -cells.height())));
        QCOMPARE(content(storage), model);
        QCOMPARE(storage.rows(), model.lastKey().first);
    }
    // Thirty changed copies must have left the list as it was.
    QCOMPARE(content(list), modelOfList);
}

void PointStorageTest::manyPagesEqualMap()
{
    constexpr int rows = 9000, columns = 4;
    std::mt19937 random(7);
    const auto pick = [&](int first, int last) { return std::uniform_int_distribution<int>(first, last)(random); };
    int datum = 0;
    const auto fill = [&](const QRect &cells, int density, Storage &storage, Model &model) {
        for (int row = cells.top(); row <= cells.bottom(); ++row) {
            for (int column = cells.left(); column <= cells.right(); ++column) {
                // Picks run from 1 to 100, so a density of 100 fills every cell and 90 leaves
                // about a tenth empty.
                if (pick(1, 100) > density)
                    continue;
                storage.insert(column, row, ++datum);
                model.insert({row, column}, datum);
            }
        }
    };
    Storage storage;
    Model model;
    fill(QRect(1, 1, columns, rows), 90, storage, model);
    for (int row = 2 * rows; row < 8 * rows; row += 64) // single cells make many pages, too
        fill(QRect(2, row, 1, 1), 100, storage, model);
    // From here on there are two pairs of storage and model. Commands change the first pair; the
    // last case of the switch exchanges them.
    Storage copy = storage;
    Model modelOfCopy = model;

    for (int step = 0; step < 400; ++step) {
        const int row = pick(1, rows);
        // Three of four heights are small; the others reach up to 1500 rows and so cross many
        // pages.
        const int height = pick(0, 3) ? pick(1, 5) : pick(1, 1500);
        const int column = pick(1, columns);
        const QRect cells(column, row, pick(1, columns), height);
        // Several runs, as a filter leaves them
        QVector<LineRun> runs;
        // Runs span one to three rows and leave at least one row between them, so they are sorted
        // and never touch. The height is at least 1, so there is always a run, and last() is read
        // only after one was added.
        for (int first = row; runs.size() < height && runs.size() < 200; first = runs.last().last + pick(2, 9))
            runs.append({first, first + pick(0, 2)});
        const LineRun some = pick(0, 1) ? LineRun{1, lastColumn} : LineRun{column, column + 1};
        const QRect band(QPoint(some.first, 1), QPoint(some.last, lastRow));

        switch (pick(0, 8)) {
        // Entries in the removed rows have to leave the model first; what then remains in the band
        // moves up by the removed rows before it. With runs 5 to 6 and 10, row 12 is expected at
        // row 9. Columns outside the band stay.
        case 0: {
            Model removed;
            for (const LineRun &run : runs)
                insertAll(removed, takeInside(model, band & QRect(1, run.first, lastColumn, run.count())));
            Model moved;
            const Model below = takeInside(model, band);
            const ClosedGaps gaps(runs);
            for (auto it = below.cbegin(); it != below.cend(); ++it)
                moved.insert({it.key().first - gaps.before(it.key().first), it.key().second}, it.value());
            insertAll(model, moved);
            QCOMPARE(content(storage.removeRows(runs, some)), removed);
            break;
        }
        // The reverse of the removal: runs name the rows as they are after the insertion. With
        // runs 5 to 6 and 10, an entry in row 9 is expected at row 12. The band is emptied first,
        // so that no moved entry hits one still waiting.
        case 1: {
            const Model below = takeInside(model, band);
            const ClosedGaps gaps(runs);
            for (auto it = below.cbegin(); it != below.cend(); ++it)
                model.insert({gaps.afterReturn(it.key().first), it.key().second}, it.value());
            QCOMPARE(storage.insertRows(runs, some).count(), 0);
            break;
        }
        // An exchange replaces the whole rectangle: cells that have no entry in the new data end
        // up empty, and all former entries come back.
        case 2: {
            Storage data;
            Model entries;
            fill(cells, 70, data, entries);
            const Model former = takeInside(model, cells);
            insertAll(model, entries);
            QCOMPARE(content(storage.exchange(cells, data)), former);
            break;
        }
        // Unlike an exchange, this keeps former entries wherever the new data have none.
        case 3: {
            Storage data;
            Model entries;
            fill(cells, pick(1, 100), data, entries);
            insertAll(model, entries);
            storage.insert(data);
            break;
        }
        case 4:
            QCOMPARE(content(storage.take(cells)), takeInside(model, cells));
            break;
        case 5: {
            QVector<int> data, former;
            for (int i = 0; i < height; ++i) {
                // Has to come before the model is written. Empty cells count as 0 in the returned
                // list.
                former.append(model.value({row + i, column}));
                model.insert({row + i, column}, ++datum);
                data.append(datum);
            }
            QCOMPARE(storage.setColumn(column, row, data), former);
            break;
        }
        case 6:
            QCOMPARE(content(storage.removeShiftLeft(cells)), move(model, cells, QPoint(-cells.width(), 0)));
            break;
        case 7: {
            // Moved by four columns while the cells are at most four wide, so the two rectangles
            // never overlap. The upper edge may lie above the first row.
            const QRect beside = cells.translated(columns, pick(-50, 50));
            Model inside = model;
            // takeInside() empties what it is given, so it works on a copy of the model.
            inside = takeInside(inside, cells);
            Model both = model;
            insertAll(inside, takeInside(both, beside));
            QCOMPARE(content(storage.subStorage(QVector<QRect>{cells, beside})), inside);
            // The copy may share pages with this storage; its own comparison below shows whether
            // the change stayed out of it.
            storage.change([](int column, int, int &datum) { datum += column; });
            for (auto it = model.begin(); it != model.end(); ++it)
                it.value() += it.key().second;
            break;
        }
        default:
            // Later commands now work on the other pair. In one of three cases that pair is then
            // copied anew, so that sharing starts again.
            std::swap(storage, copy);
            std::swap(model, modelOfCopy);
            if (pick(0, 2) == 0) {
                copy = storage;
                modelOfCopy = model;
            }
        }

        // However its pages lie, it equals one that is filled anew.
        if (step % 20)
            continue;
        QCOMPARE(content(storage), model);
        QCOMPARE(content(copy), modelOfCopy);
        Storage anew;
        for (auto it = model.cbegin(); it != model.cend(); ++it)
            anew.insert(it.key().second, it.key().first, it.value());
        QVERIFY(anew == storage);
        for (int i = 0; i < 1000; ++i) {
            // Includes row 0 and columns behind the filled ones, for which the default must come
            // back.
            const QPair<int, int> cell(pick(0, rows * 2), pick(1, columns * 2));
            QCOMPARE(storage.lookup(cell.second, cell.first, -1), model.value(cell, -1));
        }
        if (model.isEmpty())
            continue;
        // All data written above are positive, so -1 surely differs and a single changed entry
        // must break the equality.
        anew.insert(model.firstKey().second, model.firstKey().first, -1);
        QVERIFY(anew != storage);
    }
}

void PointStorageTest::limitsOfSheet_data()
{
    QTest::addColumn<QPoint>("cell");
    QTest::addColumn<QRect>("inserted");
    QTest::addColumn<QPoint>("after"); // null: dropped

    QTest::newRow("before too many new columns") << QPoint(2, 3) << QRect(3, 1, lastColumn, lastRow) << QPoint(2, 3);
    // More columns are inserted than fit behind column 3, so the entry has no place left, while
    // one in column 2 isn't touched.
    QTest::newRow("behind too many new columns") << QPoint(3, 3) << QRect(3, 1, lastColumn, lastRow) << QPoint();
    QTest::newRow("last column") << QPoint(lastColumn, 3) << QRect(3, 1, 1, lastRow) << QPoint();
    QTest::newRow("last but one") << QPoint(lastColumn - 1, 3) << QRect(3, 1, 1, lastRow) << QPoint(lastColumn, 3);
}

void PointStorageTest::limitsOfSheet()
{
    QFETCH(QPoint, cell);
    QFETCH(QRect, inserted);
    QFETCH(QPoint, after);
    Storage storage;
    storage.insert(cell.x(), cell.y(), 7);
    const auto dropped = storage.insertShiftRight(inserted);
    QCOMPARE(dropped.count(), after.isNull() ? 1 : 0);
    // For a dropped entry this asks for column 0 and row 0, which is no cell, and expects the
    // default of 0.
    QCOMPARE(storage.lookup(after.x(), after.y()), after.isNull() ? 0 : 7);
}

void PointStorageTest::emptyDatumIsStored()
{
    Storage storage;
    storage.insert(4, 2, 0);
    // The returned 0 could also mean that nothing was found; only the column tells that the entry
    // exists.
    int column = 0;
    QCOMPARE(storage.firstInRow(2, &column), 0);
    QCOMPARE(column, 4);
    QCOMPARE(storage.lookup(4, 2, 9), 0);
    // Row 0 lies before the first row and must give the default instead of reading any page.
    QCOMPARE(storage.lookup(4, 0, 9), 9);
}

void PointStorageTest::copyIsIndependent()
{
    Storage storage;
    storage.insert(1, 1, 1);
    storage.insert(1, 500, 2);
    Storage copy = storage;
    QVERIFY(copy == storage);
    // One entry is overwritten and one taken, in rows far apart; the original must keep both.
    copy.insert(1, 500, 3);
    copy.take(1, 1);
    QCOMPARE(storage.lookup(1, 500), 2);
    QCOMPARE(storage.count(), 2);
    QVERIFY(copy != storage);
}

void PointStorageTest::rowsInOrder()
{
    Storage storage;
    for (const QPoint cell : {QPoint(1, 2), QPoint(2, 2), QPoint(4, 2), QPoint(3, 3), QPoint(2, 5)})
        storage.insert(cell.x(), cell.y(), cell.x() * 10 + cell.y());
    // Data are column times ten plus row, so they tell where they came from: 25 was in column 2 of
    // row 5. Only columns 2 and 3 are taken over, so 12 and 42 are missing.
    const Model expected{{{2, 2}, 25}, {{4, 2}, 22}, {{5, 3}, 33}};
    Storage sorted;
    int target = 2;
    // Row 4 is empty but still uses up a target, so target row 3 stays empty and source row 2 goes
    // to row 4.
    for (int source : {5, 4, 2, 3})
        sorted.appendRow(target++, storage, source, {2, 3});
    QCOMPARE(content(sorted), expected);
}

QTEST_GUILESS_MAIN(PointStorageTest)
#include "PointStorageTest.moc"
