// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeGeometryCommand.h"

#include <algorithm>
#include <QSet>
#include <VyMarkupShape.h>
#include <VyShapeContainer.h>

// Puts shapes into one of two stored boxes: redo() and undo() differ only in the member that they
// hand to place(). That moves the shapes first and then lets the connectors beside them follow.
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

/// It goes where its shapes go: nobody can pull it off one that stays.
static bool isHeld(const VyShape *shape, const QSet<const VyShape *> &moved)
{
    const auto *connector = dynamic_cast<const VyMarkupShape *>(shape);
    if (!connector || !connector->isConnector() || !shape->parentContainer())
        return false;
    const auto others = shape->parentContainer()->shapes();
    // A connector moved along with only one of its two shapes is held by the other.
    return std::any_of(others.begin(), others.end(), [&](const VyShape *other) { return !moved.contains(other) && connector->endsAt(other); });
}

void ShapeGeometryCommand::place(const QVector<Change> &changes, QRectF Change::*box)
{
    QSet<const VyShape *> moved;
    for (const Change &change : changes)
        moved.insert(change.shape);
    QVector<QPair<const VyShape *, QRectF>> before;
    QSet<const VyShape *> held;
    for (const Change &change : changes) {
        if (isHeld(change.shape, moved)) {
            held.insert(change.shape);
            continue;
        }
        // Noted before the change, because follow() needs the old box.
        before.append({change.shape, QRectF(change.shape->position(), change.shape->size())});
        change.shape->setSize((change.*box).size());
        change.shape->setPosition((change.*box).topLeft());
    }
    // Held connectors no longer count as moved, so the loop below lets them follow like any other.
    moved.subtract(held);
    // A second loop, so that each connector follows when all shapes have reached their new places.
    for (const auto &shape : qAsConst(before)) {
        const VyShapeContainer *page = shape.first->parentContainer();
        const auto neighbours = page ? page->shapes() : QList<VyShape *>();
        for (VyShape *neighbour : neighbours) {
            auto *connector = dynamic_cast<VyMarkupShape *>(neighbour);
            if (connector && !moved.contains(connector))
                connector->follow(shape.first, shape.second);
        }
    }
}
