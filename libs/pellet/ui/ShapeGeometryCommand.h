// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QRectF>
#include <QVector>
#include <VyUndoCommand.h>

class VyShape;

/// Moves and resizes shapes, in one step. Connectors go along.
class ShapeGeometryCommand : public VyUndoCommand
{
public:
    struct Change {
        VyShape *shape;
        QRectF from; // place and size before the shape is rotated
        QRectF to;
    };

    ShapeGeometryCommand(const QString &text, const QVector<Change> &changes);

    void redo() override;
    void undo() override;

    /// `box` says which of the two they get.
    static void place(const QVector<Change> &changes, QRectF Change::*box);

private:
    QVector<Change> m_changes;
};
