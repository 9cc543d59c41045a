// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Properties.h"

#include <QRectF>

/// Measures the paths of a drawing, in inches.
namespace PathGeometry
{
/// An elliptical arc as SVG tells it: from one point to another, by its radii.
struct Arc {
    QPointF start;
    QPointF end;
    double rx;
    double ry;
    double rotation; ///< Of the ellipse, in degrees.
    bool isLarge;
    bool isSweep;
};
QRectF arcBoundingBox(const Arc &arc);

/// Each step has "librevenge:path-action" and the points that belong to it.
QRectF boundingBox(const QVector<Properties> &path);
/// The path as ODF has it, in hundredths of a millimetre from the corner of its box.
QString pathData(const QVector<Properties> &path, const QPointF &corner);
}
