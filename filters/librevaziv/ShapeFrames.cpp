// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Units.h"
#include "Utils.h"
#include "XmlWriteBuffer.h"

#include <QDomDocument>
#include <QPainterPath>
#include <QTransform>
#include <VyEnhancedPath.h>
#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyXmlNS.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
constexpr double emuPerPathUnit = 360; // readers take it for hundredths of a millimetre
}

int DrawingMLReader::directionTurn() const
{
    static const QStringList downwards{"vert", "eaVert", "mongolianVert"};
    return m_bodyDirection == "vert270" ? 3 * quarterTurn : (downwards.contains(m_bodyDirection) ? quarterTurn : 0);
}

void DrawingMLReader::layOnSide()
{
    const int difference = (m_svgWidth - m_svgHeight) / 2;
    m_svgX += difference;
    m_svgY -= difference;
    std::swap(m_svgWidth, m_svgHeight);
}

void DrawingMLReader::finishShapeStyle(bool isFrame)
{
    inheritBodyProperties();
    applyBodyPropertiesDefaults();
    addMissingFillAndStroke();
    m_currentDrawStyle->addProperty("draw:textarea-vertical-align", m_bodyAnchor);
    if (m_bodyColumns.toInt() > 1) {
        const QString gap = emuToCmString(m_bodyColumnGap.toLongLong());
        m_currentDrawStyle->addChildElement("style:columns", QStringLiteral("<style:columns fo:column-count=\"%1\" fo:column-gap=\"%2\"/>").arg(m_bodyColumns.toInt()).arg(gap));
    }
    if (Utils::convertBooleanAttr(m_bodyCentered))
        m_currentDrawStyle->addProperty("draw:textarea-horizontal-align", "center");
    constexpr const char *paddings[] = {"fo:padding-top", "fo:padding-right", "fo:padding-bottom", "fo:padding-left"};
    const QString insets[] = {m_bodyInsetTop, m_bodyInsetRight, m_bodyInsetBottom, m_bodyInsetLeft};
    const int sidesTurned = isFrame ? directionTurn() / quarterTurn : 0;
    for (int side = 0; side < 4; ++side) {
        const int inset = insets[(side + sidesTurned) % 4].toInt();
        m_currentDrawStyle->addProperty(paddings[side], emuToCmString(qMax(0, inset))); // ODF has none below
    }
}

void DrawingMLReader::generateFrameSp()
{
    const bool isCustomShape = hasConvertiblePresetGeometry();
    finishShapeStyle(!isCustomShape);
    m_bodyWriter->startElement(isCustomShape ? "draw:custom-shape" : (isConnector() ? "draw:connector" : (isLine() ? "draw:line" : frameElement())));
    if (!m_shapeName.isEmpty())
        m_bodyWriter->addAttribute("draw:name", m_shapeName);

    writeVisibility(m_isHidden);
    inheritShapePosition();
    writeFrameStyle();
    if (isLine()) {
        writeLineEnds();
    } else if (isCustomShape) {
        // Readers of ODF mirror the outline after they have turned it.
        writeFrameGeometry(m_flipH != m_flipV ? -m_rot : m_rot);
    } else {
        // Only with its frame can text be turned.
        const int turn = directionTurn();
        if (turn != 0)
            layOnSide();
        writeFrameGeometry(m_rot % fullTurn + turn + (m_flipV ? halfTurn : 0)); // mirrored text stands on its head
        if (turn != 0)
            layOnSide();
    }
}

/// Readers have defaults of their own for what is not there.
void DrawingMLReader::addMissingFillAndStroke()
{
    if (m_currentDrawStyle->property("draw:fill").isEmpty())
        m_currentDrawStyle->addProperty("draw:fill", "none");
    const bool hasLine = !m_currentDrawStyle->property("svg:stroke-color").isEmpty();
    if (hasLine && !m_currentDrawStyle->property("draw:stroke").isEmpty())
        return;
    m_currentDrawStyle->addProperty("draw:stroke", hasLine ? "solid" : "none");
    if (hasLine && m_currentDrawStyle->property("svg:stroke-width").isEmpty())
        m_currentDrawStyle->addPropertyPt("svg:stroke-width", 0.75);
}

void DrawingMLReader::writeFrameStyle()
{
    if (m_moveToStylesXml)
        m_currentDrawStyle->setAutoStyleInStylesDotXml(true);
    m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
}

void DrawingMLReader::writeVisibility(bool isHidden)
{
    if (!isHidden)
        return;
    m_bodyWriter->addAttribute("xmlns:drawooo", "http://openoffice.org/2010/draw"); // ODF itself hides whole layers only
    m_bodyWriter->addAttribute("drawooo:display", "none");
}

bool DrawingMLReader::startDrawingLink(const QString &target)
{
    if (target.isEmpty())
        return false;
    m_bodyWriter->startElement("draw:a");
    m_bodyWriter->addAttribute("xlink:type", "simple");
    m_bodyWriter->addAttribute("xlink:href", VyOdf::linkFromPackage(target));
    return true;
}

void DrawingMLReader::writeFrameGeometry(int rotation)
{
    if (m_svgWidth < 0 || m_svgHeight < 0)
        return;
    rotation %= fullTurn;
    if (rotation != 0) {
        qreal angle, xDiff, yDiff;
        Utils::rotateString(rotation, m_svgWidth, m_svgHeight, angle, xDiff, yDiff);
        // clang-format off
        m_bodyWriter->addAttribute("draw:transform", QStringLiteral("rotate(%1) translate(%2cm %3cm)")
                                       .arg(angle)
                                       .arg((m_svgX + xDiff) / emuPerCm, 0, 'f', 6)
                                       .arg((m_svgY + yDiff) / emuPerCm, 0, 'f', 6));
        // clang-format on
    } else {
        m_bodyWriter->addAttribute("svg:x", emuToCmString(m_svgX));
        m_bodyWriter->addAttribute("svg:y", emuToCmString(m_svgY));
    }
    m_bodyWriter->addAttribute("svg:width", emuToCmString(m_svgWidth));
    m_bodyWriter->addAttribute("svg:height", emuToCmString(m_svgHeight));
}

bool DrawingMLReader::isConnector() const
{
    const bool isHeld = !m_lineStart.isEmpty() || !m_lineEnd.isEmpty();
    return isLine() && (isHeld || !connectorType().isEmpty());
}

void DrawingMLReader::writeLineEnds()
{
    if (m_svgWidth < 0 || m_svgHeight < 0)
        return;
    const QPointF middle(m_svgWidth / 2.0, m_svgHeight / 2.0);
    QTransform toPage;
    toPage.translate(m_svgX + middle.x(), m_svgY + middle.y()).rotate(m_rot / qreal(degree)).translate(-middle.x(), -middle.y());
    const QPointF start(m_flipH ? m_svgWidth : 0, m_flipV ? m_svgHeight : 0);
    const QLineF line = toPage.map(QLineF(start, 2 * middle - start));
    const auto write = [this](const char *name, double emu) { m_bodyWriter->addAttribute(name, emuToCmString(qRound64(emu))); };
    write("svg:x1", line.x1());
    write("svg:y1", line.y1());
    write("svg:x2", line.x2());
    write("svg:y2", line.y2());
    if (!isConnector())
        return;
    writeConnections(line);
    const QTransform toPath = toPage * QTransform::fromScale(1 / emuPerPathUnit, 1 / emuPerPathUnit);
    const QRect box = toPath.mapRect(QRectF(0, 0, m_svgWidth, m_svgHeight)).toRect();
    m_bodyWriter->addAttribute("draw:type", connectorType().isEmpty() ? QStringLiteral("line") : connectorType());
    m_bodyWriter->addAttribute("svg:viewBox",
                               QStringLiteral("%1 %2 %3 %4").arg(box.x()).arg(box.y()).arg(box.width()).arg(box.height()));
    if (!connectorType().isEmpty())
        writeConnectorPath(toPath);
}

QDomDocument DrawingMLReader::readBack(const std::function<void()> &write)
{
    Utils::XmlWriteBuffer written;
    {
        Utils::BodyWriterScope scope(written, m_bodyWriter);
        write();
    }
    QString markup = QStringLiteral("<written xmlns:draw=\"%1\" xmlns:svg=\"%2\">").arg(VyXmlNS::draw, VyXmlNS::svg);
    written.releaseWriter(markup);
    QDomDocument document;
    document.setContent(markup + "</written>", true);
    return document;
}

/// Programs that don't know the shapes at its ends would lead a connector another way.
void DrawingMLReader::writeConnectorPath(const QTransform &toPath)
{
    const QDomDocument document = readBack([this] { writeEnhancedGeometryElement(); });
    const QDomElement outline = document.documentElement().firstChildElement();
    const QPainterPath path = toPath.map(VyEnhancedPath::path(outline, QSizeF(m_svgWidth, m_svgHeight)));

    QString way;
    for (int i = 0; i < path.elementCount(); ++i) {
        const QPainterPath::Element point = path.elementAt(i);
        static constexpr const char *letters[] = {"M", "L", "C", ""}; // the last are the other points of a curve
        way += QStringLiteral("%1%2 %3 ").arg(letters[point.type]).arg(qRound(point.x)).arg(qRound(point.y));
    }
    m_bodyWriter->addAttribute("svg:d", way.trimmed());
}
}
