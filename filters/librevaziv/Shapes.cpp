// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "RevaZivImport.h"
#include "Units.h"
#include "Utils.h"
#include "XmlWriteBuffer.h"

#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
void DrawingMLReader::resetShapeState()
{
    static_cast<DrawingMLShape &>(*this) = DrawingMLShape();
}

DrawingMLReader::Status DrawingMLReader::read_sp()
{
    const auto readChild = [this] {
        if (isShapeElement("nvSpPr"))
            read_nvSpPr();
        else if (isShapeElement("spPr"))
            read_spPr();
        else if (isShapeElement("style"))
            read_style();
        else if (m_inLockedCanvas && isElement("a:txSp"))
            read_txSp();
        else if (!m_inLockedCanvas && isShapeElement("txBody"))
            read_txBody();
        else if (isElement("dsp:txXfrm"))
            read_txXfrm();
    };
    return readShape("sp", readChild);
}

DrawingMLReader::Status DrawingMLReader::read_cxnSp()
{
    const auto readChild = [this] {
        if (isShapeElement("nvCxnSpPr"))
            read_nvCxnSpPr();
        else if (isShapeElement("spPr"))
            read_spPr();
        else if (isShapeElement("style"))
            read_style();
    };
    return readShape("cxnSp", readChild);
}

/// What the shape becomes is known only after its children: their output waits in a buffer.
DrawingMLReader::Status DrawingMLReader::readShape(const char *localName, const std::function<void()> &readChild)
{
    resetShapeState();
    startShapeStyle();
    Utils::XmlWriteBuffer content;
    Status status;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        status = readElement(shapeElement(localName), readChild);
    }
    if (status == VyFilter::StatusOk)
        writeShape(content);
    popCurrentDrawStyle();
    return status;
}

void DrawingMLReader::writeShape(Utils::XmlWriteBuffer &content)
{
    const bool isCustomShape = hasConvertiblePresetGeometry();
    const bool isFrame = !isCustomShape && !isLine() && qstrcmp(frameElement(), "draw:frame") == 0; // these describe themselves last
    generateFrameSp();
    if (!isFrame) {
        writeAlternativeText(m_shapeTitle, m_shapeDescription);
        writeClick();
    }
    if (isFrame && content.isEmpty()) {
        m_bodyWriter->startElement("draw:text-box"); // a frame without content is dropped by those who read it
        m_bodyWriter->endElement();
    }
    content.releaseWriter();
    if (isCustomShape)
        writeEnhancedGeometryElement();
    if (isFrame) {
        writeClick();
        writeAlternativeText(m_shapeTitle, m_shapeDescription);
    }
    m_bodyWriter->endElement();
    shapeWritten();
}

DrawingMLReader::Status DrawingMLReader::read_txBody()
{
    return read_DrawingML_txBody(TxBodyFromSp);
}

DrawingMLReader::Status DrawingMLReader::read_txSp()
{
    const auto readChild = [this] {
        if (isElement("a:txBody"))
            read_DrawingML_txBody(TxBodyFromTxSp);
        else if (isElement("a:xfrm") && !m_xfrmRead) // else it places the text only
            read_xfrm();
    };
    return readElement("a:txSp", readChild);
}

DrawingMLReader::Status DrawingMLReader::read_nvPr()
{
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_nvSpPr()
{
    const auto readChild = [this] {
        if (isShapeElement("cNvPr"))
            read_cNvPr(CNvPrFromShape);
        else if (isShapeElement("nvPr"))
            read_nvPr();
    };
    const Status status = readElement(shapeElement("nvSpPr"), readChild);
    inheritShapeGeometry();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_nvPicPr()
{
    const auto readChild = [this] {
        if (isShapeElement("cNvPr"))
            read_cNvPr(CNvPrFromPicture);
        else if (isShapeElement("nvPr"))
            read_nvPr();
    };
    const Status status = readElement(shapeElement("nvPicPr"), readChild);
    inheritShapeGeometry();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_nvCxnSpPr()
{
    const auto readChild = [this] {
        if (isShapeElement("cNvPr"))
            read_cNvPr(CNvPrFromConnector);
        else if (isShapeElement("cNvCxnSpPr"))
            read_cNvCxnSpPr();
        else if (isShapeElement("nvPr"))
            read_nvPr();
    };
    return readElement(shapeElement("nvCxnSpPr"), readChild);
}

DrawingMLReader::Status DrawingMLReader::read_cNvPr(cNvPrCaller caller)
{
    const QXmlStreamAttributes attributes = this->attributes();
    m_shapeId.clear();
    m_shapeName.clear();
    if (caller != CNvPrFromConnector) {
        m_shapeId = attributeValueString(attributes, "id");
        m_shapeName = attributeValueString(attributes, "name");
    }
    m_isHidden = readBooleanAttr("hidden");
    m_shapeTitle = attributeValueString(attributes, "title");
    m_shapeDescription = attributeValueString(attributes, "descr");
    const auto readChild = [this] {
        if (isElement("a:hlinkClick")) {
            m_clickAction = attributeValueString(this->attributes(), "action");
            m_clickTarget = linkByRelationship(attributeValueString(this->attributes(), "r:id"));
        }
    };
    return readElement(qualifiedName().toLatin1(), readChild);
}

DrawingMLReader::Status DrawingMLReader::read_cNvCxnSpPr()
{
    const auto readChild = [this] {
        if (isElement("a:stCxn"))
            m_lineStart = attributeValueString(attributes(), "id");
        else if (isElement("a:endCxn"))
            m_lineEnd = attributeValueString(attributes(), "id");
    };
    return readElement(qualifiedName().toLatin1(), readChild);
}

DrawingMLReader::Status DrawingMLReader::read_spPr()
{
    const auto readChild = [this] {
        if (isElement("a:xfrm")) {
            read_xfrm();
            m_xfrmRead = true;
        } else if (isElement("a:custGeom")) {
            read_custGeom();
        } else if (isElement("a:prstGeom")) {
            read_prstGeom();
        } else if (isElement("a:ln")) {
            read_ln();
        } else if (isElement("a:effectLst")) {
            read_effectLst();
        } else {
            readFill();
        }
    };
    const Status status = readElement(qualifiedName().toLatin1(), readChild);
    saveGraphicStyle();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_style()
{
    const auto readChild = [this] {
        if (isElement("a:fillRef")) {
            read_fillRef();
        } else if (isElement("a:lnRef")) {
            read_lnRef();
        } else if (isElement("a:effectRef")) {
            read_effectRef();
        } else if (isElement("a:fontRef")) {
            m_currentColor = QColor();
            m_referredFontName.clear();
            read_fontRef();
            if (m_currentColor.isValid())
                m_shapeTextStyle.addProperty("fo:color", m_currentColor.name());
            if (!m_referredFontName.isEmpty())
                m_shapeTextStyle.addProperty("fo:font-family", m_referredFontName);
            m_currentColor = QColor();
        }
    };
    return readElement(qualifiedName().toLatin1(), readChild);
}

QString DrawingMLReader::linkByRelationship(const QString &id) const
{
    const QString target = relationshipTarget(id);
    const QString folder = m_context->path + '/';
    if (target.isEmpty() || target == folder + "NULL")
        return QString();
    return linkTarget(target.startsWith(folder) ? target.mid(folder.size()) : target);
}

DrawingMLReader::Status DrawingMLReader::read_hlinkClick()
{
    const QString target = linkByRelationship(attributeValueString(attributes(), "r:id"));
    if (!target.isEmpty()) {
        m_hyperlinkSet = true;
        m_hyperlinkTarget = target;
    }
    return VyFilter::StatusOk;
}

bool DrawingMLReader::pictureNeedsFrame() const
{
    return m_inLockedCanvas || !m_groupStack.isEmpty();
}

void DrawingMLReader::readPictureChild()
{
    if (isShapeElement("spPr")) {
        read_spPr();
    } else if (isShapeElement("nvPicPr")) {
        read_nvPicPr();
    } else if (isShapeElement("style")) {
        read_style();
    } else if (name() == "AlternateContent" || name() == "Fallback") { // beside a picture that only some programs show
        readElement(qualifiedName().toLatin1(), [this] { readPictureChild(); });
    } else if (isShapeElement("blipFill")) {
        read_blipFill();
        if (m_currentAlpha >= 0)
            m_currentDrawStyle->addProperty("draw:image-opacity", QString::number(m_currentAlpha) + '%');
    }
}

/// Readers of ODF mirror pictures from left to right only: upside down is that and half a turn.
void DrawingMLReader::mirrorPicture()
{
    if (m_flipH != m_flipV)
        m_currentDrawStyle->addProperty("style:mirror", "horizontal");
    if (m_flipV)
        m_rot = m_rot % fullTurn + halfTurn;
}

DrawingMLReader::Status DrawingMLReader::read_pic()
{
    const auto readChild = [this] { readPictureChild(); };
    if (pictureNeedsFrame()) {
        resetShapeState();
        startShapeStyle();
        const Status status = readElement(shapeElement("pic"), readChild);
        if (status == VyFilter::StatusOk) {
            inheritShapePosition();
            cutOutPicture();
            addMissingFillAndStroke();
            m_bodyWriter->startElement(m_isCutOut ? "draw:custom-shape" : "draw:frame");
            if (!m_shapeName.isEmpty())
                m_bodyWriter->addAttribute("draw:name", m_shapeName);
            writeVisibility(m_isHidden);
            writeFrameStyle();
            writeFrameGeometry(m_rot);
            writePicture();
            if (m_isCutOut)
                writeEnhancedGeometryElement();
            m_bodyWriter->endElement();
        }
        popCurrentDrawStyle();
        return status;
    }

    // The frame around it is the host's: it keeps its size and its style.
    const qint64 x = m_svgX, y = m_svgY;
    const int width = m_svgWidth, height = m_svgHeight;
    resetShapeState();
    m_svgX = x;
    m_svgY = y;
    m_svgWidth = width;
    m_svgHeight = height;
    const Status status = readElement(shapeElement("pic"), readChild);
    if (status != VyFilter::StatusOk)
        return status;
    cutOutPicture();
    if (m_isCutOut)
        addMissingFillAndStroke();
    else if (m_rot == 0 && !m_imagePath.isEmpty()) // text processors tell pictures from drawings by this parent
        m_currentDrawStyle->setParentName(m_mainStyles->insert(VyGenStyle(VyGenStyle::GraphicStyle, "graphic"), "Graphics", VyGenStyles::KeepName));
    writePicture();
    return status;
}

/// Only shapes have other outlines than a rectangle; what fills them is never mirrored or turned.
void DrawingMLReader::cutOutPicture()
{
    m_isCutOut = hasConvertiblePresetGeometry() && !m_imagePath.isEmpty() && !m_flipH && !m_flipV && m_rot % fullTurn == 0;
    if (!m_isCutOut)
        return mirrorPicture();
    const QString opacity = m_currentDrawStyle->property("draw:image-opacity");
    if (!opacity.isEmpty())
        m_currentDrawStyle->addProperty("draw:opacity", opacity);
    m_currentDrawStyle->removeProperty("draw:image-opacity");
    m_currentDrawStyle->addProperty("style:repeat", "stretch");
    fillWithPicture();
}

void DrawingMLReader::writePicture()
{
    const bool isDescribed = pictureNeedsFrame(); // else by the host
    if (m_isCutOut) {
        if (isDescribed)
            writeAlternativeText(m_shapeTitle, m_shapeDescription);
        return writeClick();
    }
    if (m_imagePath.isEmpty())
        return;
    m_bodyWriter->startElement("draw:image");
    m_bodyWriter->addAttribute("xlink:href", m_imagePath);
    m_bodyWriter->addAttribute("xlink:type", "simple");
    m_bodyWriter->addAttribute("xlink:show", "embed");
    m_bodyWriter->addAttribute("xlink:actuate", "onLoad");
    m_bodyWriter->endElement();
    m_imagePath.clear();
    writeClick();
    if (isDescribed)
        writeAlternativeText(m_shapeTitle, m_shapeDescription);
}

void DrawingMLReader::writeAlternativeText(const QString &title, const QString &description)
{
    for (const auto &[element, text] : {std::pair("svg:title", title), std::pair("svg:desc", description)}) {
        if (text.isEmpty())
            continue;
        m_bodyWriter->startElement(element);
        m_bodyWriter->addTextNode(text);
        m_bodyWriter->endElement();
    }
}
}
