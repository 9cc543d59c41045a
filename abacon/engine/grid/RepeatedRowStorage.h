// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Limits.h"
#include "LineRun.h"
#include "RunMap.h"
#include "abaconodf_export.h"

#include <memory>

class QRect;

namespace Orvanta::Abacon
{
/**
 * Groups of consecutive rows that are known to be equal.
 *
 * It never looks at cells: loaders tell what is equal, and every change of a
 * cell splits the group. A row in no group is a group of one.
 *
 * Copies share their data until one of them changes.
 */
class ABACONODF_EXPORT RepeatedRowStorage
{
public:
    int rowRepeat(int row) const; ///< the size of the row's whole group
    int firstIdenticalRow(int row) const; ///< the first row of that group

    void setRowRepeat(int firstRow, int count);
    void splitRowRepeat(int row); ///< lets a group begin at the row

    void insertRows(int row, int count);
    void removeRows(int row, int count);
    void insertShiftRight(const QRect &rect);
    void removeShiftLeft(const QRect &rect);
    // Many at once, of all columns or some, in ascending order.
    void insertRows(const QVector<LineRun> &rows, const LineRun &columns);
    void removeRows(const QVector<LineRun> &rows, const LineRun &columns);

private:
    /// Leaves together only what is together in both.
    void intersect(const RepeatedRowStorage &other);
    /// The rows have moved so, in these columns.
    void follow(const RepeatedRowStorage &moved, const LineRun &columns);

    const RunMap<bool> &equalsPrevious() const { return *m_equalsPrevious; }
    RunMap<bool> &changed(); ///< the same, no longer shared

    std::shared_ptr<RunMap<bool>> m_equalsPrevious = std::make_shared<RunMap<bool>>(lastRow, false);
};
}
