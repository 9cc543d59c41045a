// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

#include <Validity.h>

namespace Orvanta::Abacon
{
/// A rule for what may be typed into the cells; an empty one takes them away.
class ABACONCOMMON_EXPORT ValidityCommand : public AbstractRegionCommand
{
public:
    void setValidity(const Validity &validity);

protected:
    bool mainProcessing() override;

private:
    Validity m_validity;
};
}
