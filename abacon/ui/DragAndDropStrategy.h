// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractSelectionStrategy.h"

namespace Orvanta::Abacon
{
/// Carries a copy of the selected cells away. Released where it was pressed, it selects that cell.
class DragAndDropStrategy : public AbstractSelectionStrategy
{
public:
    DragAndDropStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers);

    void handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers modifiers) override;
    VyUndoCommand *createCommand() override;
    bool dragStarted() const { return m_started; }

private:
    const QPoint m_pressed;
    bool m_started = false;
};
}
