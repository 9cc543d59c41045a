// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxXmlDocumentReader.h"

#include <QBuffer>
#include <QDomDocument>
#include <QScopedValueRollback>
#include <RevaZivImport.h>
#include <Units.h>
#include <VyEnhancedPath.h>
#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;

/// By their character offsets.
static QSet<qint64> choicesWithoutFallback(QByteArray part)
{
    QBuffer device(&part);
    device.open(QIODevice::ReadOnly);
    QXmlStreamReader reader(&device);
    QSet<qint64> found;
    QVector<QVector<qint64>> alternatives; // the innermost last
    while (!reader.atEnd()) {
        reader.readNext();
        const QStringRef name = reader.name();
        if (reader.isStartElement() && name == "AlternateContent") {
            alternatives.append(QVector<qint64>());
        } else if (alternatives.isEmpty()) {
            continue;
        } else if (reader.isStartElement() && name == "Choice") {
            alternatives.last().append(reader.characterOffset());
        } else if (reader.isStartElement() && name == "Fallback") {
            alternatives.last().clear();
        } else if (reader.isEndElement() && name == "AlternateContent") {
            for (const qint64 offset : alternatives.takeLast())
                found.insert(offset);
        }
    }
    return found;
}

bool DocxXmlDocumentReader::isChoiceWithoutFallback()
{
    if (m_partOfChoices != m_context->loadedPart) {
        m_partOfChoices = m_context->loadedPart;
        m_choicesWithoutFallback = choicesWithoutFallback(m_context->import->partData(m_partOfChoices));
    }
    return m_choicesWithoutFallback.contains(characterOffset());
}

/// Shapes in the newer words, where there are no older ones beside them.
Status DocxXmlDocumentReader::read_otherGraphic()
{
    if (isElement("wps:wsp"))
        return read_wsp();
    return isElement("wpg:wgp") || isElement("wpc:wpc") ? read_wgp() : VyFilter::StatusOk;
}

QPointF DocxXmlDocumentReader::drawingOrigin() const
{
    return QPointF(m_text.drawing.offsetX, m_text.drawing.offsetY) + m_memberText.origin * emuPerPoint;
}

Status DocxXmlDocumentReader::read_wgp()
{
    m_groupStack = {drawingSpace()};
    const Status status = readGroupChildren();
    m_groupStack.clear();
    m_context->isGroupGraphic = true;
    return status;
}

Status DocxXmlDocumentReader::readGroupChildren()
{
    const int groupsOutside = m_groupStack.size();
    const Status status = readElement(qualifiedName().toUtf8(), [this] {
        if (isElement("wpg:grpSpPr")) {
            read_grpSpPr();
        } else if (isElement("wps:wsp")) {
            read_wsp();
        } else if (isElement("pic:pic")) {
            read_pic();
        } else if (isElement("wpg:grpSp") || isElement("wpg:wgp")) {
            startShapeStyle();
            m_bodyWriter->startElement("draw:g");
            readGroupChildren();
            m_bodyWriter->endElement();
            popCurrentDrawStyle();
        }
    });
    m_groupStack.resize(groupsOutside);
    return status;
}

/// A rectangle with text becomes a text box in the drawing's frame, everything else a member of a group. There only
/// shapes with an outline of their own break the lines of their text.
Status DocxXmlDocumentReader::read_wsp()
{
    const bool isAlone = m_groupStack.isEmpty();
    const QSize drawingSize(m_svgWidth, m_svgHeight);
    resetShapeState();
    if (!isAlone)
        startShapeStyle();

    const int itemsBefore = m_listItemCount;
    const VyGenStyle placeOfDrawing = *m_currentDrawStyle;
    bool isBox = false, isTextAbove = false;
    QString pictures;
    const auto readChild = [&] {
        if (isElement("wps:cNvPr")) {
            read_cNvPr(CNvPrFromShape);
        } else if (isElement("wps:spPr")) {
            read_spPr();
            if (isAlone)
                moveToDrawing(drawingSize);
        } else if (isElement("wps:style")) {
            read_style();
        } else if (isElement("wps:bodyPr")) {
            read_bodyPr();
            if (m_textRot == directionTurn()) // some programs say it twice
                m_textRot = 0;
        } else if (isElement("wps:txbx")) {
            const bool isUpright = isAlone && m_rot == 0 && !m_flipV && !isLine();
            isBox = isUpright && !hasConvertiblePresetGeometry();
            isTextAbove = isUpright && !isBox && !m_text.drawing.isInline && !m_memberText.isMember;
            if (!isBox && !isLine() && !hasConvertiblePresetGeometry())
                m_presetShape = QStringLiteral("flowChartProcess"); // a rectangle, too
            read_txbx(isBox || isTextAbove, pictures);
        }
    };
    Utils::XmlWriteBuffer text;
    Status status;
    {
        Utils::BodyWriterScope scope(text, m_bodyWriter);
        status = readElement("wps:wsp", readChild);
    }
    if (status == VyFilter::StatusOk && isBox) {
        writeTextBox(text);
    } else if (status == VyFilter::StatusOk && isTextAbove) {
        Utils::XmlWriteBuffer nothing;
        writeGroupMember(nothing, pictures, false);
        putTextAbove(text, placeOfDrawing);
    } else if (status == VyFilter::StatusOk) {
        writeGroupMember(text, pictures, m_listItemCount > itemsBefore);
    }
    if (!isAlone)
        popCurrentDrawStyle();
    m_context->isGroupGraphic = !isBox;
    return status;
}

/// What stands alone in a drawing has its place, whatever it says itself.
void DocxXmlDocumentReader::moveToDrawing(const QSize &size)
{
    m_svgX = qint64(drawingOrigin().x());
    m_svgY = qint64(drawingOrigin().y());
    if (m_svgWidth < 0 || m_svgHeight < 0) {
        m_svgWidth = size.width();
        m_svgHeight = size.height();
    }
}

/// The text of a shape knows no named styles and holds only paragraphs: its pictures stand beside the shape.
Status DocxXmlDocumentReader::read_txbx(bool isBox, QString &pictures)
{
    const QPointF usualInset(7.2, 3.6), corner = QPointF(m_svgX, m_svgY) / emuPerPoint + usualInset;
    const QScopedValueRollback<QString> color(m_shapeTextColor, m_shapeTextStyle.property("fo:color"));
    const QScopedValueRollback<DrawingMLShape> shape(*this, DrawingMLShape());
    const QScopedValueRollback<QVector<GroupTransform>> groups(m_groupStack, {});
    const QScopedValueRollback<bool> cutOut(m_isCutOut, false), hyperlinkSet(m_hyperlinkSet, false);
    const QScopedValueRollback<QString> hyperlinkTarget(m_hyperlinkTarget, QString());
    const QScopedValueRollback<bool> isInShape(m_isInShape, !isBox), hasOnlyParagraphs(m_hasOnlyParagraphs, !isBox);
    const QScopedValueRollback<QString> zIndex(m_textZIndex, m_text.drawing.isInline ? QString() : QString::number(m_text.drawing.zIndex));
    const MemberText outerText = std::exchange(m_memberText, isBox ? MemberText() : MemberText{true, corner, QString()});
    const Status status = readElement("wps:txbx", [this] { return isElement("w:txbxContent") ? read_txbxContent() : VyFilter::StatusOk; });
    pictures = m_memberText.pictures;
    m_memberText = outerText;
    return status;
}

void DocxXmlDocumentReader::writeGroupMember(Utils::XmlWriteBuffer &text, const QString &pictures, bool hasLists)
{
    m_currentDrawStyle->addProperty("draw:auto-grow-height", m_bodyShapeFitsText); // unsaid, shapes become as large as their text
    m_currentDrawStyle->addProperty("draw:auto-grow-width", false);
    m_currentDrawStyle->addProperty("fo:wrap-option", m_bodyWrap == "none" ? "no-wrap" : "wrap");
    if (hasConvertiblePresetGeometry() && hasLists && m_rot == 0)
        makeTextFrame(*m_currentDrawStyle); // else they have no labels
    writeShape(text);
    m_bodyWriter->addCompleteElement(pictures);
}

void DocxXmlDocumentReader::addTextDirection(VyGenStyle &style) const
{
    const int turn = directionTurn();
    if (turn == quarterTurn)
        style.addProperty("style:writing-mode", "tb-rl");
    else if (turn != 0)
        style.addProperty("loext:writing-mode", "bt-lr");
}

/// The box is as large as the shape, and keeps its text as far from the edges as that does.
void DocxXmlDocumentReader::putTextAbove(Utils::XmlWriteBuffer &text, const VyGenStyle &placeOfDrawing)
{
    text.releaseWriter(m_text.drawing.textAbove);
    VyGenStyle &style = m_text.drawing.styleOfText;
    style = placeOfDrawing;
    makeTextFrame(style);
    VyOdfGraphicStyles::saveClearFill(style);
    style.addProperty("fo:border", "none");
    style.addProperty("draw:textarea-vertical-align", m_currentDrawStyle->property("draw:textarea-vertical-align"));
    addTextDirection(style);

    m_bodyDirection.clear();
    const QSizeF size(m_svgWidth / emuPerPoint, m_svgHeight / emuPerPoint);
    const QDomDocument geometry = readBack([this] { writeEnhancedGeometryElement(); });
    const QRectF area = VyEnhancedPath::textArea(geometry.documentElement().firstChildElement(), size);
    const auto addPadding = [&](const char *side, qreal distance) {
        style.addPropertyPt(side, qMax(0.0, distance) + VyUnit::parseValue(m_currentDrawStyle->property(side)));
    };
    addPadding("fo:padding-left", area.left());
    addPadding("fo:padding-top", area.top());
    addPadding("fo:padding-right", size.width() - area.right());
    addPadding("fo:padding-bottom", size.height() - area.bottom());
}

void DocxXmlDocumentReader::writeTextBox(Utils::XmlWriteBuffer &text)
{
    m_svgX = m_svgY = 0; // the frame around it has the place
    finishShapeStyle();
    makeTextFrame(*m_currentDrawStyle);
    paintTextFrame(*m_currentDrawStyle);
    addTextDirection(*m_currentDrawStyle);
    m_bodyWriter->startElement("draw:text-box");
    m_bodyWriter->addAttributePt("fo:min-height", m_svgHeight / emuPerPoint);
    text.releaseWriter();
    m_bodyWriter->endElement();
}
