// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeGeometryCommand.h"

#include <QSet>
#include <VyMarkupShape.h>
#include <VyShapeContainer.h>

ShapeGeometryCommand::ShapeGeometryCommand(const QString &text, const QVector<Change> &changes)
    : VyUndoCommand(text)
    , m_changes(changes)
{
}

void ShapeGeometryCommand::redo()
{
    place(m_changes, &Change::to);
}

void ShapeGeometryCommand::undo()
{
    place(m_changes, &Change::from);
}

void ShapeGeometryCommand::place(const QVector<Change> &changes, QRectF Change::*box)
{
    QVector<QRectF> before;
    QSet<const VyShape *> moved;
    for (const Change &change : changes) {
        before.append(QRectF(change.shape->position(), change.shape->size()));
        moved.insert(change.shape);
        change.shape->setSize((change.*box).size());
        change.shape->setPosition((change.*box).topLeft());
    }
    for (int i = 0; i < changes.size(); ++i) {
        const VyShapeContainer *page = changes[i].shape->parentContainer();
        const auto neighbours = page ? page->shapes() : QList<VyShape *>();
        for (VyShape *neighbour : neighbours) {
            auto *connector = dynamic_cast<VyMarkupShape *>(neighbour);
            if (connector && !moved.contains(connector))
                connector->follow(changes[i].shape, before[i]);
        }
    }
}
