// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeAnchorCommand.h"

#include <ShapeApplicationData.h>

#include <KLocalizedString>

using namespace Orvanta::Abacon;

ShapeAnchorCommand::ShapeAnchorCommand(const QVector<ShapeApplicationData *> &shapes, bool toCell)
    : m_shapes(shapes)
    , m_toCell(toCell)
{
    setText(i18nc("(qtundo-format)", "Change Anchor"));
}

void ShapeAnchorCommand::redo()
{
    for (ShapeApplicationData *shape : m_shapes)
        shape->setAnchoredToCell(m_toCell);
}

void ShapeAnchorCommand::undo()
{
    for (ShapeApplicationData *shape : m_shapes)
        shape->setAnchoredToCell(!m_toCell);
}
