// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QColor>
#include <QPen>

/// How a line or a border looks.
struct ZpLineStyleData {
    int weight = 0; ///< In pixels.
    QColor lineColor = Qt::black;
    Qt::PenStyle style = Qt::NoPen;

    /// Nothing is seen of a line without style or weight.
    bool isVisible() const { return style != Qt::NoPen && weight > 0; }
    QPen pen() const { return isVisible() ? QPen(lineColor, weight, style, Qt::SquareCap, Qt::BevelJoin) : QPen(Qt::NoPen); }
};
