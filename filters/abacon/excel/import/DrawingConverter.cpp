// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingConverter.h"

#include "MemoryXml.h"
#include "ODrawClient.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Comment.h>
#include <CommentFrame.h>
#include <DocBase.h>
#include <FormulaDecoder.h>
#include <LittleEndian.h>
#include <LittleEndianInputStream.h>
#include <Map.h>
#include <OdfChartWriter.h>
#include <ParseErrors.h>
#include <PropertyLookup.h>
#include <Region.h>
#include <RowFormatStorage.h>
#include <algorithm>
#include <QDebug>
#include <records/OfficeArt.h>
#include <Sheet.h>
#include <ShapeLoadingData.h>
#include <ShapeStyle.h>
#include <SheetOdfExtras.h>
#include <VyGenStyles.h>
#include <VyMarkupShape.h>
#include <VyOdf.h>
#include <VyOdfLoadingContext.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyStore.h>
#include <VyXmlNS.h>
#include <Workbook.h>
#include <WorksheetHandler.h>
#include <Writer.h>

using namespace Orvanta::Abacon;

namespace
{
// Turns the binary drawings of a workbook into ODF shapes, charts and comment frames, which the
// document then loads from a package in memory. The pictures are stored first because the shapes
// refer to them, then the drawings of each sheet are written, then the chart objects that came up
// on the way. Each drawing gets one table cell in the XML and one entry in m_places; load() walks
// both in step, so neither may be added without the other. m_sheet, m_client and m_nextObject
// describe the sheet being written and change for a while when a chart has drawings of its own.
// What can't be read is counted in the workbook and doesn't stop the rest.
constexpr int deepestGroup = 32;

/// Some programs don't mark the records that hold others.
void markContainers(QByteArray &bytes)
{
    // A record starts with eight bytes: version and instance in two, the type in two, the length
    // in four. A version of 0xF, the low half of the first byte, says that the record holds
    // others.
    constexpr quint16 firstContainer = 0xF000, lastContainer = 0xF005;
    // A header is read only when all of its eight bytes are there. The offset has 64 bits because
    // a damaged length may be close to 4 GB.
    for (qint64 offset = 0; offset + 8 <= bytes.size();) {
        const quint16 type = Brantel::readU16(bytes.constData() + offset + 2);
        const bool isContainer = type >= firstContainer && type <= lastContainer;
        if (isContainer)
            bytes[int(offset)] = char(bytes[int(offset)] | 0x0F);
        // Of a container only the header is skipped, so that the records inside get their turn.
        // Any other record is skipped whole: one with a length of 20 moves the offset by 28. A
        // length beyond the end just ends the loop.
        offset += 8 + (isContainer ? 0 : qint64(Brantel::readU32(bytes.constData() + offset + 4)));
    }
}

/// With what stands before any damage, which counts as a loss; null when there are no bytes.
template<class Container> std::unique_ptr<Container> parseContainer(QByteArray &bytes, int &losses)
{
    if (bytes.isEmpty())
        return nullptr;
    // This changes the workbook's own bytes, and has to happen before the parser sees them.
    markContainers(bytes);
    QBuffer buffer(&bytes);
    buffer.open(QIODevice::ReadOnly);
    LittleEndianInputStream in(&buffer);
    auto container = std::make_unique<Container>();
    try {
        // The parser throws where the records stop making sense, and the container keeps what was
        // filled in until then. Callers therefore have to check its parts for null, even when they
        // got a container.
        MSO::parse(in, *container);
    } catch (const IOException &error) {
        qDebug() << "A drawing can't be read:" << error.msg;
        ++losses;
    }
    return container;
}

// Null when the shape has no anchor, an anchor of another kind, or one whose length isn't 18
// bytes. Callers take null to mean that the shape has no place among the cells.
const MSO::XlsOfficeArtClientAnchor *cellsOf(const MSO::OfficeArtSpContainer &shape)
{
    const auto *cells = shape.clientAnchor ? MSO::as<MSO::XlsOfficeArtClientAnchor>(shape.clientAnchor->anon) : nullptr;
    return cells && cells->rh.recLen == 0x12 ? cells : nullptr;
}

/// In the coordinates of a group.
template<class Corners> QRectF rectOf(const Corners &corners)
{
    return QRectF(QPointF(corners.xLeft, corners.yTop), QPointF(corners.xRight, corners.yBottom));
}

/// Drawings reach rows that nothing stands in. Other programs would give these a height of their own, and charts another size.
void setHeightsBehind(Sheet &sheet, double height)
{
    // Rows up to the last one with a format of its own stay as they are. If that is row 10 and the
    // used area ends at row 40, rows 11 to 40 get the height. The drawings have to be loaded
    // before, or the used area wouldn't reach as far as they do.
    RowFormatStorage &rows = *sheet.rowFormats();
    const int last = rows.lastNonDefaultRow(), lastUsed = sheet.usedArea().bottom();
    if (lastUsed > last)
        rows.setRowHeight(last + 1, lastUsed, height);
}

/// The engine knows the text of a comment, and writes its frame back as it stands.
void keepFrame(const VyXmlElement &annotation, const Cell &cell, VyShapeLoadingContext &context)
{
    // The text is taken from the cell, so it has to be there before the drawings are loaded;
    // setting the comment without it would lose it.
    const Comment comment{cell.comment(), CommentFrame::load(annotation, cell.comment(), cell, context)};
    cell.sheet()->cellStorage()->setComment(Region(cell.cellPosition(), cell.sheet()), comment);
}

// The first block of a group describes the group itself: its anchor, its coordinates and its
// flips. The members follow from index 1. Null when the group is empty or starts with something
// else.
const MSO::OfficeArtSpContainer *groupShapeOf(const MSO::OfficeArtSpgrContainer &group)
{
    return group.rgfb.isEmpty() ? nullptr : MSO::as<MSO::OfficeArtSpContainer>(group.rgfb.first().anon);
}
}

DrawingConverter::DrawingConverter(Brantel::Workbook &workbook, DocBase &document)
    : m_workbook(workbook)
    , m_document(document)
    , m_styles(new VyGenStyles)
{
}

// Defined here because the header only declares the types that the unique pointers hold, and
// deleting them needs the full types.
DrawingConverter::~DrawingConverter() = default;

void DrawingConverter::convert(const QVector<Sheet *> &sheets)
{
    const auto hasDrawing = [](const auto &sheet) { return !sheet->drawing.isEmpty() || sheet->chart || !sheet->notes.isEmpty(); };
    // Without any drawing, chart or comment no package is made, and the heights of the rows stay
    // untouched too.
    if (std::none_of(m_workbook.sheets.begin(), m_workbook.sheets.end(), hasDrawing))
        return;
    m_package.open(QIODevice::ReadWrite);
    m_store.reset(VyStore::createStore(&m_package, VyStore::Write));
    // Has to come before the sheets: their clients are given the drawing group and the stored
    // pictures.
    storePictures();

    MemoryXml drawings("table:shapes");
    m_xml = &drawings.writer();
    // The same index stands for the same sheet in both lists. The chart of a chart sheet is
    // written before the shapes on that sheet.
    for (int i = 0; i < sheets.size(); ++i) {
        if (m_workbook.sheets[i]->chart)
            writeChartSheet(i);
        writeSheet(i, *sheets[i]);
    }
    // Only now are all charts known, since writing the sheets has collected them.
    writeObjects();
    // The same buffer is written and then read, so the first store has to finish the package
    // before the second one opens it.
    m_store->finalize();
    m_package.close();
    m_store.reset(VyStore::createStore(&m_package, VyStore::Read));
    load(sheets, drawings.finish());
    for (int i = 0; i < sheets.size(); ++i)
        setHeightsBehind(*sheets[i], m_workbook.sheets[i]->defaultRowHeight);
}

void DrawingConverter::storePictures()
{
    m_drawingGroup = parseContainer<MSO::OfficeArtDggContainer>(m_workbook.drawingGroup, m_workbook.lostDrawings);
    // Without stored pictures the list stays empty, and the shapes are still written. The drawing
    // group itself is kept, as the styles of shapes are looked up in it.
    if (!m_drawingGroup || !m_drawingGroup->blipStore)
        return;
    m_store->enterDirectory("Pictures");
    m_pictures = storeBlipPictures(m_store.get(), nullptr, &m_drawingGroup->blipStore->rgfb);
    // PICT images are stored like the others and only counted here; the import tells the user that
    // they can't be shown.
    m_workbook.macPictures = int(std::count_if(m_pictures.begin(), m_pictures.end(), [](const StoredPicture &picture) { return picture.mimetype == "image/pict"; }));
    m_store->leaveDirectory();
}

/// With what their cells show.
void DrawingConverter::fillLists(int index)
{
    for (Brantel::DrawingObject &object : m_workbook.sheets[index]->objects) {
        const QString address = QString(object.entries).remove('[').remove(']');
        // The range may be on another sheet, so the cells of all sheets have to be filled before
        // the first drawing is written.
        const Region region = address.isEmpty() ? Region() : Region(Region::loadOdf(address), m_document.map(), m_document.map()->sheet(index));
        if (!region.isValid() || !region.firstSheet())
            continue;
        const QRect cells = region.firstRange();
        QStringList entries;
        // Only the visible part of the list is taken, from the left column of the range. With a
        // first entry of 3, 5 shown entries and a range 6 rows high, the entries 3, 4 and 5
        // remain.
        for (int i = std::max(object.firstEntry, 0); i < std::min(object.firstEntry + object.shownEntries, cells.height()); ++i)
            entries += Cell(region.firstSheet(), cells.left(), cells.top() + i).displayText();
        object.text.text = entries.join('\n');
    }
}

void DrawingConverter::writeSheet(int index, const Sheet &target)
{
    // Has to run before the shapes are written, because writeShape() decides by the object's text
    // whether a shape without area is left out.
    fillLists(index);
    Brantel::Sheet &sheet = *m_workbook.sheets[index];
    // The client lives only as long as this call, so m_client must not be used after it.
    ODrawClient client(m_workbook, sheet, m_drawingGroup.get(), m_pictures, *m_store);
    m_client = &client;
    m_sheet = &sheet;
    // Objects are counted anew for each sheet, and the boxes of comments are found by the
    // addresses of this sheet's objects.
    m_nextObject = 0;
    m_noteBoxes.clear();
    Writer out(*m_xml, *m_styles, false);
    const auto drawing = parseContainer<MSO::OfficeArtDgContainer>(sheet.drawing, m_workbook.lostDrawings);
    // No drawing at all is no loss, but one whose outermost group is missing is.
    if (drawing && drawing->groupShape)
        writeShapes(*drawing->groupShape, index, out);
    else if (drawing)
        ++m_workbook.lostDrawings;
    // Comes after the shapes, which have left the boxes of the comments in m_noteBoxes.
    writeNotes(index, target, out);
}

void DrawingConverter::writeShapes(const MSO::OfficeArtSpgrContainer &shapes, int index, Writer &out)
{
    for (const MSO::OfficeArtSpgrContainerFileBlock &block : qAsConst(shapes.rgfb)) {
        if (!block.anon)
            loseShape();
        const auto *shape = MSO::as<MSO::OfficeArtSpContainer>(block.anon);
        const auto *group = MSO::as<MSO::OfficeArtSpgrContainer>(block.anon);
        const MSO::OfficeArtSpContainer *const anchored = group ? groupShapeOf(*group) : shape;
        // The patriarch is the shape of the outermost group itself and shows nothing.
        if (!anchored || anchored->shapeProp.fPatriarch)
            continue;
        const MSO::XlsOfficeArtClientAnchor *const cells = m_sheet->chart ? nullptr : cellsOf(*anchored);
        // The file counts columns and rows from 0, the engine from 1: column 2 and row 4 become
        // (3, 5), the cell C5. On a chart sheet, or without a usable anchor, the drawing goes to
        // A1.
        m_places.append({index, cells ? QPoint(cells->colL + 1, cells->rwT + 1) : QPoint(1, 1)});
        // The element is written even if the shape turns out to be left out. An empty cell keeps
        // the later ones in step with m_places.
        m_xml->startElement("table:table-cell");
        if (group)
            writeGroup(*group, out, 0);
        else
            writeShape(*shape, nextObject(*shape), out);
        m_xml->endElement();
    }
}

/// One that can't be read leaves its object behind.
void DrawingConverter::loseShape()
{
    // Without this step, each later shape would get the object that belongs to the shape before
    // it.
    ++m_nextObject;
    ++m_workbook.lostDrawings;
}

/// The frames of the comments
void DrawingConverter::writeNotes(int index, const Sheet &target, Writer &out)
{
    for (auto note = m_sheet->notes.cbegin(); note != m_sheet->notes.cend(); ++note) {
        // A negative index means that the comment has no object, and so no frame to bring over.
        if (note->object < 0)
            continue;
        const Brantel::DrawingObject &object = m_sheet->objects[note->object];
        // The key holds the row first and the column second, the other way round from a QPoint.
        m_places.append({index, QPoint(note.key().second + 1, note.key().first + 1)});
        m_xml->startElement("table:table-cell");
        m_xml->startElement("office:annotation");
        m_xml->addAttribute("office:display", note->isShown);
        // A comment whose shape wasn't found gets an empty box here. It is then written without
        // style and place, but still with its text.
        const NoteBox box = m_noteBoxes.value(&object);
        if (!box.style.isEmpty())
            m_xml->addAttribute("draw:style-name", box.style);
        if (!box.rect.isEmpty()) { // unlike those of shapes, places count from the corner of the sheet
            // The box counts from the cell under its corner, which needn't be the cell with the
            // comment. If that column starts at 100 pt and the box is 12 pt into it, 112 pt is
            // written.
            m_xml->addAttributePt("svg:x", target.columnPosition(box.cell.x()) + box.rect.x());
            m_xml->addAttributePt("svg:y", target.rowPosition(box.cell.y()) + box.rect.y());
            m_xml->addAttributePt("svg:width", box.rect.width());
            m_xml->addAttributePt("svg:height", box.rect.height());
        }
        m_client->writeText(object, out);
        m_xml->endElement();
        m_xml->endElement();
    }
}

/// Shapes with client data stand in the order of the sheet's objects.
const Brantel::DrawingObject *DrawingConverter::nextObject(const MSO::OfficeArtSpContainer &shape)
{
    // Each call uses up one object, so it has to be made exactly once for each shape, in the order
    // of the file. Shapes without client data use none, and null is also the answer when the
    // objects have run out.
    return shape.clientData && m_nextObject < m_sheet->objects.size() ? &m_sheet->objects[m_nextObject++] : nullptr;
}

void DrawingConverter::writeShape(const MSO::OfficeArtSpContainer &shape, const Brantel::DrawingObject *object, Writer &out)
{
    using Brantel::DrawingObject;
    // Comments aren't shapes in ODF. Their look is only remembered here, until writeNotes() writes
    // it with the cell.
    if (object && object->kind == DrawingObject::Note) {
        m_noteBoxes[object] = noteBox(shape, *object, out);
        return;
    }
    if (object && object->kind == DrawingObject::Chart)
        return writeChartShape(shape, *object, out);
    // Shapes inside a group have no anchor on the sheet; the unit square only lets them pass the
    // check below.
    const QRectF rect = shape.clientAnchor ? m_client->getRect(*shape.clientAnchor) : QRectF(0, 0, 1, 1);
    const bool hasText = object && !object->text.text.isEmpty();
    // With text, one side of zero is enough to leave the shape out. Without text both sides have
    // to be zero, so a vertical line with a width of 0 and a height of 50 stays.
    if (hasText ? rect.isEmpty() : rect.isNull())
        return; // without any size it can't be seen, but would grow with its text
    m_client->setObject(object);
    // A copy, as the type of a control is changed below while the parsed shape stays as it was
    // read.
    MSO::OfficeArtSpContainer drawn(shape);
    constexpr quint16 rectangle = 1;
    // The instance of this record holds the type of the shape.
    if (object && object->isControl()) // a box stands for it
        drawn.shapeProp.rh.recInstance = rectangle;
    const QString link = linkOf(shape);
    if (link.isEmpty())
        return ODrawToOdf(m_client).processDrawingObject(drawn, out);
    m_xml->startElement("draw:a");
    m_xml->addAttribute("xlink:type", "simple");
    m_xml->addAttribute("xlink:href", link);
    ODrawToOdf(m_client).processDrawingObject(drawn, out);
    m_xml->endElement();
}

/// Where a click on the shape leads, as ODF has it.
QString DrawingConverter::linkOf(const MSO::OfficeArtSpContainer &shape) const
{
    constexpr quint16 hyperlink = 0x0382;
    const QByteArray stored = findComplexData(shape, hyperlink);
    const QString location = stored.isEmpty() ? QString() : Brantel::locationOfShapeLink(stored);
    // A location with # leads into the workbook and is rewritten as an ODF address. If what
    // follows isn't a valid region, it is treated like any other location.
    const Region place = location.startsWith('#') ? Region(location.mid(1), m_document.map()) : Region();
    return place.isValid() ? '#' + place.saveOdf() : VyOdf::linkFromPackage(location);
}

DrawingConverter::NoteBox DrawingConverter::noteBox(const MSO::OfficeArtSpContainer &shape, const Brantel::DrawingObject &object, Writer &out)
{
    const MSO::XlsOfficeArtClientAnchor *const cells = cellsOf(shape);
    // Without cells there is nothing to count the place from, so the caller gets an empty box.
    if (!cells)
        return {};
    const ShapeStyle look(m_drawingGroup.get(), nullptr, &shape);
    m_client->setObject(&object);
    VyGenStyle style = m_client->newGraphicStyle(nullptr, nullptr, look, out);
    for (const char *offset : {"draw:shadow-offset-x", "draw:shadow-offset-y"}) // some programs give every comment a shadow
        style.addPropertyPt(offset, 2, VyGenStyle::GraphicType);
    ODrawToOdf(m_client).fillGraphicProperties(style, look, *m_styles);
    return {QPoint(cells->colL + 1, cells->rwT + 1), m_client->getRect(*shape.clientAnchor), m_styles->insert(style)};
}

void DrawingConverter::writeGroup(const MSO::OfficeArtSpgrContainer &group, Writer &out, int depth)
{
    const MSO::OfficeArtSpContainer *const own = groupShapeOf(group);
    // The outermost group has depth 0, so groups down to depth 32 are written. Deeper ones are
    // left out with their members, which keeps a damaged file from using up the stack.
    if (!own || depth > deepestGroup)
        return;
    // The result isn't needed, but the group's own shape may have an object too, and it has to be
    // used up before those of the members.
    nextObject(*own);
    QRectF outer;
    // A group on the sheet is anchored to cells. One inside another group has its place in the
    // coordinates of that group, which `out` translates.
    if (own->clientAnchor)
        outer = m_client->getRect(*own->clientAnchor);
    else if (own->childAnchor)
        outer = rectOf(*own->childAnchor);
    // Members use coordinates of the group's own choice. If these are 1000 wide and the group is
    // 100 wide on the sheet, a member at 500 starts 50 from the left edge. Without them the
    // rectangle of the group itself serves.
    const QRectF inner = own->shapeGroup ? rectOf(*own->shapeGroup) : outer;
    const double rotation = toDouble(ShapeStyle(nullptr, nullptr, own).rotation());
    Writer members = out.mappedInto(outer, inner, rotation, own->shapeProp.fFlipH, own->shapeProp.fFlipV);

    m_xml->startElement("draw:g");
    ODrawToOdf::hideIfHidden(*own, *m_xml);
    writeMembers(group, members, depth);
    m_xml->endElement();
}

void DrawingConverter::writeMembers(const MSO::OfficeArtSpgrContainer &group, Writer &out, int depth)
{
    // Index 0 is the shape of the group itself, which the callers have dealt with.
    for (int i = 1; i < group.rgfb.size(); ++i) {
        if (!group.rgfb[i].anon)
            loseShape();
        else if (const auto *shape = MSO::as<MSO::OfficeArtSpContainer>(group.rgfb[i].anon))
            writeShape(*shape, nextObject(*shape), out);
        else if (const auto *inside = MSO::as<MSO::OfficeArtSpgrContainer>(group.rgfb[i].anon))
            writeGroup(*inside, out, depth + 1);
    }
}

void DrawingConverter::writeChartShape(const MSO::OfficeArtSpContainer &shape, const Brantel::DrawingObject &object, const Writer &out)
{
    Brantel::Sheet *const chartSheet = object.chartSheet.get();
    const MSO::XlsOfficeArtClientAnchor *const cells = cellsOf(shape);
    // The object says that there is a chart, but nothing usable was read for it, so it counts as
    // lost.
    if (!chartSheet || !chartSheet->chart->impl) {
        ++m_workbook.lostDrawings;
        return;
    }
    // A chart stands on cells, or in a group whose coordinates have to be translated. With
    // neither, the rectangle is empty and the chart is left out.
    const QRectF rect = cells ? m_client->getRect(*shape.clientAnchor) : (shape.childAnchor ? out.place(rectOf(*shape.childAnchor), 0, false, false).frame : QRectF());
    if (rect.isEmpty())
        return;
    const auto drawing = parseContainer<MSO::OfficeArtDgContainer>(chartSheet->drawing, m_workbook.lostDrawings);
    // The first block is the outermost group itself, so only a second one means that something was
    // drawn.
    const bool isDrawnOn = drawing && drawing->groupShape && drawing->groupShape->rgfb.size() > 1;
    // A group is needed to keep the chart and the drawings on it together, and also to carry the
    // mark of a hidden shape, which writeChart() doesn't write.
    if (isDrawnOn || ShapeStyle(nullptr, nullptr, &shape).fHidden()) {
        m_xml->startElement("draw:g");
        ODrawToOdf::hideIfHidden(shape, *m_xml);
        writeChart(chartSheet->chart.get(), rect);
        if (isDrawnOn)
            writeOnChart(*drawing->groupShape, *chartSheet, rect);
        m_xml->endElement();
    } else if (cells) {
        // Only a chart that stands on cells by itself is given the cell in which it ends.
        writeChart(chartSheet->chart.get(), rect, QPoint(cells->colR, cells->rwB), m_client->endInCell(*cells));
    } else {
        writeChart(chartSheet->chart.get(), rect);
    }
}

/// What people have written and drawn on a chart lies over it.
void DrawingConverter::writeOnChart(const MSO::OfficeArtSpgrContainer &shapes, const Brantel::Sheet &chartSheet, const QRectF &rect)
{
    ODrawClient client(m_workbook, chartSheet, m_drawingGroup.get(), m_pictures, *m_store);
    // The shapes on the chart belong to the chart's own sheet, with its own objects counted from
    // 0. The three members have to be put back at the end, or the shapes that follow on the outer
    // sheet would get the wrong objects. So don't return in between.
    const auto around = std::tuple(m_sheet, m_client, m_nextObject);
    std::tie(m_sheet, m_client, m_nextObject) = std::tuple(&chartSheet, &client, size_t(0));
    // What is drawn on the chart is placed in the chart's own size and is scaled to the rectangle
    // that the chart fills on the sheet.
    Writer out = Writer(*m_xml, *m_styles, false).mappedInto(rect, QRectF(0, 0, chartSheet.chart->x2, chartSheet.chart->y2));
    writeMembers(shapes, out, 0);
    std::tie(m_sheet, m_client, m_nextObject) = around;
}

void DrawingConverter::writeChartSheet(int index)
{
    m_sheet = m_workbook.sheets[index].get();
    Charting::Chart *const chart = m_sheet->chart.get();
    const QSizeF size(chart->x2, chart->y2), cell(m_sheet->defaultColumnWidth, m_sheet->defaultRowHeight);
    if (!chart->impl)
        ++m_workbook.lostDrawings;
    // Returns before a place is added, so that m_places and the table cells stay in step.
    if (!chart->impl || size.isEmpty())
        return;
    m_places.append({index, QPoint(1, 1)});
    m_xml->startElement("table:table-cell");
    // Counts as if all cells had the default size. A chart 720 wide over columns of 50 ends in
    // column 14, counted from 0, and 20 into it, as 720 - 14 × 50 = 20.
    const QPoint endCell(int(size.width() / cell.width()), int(size.height() / cell.height()));
    const QPointF end(size.width() - endCell.x() * cell.width(), size.height() - endCell.y() * cell.height());
    writeChart(chart, QRectF(QPointF(), size), endCell, end);
    m_xml->endElement();
}

/// The chart ends at `end` inside `endCell`, unless it is part of a group.
void DrawingConverter::writeChart(Charting::Chart *chart, const QRectF &rect, const QPoint &endCell, const QPointF &end)
{
    if (rect.isEmpty())
        return;
    VyGenStyle frame(VyGenStyle::GraphicAutoStyle, "graphic"); // the chart has its own border
    frame.addProperty("draw:stroke", "none");
    frame.addProperty("draw:fill", "none");
    auto writer = std::make_unique<OdfChartWriter>(chart, nullptr);
    writer->setUseLocalTable(false);
    writer->setPalette(m_workbook.palette.toList());
    // Each writer is appended below, so the size of the list gives every chart a name of its own:
    // Chart1, Chart2 and so on.
    writer->objectName = QString("Chart%1").arg(m_charts.size() + 1);
    writer->frameStyle = m_styles->insert(frame);
    writer->x = rect.x();
    writer->y = rect.y();
    writer->width = rect.width();
    writer->height = rect.height();
    // The default of -1 means that no end cell is known. Rows count from 0 here, so row 4 is
    // written as 5.
    if (endCell.x() >= 0)
        writer->endCellAddress = Brantel::quotedSheetName(m_sheet->name) + '.' + Brantel::columnName(endCell.x()) + QString::number(endCell.y() + 1);
    writer->endX = end.x();
    writer->endY = end.y();
    writer->writeFrame(m_xml);
    // The frame is written by now, but the chart itself follows in writeObjects(), so its writer
    // has to live until then.
    m_charts.push_back(std::move(writer));
}

void DrawingConverter::writeObjects()
{
    QBuffer buffer;
    buffer.open(QIODevice::WriteOnly);
    // The manifest grows in memory while the objects go into the package, and is stored last, when
    // it lists all of them.
    VyXmlWriter manifest(&buffer);
    manifest.startDocument("manifest:manifest");
    manifest.startElement("manifest:manifest");
    manifest.addAttribute("xmlns:manifest", VyXmlNS::manifest);
    manifest.addManifestEntry("/", VyOdf::mimeType(VyOdf::Spreadsheet));
    for (const auto &chart : m_charts)
        chart->writeObject(m_store.get(), &manifest);
    for (auto file = m_workbook.files.cbegin(); file != m_workbook.files.cend(); ++file) {
        const QString path = ODrawClient::filePath(file.key());
        // A file that couldn't be stored isn't listed either.
        if (m_store->addDataToFile(*file, path))
            manifest.addManifestEntry(path, VyOdf::objectMimeType);
    }
    manifest.endElement();
    manifest.endDocument();
    m_store->addDataToFile(buffer.data(), "META-INF/manifest.xml");
}

void DrawingConverter::load(const QVector<Sheet *> &sheets, const VyXmlDocument &drawings)
{
    // Dashes, markers and gradients have names; the styles of the shapes refer to them.
    MemoryXml styles("office:styles");
    // Both kinds of styles go into the one element that the reader is given.
    m_styles->saveOdfStyles(VyGenStyles::DocumentStyles, &styles.writer());
    m_styles->saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &styles.writer());
    VyOdfStylesReader reader;
    reader.createStyleMap(styles.finish(), false);
    // Shapes fetch their pictures and charts from this store, so it must have been opened for
    // reading again.
    VyOdfLoadingContext odfContext(reader, m_store.get());
    VyShapeLoadingContext context(odfContext, m_document.resourceManager());

    auto place = m_places.cbegin();
    // The first place belongs to the first table cell, and so on; the walk ends with the shorter
    // of the two.
    for (VyXmlElement cell = drawings.documentElement().firstChildElement(); !cell.isNull() && place != m_places.cend(); cell = cell.nextSiblingElement(), ++place) {
        Cell target(sheets[place->sheet], place->cell);
        for (VyXmlElement shape = cell.firstChildElement(); !shape.isNull(); shape = shape.nextSiblingElement()) {
            if (shape.localName() == "annotation")
                keepFrame(shape, target, context);
            else
                target.loadOdfObject(shape, context);
        }
    }
}
