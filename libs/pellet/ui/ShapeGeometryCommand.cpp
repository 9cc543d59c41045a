// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeGeometryCommand.h"

#include <VyShape.h>

ShapeGeometryCommand::ShapeGeometryCommand(const QString &text, const QVector<Change> &changes)
    : VyUndoCommand(text)
    , m_changes(changes)
{
}

void ShapeGeometryCommand::redo()
{
    for (const Change &change : qAsConst(m_changes))
        place(change.shape, change.to);
}

void ShapeGeometryCommand::undo()
{
    for (const Change &change : qAsConst(m_changes))
        place(change.shape, change.from);
}

void ShapeGeometryCommand::place(VyShape *shape, const QRectF &box)
{
    shape->setSize(box.size());
    shape->setPosition(box.topLeft());
}
