// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "GenValidationStyle.h"
#include "ShapeApplicationData.h"
#include "Style.h"

#include <QMap>
#include <QVector>

class VyShape;
class VyShapeSavingContext;

namespace Orvanta::Abacon
{
/// What the writers of sheets and cells share while a workbook is saved.
class OdfSavingContext
{
public:
    explicit OdfSavingContext(VyShapeSavingContext &context)
        : shapeContext(context) { }

    VyShapeSavingContext &shapeContext;
    bool withPageStyle = true; ///< false for a table in a drawing
    GenValidationStyles validationStyles;

    // Of the sheet being written
    QMap<int, Style> columnDefaultStyles;
    QMap<int, Style> rowDefaultStyles;

    struct AnchoredShape {
        VyShape *shape;
        ShapeApplicationData::Anchor anchor;
    };
    using ShapesOfRow = QMap<int, QVector<AnchoredShape>>; // by column
    QMap<int, ShapesOfRow> cellAnchoredShapes; // by row
};
}
