// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconodf_export.h"

#include <QVector>

namespace Orvanta::Abacon
{
/// Rows or columns that can be folded away together.
struct LineGroup {
    int first;
    int last;
    bool isOpen;
};

/**
 * The outline of a sheet's rows or columns.
 *
 * Groups lie inside one another or apart, never across. They are kept in the
 * order in which they begin, outer ones first.
 */
class ABACONODF_EXPORT LineGroups
{
public:
    const QVector<LineGroup> &groups() const { return m_groups; }

    /// Adds a group behind or inside the one added last.
    void add(const LineGroup &group) { m_groups.append(group); }
    void setLast(int group, int last) { m_groups[group].last = last; }

    /// A group with lines before and behind the new ones grows; one that is folded away also at its start, where new lines come hidden.
    void insertLines(int position, int count);
    /// Groups that lose all their lines vanish.
    void removeLines(int position, int count);

private:
    QVector<LineGroup> m_groups;
};
}
