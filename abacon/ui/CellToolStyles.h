// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellToolBasePrivate.h"
#include "StyleCommand.h"

namespace Orvanta::Abacon
{
/// One command that gives the selected cells what `change` sets.
template<typename Change>
void CellToolBase::changeStyle(const QString &text, const Change &change)
{
    auto command = std::make_unique<StyleCommand>();
    change(*command);
    run(std::move(command), text);
}
}
