// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractSelectionStrategy.h"

#include <QRect>

namespace Orvanta::Abacon
{
/// Drags the selection's handle over cells that go on with what the selected ones begin.
class AutoFillStrategy : public AbstractSelectionStrategy
{
public:
    AutoFillStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers);

    VyUndoCommand *createCommand() override;

private:
    QRect m_source;
};
}
