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

    void handleMouseMove(const QPointF &documentPos, Qt::KeyboardModifiers modifiers) override;

private:
    void pickReference(const QPointF &point, Qt::KeyboardModifiers modifiers);

    bool m_isRemoval = false; ///< of the pressed cell; there is no range then that could grow
};
}
