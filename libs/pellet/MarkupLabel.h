// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MarkupStyle.h"

#include <QRectF>

class QColor;
class QPainter;
class QPainterPath;

namespace MarkupLabel
{
/// Writes the text of a drawing into its box. On a dark ground letters are white, unless they have a colour of their own.
void paint(QPainter &painter, const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles, const QColor &ground, int pageNumber = 0);
/// The letters of a text that fills its box, each line as broad as that.
QPainterPath letters(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles);
/// How far the text stands out of its box.
qreal overhang(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles);
/// How large the box is once it has grown with its text, if its style lets it.
QSizeF grownSize(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles);
/// Of a text that stands on a line.
qreal height(const QDomElement &drawing, const MarkupStyle &styles);
/// Writes plain text into the middle.
void paint(QPainter &painter, const QString &text, const QRectF &rect);
}
