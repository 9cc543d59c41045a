// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReferenceEdits.h"

namespace Orvanta::Abacon
{
/**
 * Cells that have been cut.
 *
 * Their contents are on the clipboard, marked as these. Whatever comes, goes or is renamed meanwhile, the workbook knows
 * where the cells would lie, and how their formulas would read: when they are pasted, everything follows them from there.
 * What is pasted after that is a copy.
 */
class ABACONODF_EXPORT CutCells
{
public:
    CutCells() = default;
    /// `references`: what those of the workbook have followed so far.
    CutCells(const QString &mark, const Region &cells, const ReferenceEdits &references)
        : m_mark(mark), m_cells(cells), m_references(references) { }

    const QString &mark() const { return m_mark; }
    bool arePasted() const { return m_arePasted; }
    void setPasted()
    {
        m_arePasted = true;
        m_cells = Region();
    }
    /// Empty once they are pasted, or their place has gone or fallen apart.
    const Region &cells() const { return m_cells; }

    void follow(const QString &sheetName, const LineChange &change, const QPair<int, int> &cross);
    const ReferenceEdits &references() const { return m_references; }

private:
    QString m_mark;
    bool m_arePasted = false;
    Region m_cells;
    ReferenceEdits m_references;
};
}
