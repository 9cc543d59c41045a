// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Charting.h"
#include "DrawingMLTheme.h"
#include "OdfChartWriter.h"
#include "RevaZivDiagramReader.h"
#include "RevaZivImport.h"
#include "RevaZivRelationships.h"
#include "RevaZivThemesReader.h"
#include "Units.h"
#include "Utils.h"
#include "XlsxXmlChartReader.h"

#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
// Reads what a graphic holds and writes it at the place that the drawing has already set in
// m_svgX, m_svgY and the size. read_graphicData() picks the reader by element. Charts and diagrams
// lie in parts of their own, found through a relationship and read with separate readers, whereas
// a locked canvas is read in place with its shapes moved by m_groupStack. This constant stands in
// for a width or height that isn't known, in points for charts and in centimetres for diagrams.
constexpr double unknownSize = 100;
}

DrawingMLReader::Status DrawingMLReader::read_graphic()
{
    return readElement("a:graphic", [this] { return isElement("a:graphicData") ? read_graphicData() : VyFilter::StatusOk; });
}

DrawingMLReader::Status DrawingMLReader::read_graphicData()
{
    // Starts as false for each graphic; read_lockedCanvas() and read_relIds() change it when they
    // produce shapes.
    m_context->isGroupGraphic = false;
    const auto readChild = [this] {
        if (isElement("pic:pic") || isShapeElement("pic"))
            read_pic();
        else if (isElement("c:chart"))
            read_chart();
        else if (isElement("dgm:relIds"))
            read_relIds();
        else if (isElement("lc:lockedCanvas"))
            read_lockedCanvas();
        else if (isElement("mc:AlternateContent"))
            read_AlternateContent();
        else
            read_otherGraphic();
    };
    return readElement("a:graphicData", readChild);
}

DrawingMLReader::Status DrawingMLReader::read_otherGraphic()
{
    return VyFilter::StatusOk;
}

DrawingMLReader::GroupTransform DrawingMLReader::drawingSpace() const
{
    GroupTransform space;
    space.maps = true;
    space.box = QRectF(drawingOrigin(), QSizeF(m_svgWidth, m_svgHeight));
    // Both boxes have the same size, so applyGroups() only moves the shapes and doesn't scale
    // them. With the drawing's origin at 500, 300, a shape at 20, 10 comes to 520, 310.
    space.childBox = QRectF(QPointF(), space.box.size());
    return space;
}

DrawingMLReader::Status DrawingMLReader::read_lockedCanvas()
{
    static constexpr ElementReader<DrawingMLReader> readers[] = {
        {"a:cxnSp", &DrawingMLReader::read_cxnSp},
        {"a:grpSp", &DrawingMLReader::read_grpSp},
        {"a:grpSpPr", &DrawingMLReader::read_grpSpPr},
        {"a:pic", &DrawingMLReader::read_pic},
        {"a:sp", &DrawingMLReader::read_sp},
        {"a:txSp", &DrawingMLReader::read_txSp},
    };
    // read_grpSpPr() adds to the stack without removing anything. Going back to this size drops
    // its entry together with the canvas's own.
    const int groupsOutside = m_groupStack.size();
    m_groupStack.append(drawingSpace());
    // Lets read_grpSp() accept a:txSp in groups within the canvas.
    m_inLockedCanvas = true;
    m_context->isGroupGraphic = true;
    const Status status = readElement("lc:lockedCanvas", [this] { readBy(readers); });
    m_groupStack.resize(groupsOutside);
    m_inLockedCanvas = false;
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_AlternateContent()
{
    // Alternatives can be nested. The outer one's state is put aside, so that a branch taken
    // inside doesn't count as taken outside.
    const bool takenOutside = std::exchange(m_choiceTaken, false);
    const QString spareOutside = std::exchange(m_spareChoice, QString());
    const auto readChild = [this] {
        if (m_choiceTaken) // one branch only
            return;
        if (name() == "Choice")
            read_Choice();
        else if (name() == "Fallback")
            read_Fallback();
    };
    const Status status = readElement(qualifiedName().toLatin1(), readChild);
    // Without a branch taken, the content that was put by is written. This has to happen before
    // the outer values return to the members.
    if (!m_choiceTaken)
        m_bodyWriter->addCompleteElement(m_spareChoice);
    m_choiceTaken = takenOutside;
    m_spareChoice = spareOutside;
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_Choice()
{
    return VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_Fallback()
{
    return VyFilter::StatusOk;
}

/// Charts that were pasted keep the colours of the document that they come from.
DrawingMLTheme DrawingMLReader::themeOfPart(const QString &part)
{
    // A copy, so the changes for one chart don't reach the document's theme. It is returned as it
    // is when the part has no override.
    DrawingMLTheme own = theme();
    if (!m_context->relationships)
        return own;
    QString path, file, error;
    // Relationships are looked up by folder and file name, so the part's path is split first for
    // the chart and then again for the override.
    Utils::splitPathAndFile(part, &path, &file);
    const QString changes = m_context->relationships->targetForType(path, file, QStringLiteral("themeOverride"));
    if (!m_context->import->hasPart(changes))
        return own;
    Utils::splitPathAndFile(changes, &path, &file);
    RevaZivThemesReader reader(this);
    RevaZivThemesReaderContext context(own, m_context->relationships, m_context->import, path, file);
    // The result isn't looked at: an override that can't be read doesn't stop the chart.
    m_context->import->loadAndParseDocument(&reader, changes, error, &context);
    return own;
}

/// Without it the drawing would lack something.
bool DrawingMLReader::readPart(RevaZivReader &reader, const QString &part, RevaZivReaderContext &context)
{
    const Status status = m_context->import->loadAndParseDocument(&reader, part, &context);
    // The error belongs to the other reader. Raising it here lets the callers return it through
    // failure().
    if (status != VyFilter::StatusOk)
        raiseError(reader.errorString(), status);
    return status == VyFilter::StatusOk;
}

DrawingMLReader::Status DrawingMLReader::read_chart()
{
    const QString part = relationshipTarget(attributeValueString(attributes(), "r:id"));
    // A chart whose part is missing is left out without an error.
    if (!m_context->import->hasPart(part))
        return VyFilter::StatusOk;

    // The writer and the context below keep working with the address of this theme, so it has to
    // outlive both.
    const DrawingMLTheme chartTheme = themeOfPart(part);
    Charting::Chart chart;
    OdfChartWriter writer(&chart, &chartTheme);
    writer.withoutFrame = true;
    // Positions left of or above the origin are moved to 0. Sizes that are 0 or negative count as
    // unknown.
    writer.x = qMax<double>(0, m_svgX) / emuPerPoint;
    writer.y = qMax<double>(0, m_svgY) / emuPerPoint;
    writer.width = m_svgWidth > 0 ? m_svgWidth / emuPerPoint : unknownSize;
    writer.height = m_svgHeight > 0 ? m_svgHeight / emuPerPoint : unknownSize;

    XlsxXmlChartReaderContext context(m_context->import->outputStore(), &writer, &chartTheme);
    context.colorMap = m_context->colorMap;
    context.relationships = m_context->relationships;
    XlsxXmlChartReader reader(this);
    // The frame is written only once the whole chart has been read, so an error leaves no partial
    // chart in the body.
    if (readPart(reader, part, context))
        writer.writeFrame(m_bodyWriter);
    return failure();
}

DrawingMLReader::Status DrawingMLReader::read_relIds()
{
    const QString data = relationshipTarget(attributeValueString(attributes(), "r:dm"));
    if (!m_context->import->hasPart(data))
        return VyFilter::StatusOk;

    const QSizeF size(m_svgWidth > 0 ? m_svgWidth : unknownSize * emuPerCm, m_svgHeight > 0 ? m_svgHeight : unknownSize * emuPerCm);
    const QRectF frame(drawingOrigin() + QPointF(m_svgX, m_svgY), size);
    // Undoes the scaling of the groups to find the size in the diagram's own coordinates. If a
    // group shows 400 units of its children on 200, a frame 100 wide has an own width of 200.
    // Empty boxes are passed over, as they would divide by zero.
    QSizeF ownSize = frame.size();
    for (const GroupTransform &group : qAsConst(m_groupStack)) {
        if (group.maps && !group.box.isEmpty())
            ownSize = QSizeF(ownSize.width() * group.childBox.width() / group.box.width(), ownSize.height() * group.childBox.height() / group.box.height());
    }
    RevaZivDiagramReaderContext context(*m_context, frame, ownSize);
    context.listFilterKind = listFilterKind();
    context.isInStylesPart = m_moveToStylesXml;
    context.layer = m_currentDrawStyle->property("style:run-through");
    // The context has to name the part being read, so this is called again before the drawing is
    // loaded.
    context.setPart(data);
    RevaZivDiagramReader reader(this);
    if (!readPart(reader, data, context))
        return failure();
    // The id is known only after the data part has been read. The same reader and context then go
    // on to the drawing, with the data at hand.
    const QString drawing = relationshipTarget(context.drawingId);
    if (m_context->import->hasPart(drawing)) { // a damaged one leaves the texts of the data
        context.setPart(drawing);
        m_context->import->loadAndParseDocument(&reader, drawing, &context);
    }
    // Replaces what was set before: a diagram counts as a group only if it produced shapes.
    m_context->isGroupGraphic = context.shapeListSize() > 0;
    context.saveIndex(m_bodyWriter);
    return VyFilter::StatusOk;
}
}
