// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxXmlSlideReader.h"

#include <RevaZivImport.h>
#include <RevaZivRelationships.h>
#include <Utils.h>
#include <VmlDrawingReader.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>
#include <XmlWriteBuffer.h>

using namespace REVAZIV;

/// The frame is known only after what it holds: diagrams and canvases are groups.
PptxXmlSlideReader::Status PptxXmlSlideReader::read_graphicFrame()
{
    resetShapeState();
    pushCurrentDrawStyle(new VyGenStyle(VyGenStyle::GraphicAutoStyle, "graphic"));
    QString name, title, description; // shapes inside have their own
    bool isHidden = false;
    Utils::XmlWriteBuffer content;
    Status status;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        const auto readChild = [&] {
            if (isElement("p:nvGraphicFramePr")) {
                read_nvGraphicFramePr();
                name = m_shapeName;
                isHidden = m_isHidden;
                title = m_shapeTitle;
                description = m_shapeDescription;
            } else if (isElement("p:xfrm")) {
                read_xfrm("p:xfrm");
            } else if (isElement("a:graphic")) {
                const qint64 x = m_svgX, y = m_svgY;
                const int width = m_svgWidth, height = m_svgHeight;
                m_tableHeight = 0;
                read_graphic();
                m_svgX = x;
                m_svgY = y;
                m_svgWidth = width;
                m_svgHeight = m_tableHeight > 0 ? m_tableHeight : height; // rows would be stretched to what the frame says
            }
        };
        status = readElement("p:graphicFrame", readChild);
    }
    if (status == VyFilter::StatusOk && !content.isEmpty()) {
        const bool isGroup = m_slide->isGroupGraphic;
        m_bodyWriter->startElement(isGroup ? "draw:g" : "draw:frame");
        m_currentDrawStyle->setAutoStyleInStylesDotXml(m_moveToStylesXml);
        m_bodyWriter->addAttribute("draw:style-name", m_mainStyles->insert(*m_currentDrawStyle, "gr"));
        writeVisibility(isHidden);
        if (!name.isEmpty())
            m_bodyWriter->addAttribute("draw:name", name);
        if (isGroup) {
            m_bodyWriter->addAttribute("svg:y", emuToCmString(m_svgY));
            writeAlternativeText(title, description);
        } else {
            m_bodyWriter->addAttribute("draw:layer", isMaster() ? "backgroundobjects" : "layout");
            writeFrameGeometry(0);
        }
        content.releaseWriter();
        if (!isGroup)
            writeAlternativeText(title, description);
        m_bodyWriter->endElement();
    }
    popCurrentDrawStyle();
    return status;
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_otherGraphic()
{
    if (isElement("p:oleObj"))
        return read_oleObj();
    if (isElement("a:tbl"))
        return read_tbl();
    return VyFilter::StatusOk;
}

/// Newer files bring the object's picture along, older ones have it in their VML drawing.
PptxXmlSlideReader::Status PptxXmlSlideReader::read_oleObj()
{
    const QString source = relationshipTarget(attributeValueString(attributes(), "r:id"));
    const QString shape = attributeValueString(attributes(), "spid");
    m_imagePath.clear();
    const auto readPicture = [this] { return isElement("p:blipFill") ? read_blipFill() : VyFilter::StatusOk; };
    const Status status = readElement("p:oleObj", [&] { return isElement("p:pic") ? readElement("p:pic", readPicture) : VyFilter::StatusOk; });
    const QString picture = m_imagePath.isEmpty() ? vmlDrawing().content().value(shape) : m_imagePath;
    m_imagePath.clear();
    if (status != VyFilter::StatusOk)
        return status;

    // Linked objects lie outside the package: only their picture is here.
    if (const QString object = copyObject(*m_slide->import, source); !object.isEmpty()) {
        m_bodyWriter->startElement("draw:object-ole");
        m_bodyWriter->addAttribute("xlink:href", object);
        m_bodyWriter->addAttribute("xlink:type", "simple");
        m_bodyWriter->endElement();
    }
    m_isObjectVisible = !picture.isEmpty();
    writeImage(picture);
    return status;
}

void PptxXmlSlideReader::writeImage(const QString &picture)
{
    if (picture.isEmpty())
        return;
    m_bodyWriter->startElement("draw:image");
    m_bodyWriter->addAttribute("xlink:type", "simple");
    m_bodyWriter->addAttribute("xlink:show", "embed");
    m_bodyWriter->addAttribute("xlink:actuate", "onLoad");
    m_bodyWriter->addAttribute("xlink:href", picture);
    m_bodyWriter->endElement();
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_controls()
{
    const auto readChild = [this] {
        if (isElement("p:control"))
            read_control();
        else if (isElement("mc:AlternateContent"))
            read_AlternateContent();
    };
    return readElement("p:controls", readChild);
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_control()
{
    const QString spid = attributeValueString(attributes(), "spid");
    const QString shape = spid.startsWith("_x0000_s") ? spid : "_x0000_s" + spid;
    const QString frame = vmlDrawing().frames().value(shape), picture = vmlDrawing().content().value(shape);
    if (!frame.isEmpty() && !picture.isEmpty()) {
        m_bodyWriter->addCompleteElement(frame);
        writeImage(picture);
        m_bodyWriter->addCompleteElement("</draw:frame>");
        return VyFilter::StatusOk;
    }
    return readElement("p:control", [this] { return isElement("p:pic") ? read_pic() : VyFilter::StatusOk; });
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_Choice()
{
    // Formulas are a picture in the other branch, and nothing that we know in this one.
    return attributeValueString(attributes(), "Requires") == "a14" ? VyFilter::StatusOk : readBranch();
}

PptxXmlSlideReader::Status PptxXmlSlideReader::read_Fallback()
{
    return readBranch();
}

/// The first branch that gives anything is taken: what a file asks for may be more than it needs.
PptxXmlSlideReader::Status PptxXmlSlideReader::readBranch()
{
    Utils::XmlWriteBuffer content;
    Status status;
    m_isObjectVisible = true;
    {
        Utils::BodyWriterScope scope(content, m_bodyWriter);
        const auto readChild = [this] {
            if (isElement("p:control"))
                read_control();
            else
                read_otherGraphic();
            if (isStartElement())
                readShapeTreeChild();
        };
        status = readElement(qualifiedName().toLatin1(), readChild);
    }
    if (status != VyFilter::StatusOk || content.isEmpty())
        return status;
    m_choiceTaken = m_isObjectVisible;
    if (m_choiceTaken)
        content.releaseWriter();
    else if (m_spareChoice.isEmpty())
        content.releaseWriter(m_spareChoice);
    return status;
}

const VmlDrawingReaderContext &PptxXmlSlideReader::vmlDrawing()
{
    if (m_vmlDrawing)
        return *m_vmlDrawing;
    const QString part = m_slide->relationships->targetForType(m_slide->path, m_slide->file, "vmlDrawing");
    QString path, file;
    Utils::splitPathAndFile(part, &path, &file);
    m_vmlDrawing = std::make_unique<VmlDrawingReaderContext>(*m_slide->import, path, file, *m_slide->relationships);
    VmlDrawingReader reader(this);
    m_slide->import->loadAndParseDocument(&reader, part, m_vmlDrawing.get()); // often damaged: what was read of it counts
    return *m_vmlDrawing;
}
