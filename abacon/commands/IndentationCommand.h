// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Indents texts by one step more, or with setReverse() less.
class ABACONCOMMON_EXPORT IndentationCommand : public AbstractRegionCommand
{
public:
    IndentationCommand();

    void setReverse(bool reverse) override;
    bool changesOnlyLook() const override { return true; }

protected:
    bool mainProcessing() override;
};
}
