// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SelectionStrategy.h"

namespace Orvanta::Abacon
{
/// Pastes what was marked last in any program where the middle button is released.
class PasteStrategy : public SelectionStrategy
{
public:
    using SelectionStrategy::SelectionStrategy;

    VyUndoCommand *createCommand() override;
};
}
