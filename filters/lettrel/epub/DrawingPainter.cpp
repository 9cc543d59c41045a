// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingPainter.h"

#include <algorithm>
#include <QPainter>
#include <VyMarkupShape.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyShapePaintingContext.h>
#include <VyShapeRegistry.h>
#include <VyUnit.h>
#include <VyViewConverter.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

namespace
{
// Loads the shapes of a drawing and paints them into a picture whose size is given in pixels. The
// constructor prepares the styles, then load() or loadPage() fills the list of shapes and the box
// around them, which sizeInPixels(), topLeft() and paint() share. So loading must come before
// painting, and a new load replaces the shapes of the last one. Lengths stay in points until they
// are handed out or painted.
constexpr double pixelsPerPoint = 96 / 72.0;
constexpr double largestSide = 2000; // in points; no page is larger

/// Charts come as a plug-in, which takes long to load and is seldom needed.
std::unique_ptr<VyMarkupShape> loadShape(const VyXmlElement &element, VyShapeLoadingContext &context)
{
    if (!VyXml::namedItemNS(element, VyXmlNS::draw, "object").isNull()) {
        std::unique_ptr<VyShape> shape(VyShapeRegistry::instance()->createShapeFromOdf(element, context));
        // Anything but a markup shape gives null here, and `shape` still owns and deletes it;
        // release() hands over ownership just when the cast succeeds.
        auto *const known = dynamic_cast<VyMarkupShape *>(shape.get());
        if (known)
            shape.release();
        return std::unique_ptr<VyMarkupShape>(known);
    }
    auto shape = std::make_unique<VyMarkupShape>();
    return shape->loadOdf(element, context) ? std::move(shape) : nullptr;
}
}

struct DrawingPainter::Styles {
    Styles(VyStore &store, const VyXmlElement &drawing)
        : package(&store)
    {
        QString message;
        if (drawing.isNull())
            package.loadAndParse(message); // what could not be read has told so already
        else if (document.setContent(VyXml::toXml(drawing)))
            package.styles().createStyleMap(document, false);
    }

    // Members are built in this order, and the later ones take references or values from the
    // earlier: `odf` needs `package`, `context` needs `odf`. The constructor's body fills in the
    // styles after that.
    VyXmlDocument document;
    VyOdfReadStore package;
    VyOdfLoadingContext odf{package.styles(), package.store()};
    VyShapeLoadingContext context{odf, nullptr};
};

DrawingPainter::DrawingPainter(VyStore &package, const VyXmlElement &drawing)
    : m_styles(std::make_unique<Styles>(package, drawing))
    , m_drawing(drawing)
{
}

// Stands here because the header merely declares Styles and VyMarkupShape, while deleting them
// needs the whole types.
DrawingPainter::~DrawingPainter() = default;

QSize DrawingPainter::load(QVector<VyXmlElement> shapes)
{
    const auto layer = [](const VyXmlElement &shape) { return shape.attributeNS(VyXmlNS::draw, "z-index").toInt(); };
    // Paint order is list order, so the lowest layer comes first. Shapes with equal or no z-index,
    // which counts as 0, keep their order in the document.
    std::stable_sort(shapes.begin(), shapes.end(), [&](const VyXmlElement &a, const VyXmlElement &b) { return layer(a) < layer(b); });
    m_shapes.clear();
    m_box = QRectF();
    for (const VyXmlElement &element : qAsConst(shapes)) {
        std::unique_ptr<VyMarkupShape> shape = loadShape(element, m_styles->context);
        if (!shape)
            continue;
        // The extra point on each side also gives a flat line, with a height of 0, a box that
        // isn't empty.
        const double overhang = shape->overhang() + 1;
        m_box |= QRectF(shape->position(), shape->size()).adjusted(-overhang, -overhang, overhang, overhang);
        m_shapes.push_back(std::move(shape));
    }
    return sizeInPixels();
}

QSize DrawingPainter::loadPage()
{
    const VyXmlElement body = VyXml::namedItemNS(m_drawing, VyXmlNS::office, "body");
    const VyXmlElement page = VyXml::namedItemNS(VyXml::namedItemNS(body, VyXmlNS::office, "drawing"), VyXmlNS::draw, "page");
    QVector<VyXmlElement> shapes;
    for (VyXmlElement shape = page.firstChildElement(); !shape.isNull(); shape = shape.nextSiblingElement())
        shapes.append(shape);
    if (load(shapes).isEmpty())
        return QSize();

    VyOdfStylesReader &styles = m_styles->package.styles();
    const VyXmlElement *master = styles.masterPages().value(page.attributeNS(VyXmlNS::draw, "master-page-name"));
    const VyXmlElement *layout = master ? styles.findStyle(master->attributeNS(VyXmlNS::style, "page-layout-name")) : nullptr;
    const VyXmlElement paper = layout ? VyXml::namedItemNS(*layout, VyXmlNS::style, "page-layout-properties") : VyXmlElement();
    const auto length = [&paper](const char *name) { return VyUnit::parseValue(paper.attributeNS(VyXmlNS::fo, name)); };
    const QRectF whole(0, 0, length("page-width"), length("page-height"));
    // Without a usable paper size the box around the shapes stays.
    if (!whole.isEmpty())
        m_box = whole;
    return sizeInPixels();
}

/// None if it is no picture.
QSize DrawingPainter::sizeInPixels() const
{
    const bool isPicture = !m_box.isEmpty() && qMax(m_box.width(), m_box.height()) < largestSide;
    // A box of 106 by 56 points becomes 141 by 75 pixels; very thin ones still get one pixel.
    return isPicture ? (m_box.size() * pixelsPerPoint).toSize().expandedTo(QSize(1, 1)) : QSize();
}

QPoint DrawingPainter::topLeft() const
{
    // Negative where the overhang reaches beyond the anchor: -3 points give -4 pixels.
    return (m_box.topLeft() * pixelsPerPoint).toPoint();
}

void DrawingPainter::paint(QPainter &painter) const
{
    painter.setRenderHint(QPainter::Antialiasing);
    for (const auto &shape : m_shapes) {
        painter.save();
        // Moves the box's corner to the painter's origin: a shape at 10 in a box from 7 starts at
        // pixel 4.
        painter.translate((shape->position() - m_box.topLeft()) * pixelsPerPoint);
        VyShapePaintingContext context;
        shape->paint(painter, VyViewConverter(pixelsPerPoint, pixelsPerPoint), context);
        painter.restore();
    }
}
