// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RepeatedRowStorage.h"

#include <QRect>

namespace Orvanta::Abacon
{
int RepeatedRowStorage::firstIdenticalRow(int row) const
{
    const auto run = m_equalsPrevious.run(row);
    return run.value ? run.first - 1 : row;
}

int RepeatedRowStorage::rowRepeat(int row) const
{
    const auto below = m_equalsPrevious.run(row + 1);
    return (below.value ? below.last : row) - firstIdenticalRow(row) + 1;
}

void RepeatedRowStorage::setRowRepeat(int firstRow, int count)
{
    splitRowRepeat(firstRow);
    m_equalsPrevious.set(firstRow + 1, firstRow + count - 1, true);
    splitRowRepeat(firstRow + count);
}

void RepeatedRowStorage::splitRowRepeat(int row)
{
    m_equalsPrevious.set(row, row, false);
}

void RepeatedRowStorage::insertRows(int row, int count)
{
    m_equalsPrevious.insert(row, count, true);
    splitRowRepeat(row);
    splitRowRepeat(row + count);
}

void RepeatedRowStorage::removeRows(int row, int count)
{
    m_equalsPrevious.remove(row, count);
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

void RepeatedRowStorage::insertShiftDown(const QRect &rect)
{
    RepeatedRowStorage moved = *this;
    moved.insertRows(rect.top(), rect.height());
    intersect(moved);
}

void RepeatedRowStorage::removeShiftUp(const QRect &rect)
{
    RepeatedRowStorage moved = *this;
    moved.removeRows(rect.top(), rect.height());
    intersect(moved);
}

void RepeatedRowStorage::intersect(const RepeatedRowStorage &other)
{
    for (int row = 1; row <= lastRow;) {
        const auto run = other.m_equalsPrevious.run(row);
        if (!run.value)
            m_equalsPrevious.set(run.first, run.last, false);
        row = run.last + 1;
    }
}
}
