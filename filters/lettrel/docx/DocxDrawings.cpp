// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"
#include "DocxWords.h"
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

/// Some programs write fractions.
static int emuOf(const QString &text)
{
    // Converting a double beyond the range of int is undefined, so the number is clamped first. A
    // fraction is cut off: "360000.7" gives 360000. Text that is no number gives 0.
    constexpr double longest = std::numeric_limits<int>::max();
    return int(qBound(-longest, text.toDouble(), longest));
}

// Reads the children first and writes afterwards: they fill m_text.drawing, the size and the
// current style, while their output waits in a buffer. writeDrawing then knows enough to choose
// the element and its attributes.
Status DocxXmlDocumentReader::read_drawing()
{
    m_text.drawing = DocxDrawingPlace();
    m_hyperlinkSet = false;
    resetShapeState();
    m_svgWidth = m_svgHeight = 0;
    m_context->isGroupGraphic = false;
    const QScopedValueRollback<bool> cutOut(m_isCutOut, false); // a box may hold other drawings
    pushCurrentDrawStyle(new VyGenStyle(automaticStyle(VyGenStyle::GraphicAutoStyle, "graphic")));
    // Four equal borders of the run set fo:border here, which later keeps writeDrawing from adding
    // a border of its own.
    m_text.borders.applyTo(*m_currentDrawStyle);

    // The content can't go straight to the body: whether a group, a custom shape or a frame must
    // be opened around it shows only once it has been read.
    Utils::XmlWriteBuffer content;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        static constexpr ElementReader readers[] = {
            {"wp:anchor", &DocxXmlDocumentReader::read_anchor},
            {"wp:inline", &DocxXmlDocumentReader::read_inline},
        };
        // In a comment a floating drawing is reduced to its text, so its position, size and style
        // aren't read at all.
        const Status status = readElement("w:drawing", [this] { return m_isComment && isElement("wp:anchor") ? readDrawnText() : readBy(readers); });
        if (status != VyFilter::StatusOk)
            return status;
    }
    // An inline drawing in a comment still goes on to writeDrawing. So does a cut-out picture
    // whose buffer is empty, because its geometry and style show it without any child element.
    if (m_isComment && !m_text.drawing.isInline)
        content.releaseWriter(); // only text
    else if (!content.isEmpty() || m_isCutOut)
        writeDrawing(content);
    popCurrentDrawStyle();
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::writeDrawing(Utils::XmlWriteBuffer &content)
{
    // The encoded form turns a space in the target into %20.
    const QString own = m_hyperlinkSet ? QString::fromLatin1(QUrl(m_hyperlinkTarget).toEncoded()) : QString();
    // The drawing's own link goes before that of the text around it, which also steps in when the
    // own target is empty. Members of a group get neither.
    const QString link = m_memberText.isMember ? QString() : (own.isEmpty() ? linkOfText() : own);
    const bool isLinked = startDrawingLink(link);
    // A group gets no position or size, as its members carry theirs.
    if (m_context->isGroupGraphic) {
        m_bodyWriter->startElement("draw:g");
    } else {
        m_bodyWriter->startElement(m_isCutOut ? "draw:custom-shape" : "draw:frame");
        m_bodyWriter->addAttribute("draw:layer", "layout");
        if (!m_text.drawing.name.isEmpty())
            m_bodyWriter->addAttribute("draw:name", context().filter->nameOfFrame(m_text.drawing.name));
        writeDrawingGeometry();
    }
    const bool hasLook = !m_currentDrawStyle->property("svg:stroke-color").isEmpty() || m_currentDrawStyle->property("draw:shadow") == "visible";
    if (hasLook && !m_context->isGroupGraphic && !m_isCutOut && m_currentDrawStyle->property("fo:border").isEmpty())
        addFrameBorder(*m_currentDrawStyle);
    if (!m_memberText.isMember) // a group is anchored, not its members
        writeAnchorPosition();
    // The style is inserted after addFrameBorder and writeAnchorPosition, as both still change it,
    // and before any child element, as no attribute can follow one.
    m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
    const bool isPictures = m_text.drawing.description.isEmpty() && !m_context->isGroupGraphic;
    const QString description = isPictures ? m_shapeDescription : m_text.drawing.description;
    // In ODF, title and description come after the content of a frame, but before that of a group
    // or a custom shape.
    const bool isFrame = !m_context->isGroupGraphic && !m_isCutOut; // these describe themselves last
    if (!isFrame)
        writeAlternativeText(m_text.drawing.title, description);
    content.releaseWriter();
    if (isFrame)
        writeAlternativeText(m_text.drawing.title, description);
    // The enhanced geometry has to be the last child of a custom shape, after its text.
    if (m_isCutOut)
        writeEnhancedGeometryElement();
    m_bodyWriter->endElement();
    if (isLinked)
        m_bodyWriter->endElement();
    // The text follows as a sibling, after the shape and its link are closed, and so lies above
    // the shape.
    if (!m_text.drawing.textAbove.isEmpty())
        writeTextAbove();
}

void DocxXmlDocumentReader::writeTextAbove()
{
    *m_currentDrawStyle = m_text.drawing.styleOfText;
    // The box lies at the origin of the drawing, upright, and keeps the size in m_svgWidth and
    // m_svgHeight. The fields can be overwritten because the shape itself has been written by now.
    m_svgX = m_svgY = 0;
    m_rot = 0;
    m_bodyWriter->startElement("draw:frame");
    m_bodyWriter->addAttribute("draw:layer", "layout");
    m_bodyWriter->addAttribute("draw:name", context().filter->nameOfFrame(m_text.drawing.name));
    writeDrawingGeometry();
    writeAnchorPosition();
    m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
    m_bodyWriter->startElement("draw:text-box");
    m_bodyWriter->addCompleteElement(m_text.drawing.textAbove);
    m_bodyWriter->endElement();
    m_bodyWriter->endElement();
}

/// For ODF a drawing in the margin above or below the text stands on the page.
Status DocxXmlDocumentReader::readPlacedGraphic()
{
    static constexpr DocxWord margins[] = {{"topMargin", "top-margin-area"}, {"bottomMargin", "bottom-margin-area"}};
    DocxDrawingPlace &place = m_text.drawing;
    const char *const name = meaningOf(place.relativeY, margins);
    const QRectF margin = name ? pageArea(name) : QRectF();
    // Without an area for the margin the place stays as it was read, and writeAnchorPosition
    // handles the margin words itself.
    if (!margin.isEmpty()) {
        // topInMargin counts in points, the place in EMU, 12700 to the point: an offset of 127000
        // goes in as 10. The height must be known here, so wp:extent and wp:positionV have to come
        // before a:graphic.
        place.offsetY = int(topInMargin(margin, place.offsetY / emuPerPoint, m_svgHeight / emuPerPoint, place.alignY) * emuPerPoint);
        place.relativeY = QStringLiteral("page");
        // With the alignment left in place, writeAnchorPosition would ignore the offset just
        // worked out. Cleared, it leads to from-top.
        place.alignY.clear();
    }
    return read_graphic();
}

void DocxXmlDocumentReader::writeDrawingGeometry()
{
    // Added as 64 bits, because two values near the limit that emuOf allows would overflow an int.
    const qint64 x = m_svgX + qint64(drawingOrigin().x()), y = m_svgY + qint64(drawingOrigin().y());
    if (m_rot == 0) {
        m_bodyWriter->addAttribute("svg:x", emuToCmString(x));
        m_bodyWriter->addAttribute("svg:y", emuToCmString(y));
    } else {
        qreal angle = 0, xDiff = 0, yDiff = 0;
        // ODF turns a shape about the origin, not about its centre, so the translation also
        // carries the shift that the rotation causes. Width and height below stay those of the
        // unturned shape.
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
    // A drawing that stands in the line like a letter needs no z-index, alignment or horizontal
    // relation, hence the early return.
    if (m_text.drawing.isInline) {
        m_bodyWriter->addAttribute("text:anchor-type", "as-char");
        style.addProperty("style:vertical-pos", "top");
        style.addProperty("style:vertical-rel", "baseline");
        return;
    }
    m_bodyWriter->addAttribute("draw:z-index", m_text.drawing.zIndex);
    style.addProperty("style:horizontal-pos", m_text.drawing.alignX.isEmpty() ? QStringLiteral("from-left") : m_text.drawing.alignX);

    // The distance from the text doesn't keep a drawing from the edge that it stands at.
    if (m_text.drawing.alignX == "left" || m_text.drawing.alignX == "right")
        style.removeProperty(m_text.drawing.alignX == "left" ? "fo:margin-left" : "fo:margin-right", VyGenStyle::GraphicType);

    // Horizontal words such as left or inside are the same in ODF and pass unchanged above. The
    // vertical ones differ, center being middle, and are translated one by one.
    const QString align = m_text.drawing.alignY, from = m_text.drawing.relativeY;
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
    // This replaces the position chosen above: center in topMargin first gives middle, then top.
    // With an offset in topMargin, from-top remains.
    if (isOneOf(from, {"bottomMargin", "outsideMargin"}))
        style.addProperty("style:vertical-pos", "bottom");
    else if (isOneOf(from, {"topMargin", "insideMargin"}) && !align.isEmpty()) // an offset counts from the edge of the page
        style.addProperty("style:vertical-pos", "top");

    // clang-format off
    static constexpr DocxWord relations[] = {
        {"character", "char"},           {"column", "paragraph"},        {"insideMargin", "page-start-margin"},
        {"leftMargin", "page-start-margin"}, {"margin", "page-content"}, {"outsideMargin", "page-end-margin"},
        {"page", "page"},                {"rightMargin", "page-end-margin"},
    };
    // clang-format on
    if (const char *const relation = meaningOf(m_text.drawing.relativeX, relations))
        style.addProperty("style:horizontal-rel", relation);
    m_bodyWriter->addAttribute("text:anchor-type", m_text.drawing.relativeX == "character" ? "char" : "paragraph");
}

Status DocxXmlDocumentReader::read_anchor()
{
    static constexpr DocxWord distances[] = {{"distT", "fo:margin-top"}, {"distB", "fo:margin-bottom"}, {"distL", "fo:margin-left"}, {"distR", "fo:margin-right"}};
    // The margin on the side where the drawing is aligned is taken away again in
    // writeAnchorPosition.
    for (const DocxWord &distance : distances)
        addEmuStyleProperty(distance.meaning, attribute(distance.word));
    m_text.drawing.zIndex = attribute("relativeHeight").toInt();
    const bool staysInCell = m_text.table && readBooleanAttr("layoutInCell");
    m_currentDrawStyle->addProperty("style:flow-with-text", staysInCell);
    // The attributes are read before readElement, which moves on to the children, where they are
    // out of reach.
    const bool isBehind = readBooleanAttr("behindDoc"), mayOverlap = readBooleanAttr("allowOverlap");

    return readElement("wp:anchor", [&] {
        if (isElement("wp:wrapNone")) {
            // Only a drawing that may overlap lets the text run through. It lies behind the text
            // if it says so or if it goes to styles.xml, as those of headers do.
            m_currentDrawStyle->addProperty("style:wrap", mayOverlap ? "run-through" : "none");
            if (mayOverlap)
                m_currentDrawStyle->addProperty("style:run-through", isBehind || m_moveToStylesXml ? "background" : "foreground");
        }
        if (isElement("wp:wrapTopAndBottom"))
            m_currentDrawStyle->addProperty("style:wrap", "none");
        return readDrawingChild();
    });
}

Status DocxXmlDocumentReader::read_inline()
{
    // Tells writeAnchorPosition to anchor the drawing as a character, and read_drawing to keep its
    // frame even in a comment.
    m_text.drawing.isInline = true;
    m_currentDrawStyle->addProperty("style:run-through", "foreground");
    return readElement("wp:inline", [this] { return readDrawingChild(); });
}

Status DocxXmlDocumentReader::readDrawingChild()
{
    using This = DocxXmlDocumentReader;
    // wp:wrapNone and wp:wrapTopAndBottom are missing here because read_anchor handles them, the
    // first with the help of its own attributes.
    static constexpr ElementReader readers[] = {
        {"wp:extent", &This::read_extent},
        {"wp:docPr", &This::read_docPr},
        {"wp:positionH", &This::read_positionH},
        {"wp:positionV", &This::read_positionV},
        {"wp:wrapSquare", &This::readWrap},
        {"wp:wrapTight", &This::readWrap},
        {"wp:wrapThrough", &This::readWrap},
        {"a:graphic", &This::readPlacedGraphic},
        {"mc:AlternateContent", &This::read_AlternateContent},
    };
    return readBy(readers);
}

void DocxXmlDocumentReader::read_extent()
{
    // EMU, 360000 to the centimetre: 914400 is 2.54 cm.
    m_svgWidth = emuOf(attribute("cx"));
    m_svgHeight = emuOf(attribute("cy"));
}

Status DocxXmlDocumentReader::read_docPr()
{
    m_text.drawing.name = attribute("name");
    m_text.drawing.title = attribute("title");
    m_text.drawing.description = attribute("descr");
    return readElement("wp:docPr", [this] { return isElement("a:hlinkClick") ? read_hlinkClick() : VyFilter::StatusOk; });
}

Status DocxXmlDocumentReader::read_positionH()
{
    return readPosition(m_text.drawing.relativeX, m_text.drawing.alignX, m_text.drawing.offsetX);
}

Status DocxXmlDocumentReader::read_positionV()
{
    return readPosition(m_text.drawing.relativeY, m_text.drawing.alignY, m_text.drawing.offsetY);
}

// Fills the three fields of one axis. Without wp:align the alignment stays empty, which
// writeAnchorPosition takes as a distance from the left or the top.
Status DocxXmlDocumentReader::readPosition(QString &relativeTo, QString &align, int &offset)
{
    relativeTo = attribute("relativeFrom");
    // The name is that of the current element, so one method serves both axes. The temporary bytes
    // live until readElement has returned.
    return readElement(qualifiedName().toUtf8(), [&] {
        if (isElement("wp:align"))
            align = readElementText(SkipChildElements).trimmed();
        else if (isElement("wp:posOffset"))
            offset = emuOf(readElementText(SkipChildElements));
    });
}

void DocxXmlDocumentReader::readWrap()
{
    static constexpr DocxWord contours[] = {{"wp:wrapTight", "outside"}, {"wp:wrapThrough", "full"}};
    static constexpr DocxWord sides[] = {{"", "parallel"}, {"bothSides", "parallel"}, {"largest", "dynamic"}, {"left", "left"}, {"right", "right"}};
    VyGenStyle &style = *m_currentDrawStyle;
    // wp:wrapSquare isn't among the contours, so the text keeps to the rectangle around the
    // drawing.
    if (const char *const contour = meaningOf(qualifiedName().toString(), contours)) {
        style.addProperty("style:wrap-contour", true);
        style.addProperty("style:wrap-contour-mode", contour);
    }
    style.addProperty("style:number-wrapped-paragraphs", "no-limit");
    if (const char *const side = meaningOf(attribute("wrapText"), sides))
        style.addProperty("style:wrap", side);
}
