// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Bytes.h"

namespace WordBin
{
/// A table of ascending positions with a record of fixed size between each two of them.
class Plc
{
public:
    Plc() = default;
    Plc(const Bytes &table, int recordSize)
        : m_table(table)
        , m_recordSize(recordSize)
        , m_count(table.size() < 4 ? 0 : (table.size() - 4) / (4 + recordSize))
        , m_recordsAt(4 * (m_count + 1))
    {
    }

    /// Cut off where a position lies before the last one: texts would overlap there, and a small file could hold endless ones.
    static Plc withoutOverlaps(const Bytes &table, int recordSize)
    {
        Plc plc(table, recordSize);
        int last = 0;
        while (last < plc.m_count && plc.position(last) <= plc.position(last + 1))
            ++last;
        plc.m_count = last;
        return plc;
    }

    int count() const { return m_count; }
    /// Of `count() + 1` positions.
    quint32 position(int i) const { return m_table.u32(4 * qint64(i)); }
    Bytes record(int i) const { return m_table.mid(m_recordsAt + qint64(i) * m_recordSize, m_recordSize); }

    /// The last record that starts at or before `position`, -1 when it lies outside.
    int find(quint32 position) const
    {
        int first = 0, last = m_count;
        while (first < last) {
            const int middle = (first + last) / 2;
            if (this->position(middle) <= position)
                first = middle + 1;
            else
                last = middle;
        }
        return position < this->position(m_count) ? first - 1 : -1;
    }

    /// The record that starts exactly at `position`, -1 without one.
    int findExactly(quint32 position) const
    {
        int first = 0, last = m_count;
        while (first < last) {
            const int middle = (first + last) / 2;
            if (this->position(middle) < position)
                first = middle + 1;
            else
                last = middle;
        }
        return first < m_count && this->position(first) == position ? first : -1;
    }

private:
    Bytes m_table;
    int m_recordSize = 0;
    int m_count = 0;
    int m_recordsAt = 0;
};
}
