// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportHTMLTableRenderer.h"

#include "HtmlPictures.h"
#include "OROSection.h"
#include "ReportTable.h"

// Turns each section that has cells into a table row and each cell into text or a picture.
// Positions and sizes of text aren't carried over, and no style sheet is needed, so that part of
// the page stays empty.
HtmlRenderer::Page VyReportHTMLTableRenderer::createPage(const ORODocument &document, HtmlPictures &pictures) const
{
    QString table = "<table>\n";
    int row = 0;
    for (OROSection *section : ReportTable::rows(document, true)) {
        const QVector<ReportTable::Cell> cells = ReportTable::cells(*section);
        // Such a section leaves no empty row and uses up no row number.
        if (cells.isEmpty())
            continue;
        table += "<tr style=\"background-color: " + section->backgroundColor().name() + "\">\n";
        for (int i = 0; i < cells.size(); ++i) {
            const ReportTable::Cell &cell = cells.at(i);
            const QColor color = ReportTable::textColor(cell);
            // Black is what a browser shows anyway, so it isn't written out.
            table += color == Qt::black ? QString("<td>") : "<td style=\"color: " + color.name() + "\">";
            table += (cell.isText ? escaped(cell.lines) : pictures.element(*cell.primitive, row, i)) + "</td>\n";
        }
        table += "</tr>\n";
        ++row;
    }
    return {{}, table + "</table>\n"};
}
