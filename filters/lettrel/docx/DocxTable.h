// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DocxXmlDocumentReader.h"

#include <VyTable.h>

/// The table being read. Its cells are styled when all of them are known.
struct DocxTable {
    VyTable table;
    int row = 0, column = 0; ///< Of the current cell, from 0.

    QSharedPointer<REVAZIV::DrawingTableStyle> style; ///< Null when there is none.
    REVAZIV::DrawingTableStyleConverterProperties::Roles roles;
    REVAZIV::TableStyleProperties defaults;
    REVAZIV::LocalTableStyles localStyles;

    QVector<QPair<int, int>> cells; ///< Row and column of those that the file has.
    QHash<int, int> topRows; ///< By column: where the cell begins that the next rows may continue.
    bool isCellContinued = false;

    static constexpr int widest = 31680; ///< Twips: the width of the largest page.
    static constexpr int mostColumns = 1024;
    int headerRows = 0; ///< Those at the top that each page repeats.
    int gridWidth = 0, width = 0; ///< Twips: of all columns, and of the table if it says so.
    int cellWidth = 0; ///< Of the current cell, in the unit of its column.
    QHash<int, int> columnWidths; ///< As the cells want them.
    qreal indent = 0; ///< Points.
    DocxFrame frame; ///< Of a floating table.
    int reachedPages = 0, brokenRow = -1; ///< The last row that ended a page, as far as the program that wrote it could tell.
};
