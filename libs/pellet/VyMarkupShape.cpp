// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyMarkupShape.h"

#include "Dom.h"
#include "DrawingGeometry.h"
#include "KeptParts.h"
#include "MarkupPainter.h"
#include "VyShapeLoadingContext.h"
#include "VyShapeSavingContext.h"

#include <QPainter>
#include <VyXml.h>
#include <VyXmlWriter.h>

namespace
{
/// A shape this near to where it stood was not moved: only rounding lies between.
constexpr qreal tolerance = 0.1;

bool isNear(const QRectF &a, const QRectF &b)
{
    return qAbs(a.left() - b.left()) <= tolerance && qAbs(a.top() - b.top()) <= tolerance
        && qAbs(a.right() - b.right()) <= tolerance && qAbs(a.bottom() - b.bottom()) <= tolerance;
}
}

struct VyMarkupShape::Private
{
    QDomDocument markup;
    QRectF box; // that the markup tells
    std::shared_ptr<KeptParts> parts;
    std::unique_ptr<MarkupPainter> painter;
};

VyMarkupShape::VyMarkupShape()
    : d(new Private)
{
}

VyMarkupShape::~VyMarkupShape() = default;

bool VyMarkupShape::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    if (element.isNull())
        return false;
    d->markup = VyXml::toDom(element);
    const QDomElement drawing = DrawingGeometry::drawing(d->markup.documentElement());

    const auto additional = VyShapeLoadingContext::additionalAttributeData();
    for (const auto &attribute : additional) {
        if (!Dom::hasAttribute(drawing, attribute.qualifiedName))
            continue;
        setAdditionalAttribute(attribute.qualifiedName, Dom::attribute(drawing, attribute.qualifiedName));
        Dom::removeAttribute(drawing, attribute.qualifiedName);
    }

    d->parts = KeptParts::of(context);
    d->parts->keep(d->markup.documentElement(), context.odfLoadingContext());
    d->painter.reset();

    d->box = DrawingGeometry::box(drawing);
    setPosition(d->box.topLeft());
    setSize(d->box.size());
    return true;
}

void VyMarkupShape::saveOdf(VyShapeSavingContext &context) const
{
    if (d->markup.isNull())
        return;
    const QDomElement copy = d->markup.documentElement().cloneNode().toElement();
    const QDomElement drawing = DrawingGeometry::drawing(copy);

    const QRectF box = context.shapeOffset(this).mapRect(QRectF(position(), size()));
    if (!isNear(box, d->box))
        DrawingGeometry::fit(drawing, d->box, box);
    const auto additional = VyShapeLoadingContext::additionalAttributeData();
    for (const auto &attribute : additional) {
        if (hasAdditionalAttribute(attribute.qualifiedName))
            Dom::setAttribute(drawing, attribute.ns, attribute.qualifiedName,
                              additionalAttribute(attribute.qualifiedName));
    }

    d->parts->save(copy, context);
    context.xmlWriter().addCompleteElement(VyXml::toXml(copy));
}

void VyMarkupShape::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &)
{
    if (d->markup.isNull())
        return;
    if (!d->painter)
        d->painter = std::make_unique<MarkupPainter>(d->parts);

    // From where the markup says it stands to where the shape stands now.
    const auto scale = [](qreal now, qreal before) { return before > 0 ? now / before : 1; };
    painter.save();
    applyConversion(painter, converter);
    painter.scale(scale(size().width(), d->box.width()), scale(size().height(), d->box.height()));
    painter.translate(-d->box.topLeft());
    d->painter->paint(painter, DrawingGeometry::drawing(d->markup.documentElement()), QRectF(QPointF(), size()));
    painter.restore();
}
