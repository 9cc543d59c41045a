// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReferenceEdits.h"

namespace Orvanta::Abacon
{
/**
 * Cells that have been cut and not yet pasted.
 *
 * Their contents are on the clipboard, marked as these. Whatever comes, goes or is renamed meanwhile, the workbook knows
 * where the cells would lie, and how their formulas would read: when they are pasted, everything follows them from there.
 */
class ABACONODF_EXPORT CutCells
{
public:
    CutCells() = default;
    /// `references`: what those of the workbook have followed so far.
    CutCells(const QString &mark, const Region &cells, const ReferenceEdits &references)
        : m_mark(mark), m_cells(cells), m_references(references) { }

    const QString &mark() const { return m_mark; }
    /// Empty once their place has gone or fallen apart.
    const Region &cells() const { return m_cells; }

    void follow(const QString &sheetName, const LineChange &change, const QPair<int, int> &cross);
    const ReferenceEdits &references() const { return m_references; }

private:
    QString m_mark;
    Region m_cells;
    ReferenceEdits m_references;
};
}
