// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CommentStorage.h"
#include "FusionStorage.h"
#include "NamedAreaStorage.h"
#include "Region.h"
#include "ValidityStorage.h"

#include <QTest>

#include <map>
#include <random>

using namespace Orvanta::Abacon;

// Checks the comment, fusion, named area and validity storages after writes, clears, shifts and
// undo. Two cases use random rectangles and compare the storage with a second way to the same
// state: a plain map of cells, or the same data written one by one. The others use small layouts
// whose answers can be worked out by hand. Undo data are taken before a write but come back from a
// shift itself, and both are written back in list order.
class RectStorageTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void equalsGrid();
    void loadEqualsInsertion();
    void hiddenEntriesGo();
    void rangesCoexist();
    void edgesAndNeighbours();
    void newLinesAreLikeThoseBefore();
};

void RectStorageTest::equalsGrid()
{
    constexpr int side = 20;
    // The fixed seed makes a failing step come again at the same number.
    std::mt19937 random(6);
    const auto pick = [&](int first, int last) { return std::uniform_int_distribution<int>(first, last)(random); };
    CommentStorage storage;
    std::map<std::pair<int, int>, QString> grid;
    const auto differs = [&] {
        for (int row = 1; row <= side; ++row) {
            for (int column = 1; column <= side; ++column) {
                // A cell never written gets an empty string in the map, which equals what the
                // storage returns where it has nothing.
                if (storage.contains(QPoint(column, row)) != grid[{column, row}])
                    return true;
            }
        }
        return false;
    };
    for (int step = 0; step < 1000; ++step) {
        // The start lies within the grid, so trimming never leaves nothing: columns 18 to 25
        // become 18 to 20.
        const QRect rect = QRect(pick(1, side), pick(1, side), pick(1, 8), pick(1, 8)) & QRect(1, 1, side, side);
        // About one write in three has an empty text and so clears.
        const QString text = pick(0, 2) ? QString::number(pick(1, 5)) : QString();
        const auto before = storage.undoData(Region(rect));
        storage.insert(Region(rect), text);
        // Every fifth write is undone and the map left alone, so the storage must be back at its
        // former state. The first pair clears the rectangle, and the rest put back what met it.
        if (step % 5 == 0) {
            for (const auto &pair : before)
                storage.insert(pair.first.toRect(), pair.second);
        } else {
            for (int row = rect.top(); row <= rect.bottom(); ++row) {
                for (int column = rect.left(); column <= rect.right(); ++column)
                    grid[{column, row}] = text;
            }
        }
        if (differs())
            QFAIL(qPrintable(QString("step %1").arg(step)));
    }
    storage.insert(QRect(1, 1, side, side), QString());
    QVERIFY(storage.usedArea().isNull());
}

void RectStorageTest::loadEqualsInsertion()
{
    std::mt19937 random(8);
    const auto pick = [&](int first, int last) { return std::uniform_int_distribution<int>(first, last)(random); };
    QList<QPair<QRegion, QString>> regions;
    CommentStorage inserted;
    for (int i = 0; i < 200; ++i) {
        const QRect rects[] = {QRect(pick(1, 40), pick(1, 40), pick(1, 9), pick(1, 9)), QRect(pick(1, 40), pick(1, 40), pick(1, 9), pick(1, 9))};
        const QString text = i % 7 ? QString::number(i) : QString();
        // Every seventh entry, from the first on, is empty. When loading, it must still hide the
        // earlier entries beneath it, as clearing does when writing one by one.
        regions.append({QRegion(rects[0]) + rects[1], text});
        inserted.insert(rects[0], text);
        inserted.insert(rects[1], text);
    }
    CommentStorage loaded;
    loaded.load(regions);
    // Writing once more shows that a loaded storage can be changed like one filled step by step.
    for (CommentStorage *storage : {&inserted, &loaded})
        storage->insert(QRect(5, 5, 9, 9), "afterwards");
    // The farthest start is 40 and the greatest length 9, so no rectangle reaches beyond 48.
    for (int row = 1; row <= 50; ++row) {
        for (int column = 1; column <= 50; ++column)
            QCOMPARE(loaded.contains(QPoint(column, row)), inserted.contains(QPoint(column, row)));
    }
}

void RectStorageTest::hiddenEntriesGo()
{
    CommentStorage comments;
    const Region all(QRect(1, 1, 9, 9));
    // The last write has i = 99 and leaves "1"; the 99 before it must not remain as hidden
    // entries.
    for (int i = 0; i < 100; ++i)
        comments.insert(QRect(2, 2, 3, 3), QString::number(i % 2));
    QCOMPARE(comments.intersectingPairs(all).size(), 1);
    QCOMPARE(comments.contains(QPoint(3, 3)), QString("1"));
    comments.insert(QRect(1, 1, 9, 9), QString());
    QVERIFY(comments.intersectingPairs(all).isEmpty());

    FusionStorage fusions;
    fusions.insert(QRect(1, 1, 2, 2), true);
    fusions.insert(QRect(1, 1, 1, 1), false);
    // This cell lies outside the cleared rectangle, but a fusion goes as a whole when one of its
    // cells is cleared.
    QVERIFY(!fusions.contains(QPoint(2, 2)));
}

void RectStorageTest::rangesCoexist()
{
    NamedAreaStorage names;
    const Region all(QRect(1, 1, 9, 9));
    names.insert(QRect(2, 2, 2, 2), "part");
    names.insert(QRect(1, 1, 5, 5), "whole");
    QCOMPARE(names.intersectingPairs(all).size(), 2);
    // The new rectangle meets the former one of the same name and takes its place, so there are
    // still two entries. Being written last, it also lies above "whole".
    names.insert(QRect(2, 2, 3, 3), "part"); // has grown
    QCOMPARE(names.intersectingPairs(all).size(), 2);
    QCOMPARE(names.containedPair(QPoint(4, 4)), NamedAreaStorage::Pair(QRect(2, 2, 3, 3), "part"));

    // One that comes back lies below a later one again, also where that lies elsewhere.
    names.insert(QRect(5, 5, 3, 3), "corner");
    // Only "whole" lies on this cell, but the undo data go on with everything written after it,
    // "part" and "corner", so that writing them again restores the order.
    const auto before = names.undoData(Region(QRect(1, 1, 1, 1)));
    names.insert(QRect(1, 1, 1, 1), QString());
    for (const auto &pair : before)
        names.insert(pair.first.toRect(), pair.second);
    QCOMPARE(names.contains(QPoint(5, 5)), QString("corner"));
    // Removal needs the exact rectangle as well as the name.
    names.remove(Region(QRect(5, 5, 3, 3)), "corner");

    names.remove(Region(QRect(1, 1, 5, 5)), "whole");
    QCOMPARE(names.contains(QPoint(1, 1)), QString());

    // Cutting off its first columns and undoing that gives one area, not two.
    const auto lost = names.removeColumns(1, 2);
    // "part" held columns 2 to 4. Without columns 1 and 2 its remaining two columns move to 1 and
    // 2.
    QCOMPARE(names.intersectingPairs(all).first().first, QRectF(1, 2, 2, 3));
    // This moves the piece to columns 3 and 4. The lost pair holds the whole former rectangle,
    // which meets the piece and replaces it because the name is the same.
    names.insertColumns(1, 2);
    for (const auto &pair : lost)
        names.insert(pair.first.toRect(), pair.second);
    QCOMPARE(names.intersectingPairs(all), QList<NamedAreaStorage::Pair>({{QRect(2, 2, 3, 3), "part"}}));
}

void RectStorageTest::edgesAndNeighbours()
{
    CommentStorage comments;
    comments.insert(QRect(3, 2, 2, 3), "a");
    comments.insert(QRect(9, 3, 1, 1), "b");
    QCOMPARE(comments.nextColumn(0, 3), 3);
    // The next column may belong to the same rectangle: "a" covers columns 3 and 4.
    QCOMPARE(comments.nextColumn(3, 3), 4);
    QCOMPARE(comments.nextColumn(4, 3), 9);
    QCOMPARE(comments.nextColumn(4, 4), 0);
    QCOMPARE(comments.nextRow(3, 0), 2);
    QCOMPARE(comments.nextRow(3, 4), 0);
    QCOMPARE(comments.nextRowEdge(1), 2);
    QCOMPARE(comments.nextRowEdge(2), 3);
    // "a" ends in row 4, so the edge is the row after it.
    QCOMPARE(comments.nextRowEdge(4), 5);
    QCOMPARE(comments.nextRowEdge(5), 0);
}

void RectStorageTest::newLinesAreLikeThoseBefore()
{
    Validity number, text;
    number.setRestriction(Validity::Number);
    text.setRestriction(Validity::Text);
    for (const bool areColumns : {false, true}) {
        // Swapping the coordinates lets the same layout serve for inserted rows and inserted
        // columns.
        const auto place = [=](int along, int across) { return areColumns ? QPoint(along, across) : QPoint(across, along); };
        const auto cells = [=](int first, int last, int across) { return QRect(place(first, across), place(last, across)); };
        ValidityStorage rules;
        rules.insert(cells(1, 9, 1), number); // at once
        rules.insert(cells(1, 4, 2), number); // bit by bit
        rules.insert(cells(5, 9, 2), number);
        rules.insert(cells(1, 4, 3), number);
        rules.insert(cells(5, 9, 3), text);
        rules.insert(cells(5, 9, 4), text);
        areColumns ? rules.insertColumns(5, 2) : rules.insertRows(5, 2);
        for (const int line : {5, 6}) {
            QCOMPARE(rules.contains(place(line, 1)), number);
            QCOMPARE(rules.contains(place(line, 2)), number);
            // Number lies before the gap and text behind it; the side before decides.
            QCOMPARE(rules.contains(place(line, 3)), number);
            // Nothing lies before the gap here, so the rule behind it must not spread into it.
            QVERIFY(rules.contains(place(line, 4)).isEmpty());
        }
    }
}

QTEST_GUILESS_MAIN(RectStorageTest)
#include "RectStorageTest.moc"
