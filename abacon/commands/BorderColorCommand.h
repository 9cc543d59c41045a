// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

#include <QColor>

namespace Orvanta::Abacon
{
/// Gives the borders that cells have another colour.
class ABACONCOMMON_EXPORT BorderColorCommand : public AbstractRegionCommand
{
public:
    BorderColorCommand();

    void setColor(const QColor &color) { m_color = color; }
    bool changesOnlyLook() const override { return true; }

protected:
    bool mainProcessing() override;

private:
    QColor m_color;
};
}
