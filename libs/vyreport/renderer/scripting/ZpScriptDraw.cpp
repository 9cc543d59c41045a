// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZpScriptDraw.h"

#include "OROPage.h"
#include "OROPrimitives.h"
#include "ScreenConverter.h"

#include <QFontMetricsF>

// Turns the drawing calls of a script into primitives on the page that was set last; while there
// is none, they do nothing. Rectangles and ellipses share one template and differ only in the
// class it creates, while lines and text boxes are put together separately. Points are converted
// to the units of the page first and the section's offset is added afterwards, so the offset must
// already be in those units.
template<class Shape>
void ZpScriptDraw::addShape(const QRectF &points, const QString &lineColor, const QString &fillColor, qreal lineWidth, int fillAlpha)
{
    if (!m_page)
        return;
    QColor fill(fillColor);
    // From 0 for invisible to 255 for opaque, unlike the percentage that a text takes.
    fill.setAlpha(fillAlpha);
    const auto shape = new Shape;
    shape->setRect(screenConverter().documentToView(points).translated(m_offset));
    shape->setPen(QPen(QColor(lineColor), lineWidth, Qt::SolidLine, Qt::SquareCap, Qt::BevelJoin));
    shape->setBrush(fill);
    m_page->addPrimitive(shape);
}

void ZpScriptDraw::rectangle(qreal x, qreal y, qreal width, qreal height, const QString &lineColor, const QString &fillColor,
                             qreal lineWidth, int fillAlpha)
{
    addShape<ORORect>({x, y, width, height}, lineColor, fillColor, lineWidth, fillAlpha);
}

void ZpScriptDraw::ellipse(qreal x, qreal y, qreal width, qreal height, const QString &lineColor, const QString &fillColor,
                           qreal lineWidth, int fillAlpha)
{
    addShape<OROEllipse>({x, y, width, height}, lineColor, fillColor, lineWidth, fillAlpha);
}

void ZpScriptDraw::line(qreal x1, qreal y1, qreal x2, qreal y2, const QString &color)
{
    if (!m_page)
        return;
    const auto line = new OROLine;
    // With an offset of (10, 20), a line from (0, 0) starts at (10, 20).
    line->setStartPoint(screenConverter().documentToView(QPointF(x1, y1)) + m_offset);
    line->setEndPoint(screenConverter().documentToView(QPointF(x2, y2)) + m_offset);
    line->setLineStyle({1, QColor(color), Qt::SolidLine});
    m_page->addPrimitive(line);
}

void ZpScriptDraw::text(qreal x, qreal y, const QString &text, const QString &fnt, int pt, const QString &fc, const QString &bc,
                        const QString &lc, qreal lw, int o)
{
    if (!m_page)
        return;
    const QFont font(fnt, pt);
    const auto box = new OROTextBox;
    box->setPosition(m_offset + QPointF(x, y));
    // The box is as large as its text in this font; lines break only where the text has a line
    // break.
    box->setSize(QFontMetricsF(font).boundingRect(QRectF(), 0, text).size());
    box->setText(text);
    box->setTextStyle({font, QColor(bc), QColor(fc), o});
    box->setLineStyle({int(lw), QColor(lc), lw > 0 ? Qt::SolidLine : Qt::NoPen});
    m_page->addPrimitive(box);
}
