// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingGeometry.h"

#include "Dom.h"
#include "PageMarkup.h"

#include <QTransform>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

namespace
{
bool isGroup(const QDomElement &element)
{
    const QString name = Dom::name(element);
    return name == "draw:g" || name == "draw:a";
}

bool isLine(const QDomElement &element)
{
    return Dom::hasAttribute(element, "svg:x1");
}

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
    Dom::setAttribute(element, attribute.startsWith("draw:") ? VyXmlNS::draw : VyXmlNS::svg, attribute,
                      QString::number(points, 'f', 3) + "pt");
}

/// Carries one axis of the old box over to the new one.
struct Axis {
    qreal from;
    qreal to;
    qreal scale;

    Axis(qreal from, qreal fromExtent, qreal to, qreal toExtent)
        : from(from)
        , to(to)
        , scale(fromExtent > 0 ? toExtent / fromExtent : 1)
    {
    }
    qreal map(qreal value) const { return to + (value - from) * scale; }
};

void fitElement(QDomElement element, const Axis &x, const Axis &y, const QSizeF &sizeForUnsized)
{
    if (isGroup(element)) {
        for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (hasPlace(child))
                fitElement(child, x, y, sizeForUnsized);
        }
        return;
    }
    if (Dom::name(element) == "draw:connector") {
        // The way it took; others find a new one from its ends.
        Dom::removeAttribute(element, "svg:d");
        Dom::removeAttribute(element, "svg:viewBox");
    }
    if (Dom::hasAttribute(element, "draw:transform")) {
        const QTransform present = VyOdfGraphicStyles::loadTransformation(Dom::attribute(element, "draw:transform"));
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
    const auto stretch = [&](const QString &attribute, qreal scale, qreal otherwise) {
        if (!Dom::hasAttribute(element, attribute))
            setLength(element, attribute, otherwise);
        else if (scale != 1)
            setLength(element, attribute, length(element, attribute) * scale);
    };
    stretch("svg:width", x.scale, sizeForUnsized.width());
    stretch("svg:height", y.scale, sizeForUnsized.height());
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
    fitElement(frame, Axis(0, 0, 0, 0), Axis(0, 0, 0, 0), size);
    return document;
}

QDomElement DrawingGeometry::drawing(const QDomElement &element)
{
    if (Dom::name(element) != "draw:a")
        return element;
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
        box = QRectF(QPointF(length(drawing, "svg:x1"), length(drawing, "svg:y1")),
                     QPointF(length(drawing, "svg:x2"), length(drawing, "svg:y2")))
                  .normalized();
    } else {
        box = QRectF(length(drawing, "svg:x"), length(drawing, "svg:y"), length(drawing, "svg:width"),
                     length(drawing, "svg:height"));
    }
    const QString transform = Dom::attribute(drawing, "draw:transform");
    return transform.isEmpty() ? box : VyOdfGraphicStyles::loadTransformation(transform).mapRect(box);
}

void DrawingGeometry::fit(const QDomElement &drawing, const QRectF &from, const QRectF &to)
{
    if (PageMarkup::isPage(drawing))
        return; // its layout says how large it is
    fitElement(drawing, Axis(from.x(), from.width(), to.x(), to.width()),
               Axis(from.y(), from.height(), to.y(), to.height()), to.size());
}
