// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PointStorage.h"

#include <QMap>
#include <QTest>

#include <random>

using namespace Orvanta::Abacon;

class PointStorageTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void equalsMap_data();
    void equalsMap();
    void limitsOfSheet_data();
    void limitsOfSheet();
    void emptyDatumIsStored();
    void copyIsIndependent();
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

Model content(const Storage::UndoPairs &pairs)
{
    Model model;
    for (const auto &pair : pairs)
        model.insert({pair.first.y(), pair.first.x()}, pair.second);
    return model;
}

/// Moves the entries at and behind the rectangle; those that get lost are returned.
Model move(Model &model, const QRect &rect, QPoint distance)
{
    Model moved;
    Model lost;
    for (auto it = model.cbegin(); it != model.cend(); ++it) {
        const QPoint cell(it.key().second, it.key().first);
        const bool inLine = distance.x() ? cell.y() >= rect.top() && cell.y() <= rect.bottom() && cell.x() >= rect.left()
                                         : cell.x() >= rect.left() && cell.x() <= rect.right() && cell.y() >= rect.top();
        const QPoint target = inLine ? cell + distance : cell;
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
        const QRect rect(cell, QSize(pick(1, 3), pick(1, 3)));
        const int operation = pick(0, 99);
        if (step % 40 == 0) {
            const int count = std::min(pick(0, 150), lastRow - cell.y() + 1);
            QVector<int> data, former;
            for (int i = 0; i < count; ++i) {
                const QPair<int, int> place(cell.y() + i, cell.x());
                former.append(model.value(place));
                data.append(10000 + i);
                model.insert(place, data.last());
            }
            QCOMPARE(storage.setColumn(cell.x(), cell.y(), data), former);
        }
        if (operation < 80) {
            QCOMPARE(storage.insert(cell.x(), cell.y(), step), model.value(key));
            model.insert(key, step);
        } else if (operation < 92) {
            QCOMPARE(storage.take(cell.x(), cell.y(), -1), model.contains(key) ? model.take(key) : -1);
        } else if (operation == 92) {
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
        QCOMPARE(storage.rows(), model.isEmpty() ? 0 : model.lastKey().first);
        if (step % 50)
            continue;
        QCOMPARE(content(storage), model);

        // What the walks find must be what a look at all cells finds.
        int right = 0, left = 0, below = 0, above = 0, columns = 0;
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
        int found = -1;
        QCOMPARE(storage.columns(), columns);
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
            if (part.contains(it.key().second, it.key().first))
                inside.insert({it.key().first - part.top() + 1, it.key().second - part.left() + 1}, it.value());
        }
        QCOMPARE(content(storage.subStorage(QVector<QRect>{part}, false)), inside);
    }
}

void PointStorageTest::limitsOfSheet_data()
{
    QTest::addColumn<QPoint>("cell");
    QTest::addColumn<QRect>("inserted");
    QTest::addColumn<QPoint>("after"); // null: dropped

    QTest::newRow("before too many new columns") << QPoint(2, 3) << QRect(3, 1, lastColumn, lastRow) << QPoint(2, 3);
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
    QCOMPARE(dropped.size(), after.isNull() ? 1 : 0);
    QCOMPARE(storage.lookup(after.x(), after.y()), after.isNull() ? 0 : 7);
}

void PointStorageTest::emptyDatumIsStored()
{
    Storage storage;
    storage.insert(4, 2, 0);
    int column = 0;
    QCOMPARE(storage.firstInRow(2, &column), 0);
    QCOMPARE(column, 4);
    QCOMPARE(storage.lookup(4, 2, 9), 0);
    QCOMPARE(storage.lookup(4, 0, 9), 9);
}

void PointStorageTest::copyIsIndependent()
{
    Storage storage;
    storage.insert(1, 1, 1);
    storage.insert(1, 500, 2);
    Storage copy = storage;
    QVERIFY(copy == storage);
    copy.insert(1, 500, 3);
    copy.take(1, 1);
    QCOMPARE(storage.lookup(1, 500), 2);
    QCOMPARE(storage.count(), 2);
    QVERIFY(copy != storage);
}

QTEST_GUILESS_MAIN(PointStorageTest)
#include "PointStorageTest.moc"
