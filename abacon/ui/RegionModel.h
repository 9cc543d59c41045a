// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <SheetModel.h>

#include <QRect>

namespace Orvanta::Abacon
{
class Region;

/// The cells of a sheet from the corner of a region on.
class ABACONCOMMON_EXPORT RegionModel : public SheetModel
{
public:
    /// Of several ranges the last one counts.
    explicit RegionModel(const Region &region);

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;

private:
    const QRect m_range;
};
}
