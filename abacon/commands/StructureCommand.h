// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Lets cells, columns or rows come or go. That moves cells far beyond the region, so a protected sheet refuses it, and so do
/// merged cells and arrays that would fall apart.
class ABACONCOMMON_EXPORT StructureCommand : public AbstractRegionCommand
{
public:
    using AbstractRegionCommand::AbstractRegionCommand;

    bool isApproved() const override;
    bool movesCells() const override { return true; }

    /// Tells the user if something would fall apart when the cells come, or go, and those behind them move in this direction.
    static bool keepsWhole(const Sheet *sheet, const QRect &cells, Qt::Orientation direction, bool isRemoval);

protected:
    virtual Qt::Orientation direction() const = 0;
    /// What comes or goes.
    virtual QVector<QRect> blocks() const = 0;

private:
    static bool staysOnSheet(const Sheet *sheet, const QRect &inserted, Qt::Orientation direction);
};
}
