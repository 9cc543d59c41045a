// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReferenceEdit.h"

#include <memory>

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
    CutCells(const QString &mark, const Region &cells)
        : m_mark(mark), m_cells(cells) { }

    const QString &mark() const { return m_mark; }
    /// Empty once their place has gone or fallen apart.
    const Region &cells() const { return m_cells; }

    void follow(const QString &sheetName, const LineChange &change, const QPair<int, int> &cross);
    void follow(const ReferenceEdit &edit) { m_edits.append(std::make_shared<const ReferenceEdit>(edit)); }
    bool hasEdits() const { return !m_edits.isEmpty(); }
    /// What a formula that was among the cells says now.
    void update(Formula &formula) const;

private:
    QString m_mark;
    Region m_cells;
    QVector<std::shared_ptr<const ReferenceEdit>> m_edits;
};
}
