// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MarkupStyle.h"

#include <QColor>
#include <QRectF>

class QPainter;
class QPainterPath;

namespace MarkupLabel
{
/// What lies behind letters. On a dark one they are white, unless they have a colour of their own; on paper that nobody has chosen even then.
struct Ground {
    QColor colour = Qt::white;
    bool isPaper = true;
};

/// Writes the text of a drawing into its box.
void paint(QPainter &painter, const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles, const Ground &ground, int pageNumber = 0);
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
