// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include <QScopedValueRollback>
#include <QUrl>
#include <Units.h>
#include <Utils.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

Status DocxXmlDocumentReader::read_drawing()
{
    m_drawing = Drawing();
    m_hyperlinkSet = false;
    m_rot = 0;
    m_svgX = m_svgY = 0;
    m_svgWidth = m_svgHeight = 0;
    m_context->isGroupGraphic = false;
    const QScopedValueRollback<bool> cutOut(m_isCutOut, false); // a box may hold other drawings
    pushCurrentDrawStyle(new VyGenStyle(automaticStyle(VyGenStyle::GraphicAutoStyle, "graphic")));
    applyBorders(*m_currentDrawStyle, m_borders, m_paddings);

    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        // clang-format off
        const Status status = readElement("w:drawing", [this] {
            return isElement("wp:anchor") ? read_anchor() : (isElement("wp:inline") ? read_inline() : VyFilter::StatusOk);
        });
        // clang-format on
        if (status != VyFilter::StatusOk)
            return status;
    }
    if (!content.isEmpty() || m_isCutOut)
        writeDrawing(content);
    popCurrentDrawStyle();
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::writeDrawing(Utils::XmlWriteBuffer &content)
{
    const bool isLink = m_hyperlinkSet && m_openLinks == 0 && !m_memberText.isMember;
    if (isLink)
        startLink(QString::fromLatin1(QUrl(m_hyperlinkTarget).toEncoded()));
    if (m_context->isGroupGraphic) {
        m_bodyWriter->startElement("draw:g");
    } else {
        m_bodyWriter->startElement(m_isCutOut ? "draw:custom-shape" : "draw:frame");
        m_bodyWriter->addAttribute("draw:layer", "layout");
        if (!m_drawing.name.isEmpty())
            m_bodyWriter->addAttribute("draw:name", m_drawing.name);
        writeDrawingGeometry();
    }
    if (!m_memberText.isMember) // a group is anchored, not its members
        writeAnchorPosition();
    m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
    content.releaseWriter();
    if (!m_context->isGroupGraphic && !m_drawing.description.isEmpty()) {
        m_bodyWriter->startElement("svg:desc");
        m_bodyWriter->addTextNode(m_drawing.description);
        m_bodyWriter->endElement();
    }
    if (m_isCutOut)
        writeEnhancedGeometryElement();
    m_bodyWriter->endElement();
    if (isLink)
        m_bodyWriter->endElement();
}

void DocxXmlDocumentReader::writeDrawingGeometry()
{
    const qint64 x = m_svgX + qint64(drawingOrigin().x()), y = m_svgY + qint64(drawingOrigin().y());
    if (m_rot == 0) {
        m_bodyWriter->addAttribute("svg:x", emuToCmString(x));
        m_bodyWriter->addAttribute("svg:y", emuToCmString(y));
    } else {
        qreal angle = 0, xDiff = 0, yDiff = 0;
        Utils::rotateString(m_rot, m_svgWidth, m_svgHeight, angle, xDiff, yDiff);
        // clang-format off
        m_bodyWriter->addAttribute("draw:transform", QStringLiteral("rotate(%1) translate(%2cm %3cm)")
                                       .arg(angle)
                                       .arg((x + xDiff) / emuPerCm)
                                       .arg((y + yDiff) / emuPerCm));
        // clang-format on
    }
    m_bodyWriter->addAttribute("svg:width", emuToCmString(m_svgWidth));
    m_bodyWriter->addAttribute("svg:height", emuToCmString(m_svgHeight));
}

void DocxXmlDocumentReader::writeAnchorPosition()
{
    const auto isOneOf = [](const QString &word, std::initializer_list<const char *> words) {
        return std::any_of(words.begin(), words.end(), [&](const char *each) { return word == QLatin1String(each); });
    };
    VyGenStyle &style = *m_currentDrawStyle;
    if (m_drawing.isInline) {
        m_bodyWriter->addAttribute("text:anchor-type", "as-char");
        style.addProperty("style:vertical-pos", "top");
        style.addProperty("style:vertical-rel", "baseline");
        style.addProperty("style:run-through", "foreground");
        return;
    }
    m_bodyWriter->addAttribute("draw:z-index", m_drawing.zIndex);
    style.addProperty("style:horizontal-pos", m_drawing.alignX.isEmpty() ? QStringLiteral("from-left") : m_drawing.alignX);

    // The distance from the text doesn't keep a drawing from the edge that it stands at.
    if (m_drawing.alignX == "left" || m_drawing.alignX == "right")
        style.removeProperty(m_drawing.alignX == "left" ? "fo:margin-left" : "fo:margin-right", VyGenStyle::GraphicType);

    const QString align = m_drawing.alignY, from = m_drawing.relativeY;
    if (align.isEmpty())
        style.addProperty("style:vertical-pos", "from-top");
    else if (align == "center")
        style.addProperty("style:vertical-pos", "middle");
    else if (isOneOf(align, {"bottom", "outside"}))
        style.addProperty("style:vertical-pos", "bottom");
    else if (isOneOf(align, {"top", "inside"}))
        style.addProperty("style:vertical-pos", "top");

    if (isOneOf(from, {"column", "line", "paragraph"}))
        style.addProperty("style:vertical-rel", "paragraph");
    else if (from == "margin")
        style.addProperty("style:vertical-rel", "page-content");
    else if (!from.isEmpty())
        style.addProperty("style:vertical-rel", "page");
    if (isOneOf(from, {"bottomMargin", "outsideMargin"}))
        style.addProperty("style:vertical-pos", "bottom");
    else if (isOneOf(from, {"topMargin", "insideMargin"}) && !align.isEmpty()) // an offset counts from the edge of the page
        style.addProperty("style:vertical-pos", "top");

    struct Relation {
        const char *from, *relation;
    };
    // clang-format off
    static constexpr Relation relations[] = {
        {"character", "char"},           {"column", "paragraph"},        {"insideMargin", "page-start-margin"},
        {"leftMargin", "page-start-margin"}, {"margin", "page-content"}, {"outsideMargin", "page-end-margin"},
        {"page", "page"},                {"rightMargin", "page-end-margin"},
    };
    // clang-format on
    for (const Relation &relation : relations) {
        if (m_drawing.relativeX == relation.from)
            style.addProperty("style:horizontal-rel", relation.relation);
    }
    m_bodyWriter->addAttribute("text:anchor-type", m_drawing.relativeX == "character" ? "char" : "paragraph");
}

Status DocxXmlDocumentReader::read_anchor()
{
    struct Distance {
        const char *attribute, *property;
    };
    static constexpr Distance distances[] = {{"distT", "fo:margin-top"}, {"distB", "fo:margin-bottom"}, {"distL", "fo:margin-left"}, {"distR", "fo:margin-right"}};
    for (const Distance &distance : distances) {
        QString emu;
        if (!requireAttribute(distance.attribute, emu))
            return VyFilter::StatusWrongElement;
        addEmuStyleProperty(distance.property, emu);
    }
    m_drawing.zIndex = attribute("relativeHeight").toInt();
    const bool staysInCell = m_table && readBooleanAttr("layoutInCell");
    m_currentDrawStyle->addProperty("style:flow-with-text", staysInCell);
    const bool isBehind = readBooleanAttr("behindDoc"), mayOverlap = readBooleanAttr("allowOverlap");

    return readElement("wp:anchor", [&] {
        if (isElement("wp:wrapNone")) {
            m_currentDrawStyle->addProperty("style:wrap", mayOverlap ? "run-through" : "none");
            if (mayOverlap)
                m_currentDrawStyle->addProperty("style:run-through", isBehind || m_moveToStylesXml ? "background" : "foreground");
            return VyFilter::StatusOk;
        }
        if (isElement("wp:wrapTopAndBottom")) {
            m_currentDrawStyle->addProperty("style:wrap", "none");
            return VyFilter::StatusOk;
        }
        return readDrawingChild();
    });
}

Status DocxXmlDocumentReader::read_inline()
{
    m_drawing.isInline = true;
    return readElement("wp:inline", [this] { return readDrawingChild(); });
}

Status DocxXmlDocumentReader::readDrawingChild()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader readers[] = {
        {"wp:extent", &This::read_extent},
        {"wp:docPr", &This::read_docPr},
        {"wp:positionH", &This::read_positionH},
        {"wp:positionV", &This::read_positionV},
        {"wp:wrapSquare", &This::read_wrapSquare},
        {"wp:wrapTight", &This::read_wrapTight},
        {"wp:wrapThrough", &This::read_wrapThrough},
        {"a:graphic", &This::read_graphic},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    for (const ElementReader &reader : readers) {
        if (isElement(reader.element))
            return (this->*reader.read)();
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_extent()
{
    QString width, height;
    if (!requireAttribute("cx", width) || !requireAttribute("cy", height) || !toInt(width, m_svgWidth, "ext@cx") || !toInt(height, m_svgHeight, "ext@cy"))
        return VyFilter::StatusWrongElement;
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_docPr()
{
    m_drawing.name = attribute("name");
    m_drawing.description = attribute("descr");
    return readElement("wp:docPr", [this] { return isElement("a:hlinkClick") ? read_hlinkClick() : VyFilter::StatusOk; });
}

Status DocxXmlDocumentReader::read_positionH()
{
    return readPosition("wp:positionH", m_drawing.relativeX, m_drawing.alignX, m_drawing.offsetX);
}

Status DocxXmlDocumentReader::read_positionV()
{
    return readPosition("wp:positionV", m_drawing.relativeY, m_drawing.alignY, m_drawing.offsetY);
}

Status DocxXmlDocumentReader::readPosition(const char *element, QString &relativeTo, QString &align, int &offset)
{
    if (!requireAttribute("relativeFrom", relativeTo))
        return VyFilter::StatusWrongElement;
    return readElement(element, [&] {
        if (isElement("wp:align"))
            align = readElementText(SkipChildElements).trimmed();
        else if (isElement("wp:posOffset") && !toInt(readElementText(SkipChildElements).trimmed(), offset, element))
            return VyFilter::StatusWrongElement;
        return VyFilter::StatusOk;
    });
}

Status DocxXmlDocumentReader::read_wrapSquare()
{
    return readWrapMode("wp:wrapSquare", nullptr);
}

Status DocxXmlDocumentReader::read_wrapTight()
{
    return readWrapMode("wp:wrapTight", "outside");
}

Status DocxXmlDocumentReader::read_wrapThrough()
{
    return readWrapMode("wp:wrapThrough", "full");
}

Status DocxXmlDocumentReader::readWrapMode(const char *element, const char *contour)
{
    VyGenStyle &style = *m_currentDrawStyle;
    if (contour) {
        style.addProperty("style:wrap-contour", true);
        style.addProperty("style:wrap-contour-mode", contour);
    }
    style.addProperty("style:number-wrapped-paragraphs", "no-limit");
    const QString sides = attribute("wrapText");
    style.addProperty("style:wrap", sides == "bothSides" || sides.isEmpty() ? QStringLiteral("parallel") : (sides == "largest" ? QStringLiteral("biggest") : sides));
    return VyFilter::StatusOk;
}
