// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingGeometry.h"

#include "Dom.h"
#include "MarkupOutline.h"
#include "PageMarkup.h"

#include <QPainterPath>
#include <QTransform>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

namespace
{
// Measures and rewrites the geometry of ODF drawing elements directly in their DOM, with all
// lengths in points. `fit` describes the change from the old box to the new one as one `Axis` per
// direction, and `fitElement` applies both to every kind of element, going down into groups and
// links. `box` measures the same kinds of elements. `moveEnd` is for connectors: it moves one end,
// reshapes the way so that it still leaves and arrives as before, and writes it back.
bool isGroup(const QDomElement &element)
{
    const QString name = Dom::name(element);
    return name == "draw:g" || name == "draw:a";
}

bool isLine(const QDomElement &element)
{
    return Dom::hasAttribute(element, "svg:x1");
}

// Decides which children of a group are measured and fitted; those without any geometry are passed
// over.
bool hasPlace(const QDomElement &element)
{
    return isGroup(element) || isLine(element) || Dom::hasAttribute(element, "svg:x")
        || Dom::hasAttribute(element, "svg:width") || Dom::hasAttribute(element, "draw:transform");
}

qreal length(const QDomElement &element, const QString &attribute)
{
    return VyUnit::parseValue(Dom::attribute(element, attribute));
}

void setLength(const QDomElement &element, const QString &attribute, qreal points)
{
    // The namespace must agree with the prefix, and only the two prefixes draw and svg are told
    // apart.
    Dom::setAttribute(element, attribute.startsWith("draw:") ? VyXmlNS::draw : VyXmlNS::svg, attribute,
                      QString::number(points, 'f', 3) + "pt");
}

void setEnds(const QDomElement &element, const QPointF &start, const QPointF &finish)
{
    setLength(element, "svg:x1", start.x());
    setLength(element, "svg:y1", start.y());
    setLength(element, "svg:x2", finish.x());
    setLength(element, "svg:y2", finish.y());
}

/// The way of a connector, in the hundredths of a millimetre that other programs count in.
void setWay(const QDomElement &element, const QPainterPath &way)
{
    // An inch is 72 points or 2540 of these units, so 72 becomes 2540.
    const auto units = [](qreal points) { return QString::number(qRound(points * 2540 / 72)); };
    QStringList commands;
    for (int i = 0; i < way.elementCount(); ++i) {
        const QPainterPath::Element point = way.elementAt(i);
        // Qt stores a curve as one `CurveToElement` and two data elements. Only the first gets a
        // letter, so the three points follow a single "C".
        if (point.type != QPainterPath::CurveToDataElement)
            commands.append(point.type == QPainterPath::MoveToElement ? "M" : (point.type == QPainterPath::CurveToElement ? "C" : "L"));
        commands.append(units(point.x) + ' ' + units(point.y));
    }
    const QSizeF size = way.boundingRect().size();
    Dom::setAttribute(element, VyXmlNS::svg, "svg:d", commands.join(' '));
    Dom::setAttribute(element, VyXmlNS::svg, "svg:viewBox", "0 0 " + units(size.width()) + ' ' + units(size.height()));
    // The end points are stored a second time as attributes and have to agree with the way. The
    // way must have at least one point.
    setEnds(element, way.elementAt(0), way.currentPosition());
}

bool isSame(qreal a, qreal b)
{
    constexpr qreal tolerance = 0.05; // ways are written in round numbers
    return qAbs(a - b) < tolerance;
}

// From (0, 0) to (100, 40) a level start gives corners at (50, 0) and (50, 40), an upright one at
// (0, 20) and (100, 20). A curve uses the same two points as its handles.
QPainterPath bentHalfWay(const QPointF &start, const QPointF &finish, bool isLevel, bool isCurve)
{
    const QPointF middle = (start + finish) / 2;
    const QPointF first = isLevel ? QPointF(middle.x(), start.y()) : QPointF(start.x(), middle.y());
    const QPointF second = isLevel ? QPointF(middle.x(), finish.y()) : QPointF(finish.x(), middle.y());
    QPainterPath way(start);
    if (isCurve) {
        way.cubicTo(first, second, finish);
        return way;
    }
    way.lineTo(first);
    way.lineTo(second);
    way.lineTo(finish);
    return way;
}

/// Corners in the middle of a straight line would make it slant when one end moves.
QPainterPath withoutNeedlessCorners(const QPainterPath &way)
{
    // Only level and upright runs count as straight; a corner on a slanting line stays.
    const auto isStraight = [](const QPointF &a, const QPointF &b, const QPointF &c) {
        return (isSame(a.x(), b.x()) && isSame(b.x(), c.x())) || (isSame(a.y(), b.y()) && isSame(b.y(), c.y()));
    };
    QPolygonF corners;
    for (int i = 0; i < way.elementCount(); ++i) {
        const QPainterPath::Element corner = way.elementAt(i);
        // Ways with curves are returned as they are, since their points are handles rather than
        // corners.
        if (corner.type == QPainterPath::CurveToElement)
            return way;
        // Removing one corner can leave the one before it needless as well, so the check is
        // repeated.
        while (corners.size() > 1 && isStraight(corners.at(corners.size() - 2), corners.last(), corner))
            corners.removeLast();
        corners.append(corner);
    }
    QPainterPath straight;
    straight.addPolygon(corners);
    return straight;
}

/// One curve that leaves and arrives in the same direction.
bool isSwing(const QPainterPath &way, qreal QPainterPath::Element::*axis)
{
    // Each end shares its coordinate on `axis` with its own handle: with y the curve leaves and
    // arrives level, with x upright.
    return way.elementCount() == 4 && way.elementAt(1).type == QPainterPath::CurveToElement
        && isSame(way.elementAt(0).*axis, way.elementAt(1).*axis) && isSame(way.elementAt(2).*axis, way.elementAt(3).*axis);
}

/**
 * The middle part of a way with two bends goes along by as much as programs would draw it elsewhere.
 *
 * They draw it half-way between the ends, or round the outer one, and count from there what people have moved it.
 */
void moveMiddlePart(QPainterPath &way, const QPainterPath &before, qreal QPainterPath::Element::*axis)
{
    const auto lower = [axis](const QPainterPath &way) { return qMin(way.elementAt(0).*axis, way.elementAt(3).*axis); };
    const auto higher = [axis](const QPainterPath &way) { return qMax(way.elementAt(0).*axis, way.elementAt(3).*axis); };
    // With ends at 0 and 100 and the middle part at 60, moving the far end to 200 shifts it by 50
    // to 110, still 10 beyond half-way. A middle part at 120 lies outside and follows the outer
    // end instead, to 220.
    const qreal place = before.elementAt(1).*axis;
    const qreal shift = place < lower(before) ? lower(way) - lower(before)
        : place > higher(before)              ? higher(way) - higher(before)
                                              : (lower(way) + higher(way) - lower(before) - higher(before)) / 2;
    // Both corners get the same coordinate, so the part between them stays level or upright.
    for (int i : {1, 2}) {
        QPainterPath::Element corner = way.elementAt(i);
        corner.*axis = place + shift;
        way.setElementPositionAt(i, corner.x, corner.y);
    }
}

/// Carries one axis of the old box over to the new one.
struct Axis {
    qreal from;
    qreal to;
    qreal scale;

    // An old extent of zero, as a level line has in height, can't be scaled. The scale is then 1
    // and the element only moves.
    Axis(qreal from, qreal fromExtent, qreal to, qreal toExtent)
        : from(from)
        , to(to)
        , scale(fromExtent > 0 ? toExtent / fromExtent : 1)
    {
    }
    // From 10 with extent 20 to 100 with extent 40, the value 20 becomes 120.
    qreal map(qreal value) const { return to + (value - from) * scale; }
};

// The order of the cases matters: a connector with a way also has line ends, and a transformed
// element may have a position and size too, so the more specific forms are handled first.
void fitElement(QDomElement element, const Axis &x, const Axis &y, const QSizeF &sizeForUnsized)
{
    // A group is fitted through its children, all with the same two axes, so they keep their
    // arrangement.
    if (isGroup(element)) {
        for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (hasPlace(child))
                fitElement(child, x, y, sizeForUnsized);
        }
        return;
    }
    if (Dom::hasAttribute(element, "svg:d") && isLine(element)) {
        QPainterPath way = MarkupOutline::path(element, QRectF());
        // The handles of curves are mapped like the other points, which keeps the shape of the
        // curve.
        for (int i = 0; i < way.elementCount(); ++i)
            way.setElementPositionAt(i, x.map(way.elementAt(i).x), y.map(way.elementAt(i).y));
        setWay(element, way);
        return;
    }
    if (Dom::hasAttribute(element, "draw:transform")) {
        const QTransform present = VyOdfGraphicStyles::loadTransformation(Dom::attribute(element, "draw:transform"));
        // The matrix does to a point what `Axis::map` does to each coordinate. It is multiplied
        // from the right, so it acts after the present transformation, and width and height stay
        // as written.
        const QTransform change(x.scale, 0, 0, y.scale, x.map(0), y.map(0));
        Dom::setAttribute(element, VyXmlNS::draw, "draw:transform",
                          VyOdfGraphicStyles::saveTransformation(present * change));
        return;
    }
    if (isLine(element)) {
        for (const char *attribute : {"svg:x1", "svg:x2"})
            setLength(element, attribute, x.map(length(element, attribute)));
        for (const char *attribute : {"svg:y1", "svg:y2"})
            setLength(element, attribute, y.map(length(element, attribute)));
        return;
    }

    setLength(element, "svg:x", x.map(length(element, "svg:x")));
    setLength(element, "svg:y", y.map(length(element, "svg:y")));
    // A missing size is filled in from the fallback. With a scale of 1 the existing text is left
    // alone, so moving an element doesn't round or reformat its size.
    const auto stretch = [&](const QString &attribute, qreal scale, qreal otherwise) {
        if (!Dom::hasAttribute(element, attribute))
            setLength(element, attribute, otherwise);
        else if (scale != 1)
            setLength(element, attribute, length(element, attribute) * scale);
    };
    stretch("svg:width", x.scale, sizeForUnsized.width());
    stretch("svg:height", y.scale, sizeForUnsized.height());
    // The tip of a caption is scaled but not shifted, so it keeps its place relative to the box.
    if (Dom::hasAttribute(element, "draw:caption-point-x")) {
        stretch("draw:caption-point-x", x.scale, 0);
        stretch("draw:caption-point-y", y.scale, 0);
    }
}
}

QDomDocument DrawingGeometry::pictureFrame(const QString &link, const QSizeF &size)
{
    QDomDocument document;
    QDomElement frame = document.createElementNS(VyXmlNS::draw, "draw:frame");
    QDomElement image = document.createElementNS(VyXmlNS::draw, "draw:image");
    document.appendChild(frame);
    frame.appendChild(image);
    const QPair<const char *, QString> attributes[] = {{"href", link}, {"type", "simple"}, {"show", "embed"}, {"actuate", "onLoad"}};
    for (const auto &attribute : attributes)
        image.setAttributeNS(VyXmlNS::xlink, QString("xlink:") + attribute.first, attribute.second);
    // Empty axes have scale 1 and shift nothing, so the call serves to give the new frame its
    // position attributes and, as it has no size yet, `size`.
    fitElement(frame, Axis(0, 0, 0, 0), Axis(0, 0, 0, 0), size);
    return document;
}

QDomElement DrawingGeometry::drawing(const QDomElement &element)
{
    if (Dom::name(element) != "draw:a")
        return element;
    // A link is seen through to its first child; an empty link stands for itself.
    const QDomElement inner = element.firstChildElement();
    return inner.isNull() ? element : inner;
}

QRectF DrawingGeometry::box(const QDomElement &drawing)
{
    QRectF box;
    if (isGroup(drawing)) {
        for (QDomElement child = drawing.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (hasPlace(child))
                box |= DrawingGeometry::box(child);
        }
        return box;
    }
    if (isLine(drawing)) {
        // A line may run leftwards or upwards, which would give a negative extent: from (50, 10)
        // to (10, 30) the box starts at x 10 and is 40 wide.
        box = QRectF(ends(drawing).p1(), ends(drawing).p2()).normalized();
    } else {
        box = QRectF(length(drawing, "svg:x"), length(drawing, "svg:y"), length(drawing, "svg:width"),
                     length(drawing, "svg:height"));
    }
    const QString transform = Dom::attribute(drawing, "draw:transform");
    // For a turned drawing this is the upright box around it, not its own width and height.
    return transform.isEmpty() ? box : VyOdfGraphicStyles::loadTransformation(transform).mapRect(box);
}

QLineF DrawingGeometry::ends(const QDomElement &line)
{
    return {length(line, "svg:x1"), length(line, "svg:y1"), length(line, "svg:x2"), length(line, "svg:y2")};
}

void DrawingGeometry::moveEnd(const QDomElement &connector, End end, const QPointF &to)
{
    // Needless corners go first, so that the neighbour of the moved end is a real bend.
    const QPainterPath before = withoutNeedlessCorners(MarkupOutline::path(connector, QRectF()));
    QPainterPath way = before;
    const int moved = end == End::Start ? 0 : way.elementCount() - 1;
    const int next = end == End::Start ? 1 : moved - 1;
    const QPointF from = way.elementAt(moved);
    const QPointF neighbour = way.elementAt(next);
    // The form of the curve has to be judged before the end moves, as the new position would break
    // the comparison.
    const bool isLevelSwing = isSwing(way, &QPainterPath::Element::y);
    const bool isUprightSwing = isSwing(way, &QPainterPath::Element::x);
    way.setElementPositionAt(moved, to.x(), to.y());
    // A connector without a stored way keeps only its two ends.
    if (!Dom::hasAttribute(connector, "svg:d"))
        return setEnds(connector, way.elementAt(0), way.currentPosition());

    // These tell how the outermost part ran before the move; if the two points coincide, both are
    // true and no direction can be told.
    const bool isLevel = isSame(from.y(), neighbour.y());
    const bool isUpright = isSame(from.x(), neighbour.x());
    // A simple swing is redrawn half-way between the ends. In other curves the handle travels with
    // its end. In angular ways the neighbouring corner slides so that the outermost part stays
    // level or upright. A single straight part gets two bends unless its type is "line": (0, 0) to
    // (100, 0) with the end moved to (100, 40) bends at x 50.
    if (isLevelSwing != isUprightSwing)
        way = bentHalfWay(way.elementAt(0), way.currentPosition(), isLevelSwing, true);
    else if (way.elementAt(1).type == QPainterPath::CurveToElement)
        way.setElementPositionAt(next, neighbour.x() + to.x() - from.x(), neighbour.y() + to.y() - from.y());
    else if (way.elementCount() > 2)
        way.setElementPositionAt(next, isUpright ? to.x() : neighbour.x(), isLevel ? to.y() : neighbour.y());
    else if (isLevel != isUpright && Dom::attribute(connector, "draw:type") != "line")
        way = bentHalfWay(way.elementAt(0), way.elementAt(1), isLevel, Dom::attribute(connector, "draw:type") == "curve");
    const bool isElbow = before.elementCount() == 4 && before.elementAt(1).type == QPainterPath::LineToElement;
    // With level outer parts the middle part is upright and moves along x, otherwise along y. It
    // needs the old way to know how far people had moved it.
    if (isElbow && isLevel != isUpright)
        moveMiddlePart(way, before, isLevel ? &QPainterPath::Element::x : &QPainterPath::Element::y);
    setWay(connector, way);
}

void DrawingGeometry::fit(const QDomElement &drawing, const QRectF &from, const QRectF &to)
{
    if (PageMarkup::isPage(drawing))
        return; // its layout says how large it is
    // If `from` has no width or no height, that direction is only moved, and an element without a
    // size of its own takes that of `to`.
    fitElement(drawing, Axis(from.x(), from.width(), to.x(), to.width()),
               Axis(from.y(), from.height(), to.y(), to.height()), to.size());
}
