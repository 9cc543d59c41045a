// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportODTRenderer.h"

#include "ConversionOutput.h"
#include "ORODocument.h"
#include "OROPrimitives.h"
#include "OROSection.h"
#include "PrimitivePicture.h"
#include "ReportTable.h"

#include <QTextCursor>
#include <QTextDocumentWriter>
#include <QTextTable>

namespace
{
// Writes a report as a table into a text document and saves that to the destination. `render`
// collects the cells of all rows first, because the table needs its column count when it is
// inserted, and then fills it cell by cell. `m_text` survives between calls, so each call saves
// the earlier tables along with the new one.
QTextTableFormat tableFormat()
{
    constexpr int padding = 5;
    QTextTableFormat format;
    format.setCellPadding(padding);
    format.setHeaderRowCount(1);
    format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
    format.setWidth(QTextLength(QTextLength::PercentageLength, 100));
    return format;
}

void insertPicture(QTextCursor &cursor, const OROPrimitive &primitive)
{
    const QImage picture = pictureOf(primitive);
    if (picture.isNull())
        return;
    const QString name = QString("picture%1").arg(picture.cacheKey()); // equal ones are stored once
    cursor.document()->addResource(QTextDocument::ImageResource, QUrl(name), picture);
    QTextImageFormat format;
    format.setName(name);
    // The picture is scaled to its place in the report, whatever its own size in pixels.
    format.setWidth(placeOf(primitive).width());
    format.setHeight(placeOf(primitive).height());
    cursor.insertImage(format);
}
}

bool VyReportODTRenderer::render(const VyReportRendererContext &context, ORODocument *document, int)
{
    if (!document)
        return false;

    const QVector<OROSection *> sections = ReportTable::rows(*document, false);
    QVector<QVector<ReportTable::Cell>> rows;
    // The longest row decides: rows of 2, 5 and 3 cells give 5 columns, and the shorter ones leave
    // the rest empty. Starting from 1, like the minimum of one row below, gives a report without
    // rows a valid table.
    int columns = 1;
    for (OROSection *section : sections) {
        rows << ReportTable::cells(*section);
        columns = qMax(columns, rows.last().size());
    }

    m_text.setUndoRedoEnabled(false);
    QTextCursor end(&m_text);
    // A new cursor stands at the start, where the table would come before those of earlier
    // reports.
    end.movePosition(QTextCursor::End);
    QTextTable *const table = end.insertTable(qMax(1, rows.size()), columns, tableFormat());
    for (int row = 0; row < rows.size(); ++row) {
        for (int column = 0; column < rows.at(row).size(); ++column) {
            const ReportTable::Cell &cell = rows.at(row).at(column);
            QTextCursor cursor = table->cellAt(row, column).firstCursorPosition();
            QTextBlockFormat background;
            background.setBackground(sections.at(row)->backgroundColor());
            cursor.setBlockFormat(background);
            QTextCharFormat color;
            color.setForeground(ReportTable::textColor(cell));
            // Line separators break lines within one block; newlines would start further blocks in
            // the cell.
            if (cell.isText)
                cursor.insertText(cell.lines.join(QChar::LineSeparator), color);
            else
                insertPicture(cursor, *cell.primitive);
        }
    }

    ConversionOutput output(context.destinationUrl.toLocalFile());
    // The chain stops at the first failure, so the output is published only after the document was
    // written completely.
    return output.isUsable() && QTextDocumentWriter(output.file()).write(&m_text) && output.publish();
}
