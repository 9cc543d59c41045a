// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RegionModel.h"

#include <Region.h>

namespace Orvanta::Abacon
{
RegionModel::RegionModel(const Region &region)
    : SheetModel(region.lastSheet())
    , m_range(region.lastRange())
{
}

QModelIndex RegionModel::index(int row, int column, const QModelIndex &parent) const
{
    return SheetModel::index(m_range.top() + row - 1, m_range.left() + column - 1, parent);
}

int RegionModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? SheetModel::rowCount(parent) : SheetModel::rowCount() - m_range.top() + 1;
}

int RegionModel::columnCount(const QModelIndex &parent) const
{
    return parent.isValid() ? SheetModel::columnCount(parent) : SheetModel::columnCount() - m_range.left() + 1;
}
}
