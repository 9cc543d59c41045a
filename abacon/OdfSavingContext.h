// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "GenValidationStyle.h"
#include "Style.h"

#include <QHash>
#include <QList>
#include <QMap>

class VyShape;
class VyShapeSavingContext;

namespace Orvanta::Abacon
{
class Sheet;

/// What the writers of sheets and cells share while a workbook is saved.
class OdfSavingContext
{
public:
    explicit OdfSavingContext(VyShapeSavingContext &context) : shapeContext(context) {}

    VyShapeSavingContext &shapeContext;
    GenValidationStyles validationStyles;
    QMap<int, Style> columnDefaultStyles; // of the sheet being written
    QMap<int, Style> rowDefaultStyles;

    // The shapes anchored to cells
    void insertCellAnchoredShape(const Sheet *sheet, int row, int column, VyShape *shape)
    {
        m_cellAnchoredShapes[sheet][row][column].append(shape);
    }
    bool rowHasCellAnchoredShapes(const Sheet *sheet, int row) const { return m_cellAnchoredShapes.value(sheet).contains(row); }
    bool cellHasAnchoredShapes(const Sheet *sheet, int row, int column) const { return !cellAnchoredShapes(sheet, row, column).isEmpty(); }
    QList<VyShape *> cellAnchoredShapes(const Sheet *sheet, int row, int column) const
    {
        return m_cellAnchoredShapes.value(sheet).value(row).value(column);
    }
    /// The next column behind this one with shapes; 0 when there is none.
    int nextAnchoredShape(const Sheet *sheet, int row, int column) const
    {
        const QMap<int, QList<VyShape *>> shapes = m_cellAnchoredShapes.value(sheet).value(row);
        const auto next = shapes.upperBound(column);
        return next == shapes.end() ? 0 : next.key();
    }

private:
    QHash<const Sheet *, QHash<int, QMap<int, QList<VyShape *>>>> m_cellAnchoredShapes; // by row and column
};
}
