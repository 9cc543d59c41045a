// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupPainter.h"

#include "Dom.h"
#include "DrawingGeometry.h"
#include "VyEnhancedPath.h"

#include <QPainter>
#include <QPainterPath>
#include <QSet>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

namespace
{
constexpr int textHeight = 12;

qreal length(const QDomElement &element, const QString &attribute, qreal otherwise = 0)
{
    return VyUnit::parseValue(Dom::attribute(element, attribute), otherwise);
}

QDomElement firstCalled(const QDomElement &element, const QString &name)
{
    QDomElement found;
    Dom::forEachElement(element, [&](const QDomElement &candidate) {
        if (found.isNull() && Dom::name(candidate) == name)
            found = candidate;
    });
    return found;
}

QString plainText(const QDomElement &drawing)
{
    QStringList paragraphs;
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        if (Dom::name(element) == "text:p" || Dom::name(element) == "text:h")
            paragraphs.append(element.text());
    });
    return paragraphs.join('\n');
}

QPainterPath outline(const QDomElement &drawing, const QRectF &rect)
{
    const QString name = Dom::name(drawing);
    QPainterPath path;
    const QDomElement geometry = firstCalled(drawing, "draw:enhanced-geometry");
    if (!geometry.isNull())
        return VyEnhancedPath::path(geometry, rect.size()).translated(rect.topLeft());
    if (Dom::hasAttribute(drawing, "svg:x1")) {
        path.moveTo(length(drawing, "svg:x1"), length(drawing, "svg:y1"));
        path.lineTo(length(drawing, "svg:x2"), length(drawing, "svg:y2"));
    } else if (name == "draw:ellipse" || name == "draw:circle") {
        path.addEllipse(rect);
    } else {
        path.addRect(rect);
    }
    return path;
}
}

MarkupPainter::MarkupPainter(const std::shared_ptr<KeptParts> &parts)
    : m_parts(parts)
{
}

void MarkupPainter::paint(QPainter &painter, const QDomElement &drawing, const QRectF &box)
{
    const QString name = Dom::name(drawing);
    if (name == "draw:g" || name == "draw:a") {
        for (QDomElement child = drawing.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (child.namespaceURI() == VyXmlNS::draw)
                paint(painter, child, box);
        }
        return;
    }

    painter.save();
    const QString transform = Dom::attribute(drawing, "draw:transform");
    if (!transform.isEmpty())
        painter.setTransform(VyOdfGraphicStyles::loadTransformation(transform), true);
    const QRectF rect(length(drawing, "svg:x"), length(drawing, "svg:y"), length(drawing, "svg:width", box.width()),
                      length(drawing, "svg:height", box.height()));
    if (const MarkupPicture *picture = firstPicture(drawing))
        picture->paint(painter, rect);
    else
        paintShape(painter, drawing, rect);
    painter.restore();
}

/// Frames offer the same content in several forms, the best one first.
const MarkupPicture *MarkupPainter::firstPicture(const QDomElement &drawing)
{
    const MarkupPicture *first = nullptr;
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        if (first || Dom::name(element) != "draw:image")
            return;
        const QString link = Dom::attribute(element, "xlink:href");
        auto picture = m_pictures.find(link);
        if (picture == m_pictures.end()) {
            const QByteArray data = link.isEmpty()
                ? QByteArray::fromBase64(firstCalled(element, "office:binary-data").text().toLatin1())
                : m_parts->file(link);
            picture = m_pictures.emplace(link, MarkupPicture(data)).first;
        }
        if (!picture->second.isNull())
            first = &picture->second;
    });
    return first;
}

void MarkupPainter::paintShape(QPainter &painter, const QDomElement &drawing, const QRectF &rect) const
{
    const QColor fill(styleProperty(drawing, "draw:fill-color"));
    const QColor stroke(styleProperty(drawing, "svg:stroke-color"));
    const bool isFilled = fill.isValid() && styleProperty(drawing, "draw:fill") != "none";
    const bool isStroked = styleProperty(drawing, "draw:stroke") != "none";
    painter.setBrush(isFilled ? QBrush(fill) : QBrush(Qt::NoBrush));
    painter.setPen(isStroked ? QPen(stroke.isValid() ? stroke : QColor(Qt::black),
                                    VyUnit::parseValue(styleProperty(drawing, "svg:stroke-width")))
                             : QPen(Qt::NoPen));
    painter.drawPath(outline(drawing, rect));

    const QString text = plainText(drawing);
    if (text.isEmpty())
        return;
    QFont font;
    font.setPixelSize(textHeight); // a pixel is a point here
    painter.setFont(font);
    painter.setPen(Qt::black);
    const bool isTextBox = !firstCalled(drawing, "draw:text-box").isNull();
    painter.drawText(rect, Qt::TextWordWrap | (isTextBox ? Qt::AlignTop | Qt::AlignLeft : Qt::AlignCenter), text);
}

QString MarkupPainter::styleProperty(const QDomElement &drawing, const QString &name) const
{
    QSet<QString> visited;
    for (QString style = Dom::attribute(drawing, "draw:style-name"); !style.isEmpty() && !visited.contains(style);) {
        visited.insert(style);
        const QDomElement element = m_parts->style({"graphic", style});
        const QDomElement properties = firstCalled(element, "style:graphic-properties");
        if (Dom::hasAttribute(properties, name))
            return Dom::attribute(properties, name);
        style = Dom::attribute(element, "style:parent-style-name");
    }
    return QString();
}
