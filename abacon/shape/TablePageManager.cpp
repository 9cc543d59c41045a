// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TablePageManager.h"

#include "TableShape.h"

namespace Orvanta::Abacon
{
TablePageManager::TablePageManager(const TableShape &table)
    : PageManager(table.sheet())
    , m_table(table)
{
}

QSizeF TablePageManager::size(int) const
{
    return m_table.size() + QSizeF(0.5, 0.5); // widths of cells are rounded
}
}
