// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RepeatedRowStorage.h"

#include <QRect>

namespace Orvanta::Abacon
{
// Keeps a flag for each row that tells whether it equals the one above, stored as runs. A group is
// thus a row without the flag and the flagged rows after it: flags on 6 to 10 make the group 5 to
// 10. Changes go through changed(), which copies the runs first if another storage shares them.
RunMap<bool> &RepeatedRowStorage::changed()
{
    if (m_equalsPrevious.use_count() > 1)
        m_equalsPrevious = std::make_shared<RunMap<bool>>(*m_equalsPrevious);
    return *m_equalsPrevious;
}

int RepeatedRowStorage::firstIdenticalRow(int row) const
{
    const auto run = equalsPrevious().run(row);
    return run.value ? run.first - 1 : row;
}

int RepeatedRowStorage::rowRepeat(int row) const
{
    const auto below = equalsPrevious().run(row + 1);
    return (below.value ? below.last : row) - firstIdenticalRow(row) + 1;
}

void RepeatedRowStorage::setRowRepeat(int firstRow, int count)
{
    splitRowRepeat(firstRow);
    // The first row keeps no flag, as it begins the group; with a count of 1 this range is empty.
    changed().set(firstRow + 1, firstRow + count - 1, true);
    splitRowRepeat(firstRow + count);
}

void RepeatedRowStorage::splitRowRepeat(int row)
{
    if (equalsPrevious().run(row).value)
        changed().set(row, row, false);
}

void RepeatedRowStorage::insertRows(int row, int count)
{
    changed().insert(row, count, true);
    // The new rows form one group of their own, cut off from the rows on both sides.
    splitRowRepeat(row);
    splitRowRepeat(row + count);
}

void RepeatedRowStorage::removeRows(int row, int count)
{
    changed().remove(row, count);
    splitRowRepeat(row);
}

void RepeatedRowStorage::insertShiftRight(const QRect &rect)
{
    splitRowRepeat(rect.top());
    splitRowRepeat(rect.bottom() + 1);
}

void RepeatedRowStorage::removeShiftLeft(const QRect &rect)
{
    insertShiftRight(rect);
}

void RepeatedRowStorage::insertRows(const QVector<LineRun> &rows, const LineRun &columns)
{
    RepeatedRowStorage moved = *this;
    for (const LineRun &run : rows)
        moved.insertRows(run.first, run.count());
    follow(moved, columns);
}

void RepeatedRowStorage::removeRows(const QVector<LineRun> &rows, const LineRun &columns)
{
    RepeatedRowStorage moved = *this;
    // Going from the last run to the first keeps the positions of the others valid.
    for (auto run = rows.crbegin(); run != rows.crend(); ++run)
        moved.removeRows(run->first, run->count());
    follow(moved, columns);
}

void RepeatedRowStorage::follow(const RepeatedRowStorage &moved, const LineRun &columns)
{
    // If only some columns move, rows stay together only if they were equal both before and after
    // the move.
    if (columns.count() == lastColumn)
        *this = moved;
    else
        intersect(moved);
}

void RepeatedRowStorage::intersect(const RepeatedRowStorage &other)
{
    for (int row = 1; row <= lastRow;) {
        const auto run = other.equalsPrevious().run(row);
        if (!run.value)
            changed().set(run.first, run.last, false);
        row = run.last + 1;
    }
}
}
