// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ShowSheetCommand.h"

namespace Orvanta::Abacon
{
class HideSheetCommand : public ShowSheetCommand
{
public:
    explicit HideSheetCommand(const Sheet *sheet)
        : ShowSheetCommand(sheet, nullptr, true) { }
};
}
