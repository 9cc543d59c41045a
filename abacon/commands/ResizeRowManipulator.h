// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Gives all rows of the region one height.
class ABACONCOMMON_EXPORT ResizeRowManipulator : public AbstractRegionCommand
{
public:
    explicit ResizeRowManipulator(VyUndoCommand *parent = nullptr);

    void setSize(double points) { m_size = points; }

protected:
    bool mainProcessing() override;

private:
    double m_size = 0;
};
}
