// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QMap>
#include <QString>

namespace REVAZIV
{
/// Where the children of a group lie: in coordinates of the group's own, which fill a box given in points.
struct VmlGroup {
    int coordWidth = 1000, coordHeight = 1000, coordOriginX = 0, coordOriginY = 0;
    double x = 0, y = 0, width = 0, height = 0;

    double mappedX(double value) const { return x + mappedWidth(value - coordOriginX); }
    double mappedY(double value) const { return y + mappedHeight(value - coordOriginY); }
    double mappedWidth(double value) const { return value * width / coordWidth; }
    double mappedHeight(double value) const { return value * height / coordHeight; }
};

/// All that is known about a VML shape or shape type. Lengths have their unit, colours are "#rrggbb".
struct VmlShapePropertySet {
    QMap<QByteArray, QString> vmlStyle; ///< The properties of the style attribute.
    QString shapeId, title, description;

    QString strokeColor, strokeWidth, lineCapStyle, joinStyle;
    QString strokeDashStyle; ///< Name of the style of a dashed line.
    bool stroked = false;

    QString fillType; ///< solid, gradient, gradientRadial, picture or pattern
    QString fillColor, fillColor2, gradientStyleName;
    QString fillRelation; ///< Relationship id of a picture that fills the shape.
    double opacity = -1; ///< Percent; -1: not given.
    bool filled = false;
    QString imageFile; ///< In the output.

    QString shadowColor, shadowOffsetX, shadowOffsetY;
    double shadowOpacity = -1;
    bool shadowed = false;

    bool wrapRead = false; ///< A w10:wrap was read, which has set `anchorType`.
    QString anchorType;
    QString wrapDistanceLeft, wrapDistanceTop, wrapDistanceRight, wrapDistanceBottom;

    QString modifiers, viewBox, enhancedPath;
    QString extraEquations; ///< Those that the path needs.
    QString equations; ///< Those of the shape's formulas.

    QString insetLeft, insetRight, insetTop, insetBottom;
    bool fitTextToShape = false, fitShapeToText = false;
    bool textHoldsTable = false; ///< Set by whoever reads the text: such a shape has to become a text box.

    bool insideGroup = false;
    VmlGroup group;

    /// What holds for a shape that says nothing else.
    void takeDefaultValues();
};
}
