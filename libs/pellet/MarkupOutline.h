// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomElement>
#include <QPainterPath>
#include <QTransform>
#include <VyEnhancedPath.h>

class MarkupStyle;

/// The outlines of drawings, in the coordinates that their markup uses.
namespace MarkupOutline
{
/// Groups and links stand for the drawings inside them.
bool isGroup(const QDomElement &element);
bool isInvisible(const QDomElement &drawing);
bool isWordArt(const QDomElement &drawing); ///< Its letters are what is filled, and fill its box.
QTransform transformation(const QDomElement &drawing);
/// Before it is transformed. `box` is for a drawing that says no size.
QRectF rect(const QDomElement &drawing, const QRectF &box);
/// Whether a click there means the drawing, or one that misses it by so little.
bool covers(const QDomElement &drawing, const QRectF &box, const QPointF &point, qreal reach, const MarkupStyle &styles);

/// What is painted one after the other. `rect` is where the drawing says that it stands.
QVector<VyEnhancedPath::Part> parts(const QDomElement &drawing, const QRectF &rect);
/// All of it as one.
QPainterPath path(const QDomElement &drawing, const QRectF &rect);
QRectF textArea(const QDomElement &drawing, const QRectF &rect);
bool isOpen(const QDomElement &drawing); ///< A line, which nothing fills.
/// The head of an arrow that ends at `tip` and comes from `from`.
QPainterPath arrowHead(const QDomElement &marker, qreal width, const QPointF &tip, const QPointF &from);
}
