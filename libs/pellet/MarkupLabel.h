// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MarkupStyle.h"

#include <QRectF>

class QPainter;

namespace MarkupLabel
{
/// Writes the text of a drawing into its box.
void paint(QPainter &painter, const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles, int pageNumber = 0);
/// How far the text stands out of its box.
qreal overhang(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles);
/// Writes plain text into the middle.
void paint(QPainter &painter, const QString &text, const QRectF &rect);
}
