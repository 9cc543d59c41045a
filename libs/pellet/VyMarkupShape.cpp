// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyMarkupShape.h"

#include "Dom.h"
#include "DrawingGeometry.h"
#include "KeptParts.h"
#include "MarkupOutline.h"
#include "MarkupPainter.h"
#include "MarkupStyle.h"
#include "MarkupText.h"
#include "PageMarkup.h"
#include "VyShapeContainer.h"
#include "VyShapeLoadingContext.h"
#include "VyShapePaintingContext.h"
#include "VyShapeSavingContext.h"

#include <optional>
#include <QBuffer>
#include <QCryptographicHash>
#include <QFile>
#include <QImageReader>
#include <QMimeDatabase>
#include <QPainter>
#include <QSet>
#include <VyXml.h>
#include <VyXmlWriter.h>

namespace
{
/// A shape this near to where it stood was not moved: only rounding lies between.
constexpr qreal tolerance = 0.1;

// For the longer side, in points: a picture of 567 by 283.5 is brought down to 500 by 250.
constexpr qreal largestPicture = 500;
constexpr QSizeF sizeOfUnsizedPicture(200, 200);

// Compares the four edges rather than corner and size, so that small differences add up: moved by
// 0.06 and widened by 0.06, the right edge is off by 0.12 and the boxes are not near.
bool isNear(const QRectF &a, const QRectF &b)
{
    return qAbs(a.left() - b.left()) <= tolerance && qAbs(a.top() - b.top()) <= tolerance
        && qAbs(a.right() - b.right()) <= tolerance && qAbs(a.bottom() - b.bottom()) <= tolerance;
}
}

/// By what connectors find shapes, in a drawing and all below it, and where a click on it leads.
struct VyMarkupShape::Links {
    QSet<QString> ids;
    QSet<QString> ends; // ids of shapes at which its connectors end
    QSet<QString> places; // in the document around it
};

struct VyMarkupShape::Private {
    // Copies of a QDomDocument share their nodes, and markup() hands one out. Methods that edit it
    // later therefore work on a clone and pass that to setMarkup().
    QDomDocument markup;
    // Belongs to the numbers in the markup, not to position() and size(), which may have moved on.
    // Whoever changes the geometry in the markup must set this too, as the drawing is fitted from
    // this box to the present one.
    QRectF box; // that the markup tells
    // Null until there is markup. The painter holds the same object, so it has to go when this is
    // replaced.
    std::shared_ptr<KeptParts> parts;
    std::optional<Links> links; // worked out when somebody asks

    // What has been worked out to paint it
    std::unique_ptr<MarkupPainter> painter;
    // Null when it must be worked out again. In a size near the one that was read it is the very
    // node in the markup, not a copy.
    QDomElement fitted; // the drawing in its present size
    QSizeF fittedSize;
    // Negative while it is not worked out.
    qreal overhang = -1;
};

VyMarkupShape::VyMarkupShape()
    : d(new Private)
{
}

// Stands here because unique_ptr can delete Private only where its definition is known.
VyMarkupShape::~VyMarkupShape() = default;

VyMarkupShape *VyMarkupShape::fromPicture(const QString &fileName)
{
    QFile file(fileName);
    // A file that cannot be opened counts as empty data, for which the other overload returns
    // null.
    return fromPicture(file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray());
}

/// Cameras may store a photo lying on its side and note how to turn it, which not everybody reads.
static QByteArray upright(const QByteArray &file)
{
    constexpr int quality = 95;
    QBuffer buffer;
    buffer.setData(file);
    QImageReader reader(&buffer);
    // These come back byte for byte, so that nothing is encoded anew, and loses quality, without
    // need.
    if (!file.startsWith("\xff\xd8") || reader.transformation() == QImageIOHandler::TransformationNone)
        return file;
    reader.setAutoTransform(true);
    const QImage photo = reader.read();
    QBuffer turned;
    // If the photo could not be read, the image is null, save() fails and the file stays as it
    // was.
    return photo.save(&turned, "JPEG", quality) ? turned.data() : file;
}

VyMarkupShape *VyMarkupShape::fromPicture(const QByteArray &file)
{
    const QByteArray data = upright(file);
    const MarkupPicture picture(data);
    if (picture.isNull())
        return nullptr;
    QSizeF size = picture.size().isEmpty() ? sizeOfUnsizedPicture : picture.size();
    if (qMax(size.width(), size.height()) > largestPicture)
        size.scale(largestPicture, largestPicture, Qt::KeepAspectRatio);

    auto shape = std::make_unique<VyMarkupShape>();
    const QMimeType type = QMimeDatabase().mimeTypeForData(data);
    // The name comes from the content, so equal pictures get the same path and different ones do
    // not clash.
    const QString path = "Pictures/" + QCryptographicHash::hash(data, QCryptographicHash::Sha1).toHex() + '.' + type.preferredSuffix();
    shape->d->parts = std::make_shared<KeptParts>();
    shape->d->parts->addFile(path, data, type.name().toUtf8());
    shape->d->markup = DrawingGeometry::pictureFrame(path, size);
    // The same size at the origin as in the new frame, so the markup needs no fitting until
    // somebody moves or resizes the shape.
    shape->d->box = QRectF(QPointF(), size);
    shape->setSize(size);
    // The caller owns it.
    return shape.release();
}

// Takes over the element and moves out of the markup what the shape keeps itself: additional
// attributes and the z-index. saveOdf() puts these back with the values they have by then. The box
// comes last and becomes position and size, so a shape that nobody touches is saved with the
// numbers that were read.
bool VyMarkupShape::loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    if (element.isNull())
        return false;
    d->markup = VyXml::toDom(element);
    const QDomElement drawing = DrawingGeometry::drawing(d->markup.documentElement());
    if (PageMarkup::isPage(drawing))
        PageMarkup::takeOutShapes(drawing); // they are shapes of their own

    const auto additional = VyShapeLoadingContext::additionalAttributeData();
    for (const auto &attribute : additional) {
        if (!Dom::hasAttribute(drawing, attribute.qualifiedName))
            continue;
        setAdditionalAttribute(attribute.qualifiedName, Dom::attribute(drawing, attribute.qualifiedName));
        Dom::removeAttribute(drawing, attribute.qualifiedName);
    }

    if (Dom::hasAttribute(drawing, "draw:z-index"))
        setZIndex(Dom::attribute(drawing, "draw:z-index").toInt());
    Dom::removeAttribute(drawing, "draw:z-index");

    d->parts = KeptParts::of(context);
    // The markup has its final form by now: a page has lost the shapes on it, which look after
    // their own styles and files.
    d->parts->keep(d->markup.documentElement(), context.odfLoadingContext());

    d->box = DrawingGeometry::box(drawing);
    setPosition(d->box.topLeft());
    setSize(d->box.size());
    return true;
}

// ---- Saving

void VyMarkupShape::saveOdf(VyShapeSavingContext &context) const
{
    if (d->markup.isNull())
        return;
    // Fitting and saving the parts change the element, while the shape must stay as it is to be
    // saved again.
    const QDomElement copy = d->markup.documentElement().cloneNode().toElement();
    const QDomElement drawing = DrawingGeometry::drawing(copy);
    // A page has no box to fit. Without shapes to put inside, its two halves are written one after
    // the other.
    if (PageMarkup::isPage(drawing))
        return saveOdf(context, {});

    // The offset comes in before the comparison, as the markup tells the place in the document and
    // position() that in the parent.
    const QRectF box = context.shapeOffset(this).mapRect(QRectF(position(), size()));
    if (!isNear(box, d->box))
        DrawingGeometry::fit(drawing, d->box, box);
    const auto additional = VyShapeLoadingContext::additionalAttributeData();
    for (const auto &attribute : additional) {
        if (hasAdditionalAttribute(attribute.qualifiedName))
            Dom::setAttribute(drawing, attribute.ns, attribute.qualifiedName,
                              additionalAttribute(attribute.qualifiedName));
    }

    // ODF allows no negative number here.
    if (zIndex() >= 0)
        Dom::setAttribute(drawing, VyXmlNS::draw, "draw:z-index", QString::number(zIndex()));

    // Has to come before the copy is turned into text, since it puts the names under which styles
    // and files are saved into it.
    d->parts->save(copy, context);
    context.xmlWriter().addCompleteElement(VyXml::toXml(copy));
}

void VyMarkupShape::saveOdf(VyShapeSavingContext &context, const QList<VyShape *> &shapes) const
{
    if (d->markup.isNull())
        return;
    const QDomElement copy = d->markup.documentElement().cloneNode().toElement();
    // Done here too, because setMarkup() can bring a page that loadOdf() has not been through.
    PageMarkup::takeOutShapes(copy);
    d->parts->save(copy, context);
    const PageMarkup::Halves halves = PageMarkup::halves(copy);
    // The first half leaves the page open and the second closes it, so whatever is written between
    // them lies inside the page.
    context.xmlWriter().addCompleteElement(halves.before);
    for (const VyShape *shape : shapes)
        shape->saveOdf(context);
    context.xmlWriter().addCompleteElement(halves.after);
}

// ---- Connectors

const VyMarkupShape::Links &VyMarkupShape::links() const
{
    // Stays valid until setMarkup() drops it.
    if (d->links)
        return *d->links;
    d->links.emplace();
    Dom::forEachElement(d->markup.documentElement(), [this](const QDomElement &element) {
        for (const char *id : {"draw:id", "xml:id"})
            d->links->ids.insert(Dom::attribute(element, id));
        if (const QString link = Dom::attribute(element, "xlink:href"); link.startsWith('#'))
            d->links->places.insert(link);
        if (Dom::name(element) != "draw:connector")
            return;
        for (const char *end : {"draw:start-shape", "draw:end-shape"})
            d->links->ends.insert(Dom::attribute(element, end));
    });
    // Attributes that are missing must not count as names: an empty one on both sides would make
    // endsAt() join drawings that have nothing to do with each other.
    d->links->ids.remove(QString());
    d->links->ends.remove(QString());
    return *d->links;
}

QSet<QString> VyMarkupShape::ids() const
{
    return links().ids;
}

// Gives the ids in the map their new names, both where they are defined and where they are used.
// With "a" to "b", a start shape "a" becomes "b", while an end shape "c" that is not in the map
// loses its attribute, so that it cannot hit a stranger. Ids of controls that are not in the map
// stay.
void VyMarkupShape::renameIds(const QHash<QString, QString> &newIds)
{
    const QDomDocument copy = d->markup.cloneNode().toDocument();
    Dom::forEachAttribute(copy.documentElement(), [&](QDomElement owner, QDomAttr attribute) {
        static const QStringList names{"draw:id", "xml:id", "draw:start-shape", "draw:end-shape", "text:continue-list"};
        static const QStringList ofControls{"draw:control", "form:id", "form:for"}; // which are no shapes themselves
        const QString name = Dom::name(attribute);
        const bool isWanted = names.contains(name) || ofControls.contains(name);
        if (isWanted && newIds.contains(attribute.value()))
            attribute.setValue(newIds.value(attribute.value()));
        else if (names.contains(name))
            owner.removeAttributeNode(attribute);
    });
    setMarkup(copy);
}

// Looks at the drawing itself; a group with a connector inside is none, though endsAt() may hold
// for it.
bool VyMarkupShape::isConnector() const
{
    return Dom::name(DrawingGeometry::drawing(d->markup.documentElement())) == "draw:connector";
}

bool VyMarkupShape::endsAt(const VyShape *shape) const
{
    return links().ends.intersects(shape->ids());
}

// Call it after the shape has moved, as the new place is read from the shape. Ends at the shape
// keep their relative place on it: with a box 36 wide that goes from 0 to 72, an end at 36 comes
// to 108.
void VyMarkupShape::follow(const VyShape *shape, const QRectF &before)
{
    if (!endsAt(shape))
        return;
    const QDomDocument copy = d->markup.cloneNode().toDocument();
    const QDomElement drawing = DrawingGeometry::drawing(copy.documentElement());
    const QRectF box(position(), size());
    // First the markup has to catch up with where the connector itself stands now, or the ends
    // would be moved from an old place.
    if (!isNear(box, d->box))
        DrawingGeometry::fit(drawing, d->box, box);
    const QRectF now(shape->position(), shape->size());
    const auto carried = [&](const QPointF &end) {
        const QPointF way = end - before.topLeft();
        // A side without length has nothing to scale by; there the end keeps its distance from the
        // corner and nothing is divided by zero.
        return now.topLeft()
            + QPointF(before.width() > 0 ? way.x() * now.width() / before.width() : way.x(),
                      before.height() > 0 ? way.y() * now.height() / before.height() : way.y());
    };
    const QSet<QString> moved = shape->ids();
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        if (Dom::name(element) != "draw:connector")
            return;
        const QLineF ends = DrawingGeometry::ends(element);
        if (moved.contains(Dom::attribute(element, "draw:start-shape")))
            DrawingGeometry::moveEnd(element, DrawingGeometry::End::Start, carried(ends.p1()));
        if (moved.contains(Dom::attribute(element, "draw:end-shape")))
            DrawingGeometry::moveEnd(element, DrawingGeometry::End::Finish, carried(ends.p2()));
    });

    update(); // where it was
    // The new ends make a new box. It must be set along with the markup, as setMarkup() leaves it
    // alone.
    d->box = DrawingGeometry::box(drawing);
    setPosition(d->box.topLeft());
    setSize(d->box.size());
    setMarkup(copy);
}

// ---- Text

bool VyMarkupShape::canHaveText() const
{
    return MarkupText::isPossible(DrawingGeometry::drawing(d->markup.documentElement()));
}

/// Its text reads as it is painted here.
QDomDocument VyMarkupShape::copyForReading() const
{
    const QDomDocument copy = d->markup.cloneNode().toDocument();
    MarkupText::setPageNumber(DrawingGeometry::drawing(copy.documentElement()), parentContainer() ? parentContainer()->pageNumber() : 0);
    return copy;
}

QString VyMarkupShape::text() const
{
    return MarkupText::text(DrawingGeometry::drawing(copyForReading().documentElement()));
}

void VyMarkupShape::setText(const QString &text)
{
    // Starts from the copy that text() reads, so that page numbers in the typed text agree with
    // those in the markup.
    const QDomDocument copy = copyForReading();
    MarkupText::setText(DrawingGeometry::drawing(copy.documentElement()), text);
    setMarkup(copy);
    const QDomElement &drawing = fittedDrawing();
    // Turned drawings and lines are left out: for them size() is the box around the result and not
    // the room for the text.
    if (!Dom::hasAttribute(drawing, "draw:transform") && !Dom::hasAttribute(drawing, "svg:x1"))
        setSize(painter().grownSize(drawing, QRectF(d->box.topLeft(), size())));
}

QDomDocument VyMarkupShape::markup() const
{
    return d->markup;
}

// Everything worked out from the old markup is dropped, but not the box: a markup with another
// geometry needs its box set by the caller.
void VyMarkupShape::setMarkup(const QDomDocument &markup)
{
    update(); // where the text stood out
    d->markup = markup;
    d->links.reset();
    if (!d->parts)
        d->parts = std::make_shared<KeptParts>();
    d->fitted = QDomElement();
    shapeChanged(ContentChanged);
    update();
}

// The painter goes because it holds the old parts. The position is not copied. setMarkup() comes
// last, makes parts if the other shape had none, and gets a deep clone.
void VyMarkupShape::copyFrom(const VyMarkupShape &other)
{
    d->parts = other.d->parts ? std::make_shared<KeptParts>(*other.d->parts) : nullptr;
    d->painter.reset();
    d->box = other.d->box;
    setSize(other.size());
    setMarkup(other.d->markup.cloneNode().toDocument());
}

QDomDocument VyMarkupShape::withLinks(const std::function<QString(const QString &)> &edit) const
{
    const QSet<QString> &places = links().places;
    // Asking about the gathered places first spares a clone where nothing changes, which the null
    // document tells the caller.
    if (std::all_of(places.begin(), places.end(), [&](const QString &place) { return edit(place) == place; }))
        return QDomDocument();
    const QDomDocument copy = d->markup.cloneNode().toDocument();
    Dom::forEachElement(copy.documentElement(), [&](const QDomElement &element) {
        QDomAttr link = Dom::attributeNode(element, "xlink:href");
        // Elements without a link fall through, as the places all begin with '#'.
        if (places.contains(link.value()))
            link.setValue(edit(link.value()));
    });
    return copy;
}

// ---- The document inside

QString VyMarkupShape::objectLink() const
{
    const QDomElement drawing = DrawingGeometry::drawing(d->markup.documentElement());
    for (QDomElement child = drawing.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (Dom::name(child) == "draw:object")
            return Dom::attribute(child, "xlink:href");
    }
    return QString();
}

QByteArray VyMarkupShape::objectPart(const QString &name) const
{
    return d->parts ? d->parts->fileIn(objectLink(), name) : QByteArray();
}

void VyMarkupShape::setObjectPart(const QString &name, const QByteArray &data) const
{
    if (d->parts)
        d->parts->setFileIn(objectLink(), name, data);
}

// ---- Painting

void VyMarkupShape::paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context)
{
    if (d->markup.isNull())
        return;
    // The graphic style can keep a drawing off paper while it still shows on the screen.
    if (context.forPrinting && MarkupStyle(*d->parts).ownGraphic(d->markup.documentElement(), "style:print-content") == "false")
        return;
    painter.save();
    applyConversion(painter, converter);
    painter.translate(-d->box.topLeft());
    this->painter().setPaper(context.paper);
    this->painter().paint(painter, fittedDrawing(), QRectF(QPointF(), size()), parentContainer() ? parentContainer()->pageNumber() : 0);
    painter.restore();
}

/// The drawing in the size that the shape has now, so that lines and letters keep theirs.
const QDomElement &VyMarkupShape::fittedDrawing() const
{
    // The place does not matter here, since both boxes begin at the same corner; moving the shape
    // alone keeps the result.
    if (d->fitted.isNull() || d->fittedSize != size()) {
        const QDomElement drawing = DrawingGeometry::drawing(d->markup.documentElement());
        const QRectF box(d->box.topLeft(), size());
        d->fitted = isNear(box, d->box) ? drawing : drawing.cloneNode().toElement();
        if (d->fitted != drawing)
            DrawingGeometry::fit(d->fitted, d->box, box);
        d->fittedSize = size();
        // Belongs to the size before, so overhang() has to measure again.
        d->overhang = -1;
    }
    return d->fitted;
}

// Made when first needed and kept for its work on later paints. paintObject() is virtual and is
// called through the lambda while painting, so a subclass can draw the document inside.
MarkupPainter &VyMarkupShape::painter() const
{
    if (!d->painter) {
        d->painter = std::make_unique<MarkupPainter>(d->parts, [this](QPainter &painter, const QString &link, const QRectF &rect) {
            return paintObject(painter, link, rect);
        });
    }
    return *d->painter;
}

bool VyMarkupShape::paintObject(QPainter &, const QString &, const QRectF &) const
{
    return false;
}

bool VyMarkupShape::covers(const QPointF &point, qreal reach) const
{
    // The point comes measured from the corner of the shape, the drawing has the coordinates of
    // its box: with the box at (50, 60), the point (39, 1) is looked up at (89, 61).
    return !d->markup.isNull() && MarkupOutline::covers(fittedDrawing(), QRectF(d->box.topLeft(), size()), point + d->box.topLeft(), reach, MarkupStyle(*d->parts));
}

qreal VyMarkupShape::overhang() const
{
    if (d->markup.isNull())
        return 0;
    const QDomElement &drawing = fittedDrawing(); // in another size it stands out by more or less
    // fittedDrawing() must have run before this, as it is what resets the value when the size has
    // changed.
    if (d->overhang < 0)
        d->overhang = painter().overhang(drawing, QRectF(d->box.topLeft(), size()));
    return d->overhang;
}
