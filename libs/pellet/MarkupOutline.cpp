// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupOutline.h"

#include "DimensionLine.h"
#include "Dom.h"
#include "DrawingGeometry.h"
#include "SvgPath.h"

#include <QLineF>
#include <QTransform>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

namespace
{
qreal length(const QDomElement &element, const QString &attribute, qreal otherwise = 0)
{
    return VyUnit::parseValue(Dom::attribute(element, attribute), otherwise);
}

// Without exactly four numbers the path's own bounds stand in, so fitted() then stretches the path
// until it fills its target.
QRectF viewBox(const QDomElement &element, const QPainterPath &path)
{
    const QStringList numbers = Dom::attribute(element, "svg:viewBox").simplified().replace(',', ' ').split(' ', Qt::SkipEmptyParts);
    if (numbers.size() != 4)
        return path.boundingRect();
    return {numbers[0].toDouble(), numbers[1].toDouble(), numbers[2].toDouble(), numbers[3].toDouble()};
}

// Moves the corner of the source to the origin, scales, then moves to the target; the order
// matters, as scaling first would also scale the offset. Each axis has its own factor: from 0,0
// 100x50 to 20,10 200x200 these are 2 and 4, and the point 50,25 lands on 120,110. A side without
// extent keeps the factor 1, which spares flat lines a division by zero.
QPainterPath fitted(const QPainterPath &path, const QRectF &from, const QRectF &to)
{
    const qreal x = from.width() > 0 ? to.width() / from.width() : 1;
    const qreal y = from.height() > 0 ? to.height() / from.height() : 1;
    return (QTransform::fromTranslate(-from.x(), -from.y()) * QTransform::fromScale(x, y) * QTransform::fromTranslate(to.x(), to.y())).map(path);
}

/// Programs count the way of a connector from various origins, but it always leads from one end to the other.
QPainterPath connector(const QPainterPath &way, const QLineF &ends)
{
    if (way.elementCount() < 2)
        return QPainterPath();
    const QPointF first = way.elementAt(0);
    const QPointF last = way.currentPosition();
    const QPointF difference = last - first;
    // The longer axis decides, since the other may have no extent to divide by. A way from 0,0 to
    // 1000,200 between the ends 10,10 and 60,20 gets 50 / 1000 = 0.05 for both axes, which keeps
    // its shape.
    const bool isWide = qAbs(difference.x()) > qAbs(difference.y());
    const qreal extent = isWide ? difference.x() : difference.y();
    const qreal scale = extent != 0 ? (isWide ? ends.dx() : ends.dy()) / extent : 0;
    // The way has no extent, or runs against its ends, or these do not differ along that axis. The
    // empty result makes path() draw a straight line instead.
    if (scale <= 0)
        return QPainterPath();
    return (QTransform::fromTranslate(-first.x(), -first.y()) * QTransform::fromScale(scale, scale)
            * QTransform::fromTranslate(ends.x1(), ends.y1()))
        .map(way);
}

/// A whole ellipse, or the part of it between two angles.
QPainterPath ellipse(const QDomElement &drawing, const QRectF &rect)
{
    const QString kind = Dom::attribute(drawing, "draw:kind");
    QPainterPath path;
    if (kind != "section" && kind != "cut" && kind != "arc") {
        path.addEllipse(rect);
        return path;
    }
    const qreal start = Dom::attribute(drawing, "draw:start-angle").toDouble();
    // Degrees, counted anticlockwise as in QPainterPath. From 270 to 90 the difference is -180,
    // which becomes a sweep of 180 through zero; equal angles give the full turn of 360.
    const qreal sweep = Dom::attribute(drawing, "draw:end-angle").toDouble() - start;
    path.arcMoveTo(rect, start);
    path.arcTo(rect, start, sweep > 0 ? sweep : sweep + 360);
    // A section goes through the centre and becomes a slice, a cut is closed straight across by
    // its chord, and an arc stays open.
    if (kind == "section")
        path.lineTo(rect.center());
    if (kind != "arc")
        path.closeSubpath();
    return path;
}

/// Where one part lies on another there is no hole.
QPainterPath united(const QVector<VyEnhancedPath::Part> &parts)
{
    // Parts without filling count only if no part is filled; otherwise they are left out of the
    // outline.
    QPainterPath filled, all;
    for (const VyEnhancedPath::Part &part : parts) {
        all.addPath(part.path);
        if (part.isFilled)
            filled = filled.isEmpty() ? part.path : filled.united(part.path);
    }
    return filled.isEmpty() ? all : filled;
}

// Looks at direct children only and gives a null element if there is none, which callers have to
// check.
QDomElement enhancedGeometry(const QDomElement &drawing)
{
    QDomElement child = drawing.firstChildElement();
    while (!child.isNull() && Dom::name(child) != "draw:enhanced-geometry")
        child = child.nextSiblingElement();
    return child;
}
}

bool MarkupOutline::isGroup(const QDomElement &element)
{
    static const QStringList groups{"draw:g", "draw:a"};
    return groups.contains(Dom::name(element));
}

bool MarkupOutline::isInvisible(const QDomElement &drawing)
{
    QString display = Dom::attribute(drawing, "draw:display");
    // The attribute may also come in the extension namespace; the standard one takes precedence.
    if (display.isEmpty())
        display = drawing.attributeNS("http://openoffice.org/2010/draw", "display");
    return display == "none" || display == "printer";
}

bool MarkupOutline::isWordArt(const QDomElement &drawing)
{
    return Dom::attribute(enhancedGeometry(drawing), "draw:text-path") == "true";
}

QTransform MarkupOutline::transformation(const QDomElement &drawing)
{
    const QString transform = Dom::attribute(drawing, "draw:transform");
    return transform.isEmpty() ? QTransform() : VyOdfGraphicStyles::loadTransformation(transform);
}

// A missing position counts as zero, a missing width or height is taken from the box.
QRectF MarkupOutline::rect(const QDomElement &drawing, const QRectF &box)
{
    return {length(drawing, "svg:x"), length(drawing, "svg:y"), length(drawing, "svg:width", box.width()), length(drawing, "svg:height", box.height())};
}

// Asks the children of a group in turn, so a hidden group hides all of them as well.
bool MarkupOutline::covers(const QDomElement &drawing, const QRectF &box, const QPointF &point, qreal reach, const MarkupStyle &styles)
{
    if (isInvisible(drawing))
        return false;
    if (isGroup(drawing)) {
        QDomElement child = drawing.firstChildElement();
        // Stops at the first child that is hit, hence a child left over after the loop means a
        // hit.
        while (!child.isNull() && !(child.namespaceURI() == VyXmlNS::draw && covers(child, box, point, reach, styles)))
            child = child.nextSiblingElement();
        return !child.isNull();
    }
    const QPainterPath outline = DimensionLine::isOne(drawing) ? DimensionLine(drawing, styles).line() : MarkupOutline::path(drawing, rect(drawing, box));
    const QPainterPath path = transformation(drawing).map(outline);
    QPainterPathStroker stroker;
    // The stroke lies half on either side of the path, so a reach of 3 needs a width of 6.
    stroker.setWidth(2 * reach);
    // QPainterPath closes open subpaths implicitly when it looks for a point, so open drawings are
    // hit only near their line.
    return (!isOpen(drawing) && path.contains(point)) || stroker.createStroke(path).contains(point);
}

QVector<VyEnhancedPath::Part> MarkupOutline::parts(const QDomElement &drawing, const QRectF &rect)
{
    const QDomElement geometry = enhancedGeometry(drawing);
    // path() calls back here only if there is a geometry, so the two do not call each other
    // endlessly.
    if (geometry.isNull())
        return {{path(drawing, rect)}};
    QVector<VyEnhancedPath::Part> parts = VyEnhancedPath::parts(geometry, rect.size());
    // The geometry knows just the size of the box, so its parts still have to move to where the
    // box is.
    for (VyEnhancedPath::Part &part : parts)
        part.path.translate(rect.topLeft());
    return parts;
}

QPainterPath MarkupOutline::path(const QDomElement &drawing, const QRectF &rect)
{
    const QString name = Dom::name(drawing);
    const QPainterPath curve = SvgPath::fromCommands(Dom::attribute(drawing, "svg:d"));
    QPainterPath path;
    // Comes before the other cases because a connector may have svg:d too, which must lead between
    // its ends rather than fill the box.
    if (Dom::hasAttribute(drawing, "svg:x1")) {
        const QLineF ends = DrawingGeometry::ends(drawing);
        path = connector(curve, ends);
        if (path.isEmpty()) {
            path.moveTo(ends.p1());
            path.lineTo(ends.p2());
        }
        return path;
    }
    if (!curve.isEmpty())
        return fitted(curve, viewBox(drawing, curve), rect);
    if (Dom::hasAttribute(drawing, "draw:points")) {
        const QPainterPath points = SvgPath::fromPoints(Dom::attribute(drawing, "draw:points"), !isOpen(drawing));
        return fitted(points, viewBox(drawing, points), rect);
    }
    const QDomElement geometry = enhancedGeometry(drawing);
    if (!geometry.isNull() && !isWordArt(drawing)) // whose lines only guide the letters
        return united(parts(drawing, rect));

    // Word art arrives here as well and gets a plain shape around its box. A radius of zero gives
    // sharp corners.
    const qreal radius = length(drawing, "draw:corner-radius");
    if (name == "draw:ellipse" || name == "draw:circle")
        path = ellipse(drawing, rect);
    else
        path.addRoundedRect(rect, radius, radius);
    if (name == "draw:caption" && Dom::hasAttribute(drawing, "draw:caption-point-x")) {
        const QPointF tip = rect.topLeft() + QPointF(length(drawing, "draw:caption-point-x"), length(drawing, "draw:caption-point-y"));
        // The line starts at the point of the box nearest to the tip, which is given relative to
        // the upper left corner. With a box 0,0 100x50 and a tip at 150,20 it starts at 100,20.
        path.moveTo(qBound(rect.left(), tip.x(), rect.right()), qBound(rect.top(), tip.y(), rect.bottom()));
        path.lineTo(tip);
    }
    return path;
}

// A line has no box of its own, so its text gets the bounds of the path.
QRectF MarkupOutline::textArea(const QDomElement &drawing, const QRectF &rect)
{
    const QDomElement geometry = enhancedGeometry(drawing);
    if (Dom::hasAttribute(drawing, "svg:x1"))
        return path(drawing, rect).boundingRect();
    return geometry.isNull() ? rect : VyEnhancedPath::textArea(geometry, rect.size()).translated(rect.topLeft());
}

bool MarkupOutline::isOpen(const QDomElement &drawing)
{
    const QString name = Dom::name(drawing);
    // One closing command anywhere in svg:d is enough for the whole path to count as closed.
    return name == "draw:polyline" || Dom::hasAttribute(drawing, "svg:x1") || Dom::attribute(drawing, "draw:kind") == "arc"
        || (name == "draw:path" && !Dom::attribute(drawing, "svg:d").contains('z', Qt::CaseInsensitive));
}

QPainterPath MarkupOutline::arrowHead(const QDomElement &marker, qreal width, const QPointF &tip, const QPointF &from)
{
    const QPainterPath head = SvgPath::fromCommands(Dom::attribute(marker, "svg:d"));
    const QRectF box = viewBox(marker, head);
    if (head.isEmpty() || box.width() <= 0 || width <= 0)
        return QPainterPath();
    // Markers point upwards, with the tip in the middle of the upper edge.
    const qreal scale = width / box.width();
    // The tip goes to the origin first, so that scaling and turning leave it in place. QLineF
    // counts angles anticlockwise while rotate() turns clockwise on the screen: a line to the
    // right has 0 and turns the marker by 90, one going up has 90 and leaves it as it is.
    return (QTransform::fromTranslate(-box.center().x(), -box.top()) * QTransform::fromScale(scale, scale)
            * QTransform().rotate(90 - QLineF(from, tip).angle()) * QTransform::fromTranslate(tip.x(), tip.y()))
        .map(head);
}
