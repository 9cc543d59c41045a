// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Shows one decimal more, or with setReverse() less. Columns that say nothing of decimals begin with those that are seen.
class ABACONCOMMON_EXPORT PrecisionCommand : public AbstractRegionCommand
{
public:
    PrecisionCommand();

    void setReverse(bool reverse) override;
    bool changesOnlyLook() const override { return true; }

protected:
    bool mainProcessing() override;

private:
    QVector<QPair<QRect, int>> shownDecimals() const;
    int shownDecimals(int column) const;
};
}
