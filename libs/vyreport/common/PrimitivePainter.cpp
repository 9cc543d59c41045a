// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrimitivePainter.h"

#include "OROPrimitives.h"
#include "ReportLog.h"

#include <QPainter>

// Draws one primitive at a time with a painter that it does not own and that must not be null.
// `paint` saves the painter's state, goes by the type number to the drawing of that kind and
// restores the state, so that pens, brushes and hints of one primitive do not reach the next. The
// caller chooses the order, and what is painted later covers what came before.
PrimitivePainter::PrimitivePainter(QPainter *painter, qreal textInset)
    : m_painter(painter)
    , m_textInset(textInset)
{
}

void PrimitivePainter::paint(const OROPrimitive &primitive)
{
    m_painter->save();
    switch (primitive.type()) {
    case OROTextBox::TextBox:
        paintTextBox(static_cast<const OROTextBox &>(primitive));
        break;
    case OROLine::Line: {
        const auto &line = static_cast<const OROLine &>(primitive);
        m_painter->setRenderHint(QPainter::Antialiasing);
        m_painter->setPen(line.lineStyle().pen());
        m_painter->drawLine(line.startPoint(), line.endPoint());
        break;
    }
    case OROImage::Image: {
        const auto &image = static_cast<const OROImage &>(primitive);
        m_painter->setRenderHint(QPainter::SmoothPixmapTransform, image.transformationMode() == Qt::SmoothTransformation);
        m_painter->drawImage(image.place(), image.shown());
        break;
    }
    case ORORect::Rect: {
        const auto &rect = static_cast<const ORORect &>(primitive);
        m_painter->setPen(rect.pen());
        m_painter->setBrush(rect.brush());
        m_painter->drawRect(rect.rect());
        break;
    }
    case OROEllipse::Ellipse: {
        const auto &ellipse = static_cast<const OROEllipse &>(primitive);
        m_painter->setPen(ellipse.pen());
        m_painter->setBrush(ellipse.brush());
        m_painter->drawEllipse(ellipse.rect());
        break;
    }
    case OROPicture::Picture:
        m_painter->drawPicture(primitive.position(), static_cast<const OROPicture &>(primitive).picture());
        break;
    case OROCheck::Check:
        paintCheck(static_cast<const OROCheck &>(primitive));
        break;
    default:
        qCDebug(reportLog) << "unrecognized primitive type" << primitive.type();
    }
    m_painter->restore();
}

void PrimitivePainter::paintTextBox(const OROTextBox &box)
{
    const QRectF rect(box.position(), box.size());
    const ZpTextStyleData style = box.textStyle();
    QColor background = style.backgroundColor;
    // The opacity is in percent, while alpha goes up to 255: 50 gives 127.
    background.setAlpha(255 * style.backgroundOpacity / 100);
    if (style.backgroundColor.isValid())
        m_painter->fillRect(rect, background);

    m_painter->setFont(style.font);
    m_painter->setPen(style.foregroundColor);
    // The inset moves only the left and the upper edge: at 2, a box of 100 x 20 leaves 98 x 18 for
    // the text, or 98 x 20 with `Qt::TextDontClip`.
    const qreal topInset = box.flags() & Qt::TextDontClip ? 0 : m_textInset;
    m_painter->drawText(rect.adjusted(m_textInset, topInset, 0, 0), box.flags(), box.text());

    // Comes after the background, which would cover it. `drawRect` also fills with the painter's
    // brush, so the painter must come without one, or the text is covered.
    m_painter->setPen(box.lineStyle().pen());
    m_painter->drawRect(rect);
}

void PrimitivePainter::paintCheck(const OROCheck &check)
{
    constexpr QRgb invisibleBorderColor = qRgb(224, 224, 224);
    const QRectF rect(check.position(), check.size());
    // A fifth is left free on each side: in a check of 20 x 20, the mark lies between 4 and 16
    // both ways.
    const qreal insetX = rect.width() / 5;
    const qreal insetY = rect.height() / 5;
    const QRectF inner = rect.adjusted(insetX, insetY, -insetX, -insetY);

    m_painter->setRenderHint(QPainter::Antialiasing);
    m_painter->setPen(check.lineStyle().isVisible() ? check.lineStyle().pen() : QPen(QColor(invisibleBorderColor)));
    if (check.checkType() == "Dot")
        m_painter->drawEllipse(rect);
    else
        m_painter->drawRoundedRect(rect, rect.width() / 10, rect.height() / 10);
    if (!check.value())
        return;

    // The width is cut to a whole number, 4 for a check of 20 x 20. For a side below 5 it becomes
    // 0, which Qt draws one pixel wide.
    m_painter->setPen(QPen(check.foregroundColor(), int(qMin(insetX, insetY))));
    if (check.checkType() == "Cross") {
        m_painter->drawLine(inner.topLeft(), inner.bottomRight());
        m_painter->drawLine(inner.bottomLeft(), inner.topRight());
    } else if (check.checkType() == "Dot") {
        // Filled only, as an outline of this width would make the dot larger than `inner`.
        m_painter->setPen(Qt::NoPen);
        m_painter->setBrush(check.foregroundColor());
        m_painter->drawEllipse(inner);
    } else {
        // What is left is the tick, in two strokes: in a check of 20 x 20 from (4, 10) to (10, 16)
        // and on to (16, 4).
        const QPointF bottom(rect.center().x(), inner.bottom());
        m_painter->drawLine(QPointF(inner.left(), rect.center().y()), bottom);
        m_painter->drawLine(bottom, inner.topRight());
    }
}
