// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <LineDash.h>
#include <QByteArray>
#include <QMap>
#include <QRectF>
#include <QString>
#include <QVector>

namespace REVAZIV
{
/// How a group is mirrored, then turned, about its own middle. Its children go round with it.
struct VmlTurn {
    QPointF middle;
    double degrees = 0;
    bool flipX = false, flipY = false;
};

/// Where the children of a group lie: in coordinates of the group's own, which fill a box given in points.
struct VmlGroup {
    int coordWidth = 1000, coordHeight = 1000, coordOriginX = 0, coordOriginY = 0;
    double x = 0, y = 0, width = 0, height = 0;
    QVector<VmlTurn> turns; ///< Its own and those of the groups around it, the innermost first.
    bool isInLine = false; ///< The outermost group stands in the text like a letter.

    double mappedX(double value) const { return x + mappedWidth(value - coordOriginX); }
    double mappedY(double value) const { return y + mappedHeight(value - coordOriginY); }
    double mappedWidth(double value) const { return value * width / coordWidth; }
    double mappedHeight(double value) const { return value * height / coordHeight; }
};

/// All that is known about a VML shape or shape type, beginning with what holds for one that says nothing.
/// Lengths have their unit, colours are "#rrggbb".
struct VmlShapePropertySet {
    QMap<QByteArray, QString> vmlStyle; ///< The properties of the style attribute.
    QString shapeId, title, description, link;

    QString strokeColor = QStringLiteral("#000000"), strokeWidth = QStringLiteral("1pt");
    QString lineCapStyle = QStringLiteral("square"), joinStyle = QStringLiteral("middle");
    LineDash strokeDash;
    QString startArrow, endArrow; ///< In the words of DrawingML; empty for none.
    bool stroked = true;

    QString fillType = QStringLiteral("solid"); ///< solid, gradient, picture or pattern
    QString fillColor = QStringLiteral("#ffffff"), fillColor2 = QStringLiteral("#ffffff");
    QString gradientStyleName;
    double opacity = -1; ///< Percent; -1: not given.
    bool filled = true;
    QString imageFile; ///< In the output.

    QString shadowColor = QStringLiteral("#101010");
    QString shadowOffsetX = QStringLiteral("2pt"), shadowOffsetY = QStringLiteral("2pt");
    double shadowOpacity = -1;
    bool shadowed = false;

    bool wrapRead = false; ///< A w10:wrap was read, which has set `anchorType`.
    QString anchorType;

    QString modifiers, viewBox, enhancedPath;
    QString extraEquations; ///< Those that the path needs.
    QString equations; ///< Those of the shape's formulas.
    double roundedShare = 0; ///< Of the shorter side, that the arcs at the corners of a rectangle take.
    QString textArea; ///< Two corners in the coordinates of the view box, as ODF writes them; empty: the whole.

    QString insetLeft = QStringLiteral("0.1in"), insetRight = QStringLiteral("0.1in");
    QString insetTop = QStringLiteral("0.05in"), insetBottom = QStringLiteral("0.05in");
    bool fitTextToShape = false, fitShapeToText = false;
    bool hasText = false, hasLists = false; ///< These and `isTextBox` are set by whoever reads the text.
    QString textPictures; ///< Markup of those that stand beside the shape instead of in its text.
    int textTurn = 0; ///< Degrees to the right: lines may run up or down.
    bool isTextOnPath = false; ///< The text itself is the drawing and follows the path.
    bool isTextBox = false; ///< The text holds what shapes can't, such as a table.

    bool insideGroup = false;
    VmlGroup group;
};
}
