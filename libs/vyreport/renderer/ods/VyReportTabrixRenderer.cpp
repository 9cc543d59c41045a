// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportTabrixRenderer.h"

#include "ConversionOutput.h"
#include "ORODocument.h"
#include "OROPrimitive.h"
#include "OROSection.h"
#include "ReportTable.h"
#include "ScreenConverter.h"
#include "VySimpleOdsDocument.h"

namespace
{
/// Titles and headers may run over the next cells; what stands in records needs its room.
void widen(QVector<qreal> &columnWidths, const QVector<ReportTable::Cell> &cells)
{
    // Column i of the cells belongs to column i of the widths, so a shorter row leaves the widths
    // behind its end as they are.
    for (int column = 0; column < cells.size(); ++column) {
        const qreal width = screenConverter().viewToDocumentX(cells.at(column).primitive->size().width());
        if (column == columnWidths.size())
            columnWidths << width;
        columnWidths[column] = qMax(columnWidths.at(column), width);
    }
}
}

// The page number goes unused: the whole document becomes one sheet.
bool VyReportTabrixRenderer::render(const VyReportRendererContext &context, ORODocument *document, int)
{
    if (!document)
        return false;
    VySimpleOdsDocument::Sheet sheet{document->title(), {}};
    int index = 0;
    for (OROSection *section : ReportTable::rows(*document, true)) {
        // The search goes on from the last section found, so it relies on the sections coming in
        // the order of the document.
        while (document->section(index) != section)
            ++index; // what belongs to pages leaves its row empty
        // Padding keeps a row at the index of its section. With sections 0 and 3, the list holds
        // one row, grows to three here, and the next row lands at index 3.
        sheet.rows.resize(index);
        QVector<QStringList> row;
        const QVector<ReportTable::Cell> cells = ReportTable::cells(*section);
        for (const ReportTable::Cell &cell : cells)
            row << cell.lines; // a picture leaves its cell empty
        if (section->type() == ZpSectionData::Detail)
            widen(sheet.columnWidths, cells);
        sheet.rows << row;
    }
    VySimpleOdsDocument spreadsheet;
    spreadsheet.addSheet(sheet);
    ConversionOutput output(context.destinationUrl.toLocalFile());
    return output.isUsable() && spreadsheet.saveDocument(output.file()) == QFile::NoError && output.publish();
}
