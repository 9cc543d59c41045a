// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractSelectionStrategy.h"

namespace Orvanta::Abacon
{
/// Selects cells, or picks them for a formula.
class SelectionStrategy : public AbstractSelectionStrategy
{
public:
    SelectionStrategy(CellToolBase *cellTool, const QPointF &documentPos, Qt::KeyboardModifiers modifiers);

private:
    void pickReference(const QPointF &point, Qt::KeyboardModifiers modifiers);
};
}
