// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DimensionLine.h"

#include "Dom.h"
#include "DrawingGeometry.h"
#include "MarkupStyle.h"

#include <VyUnit.h>

namespace
{
// Works out where the parts of an ODF measure line go: the line itself, its two guides and its
// text. The constructor computes everything once from the measured edge and the graphic style, and
// the other methods only hand it out. `asRead` turns a line so that it runs from left to right, or
// upwards when it is vertical, which keeps the text from standing on its head.
QLineF asRead(const QLineF &line)
{
    constexpr qreal tiny = 0.01;
    const bool isBackwards = line.dx() < -tiny || (line.dx() < tiny && line.dy() > 0);
    return isBackwards ? QLineF(line.p2(), line.p1()) : line;
}
}

bool DimensionLine::isOne(const QDomElement &drawing)
{
    return Dom::name(drawing) == "draw:measure";
}

DimensionLine::DimensionLine(const QDomElement &drawing, const MarkupStyle &styles)
{
    const auto length = [&](const char *name, const char *otherwise) {
        const QString own = styles.graphic(drawing, name);
        return VyUnit::parseValue(own.isEmpty() ? QString(otherwise) : own);
    };
    const QLineF edge = DrawingGeometry::ends(drawing);
    const bool isBelow = styles.graphic(drawing, "draw:placing") == "below";
    // For an edge drawn to the right this unit vector points up, or down when placed below. An
    // edge without length has no normal, so nothing is shifted.
    const QPointF away = edge.isNull() ? QPointF() : (isBelow ? -1 : 1) * (edge.normalVector().unitVector().p2() - edge.p1());
    const qreal distance = length("draw:line-distance", "0.8cm");
    const qreal gap = length("draw:guide-distance", "0.1cm");
    const QPointF end = away * (distance + length("draw:guide-overhang", "0.2cm"));
    m_line = edge.translated(away * distance);
    // With the defaults a guide runs from 0.1 cm to 1 cm away from the edge, and crosses the line
    // at 0.8 cm.
    m_guides[0] = {edge.p1() + away * (gap - length("draw:start-guide", "0")), edge.p1() + end};
    m_guides[1] = {edge.p2() + away * (gap - length("draw:end-guide", "0")), edge.p2() + end};

    const QLineF read = asRead(m_line);
    const QPointF upwards = read.normalVector().p2() - read.p1();
    // An edge drawn from right to left flips its normal, so even "below" can lie above for the
    // reader.
    m_isTextAbove = !isBelow || QPointF::dotProduct(away, upwards) > 0;
}

QPainterPath DimensionLine::line() const
{
    QPainterPath path(m_line.p1());
    path.lineTo(m_line.p2());
    return path;
}

QPainterPath DimensionLine::guides() const
{
    QPainterPath path;
    for (const QLineF &guide : m_guides) {
        path.moveTo(guide.p1());
        path.lineTo(guide.p2());
    }
    return path;
}

QTransform DimensionLine::textPlace() const
{
    const QLineF read = asRead(m_line);
    // `QLineF` measures angles anticlockwise while `rotate` turns clockwise on screen, hence the
    // minus.
    return QTransform().translate(read.x1(), read.y1()).rotate(-read.angle());
}
