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
    {
    }

    int count() const { return m_count; }
    /// Of `count() + 1` positions.
    quint32 position(int i) const { return m_table.u32(4 * qint64(i)); }
    Bytes record(int i) const { return m_table.mid(4 * qint64(m_count + 1) + qint64(i) * m_recordSize, m_recordSize); }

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
};
}
