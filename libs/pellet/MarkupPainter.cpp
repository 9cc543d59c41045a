// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupPainter.h"

#include "Dom.h"
#include "MarkupLabel.h"
#include "MarkupOutline.h"
#include "MarkupStyle.h"
#include "PageMarkup.h"

#include <QPainter>
#include <QXmlStreamReader>
#include <VyUnit.h>

#include <cmath>

namespace
{
constexpr int mostPixels = 4000; // of one tile, along each side

QDomElement firstCalled(const QDomElement &element, const QString &name)
{
    QDomElement found;
    Dom::forEachElement(element, [&](const QDomElement &candidate) {
        if (found.isNull() && Dom::name(candidate) == name)
            found = candidate;
    });
    return found;
}

QString titleOfChart(const QByteArray &content)
{
    QXmlStreamReader reader(content);
    while (!reader.atEnd()) {
        if (reader.readNext() == QXmlStreamReader::StartElement && reader.name() == "title" && reader.namespaceUri() == VyXmlNS::chart)
            return reader.readElementText(QXmlStreamReader::IncludeChildElements).simplified();
    }
    return QString();
}
}

MarkupPainter::MarkupPainter(const std::shared_ptr<KeptParts> &parts, const PaintObject &paintObject)
    : m_parts(parts)
    , m_paintObject(paintObject)
{
}

void MarkupPainter::paint(QPainter &painter, const QDomElement &drawing, const QRectF &box, int pageNumber)
{
    if (PageMarkup::isPage(drawing))
        return paintBackground(painter, drawing, box);
    if (MarkupOutline::isInvisible(drawing))
        return;
    if (MarkupOutline::isGroup(drawing)) {
        for (QDomElement child = drawing.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (child.namespaceURI() == VyXmlNS::draw)
                paint(painter, child, box, pageNumber);
        }
        return;
    }

    painter.save();
    painter.setTransform(MarkupOutline::transformation(drawing), true);
    const QRectF rect = MarkupOutline::rect(drawing, box);
    const QDomElement object = firstCalled(drawing, "draw:object");
    const QString link = Dom::attribute(object, "xlink:href");
    if (object.isNull() || !m_paintObject(painter, link, rect)) {
        if (const MarkupPicture *picture = firstPicture(drawing))
            picture->paint(painter, rect);
        else if (!object.isNull())
            paintTitle(painter, drawing, link, rect);
        else
            paintShape(painter, drawing, rect, pageNumber);
    }
    painter.restore();
}

void MarkupPainter::paintBackground(QPainter &painter, const QDomElement &page, const QRectF &rect)
{
    const MarkupStyle styles(*m_parts);
    QPainterPath path;
    path.addRect(rect);
    if (styles.graphic(page, "draw:fill") == "bitmap")
        paintFilling(painter, page, path, styles);
    painter.fillPath(path, brush(page, rect, styles));
}

/// Frames offer the same content in several forms, the best one first.
const MarkupPicture *MarkupPainter::firstPicture(const QDomElement &drawing)
{
    const MarkupPicture *first = nullptr;
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        if (!first && Dom::name(element) == "draw:image" && !picture(element).isNull())
            first = &picture(element);
    });
    return first;
}

/// The picture that an element links to, or has inside.
const MarkupPicture &MarkupPainter::picture(const QDomElement &image)
{
    const QString link = Dom::attribute(image, "xlink:href");
    const QString inside = link.isEmpty() ? firstCalled(image, "office:binary-data").text() : QString();
    auto picture = m_pictures.find(link + inside);
    if (picture == m_pictures.end()) {
        const QByteArray data = link.isEmpty() ? QByteArray::fromBase64(inside.toLatin1()) : m_parts->file(link);
        picture = m_pictures.emplace(link + inside, MarkupPicture(data)).first;
    }
    return picture->second;
}

/// Charts from some programs come without any picture of themselves.
void MarkupPainter::paintTitle(QPainter &painter, const QDomElement &frame, const QString &link, const QRectF &rect)
{
    auto title = m_titles.find(link);
    if (title == m_titles.end())
        title = m_titles.insert(link, titleOfChart(m_parts->fileIn(link, "content.xml")));
    painter.setPen(QPen(Qt::gray, 0));
    painter.drawRect(rect);
    MarkupLabel::paint(painter, title->isEmpty() ? Dom::attribute(frame, "draw:name") : *title, rect);
}

void MarkupPainter::paintShape(QPainter &painter, const QDomElement &drawing, const QRectF &rect, int pageNumber)
{
    const MarkupStyle styles(*m_parts);
    const QPainterPath path = MarkupOutline::path(drawing, rect);
    const bool isOpen = MarkupOutline::isOpen(drawing);
    const QPen pen = this->pen(drawing, styles);
    if (!isOpen && styles.graphic(drawing, "draw:fill") == "bitmap")
        paintFilling(painter, drawing, path, styles);
    painter.setPen(pen);
    painter.setBrush(isOpen ? QBrush(Qt::NoBrush) : brush(drawing, rect, styles));
    painter.drawPath(path);
    if (isOpen && pen.style() != Qt::NoPen)
        paintArrowHeads(painter, drawing, path, styles);
    MarkupLabel::paint(painter, drawing, MarkupOutline::textArea(drawing, rect), styles, pageNumber);
}

/// The picture covers the shape once, or as often as it fits.
void MarkupPainter::paintFilling(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles)
{
    const MarkupPicture &filling = picture(m_parts->style({"fill-image", styles.graphic(drawing, "draw:fill-image-name")}));
    if (filling.isNull())
        return;
    const QRectF whole = path.boundingRect();
    QSizeF tile(VyUnit::parseValue(styles.graphic(drawing, "draw:fill-image-width")), VyUnit::parseValue(styles.graphic(drawing, "draw:fill-image-height")));
    if (tile.isEmpty())
        tile = filling.size();
    painter.save();
    painter.setOpacity(painter.opacity() * opacity(drawing, styles));
    painter.setClipPath(path, Qt::IntersectClip);
    if (styles.graphic(drawing, "style:repeat") == "stretch" || tile.isEmpty()) {
        filling.paint(painter, whole);
    } else {
        const QTransform device = painter.deviceTransform();
        const QSizeF pixels(tile.width() * std::hypot(device.m11(), device.m12()), tile.height() * std::hypot(device.m21(), device.m22()));
        QImage image(pixels.toSize().expandedTo({1, 1}).boundedTo({mostPixels, mostPixels}), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        QPainter imagePainter(&image);
        filling.paint(imagePainter, image.rect());
        imagePainter.end();
        QBrush tiles(image);
        tiles.setTransform(QTransform::fromTranslate(whole.x(), whole.y()).scale(tile.width() / image.width(), tile.height() / image.height()));
        painter.fillRect(whole, tiles);
    }
    painter.restore();
}

qreal MarkupPainter::opacity(const QDomElement &drawing, const MarkupStyle &styles) const
{
    const QString opacity = styles.graphic(drawing, "draw:opacity");
    return opacity.endsWith('%') ? qBound(0.0, opacity.chopped(1).toDouble() / 100, 1.0) : 1;
}

QPen MarkupPainter::pen(const QDomElement &drawing, const MarkupStyle &styles) const
{
    if (styles.graphic(drawing, "draw:stroke") == "none")
        return Qt::NoPen;
    const QColor colour(styles.graphic(drawing, "svg:stroke-color"));
    return QPen(colour.isValid() ? colour : QColor(Qt::black), VyUnit::parseValue(styles.graphic(drawing, "svg:stroke-width")));
}

QBrush MarkupPainter::brush(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles) const
{
    const QString fill = styles.graphic(drawing, "draw:fill");
    QColor colour(styles.graphic(drawing, "draw:fill-color"));
    if (colour.isValid())
        colour.setAlphaF(opacity(drawing, styles));
    const QDomElement shades = m_parts->style({"gradient", styles.graphic(drawing, "draw:fill-gradient-name")});
    if (fill == "gradient" && Dom::hasAttribute(shades, "draw:start-color")) {
        QLinearGradient gradient(rect.topLeft(), rect.bottomLeft());
        gradient.setColorAt(0, QColor(Dom::attribute(shades, "draw:start-color")));
        gradient.setColorAt(1, QColor(Dom::attribute(shades, "draw:end-color")));
        return gradient;
    }
    return fill != "none" && fill != "bitmap" && colour.isValid() ? QBrush(colour) : QBrush(Qt::NoBrush);
}

void MarkupPainter::paintArrowHeads(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles) const
{
    const int count = path.elementCount();
    if (count < 2)
        return;
    painter.setBrush(painter.pen().color());
    painter.setPen(Qt::NoPen);
    const auto paint = [&](const QString &end, const QPointF &tip, const QPointF &from) {
        const QDomElement marker = m_parts->style({"marker", styles.graphic(drawing, "draw:marker-" + end)});
        const qreal width = VyUnit::parseValue(styles.graphic(drawing, "draw:marker-" + end + "-width"));
        painter.drawPath(MarkupOutline::arrowHead(marker, width, tip, from));
    };
    paint("start", path.elementAt(0), path.elementAt(1));
    paint("end", path.elementAt(count - 1), path.elementAt(count - 2));
}

qreal MarkupPainter::overhang(const QDomElement &drawing) const
{
    const MarkupStyle styles(*m_parts);
    qreal widest = 0;
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        if (!Dom::hasAttribute(element, "draw:style-name"))
            return;
        for (const char *width : {"svg:stroke-width", "draw:marker-start-width", "draw:marker-end-width"})
            widest = qMax(widest, VyUnit::parseValue(styles.graphic(element, width)));
    });
    return widest / 2;
}
