// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DeviceContext.h"

#include <cmath>
#include <QFontMetricsF>
#include <QPaintEngine>
#include <QPainter>
#include <QtMath>
#include <SymbolFonts.h>

namespace
{
constexpr int mostSavedStates = 1000;
constexpr int letterSize = 100; // text is painted at this size and scaled, since fonts know only whole pixels
// Of the fonts that files were made with. Those that take their place here may be much taller.
constexpr qreal ascent = 0.905 * letterSize, descent = 0.212 * letterSize;

qreal scaleOf(const QTransform &transform)
{
    return std::sqrt(std::abs(transform.determinant()));
}
}

DeviceContext::DeviceContext(QPainter *painter, const QTransform &output)
    : m_painter(painter)
    , m_output(output)
{
    m_painter->save();
    m_output = output * painter->transform();
    m_painter->resetTransform();
    if (m_painter->hasClipping())
        m_outerClip = m_painter->clipPath();
    m_painter->setRenderHint(QPainter::Antialiasing);
}

DeviceContext::~DeviceContext()
{
    m_painter->restore();
}

void DeviceContext::save()
{
    if (m_saved.size() < mostSavedStates)
        m_saved.append(state);
}

void DeviceContext::restore(int steps)
{
    if (steps < 1 || steps > m_saved.size())
        return;
    state = m_saved[m_saved.size() - steps];
    m_saved.resize(m_saved.size() - steps);
    applyClip();
}

QTransform DeviceContext::pageTransform() const
{
    // Units of the measuring modes, in millimetres; their vertical axis points up.
    constexpr qreal units[] = {0, 0, 0.1, 0.01, 0.254, 0.0254, 25.4 / 1440};
    QSizeF scale(1, 1);
    if (state.mapMode >= LowMetric && state.mapMode <= Twips) {
        const qreal unit = units[state.mapMode];
        scale = QSizeF(pixelsPerMillimetre.width() * unit, -pixelsPerMillimetre.height() * unit);
    } else if (state.mapMode >= Isotropic && state.windowSize.width() != 0 && state.windowSize.height() != 0) {
        scale = QSizeF(state.viewportSize.width() / state.windowSize.width(),
                       state.viewportSize.height() / state.windowSize.height());
    }
    return QTransform::fromTranslate(-state.windowOrigin.x(), -state.windowOrigin.y())
        * QTransform::fromScale(scale.width(), scale.height())
        * QTransform::fromTranslate(state.viewportOrigin.x(), state.viewportOrigin.y());
}

QTransform DeviceContext::transform() const
{
    return state.world * pageTransform() * m_output;
}

/// Qt writes no textures into an SVG picture: their mean colour stands for them.
QBrush DeviceContext::paintable(const QBrush &brush) const
{
    if (brush.style() != Qt::TexturePattern || m_painter->paintEngine()->type() != QPaintEngine::SVG)
        return brush;
    QImage tile(8, 8, QImage::Format_RGB32);
    tile.fill(Qt::white);
    QPainter painter(&tile);
    painter.fillRect(tile.rect(), brush);
    painter.end();
    return tile.scaled(1, 1, Qt::IgnoreAspectRatio, Qt::SmoothTransformation).pixelColor(0, 0);
}

void DeviceContext::draw(const QPainterPath &shape, bool fill, bool stroke)
{
    if (m_pathOpen) {
        m_path.addPath(shape);
        return;
    }
    const QTransform map = transform();
    QPainterPath mapped = map.map(shape);
    mapped.setFillRule(state.fillRule);
    QPen pen = stroke ? state.pen : QPen(Qt::NoPen);
    pen.setWidthF(pen.widthF() * scaleOf(map));
    m_painter->setPen(pen);
    m_painter->setBrush(fill ? paintable(state.brush) : QBrush(Qt::NoBrush));
    m_painter->drawPath(mapped);
    drawn = true;
}

void DeviceContext::polyline(const QVector<QPointF> &points)
{
    QPainterPath path;
    path.addPolygon(QPolygonF(points));
    draw(path, false);
}

void DeviceContext::polygons(const QVector<QVector<QPointF>> &polygons)
{
    QPainterPath path;
    for (const QVector<QPointF> &polygon : polygons) {
        path.addPolygon(QPolygonF(polygon));
        path.closeSubpath();
    }
    draw(path, true);
}

void DeviceContext::bezier(const QVector<QPointF> &points, bool fromPosition)
{
    if (points.isEmpty())
        return;
    int next = fromPosition ? 0 : 1;
    QPainterPath path(fromPosition ? state.position : points.first());
    for (; next + 2 < points.size(); next += 3)
        path.cubicTo(points[next], points[next + 1], points[next + 2]);
    if (fromPosition && m_pathOpen && m_path.currentPosition() == state.position)
        m_path.connectPath(path);
    else
        draw(path, false);
    if (fromPosition)
        state.position = path.currentPosition();
}

void DeviceContext::lineTo(const QPointF &point)
{
    if (m_pathOpen) {
        if (m_path.elementCount() == 0 || m_path.currentPosition() != state.position)
            m_path.moveTo(state.position);
        m_path.lineTo(point);
    } else {
        polyline({state.position, point});
    }
    state.position = point;
}

void DeviceContext::pixel(const QPointF &point, const QColor &color)
{
    fillRect(QRectF(point, QSizeF(1, 1)), color);
}

void DeviceContext::fillRect(const QRectF &rect, const QBrush &brush)
{
    m_painter->setPen(Qt::NoPen);
    m_painter->setBrush(paintable(brush));
    m_painter->drawPolygon(transform().map(QPolygonF(rect)));
    drawn = true;
}

void DeviceContext::arc(const QRectF &box, const QPointF &start, const QPointF &end, ArcKind kind, bool clockwise)
{
    const QRectF oval = box.normalized();
    if (oval.isEmpty())
        return;
    // In a circle around the middle the angles are right whatever the shape of the box.
    const auto angle = [&](const QPointF &point) {
        const QPointF ray = point - oval.center();
        return qRadiansToDegrees(std::atan2(-ray.y() / oval.height(), ray.x() / oval.width()));
    };
    const qreal from = clockwise ? angle(end) : angle(start);
    qreal sweep = (clockwise ? angle(start) : angle(end)) - from;
    if (sweep <= 0)
        sweep += 360;
    QPainterPath path;
    if (kind == Pie)
        path.moveTo(oval.center());
    else
        path.arcMoveTo(oval, from);
    path.arcTo(oval, from, sweep);
    if (kind != OpenArc)
        path.closeSubpath();
    draw(path, kind != OpenArc);
}

void DeviceContext::text(const QPointF &position, const QString &letters, qreal width)
{
    if (letters.isEmpty())
        return;
    QFont font = state.font.font;
    QString text = letters;
    if (replaceSigns(text, font.family()))
        font.setFamily(QStringLiteral("Times New Roman")); // which its signs go with
    font.setPixelSize(letterSize);
    const QFontMetricsF metrics(font);
    const QTransform map = transform();
    const qreal height = std::abs(state.font.height);
    const qreal lineHeight = state.font.height > 0 ? ascent + descent : qreal(letterSize);
    const qreal scale = (height > 0 ? height : 12) / lineHeight;

    const bool update = state.textAlign & UpdatePosition;
    const QPointF origin = update ? state.position : position;
    const qreal natural = metrics.horizontalAdvance(text);
    // Spacing between letters is met by their width; wild numbers are left alone.
    qreal stretch = natural > 0 && width > 0 ? width / (natural * scale)
        : state.font.width > 0               ? state.font.width / (metrics.averageCharWidth() * scale)
                                             : 1;
    if (stretch < 0.25 || stretch > 4)
        stretch = 1;

    qreal left = 0, baseline = ascent;
    if ((state.textAlign & Center) == Center)
        left = -natural / 2;
    else if (state.textAlign & Right)
        left = -natural;
    if ((state.textAlign & Baseline) == Baseline)
        baseline = 0;
    else if (state.textAlign & Bottom)
        baseline = -descent;

    const QPointF xAxis = map.map(QPointF(1, 0)) - map.map(QPointF());
    const qreal turn = qRadiansToDegrees(std::atan2(xAxis.y(), xAxis.x()));
    m_painter->save();
    m_painter->translate(map.map(origin));
    m_painter->rotate((xAxis.x() < 0 && qFuzzyIsNull(xAxis.y()) ? 0 : turn) - state.font.angle);
    const qreal factor = scale * scaleOf(map);
    m_painter->scale(factor * stretch, factor);
    if (state.opaqueBackground)
        m_painter->fillRect(QRectF(left, baseline - ascent, natural, ascent + descent), state.background);
    m_painter->setFont(font);
    m_painter->setPen(state.textColor);
    m_painter->drawText(QPointF(left, baseline), text);
    m_painter->restore();
    drawn = true;
    if (update)
        state.position = origin + QPointF(natural * scale * stretch, 0);
}

void DeviceContext::image(const QRectF &target, const QImage &image, const QRectF &source)
{
    if (image.isNull())
        return;
    // Negative sizes mirror: the sense of the axes decides whether that is really seen.
    const QTransform map = transform();
    const QRectF mapped(map.map(target.topLeft()), map.map(target.topLeft() + QPointF(target.width(), target.height())));
    const QImage upright = image.mirrored(mapped.width() < 0, mapped.height() < 0);
    m_painter->drawImage(mapped.normalized(), upright, source.isEmpty() ? QRectF(upright.rect()) : source);
    drawn = true;
}

void DeviceContext::beginPath()
{
    m_path = QPainterPath();
    m_pathOpen = true;
}

void DeviceContext::endPath()
{
    m_pathOpen = false;
}

void DeviceContext::closeFigure()
{
    m_path.closeSubpath();
}

void DeviceContext::drawPath(bool fill, bool stroke)
{
    m_pathOpen = false;
    draw(m_path, fill, stroke);
    m_path = QPainterPath();
}

void DeviceContext::clipToPath(int mode)
{
    m_pathOpen = false;
    m_path.setFillRule(state.fillRule);
    clipTo(m_path, mode);
    m_path = QPainterPath();
}

void DeviceContext::clipTo(const QPainterPath &area, int mode)
{
    const QPainterPath mapped = transform().map(area);
    if (mode == Exclude) {
        QPainterPath everything;
        everything.addRect(QRectF(-1e6, -1e6, 2e6, 2e6));
        state.clip = (state.clipped ? state.clip : everything).subtracted(mapped);
    } else if (mode == Replace || !state.clipped) {
        state.clip = mapped;
    } else if (mode == Intersect) {
        state.clip = state.clip.intersected(mapped);
    } else if (mode == Unite || mode == Xor) {
        state.clip = state.clip.united(mapped);
    }
    state.clipped = true;
    applyClip();
}

void DeviceContext::resetClip()
{
    state.clipped = false;
    applyClip();
}

void DeviceContext::applyClip()
{
    if (state.clipped)
        m_painter->setClipPath(m_outerClip.isEmpty() ? state.clip : state.clip.intersected(m_outerClip));
    else if (!m_outerClip.isEmpty())
        m_painter->setClipPath(m_outerClip);
    else
        m_painter->setClipping(false);
}
