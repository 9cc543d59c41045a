// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ReferenceEdit.h"

#include <memory>

namespace Orvanta::Abacon
{
/**
 * What the references of a workbook have followed, one after the other: lines that came or went, cells that were cut and pasted, and
 * new names of sheets.
 *
 * Formulas on the clipboard miss all that. They hold what there was when they were written, and catch up when they are pasted. So do
 * those in dialogs (HeldFormula).
 */
class ABACONODF_EXPORT ReferenceEdits
{
public:
    void add(const std::shared_ptr<const ReferenceEdit> &edit) { m_edits.append(edit); }
    void remove(const std::shared_ptr<const ReferenceEdit> &edit) { m_edits.removeAll(edit); }
    bool isEmpty() const { return m_edits.isEmpty(); }

    /// What leads from there to here; what was undone since then counts, too.
    ReferenceEdits since(const ReferenceEdits &former) const;
    /// For the clipboard, from which the cells that have moved may come.
    ReferenceEdits withoutMoves() const;

    /// The expression of a formula that goes on to read what it read on the sheet.
    QString sameCells(const Formula &formula, const Sheet *sheet) const;
    /**
     * The expression of a formula that has been copied to this cell, and reads there what it would have read if it had been pasted
     * at once. Only within its sheet, and in new cells, relative references stay at their distance.
     */
    QString copied(const Formula &formula, const Cell &place) const;
    /// The same for a rule, which belongs to no cell.
    QString copiedRule(const Formula &formula) const { return copied(formula, Cell()); }
    QString link(QString link, Sheet *sheet) const;
    /// Where a cell lies now, for those who go through cells while people work on; null if it has gone.
    QPoint presentPlace(const QPoint &cell, Sheet *sheet) const;
    /// The same for many; those that have gone are left out.
    Region presentPlace(const Region &cells) const;
    /// Whether formulas with this one's program become one again.
    bool copiesAlike(const Formula &formula) const;

private:
    QPoint formerPlace(const Cell &cell) const;

    QVector<std::shared_ptr<const ReferenceEdit>> m_edits;
};
}
