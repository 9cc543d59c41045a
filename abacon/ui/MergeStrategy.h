// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractSelectionStrategy.h"

#include <QRect>

namespace Orvanta::Abacon
{
/// Drags the selection's handle with the middle button over cells that become one.
class MergeStrategy : public AbstractSelectionStrategy
{
public:
    MergeStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers);

    VyUndoCommand *createCommand() override;

private:
    QRect m_start;
};
}
