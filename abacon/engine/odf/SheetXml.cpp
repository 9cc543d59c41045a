// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Sheet.h"

#include "Cell.h"
#include "CellStorage.h"
#include "Global.h"
#include "HeaderFooter.h"
#include "Map.h"
#include "PrintSettings.h"
#include "RowColumnFormat.h"
#include "RowFormatStorage.h"
#include "StyleStorage.h"

#include <VyXmlElement.h>

#include <QDebug>
#include <QDomDocument>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// A flag of the sheet or its print settings, written as 0 or 1.
template<typename Object>
struct Flag {
    // The attribute name on the table element. Saving and loading both use it, so a changed name
    // means values in existing files are no longer found.
    const char *name;
    bool (Object::*isOn)() const;
    void (Object::*setOn)(bool);
};
// Each entry serves both directions: saveFlags calls its getter and loadFlags its setter, so a
// flag added here is written and read without further code.
constexpr Flag<Sheet> sheetFlags[] = {
    {"columnnumber", &Sheet::getShowColumnNumber, &Sheet::setShowColumnNumber},
    {"borders", &Sheet::isShowPageBorders, &Sheet::setShowPageBorders},
    {"hide", &Sheet::isHidden, &Sheet::setHidden},
    {"hidezero", &Sheet::getHideZero, &Sheet::setHideZero},
    {"firstletterupper", &Sheet::getFirstLetterUpper, &Sheet::setFirstLetterUpper},
    {"grid", &Sheet::getShowGrid, &Sheet::setShowGrid},
    {"showFormula", &Sheet::getShowFormula, &Sheet::setShowFormula},
    {"showFormulaIndicator", &Sheet::getShowFormulaIndicator, &Sheet::setShowFormulaIndicator},
    {"showCommentIndicator", &Sheet::getShowCommentIndicator, &Sheet::setShowCommentIndicator},
    {"lcmode", &Sheet::getLcMode, &Sheet::setLcMode},
    {"autoCalc", &Sheet::isAutoCalculationEnabled, &Sheet::setAutoCalculationEnabled},
};
// These end up on the same table element as the sheet flags, so a name may appear in only one of
// the two lists; otherwise the later write would replace the earlier one.
constexpr Flag<PrintSettings> printFlags[] = {
    {"printGrid", &PrintSettings::printGrid, &PrintSettings::setPrintGrid},
    {"printCommentIndicator", &PrintSettings::printCommentIndicator, &PrintSettings::setPrintCommentIndicator},
    {"printFormulaIndicator", &PrintSettings::printFormulaIndicator, &PrintSettings::setPrintFormulaIndicator},
};

template<typename Object, size_t count>
void saveFlags(const Object &object, const Flag<Object> (&flags)[count], QDomElement &element)
{
    for (const Flag<Object> &flag : flags)
        element.setAttribute(flag.name, int((object.*flag.isOn)()));
}

template<typename Object, size_t count>
void loadFlags(Object &object, const Flag<Object> (&flags)[count], const VyXmlElement &element)
{
    for (const Flag<Object> &flag : flags) {
        // An absent attribute leaves the object's present value alone, so files written before a
        // flag existed keep the default. Text that is no number counts as 0 and switches the flag
        // off.
        if (element.hasAttribute(flag.name))
            (object.*flag.setOn)(element.attribute(flag.name).toInt() != 0);
    }
}

QDomElement saveTexts(QDomDocument &doc, const char *name, const QString &left, const QString &middle, const QString &right)
{
    QDomElement element = doc.createElement(name);
    // A place with empty text gets no child, but the line's element itself is returned even when
    // all three are empty.
    for (const auto &[place, text] : {std::pair("left", left), std::pair("center", middle), std::pair("right", right)}) {
        if (text.isEmpty())
            continue;
        QDomElement child = doc.createElement(place);
        child.appendChild(doc.createTextNode(text));
        element.appendChild(child);
    }
    return element;
}

// Margins are held in points and written in millimetres, which loadPaper multiplies back. The two
// header and footer lines become "head" and "foot" inside the same element.
QDomElement savePaper(QDomDocument &doc, const PrintSettings &settings, const HeaderFooter &texts)
{
    QDomElement paper = doc.createElement("paper");
    paper.setAttribute("format", settings.paperFormatString());
    paper.setAttribute("orientation", settings.orientationString());
    QDomElement borders = doc.createElement("borders");
    const VyPageLayout &layout = settings.pageLayout();
    borders.setAttribute("left", layout.leftMargin / pointsPerMillimetre);
    borders.setAttribute("top", layout.topMargin / pointsPerMillimetre);
    borders.setAttribute("right", layout.rightMargin / pointsPerMillimetre);
    borders.setAttribute("bottom", layout.bottomMargin / pointsPerMillimetre);
    paper.appendChild(borders);
    paper.appendChild(saveTexts(doc, "head", texts.headLeft(), texts.headMid(), texts.headRight()));
    paper.appendChild(saveTexts(doc, "foot", texts.footLeft(), texts.footMid(), texts.footRight()));
    return paper;
}

// Page layout goes into the caller's settings, which take effect only when the caller hands them
// to the sheet. The header and footer texts are set on their own object at once.
void loadPaper(const VyXmlElement &paper, PrintSettings &settings, HeaderFooter *texts)
{
    settings.setPageLayout(VyPageLayout());
    // Any value other than "Portrait", a missing attribute included, gives landscape.
    settings.setPageOrientation(paper.attribute("orientation") == "Portrait" ? VyPageFormat::Portrait : VyPageFormat::Landscape);
    const QString format = paper.attribute("format");
    settings.setPageFormat(VyPageFormat::formatFromString(format));
    // Taken after orientation and format are set, because this copy replaces the whole layout at
    // the end and would otherwise undo them.
    VyPageLayout layout = settings.pageLayout();
    // A custom size is written as width and height around an "x": "210x297" gives 210 and 297. A
    // plain name such as "A4" has no second section, so height is 0 and the format found by name
    // stays.
    const double width = format.section('x', 0, 0).toDouble();
    const double height = format.section('x', 1, 1).toDouble();
    if (width > 0 && height > 0) {
        layout.format = VyPageFormat::Custom;
        layout.width = width;
        layout.height = height;
    }
    const VyXmlElement borders = paper.firstChildElement("borders");
    // Without this element the layout's own margins stay. If it is there but lacks one side, that
    // margin becomes 0, since empty text converts to 0.
    if (!borders.isNull()) {
        layout.leftMargin = borders.attribute("left").toDouble() * pointsPerMillimetre;
        layout.topMargin = borders.attribute("top").toDouble() * pointsPerMillimetre;
        layout.rightMargin = borders.attribute("right").toDouble() * pointsPerMillimetre;
        layout.bottomMargin = borders.attribute("bottom").toDouble() * pointsPerMillimetre;
    }
    settings.setPageLayout(layout);
    // saveTexts writes no child for an empty text, so this lookup relies on an absent line or
    // place coming out as empty text.
    const auto text = [&](const char *line, const char *place) { return paper.firstChildElement(line).firstChildElement(place).text(); };
    texts->setHeadFootLine(text("head", "left"), text("head", "center"), text("head", "right"), //
                           text("foot", "left"), text("foot", "center"), text("foot", "right"));
}

/// 0 stands for all columns or all rows.
QDomElement savePrintRange(QDomDocument &doc, const QRect &range)
{
    // Columns and rows are judged separately. Columns 1 to 3 over the full height are saved as
    // left 1, right 3, top 0, bottom 0, so the file does not depend on how many rows a sheet can
    // have.
    const bool allColumns = range.left() == 1 && range.right() == lastColumn;
    const bool allRows = range.top() == 1 && range.bottom() == lastRow;
    QDomElement element = doc.createElement("printrange-rect");
    element.setAttribute("left-rect", allColumns ? 0 : range.left());
    element.setAttribute("right-rect", allColumns ? 0 : range.right());
    element.setAttribute("bottom-rect", allRows ? 0 : range.bottom());
    element.setAttribute("top-rect", allRows ? 0 : range.top());
    return element;
}

QRect loadPrintRange(const VyXmlElement &element)
{
    const auto number = [&](const char *name) { return element.attribute(name).toInt(); };
    QRect range(QPoint(number("left-rect"), number("top-rect")), QPoint(number("right-rect"), number("bottom-rect")));
    // The left edge alone decides: if it is 0, or its attribute is missing, the stored right edge
    // is ignored and all columns are taken. The top edge does the same for rows.
    if (range.left() == 0) {
        range.setLeft(1);
        range.setRight(lastColumn);
    }
    if (range.top() == 0) {
        range.setTop(1);
        range.setBottom(lastRow);
    }
    return range;
}

QDomElement saveRepeated(QDomDocument &doc, const char *name, const char *first, const char *last, const QPair<int, int> &lines)
{
    QDomElement element = doc.createElement(name);
    element.setAttribute(first, lines.first);
    element.setAttribute(last, lines.second);
    return element;
}

QPair<int, int> loadRepeated(const VyXmlElement &element, const char *first, const char *last)
{
    return {element.attribute(first).toInt(), element.attribute(last).toInt()};
}

void loadPrintSettings(const VyXmlElement &table, Sheet *sheet)
{
    // All changes are made to a copy and handed to the sheet in one go at the end, so parts
    // missing from the file keep the sheet's present values.
    PrintSettings settings = *sheet->printSettings();
    loadFlags(settings, printFlags, table);
    const VyXmlElement paper = table.firstChildElement("paper");
    if (!paper.isNull())
        loadPaper(paper, settings, sheet->headerFooter());
    const VyXmlElement range = table.firstChildElement("printrange-rect");
    // A range outside the sheet is dropped and the print region stays as it was.
    if (!range.isNull() && Region::isValid(loadPrintRange(range)))
        settings.setPrintRegion(Region(loadPrintRange(range), sheet));
    const VyXmlElement columns = table.firstChildElement("printrepeatcolumns");
    if (!columns.isNull())
        settings.setRepeatedColumns(loadRepeated(columns, "left", "right"));
    const VyXmlElement rows = table.firstChildElement("printrepeatrows");
    if (!rows.isNull())
        settings.setRepeatedRows(loadRepeated(rows, "top", "bottom"));

    // Each conversion below sets this anew. Missing or malformed text makes it false, which leaves
    // that setting untouched instead of making it 0.
    bool isNumber = false;
    const double zoom = table.attribute("printZoom").toDouble(&isNumber);
    if (isNumber)
        settings.setZoom(zoom);
    const int pagesAcross = table.attribute("printPageLimitX").toInt(&isNumber);
    // The height is cleared here and filled in by the next step, which keeps the width. Limits 2
    // and 3 pass through (2, 0) to (2, 3); with only the first given, the result is (2, 0).
    if (isNumber)
        settings.setPageLimits(QSize(pagesAcross, 0));
    const int pagesDown = table.attribute("printPageLimitY").toInt(&isNumber);
    if (isNumber)
        settings.setPageLimits(QSize(settings.pageLimits().width(), pagesDown));
    sheet->setPrintSettings(settings);
}

// Walks the rows in runs that share both row format and style, and writes one element per run with
// a "count" when it is longer than one row. False means a row could not be saved, and the caller
// then gives up the whole sheet.
bool saveRows(QDomDocument &doc, const Sheet &sheet, QDomElement &table)
{
    const RowFormatStorage *rows = sheet.rowFormats();
    const StyleStorage *styles = sheet.styleStorage();
    const int lastFormatted = rows->lastNonDefaultRow();
    for (int row = 1; row <= lastRow;) {
        int last;
        const bool hasFormat = !rows->isDefaultRow(row, &last);
        const int styled = styles->nextRowStyleIndex(row - 1);
        if (!hasFormat && styled != row) {
            // Nothing is left to write once no formatted row and no styled row follows. Without
            // this stop the walk would go on to the last row of the sheet.
            if (row > lastFormatted && styled == 0)
                break;
            // Jumps to the end of the default run or to the next styled row, whichever is nearer.
            // 0 means no styled row follows, and must stay out of the minimum, or the walk would
            // jump back to row 0.
            row = styled == 0 ? last + 1 : std::min(last + 1, styled);
            continue;
        }
        // A run also ends where the style changes. With one format on rows 3 to 5 and a style edge
        // at 5, last drops from 5 to 4, row 3 is written with count 2, and the walk resumes at row
        // 5.
        last = std::min(last, styles->nextRowEdge(row) - 1);
        QDomElement element = RowFormat(rows, row).save(doc);
        if (element.isNull())
            return false;
        if (last > row)
            element.setAttribute("count", last - row + 1);
        table.appendChild(element);
        row = last + 1;
    }
    return true;
}

void loadRows(const VyXmlElement &element, Sheet *sheet)
{
    RowFormat format;
    format.setSheet(sheet);
    // The default height is set before loading, so that it is there for a row element that brings
    // none.
    format.setHeight(sheet->map()->defaultRowFormat()->height());
    if (!format.load(element))
        return;
    sheet->insertRowFormat(&format);
    const int row = format.row();
    // Computed in 64 bits so that a huge count cannot overflow, then limited to the sheet. Row 5
    // with count 3 ends at 7; a count of 0 or unreadable text leaves just the row itself.
    const int last = std::clamp<qint64>(qint64(row) + element.attribute("count", "1").toInt() - 1, row, lastRow);
    if (last == row)
        return;
    sheet->rowFormats()->setFormat(row, last, format);
    // The row format covers only part of what the run shares: the style lives in the cell storage.
    // It is read back from the first row, so insertRowFormat has to come before, and then spread
    // over the whole run.
    const Style style = sheet->cellStorage()->style(QRect(1, row, lastColumn, 1));
    if (!style.isEmpty())
        sheet->cellStorage()->setStyle(Region(QRect(QPoint(1, row), QPoint(lastColumn, last)), sheet), style);
}

// Unlike rows, columns are written one by one without a count. A column is saved if it has its own
// format or if only a style is set on it.
bool saveColumns(QDomDocument &doc, Sheet &sheet, QDomElement &table)
{
    const StyleStorage *styles = sheet.styleStorage();
    for (int column = 1; column <= lastColumn; ++column) {
        const ColumnFormat *own = sheet.nonDefaultColumnFormat(column, false);
        if (!own && styles->nextColumnStyleIndex(column - 1) != column)
            continue;
        // A copy, because sheet and column are set on it below and the map's default format must
        // not change.
        ColumnFormat format(own ? *own : *sheet.map()->defaultColumnFormat());
        format.setSheet(&sheet);
        format.setColumn(column);
        const QDomElement element = format.save(doc);
        if (element.isNull())
            return false;
        table.appendChild(element);
    }
    return true;
}

void loadColumn(const VyXmlElement &element, Sheet *sheet)
{
    // The format belongs to this function until it has loaded. A failed load destroys it;
    // otherwise release gives it up to the sheet.
    auto format = std::make_unique<ColumnFormat>(*sheet->map()->defaultColumnFormat());
    format->setSheet(sheet);
    if (format->load(element))
        sheet->insertColumnFormat(format.release());
}
}

// Builds one "table" element: attributes for flags and print settings, then children for paper,
// ranges, cells, rows and columns. A null element tells the caller that a row or column failed, so
// the result must be checked before use.
QDomElement Sheet::saveXML(QDomDocument &doc)
{
    QDomElement table = doc.createElement("table");
    table.setAttribute("name", sheetName());
    table.setAttribute("layoutDirection", layoutDirection() == Qt::RightToLeft ? "rtl" : "ltr");
    saveFlags(*this, sheetFlags, table);
    saveFlags(*printSettings(), printFlags, table);
    table.setAttribute("borders1.2", 1);
    if (isProtected()) {
        QByteArray digest;
        password(digest);
        // The digest is raw bytes, so it is encoded as Base64 to fit in an attribute. The
        // attribute is written only for a protected sheet.
        table.setAttribute("protected", QString::fromLatin1(digest.toBase64()));
    }

    const PrintSettings &settings = *printSettings();
    table.appendChild(savePaper(doc, settings, *headerFooter()));
    table.appendChild(savePrintRange(doc, settings.printRegion().lastRange()));
    table.appendChild(saveRepeated(doc, "printrepeatcolumns", "left", "right", settings.repeatedColumns()));
    table.appendChild(saveRepeated(doc, "printrepeatrows", "top", "bottom", settings.repeatedRows()));
    table.setAttribute("printZoom", settings.zoom());
    table.setAttribute("printPageLimitX", settings.pageLimits().width());
    table.setAttribute("printPageLimitY", settings.pageLimits().height());

    const int lastUsed = usedArea(false).bottom();
    for (int row = 1; row <= lastUsed; ++row) {
        for (Cell cell = cellStorage()->firstInRow(row, CellStorage::VisitAll); !cell.isNull();
             cell = cellStorage()->nextInRow(cell.column(), row, CellStorage::VisitAll)) {
            // A cell that yields no element is simply skipped, whereas a row or column that yields
            // none makes the whole save fail.
            const QDomElement element = cell.save(doc, 0, 0, false);
            if (!element.isNull())
                table.appendChild(element);
        }
    }
    if (!saveRows(doc, *this, table) || !saveColumns(doc, *this, table))
        return QDomElement();
    return table;
}

// Fills the sheet from what saveXML writes. Unreadable columns and rows are skipped and the result
// is true in every case, so it says nothing about how much was read.
bool Sheet::loadXML(const VyXmlElement &table)
{
    const QString direction = table.attribute("layoutDirection");
    if (direction == "rtl") {
        setLayoutDirection(Qt::RightToLeft);
    } else if (direction == "ltr") {
        setLayoutDirection(Qt::LeftToRight);
    } else {
        if (!direction.isEmpty())
            qDebug() << " Direction not implemented :" << direction;
        // With no direction in the file, or an unknown one, the sheet's name is used to settle it.
        checkContentDirection(sheetName());
    }

    loadFlags(*this, sheetFlags, table);
    // Read after the flags, so if a file has both names this one wins.
    if (table.hasAttribute("formular")) // the former name of showFormula
        setShowFormula(table.attribute("formular").toInt() != 0);
    loadPrintSettings(table, this);

    // The styles of a column cover those of its cells, so they come first.
    for (VyXmlElement column = table.firstChildElement("column"); !column.isNull(); column = column.nextSiblingElement("column"))
        loadColumn(column, this);
    for (VyXmlElement row = table.firstChildElement("row"); !row.isNull(); row = row.nextSiblingElement("row"))
        loadRows(row, this);
    // Column 1, row 1 is only a starting point; the real position has to come from the element,
    // with no offset added.
    for (VyXmlElement cell = table.firstChildElement("cell"); !cell.isNull(); cell = cell.nextSiblingElement("cell"))
        Cell(this, 1, 1).load(cell, 0, 0);

    loadXmlProtection(table);
    return true;
}
}
