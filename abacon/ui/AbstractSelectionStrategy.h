// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyInteractionStrategy.h>

#include <QPoint>
#include <QPointF>

namespace Orvanta::Abacon
{
class CellToolBase;
class Selection;

/// What all interactions with cells do: the selection follows the pointer. Points are those of the tool.
class AbstractSelectionStrategy : public VyInteractionStrategy
{
public:
    AbstractSelectionStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers);

    void handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers modifiers) override;
    VyUndoCommand *createCommand() override;
    void endInteraction(Qt::KeyboardModifiers modifiers) override;

    /// The small square at the end of the selection, from which cells are filled.
    static bool isOnSelectionHandle(const CellToolBase &tool, const QPointF &point);
    /// The one at the end of a formula's reference.
    static bool isOnReferenceHandle(const CellToolBase &tool, const QPointF &point);

protected:
    CellToolBase *cellTool() const { return m_cellTool; }
    Selection *selection() const;
    /// Whose corner the dragged handle is at, if there is one, or the pointer: most of a handle lies over the cell's neighbours.
    QPoint cellUnder(const QPointF &point) const;
    /// The last range, with its top left corner as the fixed one, so that it grows at the handle.
    void selectFromTopLeft();

private:
    CellToolBase *const m_cellTool;
    QPointF m_overlap; ///< of the dragged handle
};
}
