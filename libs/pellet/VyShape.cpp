// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShape.h"

#include "KeptGraphicStyle.h"
#include "VyShapeApplicationData.h"
#include "VyShapeContainer.h"
#include "VyShapeLoadingContext.h"
#include "VyShapeObserver.h"
#include "VyShapeSavingContext.h"
#include "VyViewConverter.h"

#include <QMap>
#include <QPainter>
#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>
#include <VyOdfLoadingContext.h>
#include <VyStyleStack.h>
#include <VyUnit.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

#include <algorithm>

namespace
{
/// Attributes that are kept as they are.
struct PlainAttribute {
    VyShape::OdfAttribute group;
    const char *name;
};
// A shape with both ids gets both back when it is saved. The names carry their prefix, since they
// also serve as keys of Private::plainAttributes.
constexpr PlainAttribute plainAttributes[] = {
    {VyShape::OdfId, "xml:id"},
    {VyShape::OdfId, "draw:id"},
    {VyShape::OdfName, "draw:name"},
    {VyShape::OdfLayer, "draw:layer"},
};
}

struct VyShape::Private {
    QString id;
    QPointF position;
    QSizeF size{100, 100};
    QTransform turn; // around the centre, without translation
    VyShapeContainer *container = nullptr;
    QList<VyShapeObserver *> observers;
    // Any number below 0 counts as none and isn't written to a file.
    int zIndex = -1;

    VyShapeUserData *userData = nullptr;
    std::unique_ptr<VyShapeApplicationData> applicationData;
    QMap<QString, QString> additionalAttributes;
    QMap<QByteArray, QString> plainAttributes;
    KeptGraphicStyle style;

    /// From the shape's own coordinates to those of its container, with lengths multiplied by the zoom.
    QTransform transformation(qreal zoomX, qreal zoomY) const
    {
        // The leftmost factor acts first: the centre goes to the origin, the turn happens there,
        // then the box moves to its place. With size 100 x 50, position (10, 20), zoom 2 and a
        // half turn, the centre is (100, 50), and the corner (0, 0) goes to (-100, -50), then
        // (100, 50), then (220, 140).
        const QPointF centre(size.width() / 2 * zoomX, size.height() / 2 * zoomY);
        return QTransform::fromTranslate(-centre.x(), -centre.y()) * turn
            * QTransform::fromTranslate(centre.x() + position.x() * zoomX, centre.y() + position.y() * zoomY);
    }
};

VyShape::VyShape()
    : d(new Private)
{
}

VyShape::~VyShape()
{
    if (d->container)
        d->container->removeShape(this);
    // Each observer is taken out before it is called, so the loop ends even if none removes
    // itself.
    while (!d->observers.isEmpty()) // one may take others along
        d->observers.takeFirst()->shapeDying(this);
}

void VyShape::addObserver(VyShapeObserver *observer)
{
    if (!d->observers.contains(observer))
        d->observers.append(observer);
}

void VyShape::removeObserver(VyShapeObserver *observer)
{
    d->observers.removeOne(observer);
}

void VyShape::update() const
{
    // Those of a group know the group only.
    for (const VyShape *shape = this; shape; shape = shape->d->container) {
        // A copy, because an observer may add or remove observers while it is called.
        const auto observers = shape->d->observers;
        for (VyShapeObserver *observer : observers)
            observer->shapeUpdated(this);
    }
}

void VyShape::waitUntilReady() const
{
}

void VyShape::shapeChanged(ChangeType, VyShape *)
{
}

// ---- Place and size

QPointF VyShape::position() const
{
    return d->position;
}

void VyShape::setPosition(const QPointF &position)
{
    if (position == d->position)
        return;
    // Called before and after the change, so that observers can see the shape at its old place
    // first and then at the new one.
    update();
    d->position = position;
    shapeChanged(PositionChanged);
    update();
}

QSizeF VyShape::size() const
{
    return d->size;
}

void VyShape::setSize(const QSizeF &size)
{
    if (size == d->size)
        return;
    update();
    d->size = size;
    shapeChanged(SizeChanged);
    update();
}

VyShapeContainer *VyShape::parentContainer() const
{
    return d->container;
}

void VyShape::setParentContainer(VyShapeContainer *container)
{
    if (container == d->container)
        return;
    VyShapeContainer *old = d->container;
    // Set before the containers are called, since both call back. On a move from A to B, A's
    // removeShape() sees that the parent isn't A any more and leaves it alone; B's addShape()
    // calls setParentContainer(B), which returns at the first check. So shapeChanged() runs once
    // for a move.
    d->container = container;
    if (old)
        old->removeShape(this);
    if (container)
        container->addShape(this);
    shapeChanged(ParentChanged);
}

QRectF VyShape::outlineRect() const
{
    return QRectF(QPointF(), d->size);
}

QRectF VyShape::boundingRect() const
{
    return absoluteTransformation(nullptr).mapRect(outlineRect());
}

bool VyShape::covers(const QPointF &point, qreal reach) const
{
    // With a size of 100 x 50 and a reach of 3, the point (-2, 10) still counts and (-4, 10)
    // doesn't.
    return outlineRect().adjusted(-reach, -reach, reach, reach).contains(point);
}

qreal VyShape::overhang() const
{
    return 0;
}

QTransform VyShape::absoluteTransformation(const VyViewConverter *converter) const
{
    qreal zoomX = 1;
    qreal zoomY = 1;
    if (converter)
        converter->zoom(&zoomX, &zoomY);
    QTransform transformation = d->transformation(zoomX, zoomY);
    // From the inside out: the transformation of a container is applied after those of the shapes
    // within it.
    for (const VyShape *shape = d->container; shape; shape = shape->d->container)
        transformation *= shape->d->transformation(zoomX, zoomY);
    return transformation;
}

void VyShape::applyConversion(QPainter &painter, const VyViewConverter &converter)
{
    qreal zoomX;
    qreal zoomY;
    converter.zoom(&zoomX, &zoomY);
    // Lets the painter take points from here on. It belongs after absoluteTransformation(), whose
    // translation is zoomed already and would be scaled twice otherwise.
    painter.scale(zoomX, zoomY);
}

int VyShape::zIndex() const
{
    return d->zIndex;
}

void VyShape::setZIndex(int index)
{
    d->zIndex = index;
}

void VyShape::insertByZIndex(VyShape *shape, QList<VyShape *> &shapes)
{
    const auto isBelow = [](const VyShape *a, const VyShape *b) { return uint(a->zIndex()) < uint(b->zIndex()); }; // -1 becomes the highest
    // The list must be in this order already. A shape goes above those with the same number: 2 put
    // into 0, 2, 5, -1 gives 0, 2, 2, 5, -1.
    shapes.insert(std::upper_bound(shapes.begin(), shapes.end(), shape, isBelow), shape);
}

// ---- What others keep with a shape

QString VyShape::shapeId() const
{
    return d->id;
}

void VyShape::setShapeId(const QString &id)
{
    d->id = id;
}

VyShapeUserData *VyShape::userData() const
{
    return d->userData;
}

void VyShape::setUserData(VyShapeUserData *data)
{
    d->userData = data;
}

VyShapeApplicationData *VyShape::applicationData() const
{
    return d->applicationData.get();
}

void VyShape::setApplicationData(VyShapeApplicationData *data)
{
    // Resetting to the pointer that is already held would delete the data and keep a dangling
    // pointer.
    if (data != d->applicationData.get())
        d->applicationData.reset(data);
}

QString VyShape::additionalAttribute(const QString &name) const
{
    // A missing name gives an empty string, too; hasAdditionalAttribute() tells the two cases
    // apart.
    return d->additionalAttributes.value(name);
}

bool VyShape::hasAdditionalAttribute(const QString &name) const
{
    return d->additionalAttributes.contains(name);
}

void VyShape::setAdditionalAttribute(const QString &name, const QString &value)
{
    d->additionalAttributes.insert(name, value);
}

void VyShape::removeAdditionalAttribute(const QString &name)
{
    d->additionalAttributes.remove(name);
}

static constexpr const char *idAttributes[] = {"xml:id", "draw:id"};

QSet<QString> VyShape::ids() const
{
    QSet<QString> ids;
    for (const char *name : idAttributes) {
        if (d->plainAttributes.contains(name))
            ids.insert(d->plainAttributes.value(name));
    }
    return ids;
}

void VyShape::renameIds(const QHash<QString, QString> &newIds)
{
    for (const char *name : idAttributes) {
        // value() gives an empty string for an id that isn't a key, so newIds needs a key for each
        // of ids().
        if (d->plainAttributes.contains(name))
            d->plainAttributes[name] = newIds.value(d->plainAttributes.value(name));
    }
}

// ---- OpenDocument

void VyShape::loadStyle(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    d->style.load(element, context);
}

QString VyShape::saveStyle(VyGenStyle &style, VyShapeSavingContext &context) const
{
    d->style.save(style, context);
    return context.mainStyles().insert(style, "gr");
}

// The transformation comes last because it works on the size and position that were read before
// it. Parts that aren't in `attributes` are left alone, and the result is true in every case.
bool VyShape::loadOdfAttributes(const VyXmlElement &element, VyShapeLoadingContext &context, int attributes)
{
    for (const PlainAttribute &attribute : plainAttributes) {
        if ((attributes & attribute.group) && element.hasAttribute(attribute.name))
            d->plainAttributes.insert(attribute.name, element.attribute(attribute.name));
    }
    if ((attributes & OdfZIndex) && element.hasAttributeNS(VyXmlNS::draw, "z-index"))
        d->zIndex = element.attributeNS(VyXmlNS::draw, "z-index").toInt();
    if (attributes & OdfAdditional) {
        const auto additional = VyShapeLoadingContext::additionalAttributeData();
        for (const auto &attribute : additional) {
            if (element.hasAttributeNS(attribute.ns, attribute.localName))
                setAdditionalAttribute(attribute.qualifiedName, element.attributeNS(attribute.ns, attribute.localName));
        }
    }
    if (attributes & OdfStyle) {
        VyOdfLoadingContext &odf = context.odfLoadingContext();
        // The styles of this element are on the stack only while loadStyle() runs; restore() takes
        // them off again, so that they don't reach the next element.
        odf.styleStack().save();
        odf.fillStyleStack(element, VyXmlNS::draw, "style-name", "graphic");
        odf.styleStack().setTypeProperties("graphic");
        loadStyle(element, context);
        odf.styleStack().restore();
    }
    if (attributes & OdfSize) {
        setSize({VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, "width"), d->size.width()),
                 VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, "height"), d->size.height())});
    }
    if (attributes & OdfPosition) {
        setPosition({VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, "x")),
                     VyUnit::parseValue(element.attributeNS(VyXmlNS::svg, "y"))});
    }
    if ((attributes & OdfTransformation) && element.hasAttributeNS(VyXmlNS::draw, "transform")) {
        const QTransform matrix
            = VyOdfGraphicStyles::loadTransformation(element.attributeNS(VyXmlNS::draw, "transform"));
        const QPointF centre(d->size.width() / 2, d->size.height() / 2);
        // The matrix is taken apart: its linear part becomes the turn, and its translation goes
        // into the position, so that the centre lands where the matrix puts it. Take size 100 x 50
        // at (0, 0) and a matrix that maps (x, y) to (200 - y, x): the centre (50, 25) goes to
        // (175, 50), so the position becomes (125, 25).
        d->turn = QTransform(matrix.m11(), matrix.m12(), matrix.m21(), matrix.m22(), 0, 0);
        setPosition(matrix.map(d->position + centre) - centre);
    }
    return true;
}

void VyShape::saveOdfAttributes(VyShapeSavingContext &context, int attributes) const
{
    VyXmlWriter &writer = context.xmlWriter();
    for (const PlainAttribute &attribute : plainAttributes) {
        if ((attributes & attribute.group) && d->plainAttributes.contains(attribute.name))
            writer.addAttribute(attribute.name, d->plainAttributes.value(attribute.name));
    }
    if ((attributes & OdfZIndex) && d->zIndex >= 0)
        writer.addAttribute("draw:z-index", d->zIndex);
    if (attributes & OdfStyle) {
        VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic");
        // Automatic styles of content.xml and styles.xml are separate, so this one has to go where
        // the context puts its own.
        style.setAutoStyleInStylesDotXml(context.automaticStylesPlace() == VyGenStyles::StylesAutomaticStyles);
        writer.addAttribute("draw:style-name", saveStyle(style, context));
    }
    if (attributes & OdfSize) {
        writer.addAttributePt("svg:width", d->size.width());
        writer.addAttributePt("svg:height", d->size.height());
    }
    const QTransform placed = d->transformation(1, 1) * context.shapeOffset(this);
    // Anything beyond a shift, such as a rotation or a scaling, goes into draw:transform together
    // with the place, so svg:x and svg:y are left out then.
    if ((attributes & OdfTransformation) && placed.type() > QTransform::TxTranslate) {
        writer.addAttribute("draw:transform", VyOdfGraphicStyles::saveTransformation(placed));
    } else if (attributes & OdfPosition) {
        writer.addAttributePt("svg:x", placed.dx());
        writer.addAttributePt("svg:y", placed.dy());
    }
    if (attributes & OdfAdditional) {
        for (auto it = d->additionalAttributes.cbegin(); it != d->additionalAttributes.cend(); ++it)
            writer.addAttribute(it.key().toUtf8(), it.value());
    }
}
