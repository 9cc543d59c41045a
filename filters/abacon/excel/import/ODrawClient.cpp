// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ODrawClient.h"

#include "StyleConverter.h"

#include <algorithm>
#include <QTextCursor>
#include <QTextDocument>
#include <records/OfficeArt.h>
#include <ShapeStyle.h>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyles.h>
#include <VyShapeSavingContext.h>
#include <VyTextWriter.h>
#include <VyXmlWriter.h>
#include <Workbook.h>
#include <Writer.h>

namespace
{
// Anchors count in fractions of the cell. Some lie behind it; they mean its end.
double inColumn(int fraction)
{
    return std::min(fraction / 1024.0, 1.0);
}

double inRow(int fraction)
{
    return std::min(fraction / 256.0, 1.0);
}

template<class Size> double distance(int first, double inFirst, int last, double inLast, Size size)
{
    double length = size(last) * inLast - size(first) * inFirst;
    for (int line = first; line < last; ++line)
        length += size(line);
    return std::max(length, 0.0);
}

/// On a chart that fills a sheet, the same bytes are four numbers that count in parts of the chart.
QRectF rectOnChart(const MSO::XlsOfficeArtClientAnchor &anchor, const Charting::Chart &chart)
{
    const auto part = [](int low, int high) { return qint32(quint32(quint16(high)) << 16 | quint16(low)) / 4000.0; };
    const QPointF topLeft(part(anchor.colL, anchor.dxL) * chart.x2, part(anchor.rwT, anchor.dyT) * chart.y2);
    const QPointF bottomRight(part(anchor.colR, anchor.dxR) * chart.x2, part(anchor.rwB, anchor.dyB) * chart.y2);
    return QRectF(topLeft, bottomRight).normalized();
}
}

ODrawClient::ODrawClient(const Brantel::Workbook &workbook, const Brantel::Sheet &sheet, const MSO::OfficeArtDggContainer *drawingGroup,
                         const StoredPictures &pictures, VyStore &package)
    : m_workbook(workbook)
    , m_sheet(sheet)
    , m_drawingGroup(drawingGroup)
    , m_pictures(pictures)
    , m_package(package)
{
}

double ODrawClient::columnWidth(int column, bool evenHidden) const
{
    for (const Brantel::Columns &columns : m_sheet.columns) {
        if (column >= columns.first && column <= columns.last)
            return columns.isHidden && !evenHidden ? 0 : columns.width;
    }
    return m_sheet.defaultColumnWidth;
}

double ODrawClient::rowHeight(int row, bool evenHidden) const
{
    const auto found = std::lower_bound(m_sheet.rows.begin(), m_sheet.rows.end(), row, [](const Brantel::Row &a, int b) { return a.row < b; });
    if (found != m_sheet.rows.end() && found->row == row)
        return found->isHidden && !evenHidden ? 0 : found->height;
    return m_sheet.defaultRowHeight;
}

QRectF ODrawClient::getRect(const MSO::OfficeArtClientAnchor &anchor)
{
    const auto *cells = MSO::as<MSO::XlsOfficeArtClientAnchor>(anchor.anon);
    if (!cells || cells->rh.recLen != 0x12)
        return QRectF();
    if (m_sheet.chart)
        return rectOnChart(*cells, *m_sheet.chart);
    const auto rect = [&](bool evenHidden) {
        const auto width = [=](int column) { return columnWidth(column, evenHidden); };
        const auto height = [=](int row) { return rowHeight(row, evenHidden); };
        const double left = inColumn(cells->dxL), top = inRow(cells->dyT);
        return QRectF(width(cells->colL) * left, height(cells->rwT) * top,
                      distance(cells->colL, left, std::min<int>(cells->colR, 0xFF), inColumn(cells->dxR), width),
                      distance(cells->rwT, top, cells->rwB, inRow(cells->dyB), height));
    };
    // A shape that is hidden with its cells keeps the size that it has when they are shown.
    const QRectF shown = rect(false);
    return shown.isEmpty() ? rect(true) : shown;
}

QPointF ODrawClient::endInCell(const MSO::XlsOfficeArtClientAnchor &cells) const
{
    return QPointF(columnWidth(cells.colR) * inColumn(cells.dxR), rowHeight(cells.rwB) * inRow(cells.dyB));
}

QString ODrawClient::pictureStorePath(quint32 pib, QSizeF *size)
{
    if (!m_drawingGroup)
        return QString();
    const StoredPicture picture = m_pictures.value(pictureIdOfPib(*m_drawingGroup, pib));
    if (size)
        *size = picture.size;
    return picture.name.isEmpty() ? QString() : "Pictures/" + picture.name;
}

QString ODrawClient::storePicture(const QImage &picture)
{
    return ::storePicture(picture, m_package, nullptr);
}

QString ODrawClient::objectPath(quint32)
{
    return m_object && !m_workbook.files.value(m_object->file).isEmpty() ? filePath(m_object->file) : QString();
}

QString ODrawClient::filePath(quint32 number)
{
    return QStringLiteral("Object %1").arg(number);
}

bool ODrawClient::onlyClientData(const MSO::OfficeArtClientData &)
{
    return m_object && !m_object->text.text.isEmpty();
}

void ODrawClient::writeClientDataText(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData &, Writer &out)
{
    writeText(*m_object, out);
}

void ODrawClient::writeText(const Brantel::DrawingObject &object, Writer &out) const
{
    const Brantel::Text &text = object.text;
    QTextDocument document(text.text);
    QTextCursor cursor(&document);
    constexpr Qt::Alignment alignments[] = {Qt::AlignLeft, Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignJustify};
    if (object.horizontalAlignment < int(std::size(alignments))) {
        QTextBlockFormat paragraph;
        paragraph.setAlignment(alignments[object.horizontalAlignment]);
        cursor.select(QTextCursor::Document);
        cursor.mergeBlockFormat(paragraph);
    }
    for (int i = 0; i < text.runs.size(); ++i) {
        const int end = i + 1 < text.runs.size() ? text.runs[i + 1].first : text.text.size();
        if (text.runs[i].first >= end || end > text.text.size())
            continue;
        cursor.setPosition(text.runs[i].first);
        cursor.setPosition(end, QTextCursor::KeepAnchor);
        cursor.mergeCharFormat(charFormat(m_workbook.font(text.runs[i].second)));
    }
    VyEmbeddedDocumentSaver embedded;
    VyShapeSavingContext context(*out.xmlOut, *out.stylesOut, embedded);
    VyTextWriter(context).write(&document, 0);
}

VyGenStyle ODrawClient::newGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, const ShapeStyle &shape, Writer &out)
{
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic");
    style.setAutoStyleInStylesDotXml(out.toStylesXml);
    if (!m_object || m_object->text.text.isEmpty())
        return style;
    constexpr const char *horizontal[] = {"", "left", "center", "right"}, *vertical[] = {"", "top", "middle", "bottom"};
    if (m_object->horizontalAlignment >= 1 && m_object->horizontalAlignment <= 3)
        style.addProperty("draw:textarea-horizontal-align", horizontal[m_object->horizontalAlignment], VyGenStyle::GraphicType);
    if (m_object->verticalAlignment >= 1 && m_object->verticalAlignment <= 3)
        style.addProperty("draw:textarea-vertical-align", vertical[m_object->verticalAlignment], VyGenStyle::GraphicType);
    if (shape.fAutoTextMargin()) { // on sheets, texts go nearer to the edge than elsewhere
        for (const char *side : {"fo:padding-left", "fo:padding-right"})
            style.addPropertyPt(side, 2.16, VyGenStyle::GraphicType);
        for (const char *side : {"fo:padding-top", "fo:padding-bottom"})
            style.addPropertyPt(side, 1.8, VyGenStyle::GraphicType);
    }
    return style;
}

void ODrawClient::insertGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, VyGenStyle &style, Writer &out)
{
    using Brantel::DrawingObject;
    if (m_object && m_object->isControl()) {
        const auto set = [&style](const char *name, const char *value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
        const bool isField = m_object->kind == DrawingObject::EditBox || m_object->kind == DrawingObject::ListBox || m_object->kind == DrawingObject::DropDown;
        set("draw:fill", m_object->kind == DrawingObject::GroupBox ? "none" : "solid");
        set("draw:fill-color", isField ? "#ffffff" : "#c0c0c0");
        set("draw:stroke", "solid");
        set("svg:stroke-color", "#808080");
    }
    if (m_object && !m_object->isPrinted) // as most buttons
        style.addProperty("style:print-content", "false", VyGenStyle::GraphicType);
    if (m_object && (m_object->kind == DrawingObject::CheckBox || m_object->kind == DrawingObject::RadioButton))
        style.addProperty("draw:auto-grow-width", "true", VyGenStyle::GraphicType); // rather than wrap their texts
    out.xmlOut->addAttribute("draw:style-name", out.stylesOut->insert(style));
}

quint32 ODrawClient::textFlow()
{
    constexpr quint32 flows[] = {0, 0, 2, 1}; // level, letter below letter, up and down
    return m_object && m_object->textRotation < int(std::size(flows)) ? flows[m_object->textRotation] : 0;
}

QColor ODrawClient::colorFromRef(const MSO::OfficeArtCOLORREF &color)
{
    return color.fSchemeIndex ? m_workbook.color(color.red) : QColor(color.red, color.green, color.blue);
}

QString ODrawClient::formatLength(double length)
{
    return formatPt(length);
}
