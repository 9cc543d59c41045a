// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomDocument>
#include <QSizeF>
#include <VyUndoCommand.h>

class VyMarkupShape;

/// Writes another text into a shape.
class ShapeTextCommand : public VyUndoCommand
{
public:
    ShapeTextCommand(VyMarkupShape *shape, const QString &text);

    void redo() override;
    void undo() override;

private:
    VyMarkupShape *m_shape;
    QString m_text;
    QDomDocument m_before; // with the look of all words
    QSizeF m_sizeBefore;
};
