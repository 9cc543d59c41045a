// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlSlideReader.h"

#include <Utils.h>
#include <QRegularExpression>
#include <QTransform>
#include <QUrl>
#include <Units.h>
#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyXmlWriter.h>

using namespace REVAZIV;

const char *PptxXmlSlideReader::frameElement() const
{
    return m_phType == "sldImg" ? "draw:page-thumbnail" : "draw:frame";
}

void PptxXmlSlideReader::resetShapeState()
{
    DrawingMLReader::resetShapeState();
    m_isPlaceholder = false;
    m_phType.clear();
    m_phIdx.clear();
    m_layoutPlaceholder = m_masterPlaceholder = nullptr;
    m_ownPlaceholder = PptxPlaceholder();
    m_hasText = false;
    m_textSide.clear();
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_nvPr()
{
    return readElement("p:nvPr", [this] { return isElement("p:ph") ? read_ph() : VyFilter::StatusOk; });
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_ph()
{
    m_isPlaceholder = true;
    m_phIdx = attributeValueString(attributes(), "idx");
    m_phType = attributeValueString(attributes(), "type");
    if (m_phType == "ctrTitle")
        m_phType = QStringLiteral("title");
    else if (m_phType == "subTitle" || (m_phType.isEmpty() && !isMaster()))
        m_phType = QStringLiteral("body");

    const auto placeholderOn = [this](const PptxSlideProperties *base) {
        const PptxPlaceholder *placeholder = base->placeholder(m_phType, m_phIdx);
        // Masters have one placeholder for all kinds of content.
        return placeholder || textKind() != "body" ? placeholder : base->placeholder("body", QString());
    };
    if (m_slide->type == Type::Slide)
        m_layoutPlaceholder = m_slide->slideLayoutProperties->placeholder(m_phType, m_phIdx);
    if (m_slide->type == Type::Slide || m_slide->type == Type::SlideLayout)
        m_masterPlaceholder = placeholderOn(m_slide->slideMasterProperties);
    else if (m_slide->type == Type::Notes)
        m_masterPlaceholder = placeholderOn(m_slide->notesMasterProperties);
    return VyFilter::StatusOk;
}

/// A placeholder that holds a frame is one no longer: nothing of it is inherited.
PptxXmlSlideReader::Status PptxXmlSlideReader::read_nvGraphicFramePr()
{
    return readElement("p:nvGraphicFramePr", [this] { return isElement("p:cNvPr") ? read_cNvPr(CNvPrFromShape) : VyFilter::StatusOk; });
}

void PptxXmlSlideReader::inheritShapeGeometry()
{
    for (const PptxPlaceholder *placeholder : {m_layoutPlaceholder, m_masterPlaceholder}) {
        if (!placeholder || placeholder->presetShape.isEmpty())
            continue;
        m_presetShape = placeholder->presetShape;
        m_customPath = placeholder->customPath;
        m_customEquations = placeholder->customEquations;
        m_customTextAreas = placeholder->customTextAreas;
        break;
    }
    for (const PptxPlaceholder *placeholder : {m_layoutPlaceholder, m_masterPlaceholder}) {
        if (!placeholder || placeholder->graphicStyle.isEmpty())
            continue;
        VyGenStyle::copyPropertiesFromStyle(placeholder->graphicStyle, *m_currentDrawStyle, VyGenStyle::GraphicType);
        break;
    }
}

void PptxXmlSlideReader::saveGraphicStyle()
{
    m_ownPlaceholder.graphicStyle = *m_currentDrawStyle;
}

void PptxXmlSlideReader::inheritShapePosition()
{
    if (m_xfrmRead)
        return;
    for (const PptxPlaceholder *placeholder : {m_layoutPlaceholder, m_masterPlaceholder}) {
        if (!placeholder || !placeholder->position)
            continue;
        m_svgX = placeholder->position->x;
        m_svgY = placeholder->position->y;
        m_svgWidth = placeholder->position->width;
        m_svgHeight = placeholder->position->height;
        m_rot = placeholder->position->rot;
        return;
    }
    placeAsUsual();
}

/// Where most masters have the title and the text; else they would stand one letter a line.
void PptxXmlSlideReader::placeAsUsual()
{
    static const QHash<QString, QRectF> shares{{"title", {0.05, 0.04, 0.9, 0.17}}, {"body", {0.05, 0.23, 0.9, 0.66}}};
    const QRectF share = shares.value(m_phType);
    const QSize slide = m_slide->presentation.slideSize;
    if (m_slide->type != Type::Slide || share.isNull() || slide.isEmpty())
        return;
    m_svgX = qint64(share.x() * slide.width());
    m_svgY = qint64(share.y() * slide.height());
    m_svgWidth = int(share.width() * slide.width());
    m_svgHeight = int(share.height() * slide.height());
}

QString PptxXmlSlideReader::presentationClass() const
{
    return m_phType == "body" && isNotes() ? QStringLiteral("notes") : Utils::ST_PlaceholderType_to_ODF(m_phType);
}

void PptxXmlSlideReader::writeFrameStyle()
{
    m_bodyWriter->addAttribute("draw:layer", isMaster() ? "backgroundobjects" : "layout");
    if (m_slide->type == Type::Slide)
        writeShapeId();
    if (m_slide->type == Type::Notes && m_phType == "sldImg")
        m_bodyWriter->addAttribute("draw:page-number", m_slide->slideNumber + 1); // which slide it shows

    // Only frames can be placeholders in ODF.
    const bool isFrame = !isLine() && !hasConvertiblePresetGeometry();
    const QString placeholderClass = isFrame ? presentationClass() : QString();
    if (!placeholderClass.isEmpty()) {
        m_bodyWriter->addAttribute("presentation:class", placeholderClass);
        if (isMaster())
            m_bodyWriter->addAttribute("presentation:placeholder", true);
        if (m_svgWidth >= 0 && m_svgHeight >= 0)
            m_bodyWriter->addAttribute("presentation:user-transformed", true);
    }

    if (!m_hasText) {
        m_currentDrawStyle->setAutoStyleInStylesDotXml(m_moveToStylesXml);
        m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
        return;
    }
    VyGenStyle style(VyGenStyle::PresentationAutoStyle, "presentation");
    for (const auto kind : {VyGenStyle::GraphicType, VyGenStyle::TextType, VyGenStyle::ParagraphType, VyGenStyle::ChildElement})
        VyGenStyle::copyPropertiesFromStyle(*m_currentDrawStyle, style, kind);
    const bool fitsText = m_bodyShapeFitsText && m_hasRuns; // a shape without text keeps its size
    style.addProperty("draw:auto-grow-height", fitsText);
    const bool isUnwrapped = !m_bodyWrap.isEmpty() && m_bodyWrap != "square";
    style.addProperty("draw:auto-grow-width", fitsText && isUnwrapped);
    if (isUnwrapped && !m_textSide.isEmpty() && !Utils::convertBooleanAttr(m_bodyCentered)) // the edge that stays where it is
        style.addProperty("draw:textarea-horizontal-align", m_textSide);
    if (m_bodyAutoFit && !m_bodyShapeFitsText) // also with another font than the one that it was measured with
        style.addProperty("style:shrink-to-fit", true);
    style.addProperty("fo:wrap-option", m_bodyWrap == "none" ? "no-wrap" : "wrap");
    // Some programs know it only for the text of a shape as a whole.
    style.addProperty("style:font-independent-line-spacing", true, VyGenStyle::ParagraphType);
    style.setAutoStyleInStylesDotXml(m_moveToStylesXml);
    m_bodyWriter->addAttribute("presentation:style-name", m_mainStyles->insert(style, "pr"));
}

/// Animations and the like refer to it; files repeat ids all the same.
void PptxXmlSlideReader::writeShapeId()
{
    if (m_shapeId.isEmpty() || m_places.contains(m_shapeId))
        return;
    m_places.insert(m_shapeId, {QRectF(m_svgX, m_svgY, m_svgWidth, m_svgHeight), m_rot / qreal(degree)});
    const QString id = shapeName(m_shapeId);
    m_bodyWriter->addAttribute("draw:id", id);
    m_bodyWriter->addAttribute("xml:id", id);
}

QString PptxXmlSlideReader::shapeName(const QString &id) const
{
    return QStringLiteral("slide%1item%2").arg(m_slide->slideNumber).arg(id);
}

void PptxXmlSlideReader::writeClick()
{
    static const QHash<QString, const char *> jumps{{"nextslide", "next-page"}, {"previousslide", "previous-page"}, {"firstslide", "first-page"}, {"lastslide", "last-page"}, {"lastslideviewed", "last-visited-page"}, {"endshow", "stop"}};
    const char *action = jumps.value(m_clickAction.section("jump=", 1));
    if (!action && !m_clickTarget.isEmpty())
        action = "show";
    if (!action)
        return;
    m_bodyWriter->startElement("office:event-listeners");
    m_bodyWriter->startElement("presentation:event-listener");
    m_bodyWriter->addAttribute("script:event-name", "dom:click");
    m_bodyWriter->addAttribute("presentation:action", action);
    if (!m_clickTarget.isEmpty()) {
        m_bodyWriter->addAttribute("xlink:href", VyOdf::linkFromPackage(QString::fromLatin1(QUrl(m_clickTarget, QUrl::TolerantMode).toEncoded())));
        m_bodyWriter->addAttribute("xlink:type", "simple");
        m_bodyWriter->addAttribute("xlink:show", "embed");
        m_bodyWriter->addAttribute("xlink:actuate", "onRequest");
    }
    m_bodyWriter->endElement();
    m_bodyWriter->endElement();
}

/// A connector may stand before the shapes that it holds on to: until all are known, each end has a number.
void PptxXmlSlideReader::writeConnections(const QLineF &line)
{
    if (m_slide->type != Type::Slide)
        return;
    const auto write = [this](const char *attribute, const QString &shape, const QPointF &point) {
        if (shape.isEmpty())
            return;
        m_bodyWriter->addAttribute(attribute, '?' + QString::number(m_connections.size()));
        m_connections.append({shape, point});
    };
    write("draw:start-shape", m_lineStart, line.p1());
    write("draw:end-shape", m_lineEnd, line.p2());
}

/// Connectors hold on at the middle of a side; where they end elsewhere, they stay as they are.
QString PptxXmlSlideReader::withConnections(const QString &markup) const
{
    static const QRegularExpression number(" draw:(start|end)-shape=\"\\?(\\d+)\"");
    QString result;
    int copied = 0;
    for (auto all = number.globalMatch(markup); all.hasNext();) {
        const QRegularExpressionMatch match = all.next();
        result += markup.midRef(copied, match.capturedStart() - copied);
        copied = match.capturedEnd();
        const Connection connection = m_connections.value(match.captured(2).toInt());
        const int side = m_places.value(connection.shapeId).sideAt(connection.point);
        if (side >= 0)
            result += QStringLiteral(" draw:%1-shape=\"%2\" draw:%1-glue-point=\"%3\"").arg(match.captured(1), shapeName(connection.shapeId)).arg(side);
    }
    return result + markup.midRef(copied);
}

/// From 0, clockwise from the upper one; -1 if no side has its middle there.
int PptxXmlSlideReader::Place::sideAt(const QPointF &point) const
{
    const QPointF center = box.center();
    const QTransform turned = QTransform().translate(center.x(), center.y()).rotate(rotation).translate(-center.x(), -center.y());
    const QPointF middles[] = {{center.x(), box.top()}, {box.right(), center.y()}, {center.x(), box.bottom()}, {box.left(), center.y()}};
    const double nearby = qMax(box.width(), box.height()) / 20;
    for (int side = 0; side < 4 && !box.isEmpty(); ++side) {
        if (QLineF(turned.map(middles[side]), point).length() <= nearby)
            return side;
    }
    return -1;
}

void PptxXmlSlideReader::shapeWritten()
{
    PptxSlideProperties *properties = ownProperties();
    if (!m_isPlaceholder || !properties)
        return;
    if (m_svgWidth >= 0 && m_svgHeight >= 0)
        m_ownPlaceholder.position = PptxShapeProperties{m_svgX, m_svgY, m_svgWidth, m_svgHeight, m_rot};
    m_ownPlaceholder.presetShape = m_presetShape;
    m_ownPlaceholder.customPath = m_customPath;
    m_ownPlaceholder.customEquations = m_customEquations;
    m_ownPlaceholder.customTextAreas = m_customTextAreas;
    properties->addPlaceholder(m_phType, m_phIdx, m_ownPlaceholder);
    if (m_placeholderWriter && m_ownPlaceholder.position)
        writeLayoutPlaceholder();
}

void PptxXmlSlideReader::writeLayoutPlaceholder()
{
    m_placeholderWriter->startElement("presentation:placeholder");
    m_placeholderWriter->addAttribute("presentation:object", presentationClass());
    m_placeholderWriter->addAttribute("svg:x", emuToCmString(m_svgX));
    m_placeholderWriter->addAttribute("svg:y", emuToCmString(m_svgY));
    m_placeholderWriter->addAttribute("svg:width", emuToCmString(m_svgWidth));
    m_placeholderWriter->addAttribute("svg:height", emuToCmString(m_svgHeight));
    m_placeholderWriter->endElement();
}

/// Links between slides go by the names of the pages.
QString PptxXmlSlideReader::linkTarget(const QString &target) const
{
    const int slide = m_slide->presentation.slides.indexOf(m_slide->path + '/' + target);
    return slide < 0 ? target : QStringLiteral("#Slide %1").arg(slide + 1);
}
