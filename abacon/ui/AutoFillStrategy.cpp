// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AutoFillStrategy.h"

#include "AutoFillCommand.h"
#include "CarryOut.h"
#include "Selection.h"

using namespace Orvanta::Abacon;

// Fills cells by dragging the selection's handle. The constructor keeps the marked range as the
// source, the base class lets the selection follow the pointer, and createCommand() derives the
// target from source and cursor and has it filled.
AutoFillStrategy::AutoFillStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers)
    : AbstractSelectionStrategy(cellTool, documentPos, modifiers)
{
    // Has to come before the source is read, which is then normalized: stretched() relies on left
    // not exceeding right.
    selectFromTopLeft();
    m_source = selection()->marked().lastRange();
}

/// Whoever drags only down fills only these columns, however far merged cells widen what is marked meanwhile.
static QRect stretched(const QRect &source, const QPoint &cell)
{
    // With a source of column 2, rows 2 to 3, and the cursor at column 2, row 6, only the bottom
    // moves: the target is column 2, rows 2 to 6.
    QRect target = source;
    if (cell.x() > source.right())
        target.setRight(cell.x());
    else if (cell.x() < source.left())
        target = QRect(QPoint(cell.x(), target.top()), QPoint(source.left(), target.bottom()));
    if (cell.y() > source.bottom())
        target.setBottom(cell.y());
    else if (cell.y() < source.top())
        target = QRect(QPoint(target.left(), cell.y()), QPoint(target.right(), source.top()));
    return target;
}

VyUndoCommand *AutoFillStrategy::createCommand()
{
    const QRect target = stretched(m_source, selection()->cursor());
    // The cursor ended inside the source, so there is nothing to fill.
    if (target == m_source)
        return nullptr;
    auto command = std::make_unique<AutoFillCommand>();
    command->setSourceRange(m_source);
    command->setTargetRange(target);
    // The command is handed over here, so the null returned below leaves the caller nothing to
    // carry out.
    carryOut(std::move(command), Region(target, selection()->activeSheet()));
    return nullptr;
}
