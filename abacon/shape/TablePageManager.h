// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <PageManager.h>

namespace Orvanta::Abacon
{
class TableShape;

/**
 * Divides the cells of a table among pages, each as large as the table itself.
 *
 * No document lets its tables run on over several pages yet, so there are no shapes for further ones.
 */
class TablePageManager : public PageManager
{
public:
    explicit TablePageManager(const TableShape &table);

    QSizeF size(int page) const override;

private:
    const TableShape &m_table;
};
}
