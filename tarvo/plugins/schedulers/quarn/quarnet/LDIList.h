// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QSet>
#include <QVector>

namespace Quarn
{
class Task;

/// The start or the end of a task, as a place on a walk through the dependencies.
struct LDIEntry {
    const Task *task = nullptr;
    bool atEnd = false;

    bool operator==(const LDIEntry &other) const { return task == other.task && atEnd == other.atEnd; }
    bool operator!=(const LDIEntry &other) const { return !(*this == other); }
};

inline uint qHash(const LDIEntry &entry, uint seed = 0)
{
    return ::qHash(entry.task, seed) ^ uint(entry.atEnd);
}

/// The places of a walk in their order: the way to where it stands, or all that is known to lie on no loop.
class LDIList
{
public:
    void append(const LDIEntry &entry)
    {
        m_entries.append(entry);
        m_known.insert(entry);
    }
    LDIEntry takeLast()
    {
        m_known.remove(m_entries.last());
        return m_entries.takeLast();
    }
    bool contains(const LDIEntry &entry) const { return m_known.contains(entry); }
    int count() const { return m_entries.size(); }
    auto begin() const { return m_entries.begin(); }
    auto end() const { return m_entries.end(); }

private:
    QVector<LDIEntry> m_entries;
    QSet<LDIEntry> m_known;
};
}
