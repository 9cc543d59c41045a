// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VySimpleOdsDocument.h"

#include "VyOdfWriteStore.h"
#include "VyStore.h"
#include "VyXmlWriter.h"

#include <memory>

namespace
{
// Writes sheets of text cells into a zipped OpenDocument spreadsheet. The sheets are gathered
// first; saving then opens the package, fills the content and the manifest, and finalizes the
// package only if both could be closed. Column widths become named styles ahead of the body, and
// the columns of each table refer to them by the same names. That is why both places must count
// sheets and columns alike.
constexpr char mimeType[] = "application/vnd.oasis.opendocument.spreadsheet";

void saveFonts(VyXmlWriter &writer)
{
    struct Font {
        const char *name;
        const char *family;
    };
    writer.startElement("office:font-face-decls");
    for (const Font &font : {Font{"Arial", "Arial"}, Font{"Times New Roman", "'Times New Roman'"}}) {
        writer.startElement("style:font-face");
        writer.addAttribute("style:name", font.name);
        writer.addAttribute("svg:font-family", font.family);
        writer.endElement();
    }
    writer.endElement();
}

// The one source of these names, for the styles and for the columns that use them. Sheet 0 and
// column 2 give "column1.3".
QString columnStyle(int sheet, int column)
{
    return QString("column%1.%2").arg(sheet + 1).arg(column + 1);
}

// Each line becomes a paragraph of its own. An empty list gives a cell with an empty string value
// and no paragraph.
void saveCell(const QStringList &lines, VyXmlWriter &writer)
{
    writer.startElement("table:table-cell");
    writer.addAttribute("office:value-type", "string");
    if (lines.size() < 2) // else readers would show it in place of the paragraphs, in one line
        writer.addAttribute("office:string-value", lines.join(QString()));
    for (const QString &line : lines) {
        writer.startElement("text:p");
        writer.addTextSpan(line);
        writer.endElement();
    }
    writer.endElement();
}
}

// A package that can't be opened gives OpenError; whatever fails after that gives WriteError.
QFile::FileError VySimpleOdsDocument::saveDocument(const QString &path) const
{
    const std::unique_ptr<VyStore> store(VyStore::createStore(path, VyStore::Write, mimeType, VyStore::Zip));
    if (store->bad())
        return QFile::OpenError;
    // Declared after the package that it writes into, so it is destroyed before it.
    VyOdfWriteStore writeStore(store.get());
    return createContent(writeStore) && store->finalize() ? QFile::NoError : QFile::WriteError;
}

bool VySimpleOdsDocument::createContent(VyOdfWriteStore &store) const
{
    VyXmlWriter *const body = store.bodyWriter();
    VyXmlWriter *const content = store.contentWriter();
    VyXmlWriter *const manifest = store.manifestWriter(mimeType);
    if (!body || !content || !manifest)
        return false;
    manifest->addManifestEntry("content.xml", "text/xml");
    saveFonts(*content);
    saveColumnStyles(*content);
    body->startElement("office:body");
    body->startElement("office:spreadsheet");
    for (int sheet = 0; sheet < m_sheets.size(); ++sheet)
        saveSheet(sheet, *body);
    body->endElement();
    body->endElement();
    return store.closeContentWriter() && store.closeManifestWriter();
}

// Writes a style only for columns with a known width; saveSheet must not name a style beyond them.
void VySimpleOdsDocument::saveColumnStyles(VyXmlWriter &writer) const
{
    writer.startElement("office:automatic-styles");
    for (int sheet = 0; sheet < m_sheets.size(); ++sheet) {
        const QVector<qreal> &widths = m_sheets.at(sheet).columnWidths;
        for (int column = 0; column < widths.size(); ++column) {
            writer.startElement("style:style");
            writer.addAttribute("style:name", columnStyle(sheet, column));
            writer.addAttribute("style:family", "table-column");
            writer.startElement("style:table-column-properties");
            writer.addAttributePt("style:column-width", widths.at(column));
            writer.endElement();
            writer.endElement();
        }
    }
    writer.endElement();
}

void VySimpleOdsDocument::saveSheet(int index, VyXmlWriter &writer) const
{
    const Sheet &sheet = m_sheets.at(index);
    // A table needs at least one column and one row, so a sheet without any cells still gets one
    // empty cell.
    int columns = 1;
    for (const QVector<QStringList> &row : sheet.rows)
        columns = qMax(columns, row.size());

    writer.startElement("table:table");
    writer.addAttribute("table:name", sheet.name.isEmpty() ? QStringLiteral("Sheet") : sheet.name);
    // Only columns that have both cells and a width refer to a style. With five columns and three
    // widths, three styled columns are written, then a single one that is repeated twice.
    const int shaped = qMin(columns, sheet.columnWidths.size());
    for (int column = 0; column < shaped; ++column) {
        writer.startElement("table:table-column");
        writer.addAttribute("table:style-name", columnStyle(index, column));
        writer.endElement();
    }
    if (shaped < columns) {
        writer.startElement("table:table-column");
        writer.addAttribute("table:number-columns-repeated", columns - shaped);
        writer.endElement();
    }
    for (int row = 0; row < qMax(1, sheet.rows.size()); ++row) {
        writer.startElement("table:table-row");
        // Rows may differ in length. value() gives an empty list beyond the end of a row, or of
        // the rows, so each row is filled up to the same number of cells.
        for (int column = 0; column < columns; ++column)
            saveCell(sheet.rows.value(row).value(column), writer);
        writer.endElement();
    }
    writer.endElement();
}
