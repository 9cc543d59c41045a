// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportTabrixRenderer.h"

#include "ConversionOutput.h"
#include "ORODocument.h"
#include "ReportTable.h"
#include "VySimpleOdsDocument.h"

bool VyReportTabrixRenderer::render(const VyReportRendererContext &context, ORODocument *document, int)
{
    if (!document)
        return false;
    VySimpleOdsDocument::Sheet sheet{document->title(), {}};
    int index = 0;
    for (OROSection *section : ReportTable::rows(*document, true)) {
        while (document->section(index) != section)
            ++index; // what belongs to pages leaves its row empty
        sheet.rows.resize(index);
        QVector<QStringList> row;
        for (const ReportTable::Cell &cell : ReportTable::cells(*section))
            row << cell.lines; // a picture leaves its cell empty
        sheet.rows << row;
    }
    VySimpleOdsDocument spreadsheet;
    spreadsheet.addSheet(sheet);
    ConversionOutput output(context.destinationUrl.toLocalFile());
    return output.isUsable() && spreadsheet.saveDocument(output.file()) == QFile::NoError && output.publish();
}
