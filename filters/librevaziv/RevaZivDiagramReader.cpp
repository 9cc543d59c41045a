// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivDiagramReader.h"

#include "Utils.h"
#include "XmlWriteBuffer.h"

#include <VyXmlWriter.h>

namespace REVAZIV
{
RevaZivDiagramReaderContext::RevaZivDiagramReaderContext(const DrawingReaderContext &host, const QRectF &frame, const QSizeF &ownSize)
    : DrawingReaderContext(host)
    , m_frame(frame)
    , m_ownSize(ownSize)
{
}

void RevaZivDiagramReaderContext::setPart(const QString &part)
{
    Utils::splitPathAndFile(part, &path, &file);
}

void RevaZivDiagramReaderContext::saveIndex(VyXmlWriter *writer) const
{
    writer->addCompleteElement(m_shapes);
}

DrawingMLReader::Status RevaZivDiagramReader::read(RevaZivReaderContext *context)
{
    m_diagram = static_cast<RevaZivDiagramReaderContext *>(context);
    m_context = m_diagram;
    m_moveToStylesXml = m_diagram->isInStylesPart;
    m_shapeCount = 0;
    m_currentDrawStyle->addProperty("style:run-through", m_diagram->layer);
    GroupTransform whole;
    whole.maps = true;
    whole.box = m_diagram->m_frame;
    whole.childBox = QRectF(QPointF(), m_diagram->m_ownSize);
    m_groupStack = {whole};

    Utils::XmlWriteBuffer shapes;
    Status status;
    {
        Utils::BodyWriterScope scope(shapes, m_bodyWriter);
        const auto readShapes = [this] { return isElement("dsp:sp") ? read_sp() : VyFilter::StatusOk; };
        writeBackground();
        readNextStartElement();
        status = name() == "dataModel" ? readData() : readElement("dsp:drawing", [&] {
            return isElement("dsp:spTree") ? readElement("dsp:spTree", readShapes) : VyFilter::StatusOk;
        });
    }
    if (status == VyFilter::StatusOk && m_shapeCount > 0) { // else what the part before has given stays
        m_diagram->m_shapes.clear();
        m_diagram->m_shapeCount = m_shapeCount;
        shapes.releaseWriter(m_diagram->m_shapes);
    }
    return status;
}

/// Groups are as large as what is in them, but the text goes on below the frame.
void RevaZivDiagramReader::writeBackground()
{
    resetShapeState();
    startShapeStyle();
    placeShape(m_diagram->m_frame);
    m_presetShape = QStringLiteral("flowChartProcess");
    generateFrameSp();
    writeEnhancedGeometryElement();
    m_bodyWriter->endElement();
    popCurrentDrawStyle();
}

void RevaZivDiagramReader::placeShape(const QRectF &box)
{
    m_svgX = qint64(box.x());
    m_svgY = qint64(box.y());
    m_svgWidth = int(box.width());
    m_svgHeight = int(box.height());
}

/// Rectangles have an outline, too: groups of text documents can't hold frames.
void RevaZivDiagramReader::saveGraphicStyle()
{
    if (m_presetShape == "rect")
        m_presetShape = QStringLiteral("flowChartProcess");
}

void RevaZivDiagramReader::writeFrameStyle()
{
    m_currentDrawStyle->addProperty("draw:auto-grow-height", false);
    m_currentDrawStyle->addProperty("fo:wrap-option", "wrap");
    DrawingMLReader::writeFrameStyle();
}

/// The texts of the points that people typed into, and where the drawing is.
DrawingMLReader::Status RevaZivDiagramReader::readData()
{
    QStringList texts;
    QString text;
    while (!atEnd()) {
        readNext();
        if (isStartElement() && name() == "pt")
            text.clear();
        else if (isStartElement() && isElement("a:t"))
            text += readElementText(SkipChildElements);
        else if (isStartElement() && name() == "dataModelExt")
            m_diagram->drawingId = attributeValueString(attributes(), "relId");
        else if (isEndElement() && name() == "pt" && !text.trimmed().isEmpty())
            texts << text.trimmed();
    }
    if (!hasError())
        listTexts(texts);
    return failure();
}

void RevaZivDiagramReader::listTexts(const QStringList &texts)
{
    const QRectF frame = m_diagram->m_frame;
    const qreal distance = frame.height() / qMax(1, texts.size());
    for (int i = 0; i < texts.size(); ++i) {
        resetShapeState();
        startShapeStyle();
        m_currentDrawStyle->addProperty("draw:fill", "solid");
        m_currentDrawStyle->addProperty("draw:fill-color", "#dce6f1");
        m_currentDrawStyle->addProperty("svg:stroke-color", "#4f81bd");
        m_presetShape = QStringLiteral("roundRect");
        placeShape(QRectF(frame.x(), frame.y() + i * distance, frame.width(), distance * 5 / 6));
        m_bodyAnchor = QStringLiteral("middle");
        generateFrameSp();
        m_bodyWriter->startElement("text:p");
        m_bodyWriter->addTextSpan(texts[i]);
        m_bodyWriter->endElement();
        writeEnhancedGeometryElement();
        m_bodyWriter->endElement();
        shapeWritten();
        popCurrentDrawStyle();
    }
}
}
