// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <DrawingTableStyle.h>
#include <VyTable.h>

/// A table of a slide while it is read.
struct PptxSlideTable {
    explicit PptxSlideTable(const QString &name)
        : table(name)
    {
    }

    VyTable table;
    int row = 0, column = 0; ///< Of the cell being read.
    double textHeight = 0; ///< That the row needs at least, in points.
    REVAZIV::DrawingTableStyle *style = nullptr; ///< Null: the cells say all.
    REVAZIV::DrawingTableStyleConverterProperties::Roles roles;
    REVAZIV::LocalTableStyles localStyles;
    QMap<QPair<int, int>, QString> pictures; ///< That fill cells, by row and column.
};
