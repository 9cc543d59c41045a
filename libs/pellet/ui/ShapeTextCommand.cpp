// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeTextCommand.h"

#include <KLocalizedString>
#include <VyMarkupShape.h>

// Changes a shape's text. Each redo notes markup and size first, as undo() restores the whole
// markup, not just the text, and then the size.
ShapeTextCommand::ShapeTextCommand(VyMarkupShape *shape, const QString &text)
    : VyUndoCommand(i18nc("(qtundo-format)", "Change Text"))
    , m_shape(shape)
    , m_text(text)
{
}

void ShapeTextCommand::redo()
{
    m_before = m_shape->markup();
    m_sizeBefore = m_shape->size();
    m_shape->setText(m_text);
}

void ShapeTextCommand::undo()
{
    m_shape->setMarkup(m_before);
    m_shape->setSize(m_sizeBefore);
}
