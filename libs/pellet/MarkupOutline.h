// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomElement>
#include <QPainterPath>

/// The outlines of drawings, in the coordinates that their markup uses.
namespace MarkupOutline
{
/// `rect` is where the drawing says that it stands.
QPainterPath path(const QDomElement &drawing, const QRectF &rect);
bool isOpen(const QDomElement &drawing); ///< A line, which nothing fills.
/// The head of an arrow that ends at `tip` and comes from `from`.
QPainterPath arrowHead(const QDomElement &marker, qreal width, const QPointF &tip, const QPointF &from);
}
