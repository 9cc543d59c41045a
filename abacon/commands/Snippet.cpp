// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Snippet.h"

#include "CopiedCells.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CellContents.h>
#include <CellStorage.h>
#include <Condition.h>
#include <CustomStyle.h>
#include <LineRun.h>
#include <Map.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleManager.h>
#include <StyleStorage.h>

#include <VyXml.h>

#include <QDomDocument>
#include <QSet>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// Writes the cells row by row: a whole document as a tree would take many times their memory.
class SnippetWriter
{
public:
    explicit SnippetWriter(const CopiedCells &cells)
        : m_cells(cells), m_places(cells.places())
    {
    }

    QByteArray write();

private:
    void writeElement(const Region::Element &element);
    void writeArea(const QRect &rect);
    void writeRowFormats(const Sheet *sheet, const QRect &rect);
    void writeColumnFormats(const Sheet *sheet, const QRect &rect);
    void writeLooks(const Sheet *sheet, const QRect &rect, bool areLines);
    void writeCells(const Sheet *sheet, const QRect &rect);
    int lastColumnLike(const Cell &cell, int end) const;
    QByteArray namedStyles() const;
    void learnNames(const Formula &formula);
    void writeNames();

    void start(const char *name) { m_element = m_document.createElement(name); }
    void attribute(const char *name, int value) { m_element.setAttribute(name, value); }
    void end() { m_text += VyXml::toXml(m_element); }

    const CopiedCells &m_cells;
    const ShownCells &m_places;
    QDomDocument m_document;
    QDomElement m_element;
    QByteArray m_text;
    QSet<QString> m_styles;
    QSet<const void *> m_programs; ///< of formulas whose names are known
    QMap<QString, CopiedNames::Meaning> m_names;
};

QByteArray SnippetWriter::write()
{
    for (const Region::Element &element : m_cells.cells())
        writeElement(element);
    writeNames();

    QDomElement root = m_document.createElement("spreadsheet-snippet");
    root.setAttribute("rows", m_places.size().height());
    root.setAttribute("columns", m_places.size().width());
    root.setAttribute("decimal", m_cells.sheet()->map()->calculationSettings()->locale()->decimalSymbol());
    if (m_cells.keepsReferences())
        root.setAttribute("references", "kept");
    if (!m_cells.cutMark().isEmpty()) {
        root.setAttribute("cut", m_cells.cells().name());
        root.setAttribute("cut-mark", m_cells.cutMark());
        const QPoint first = m_cells.cells().boundingRect().topLeft();
        root.setAttribute("cut-column", first.x());
        root.setAttribute("cut-row", first.y());
    }
    QByteArray begin = VyXml::toXml(root);
    begin.replace("/>", ">");
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?><!DOCTYPE spreadsheet-snippet>" + begin + namedStyles() + m_text + "</spreadsheet-snippet>";
}

/// Thousands may share a program.
void SnippetWriter::learnNames(const Formula &formula)
{
    if (m_cells.names().isEmpty() || formula.isEmpty() || m_programs.contains(formula.program()))
        return;
    m_programs.insert(formula.program());
    const auto used = m_cells.names().usedBy(formula);
    for (auto name = used.cbegin(); name != used.cend(); ++name)
        m_names.insert(name.key(), *name);
}

/// Another workbook may not know them.
void SnippetWriter::writeNames()
{
    for (const CopiedNames::Meaning &meaning : qAsConst(m_names)) {
        start("name");
        m_element.setAttribute("name", meaning.name);
        if (!meaning.formula.isEmpty())
            m_element.setAttribute("formula", meaning.formula);
        const QRect cells = meaning.cells.isNull() ? QRect() : m_places.place(meaning.cells);
        if (!cells.isEmpty() && cells.size() == meaning.cells.size()) {
            attribute("row", cells.top());
            attribute("column", cells.left());
            attribute("rows", cells.height());
            attribute("columns", cells.width());
        }
        end();
    }
}

void SnippetWriter::writeElement(const Region::Element &element)
{
    const Sheet *const sheet = element.sheet();
    const QRect rect = Region::normalized(element.rect());
    if (element.isRow())
        writeRowFormats(sheet, rect);
    if (element.isColumn())
        writeColumnFormats(sheet, rect);
    if (!element.isRow() && !element.isColumn())
        writeArea(rect);
    writeLooks(sheet, rect, element.isRow() || element.isColumn());
    writeCells(sheet, rect);
}

void SnippetWriter::writeArea(const QRect &rect)
{
    const QRect area = m_places.place(rect);
    start("area");
    attribute("row", area.top());
    attribute("column", area.left());
    attribute("rows", area.height());
    attribute("columns", area.width());
    end();
}

void SnippetWriter::writeRowFormats(const Sheet *sheet, const QRect &rect)
{
    const QRect area = m_places.place(rect);
    start("rows");
    attribute("count", area.height());
    attribute("row", area.top());
    const RowFormatStorage *const rows = sheet->rowFormats();
    for (int row = rect.top(), last = 0; row <= rect.bottom(); row = last + 1) {
        if (rows->isFiltered(row, &last))
            continue;
        // Equal rows are written as one.
        int alike = 0;
        const bool isDefault = rows->isDefaultRow(row, &alike);
        last = std::min({last, rect.bottom(), alike, sheet->styleStorage()->nextRowEdge(row) - 1});
        RowFormat format(rows, row);
        format.setSheet(const_cast<Sheet *>(sheet));
        QDomElement element = format.save(m_document, row - m_places.place(QPoint(1, row)).y());
        if (last > row)
            element.setAttribute("repeat", last - row + 1);
        if (isDefault)
            element.setAttribute("default", 1);
        m_element.appendChild(element);
    }
    end();
}

void SnippetWriter::writeColumnFormats(const Sheet *sheet, const QRect &rect)
{
    const QRect area = m_places.place(rect);
    start("columns");
    attribute("count", area.width());
    attribute("column", area.left());
    for (int column = rect.left(); column <= rect.right(); ++column) {
        ColumnFormat format = *sheet->columnFormat(column);
        if (format.isFiltered())
            continue;
        const bool isDefault = format.isDefault();
        format.setSheet(const_cast<Sheet *>(sheet));
        format.setColumn(column);
        QDomElement element = format.save(m_document, column - m_places.place(QPoint(column, 1)).x());
        if (isDefault)
            element.setAttribute("default", 1);
        m_element.appendChild(element);
    }
    end();
}

/// Those of empty cells, too, which may have them from their column or row, or look plain in one that doesn't.
void SnippetWriter::writeLooks(const Sheet *sheet, const QRect &rect, bool areLines)
{
    for (const auto &[cells, look] : sheet->styleStorage()->looks(rect)) {
        const QRect place = m_places.place(cells);
        if ((look.isEmpty() && !areLines) || place.isEmpty())
            continue;
        start("cell");
        attribute("row", place.top());
        attribute("column", place.left());
        attribute("rows", place.height());
        attribute("columns", place.width());
        QDomElement format = m_document.createElement("format");
        sheet->cellStorage()->style(cells.left(), cells.top()).saveXML(m_document, format, sheet->map()->styleManager());
        m_element.appendChild(format);
        end();
        m_styles.insert(look.parentName());
    }
}

/// The last column, up to this one, whose cells have nothing but the same look and rules.
int SnippetWriter::lastColumnLike(const Cell &cell, int end) const
{
    const CellStorage *const cells = cell.sheet()->cellStorage();
    if (!cells->contents().isEmpty(QRect(cell.cellPosition(), QSize(1, 1))) || !cell.comment().isEmpty() || cell.doesMergeCells())
        return cell.column();
    const int last = std::min(end, cells->lastFormattedLike(cell.column(), cell.row()));
    return m_places.hiddenColumnsBefore(last + 1) == m_places.hiddenColumnsBefore(cell.column()) ? last : cell.column();
}

/// Cells without content that are alike are written as one: looks and rules may cover the whole sheet.
void SnippetWriter::writeCells(const Sheet *sheet, const QRect &rect)
{
    const CellStorage *const cells = sheet->cellStorage();
    const int bottom = std::min(rect.bottom(), cells->rows());
    for (int row = rect.top(), last = 0; row <= bottom; row = last + 1) {
        if (sheet->rowFormats()->isFiltered(row, &last))
            continue;
        last = cells->lastRowLike(row, std::min(last, bottom));
        int column = rect.left() - 1;
        for (Cell cell = cells->nextInRow(column, row, CellStorage::VisitAll); !cell.isNull() && cell.column() <= rect.right();
             cell = cells->nextInRow(column, row, CellStorage::VisitAll)) {
            column = cell.column();
            if (m_places.isHidden(cell.cellPosition()))
                continue;
            column = lastColumnLike(cell, rect.right());
            if (cell.hasDefaultContent())
                continue;
            const QPoint gone = cell.cellPosition() - m_places.place(cell.cellPosition());
            QDomElement element = cell.save(m_document, gone.x(), gone.y(), m_cells.keepsReferences());
            if (cell.isPartOfMerged() && m_cells.cutMark().isEmpty()) { // what it holds can't be seen, and is still there
                for (const char *content : {"text", "result", "richtext"})
                    element.removeChild(element.firstChildElement(content));
            }
            if (element.isNull())
                continue;
            if (column > cell.column())
                element.setAttribute("columns", column - cell.column() + 1);
            if (last > row)
                element.setAttribute("rows", last - row + 1);
            const QRect results = cells->lockedCells(cell.column(), cell.row());
            if (cells->locksCells(cell.column(), cell.row()) && rect.contains(results) && m_places.place(results).size() == results.size()) { // an array formula with all its cells
                element.setAttribute("array-columns", results.width());
                element.setAttribute("array-rows", results.height());
            }
            m_text += VyXml::toXml(element);
            learnNames(cell.formula());
            m_styles.insert(cell.style().parentName());
            for (const Conditional &condition : cell.conditions().conditionList())
                m_styles.insert(condition.styleName);
        }
    }
}

/// The default style and those that cells name, with their ancestors: another workbook may not have them.
QByteArray SnippetWriter::namedStyles() const
{
    const StyleManager *const manager = m_cells.sheet()->map()->styleManager();
    QSet<QString> names;
    for (QString name : m_styles) {
        for (; !name.isEmpty() && name != "Default" && !names.contains(name) && manager->style(name); name = manager->style(name)->parentName())
            names.insert(name);
    }
    QDomDocument document;
    QDomElement styles = document.createElement("styles");
    manager->defaultStyle()->save(document, styles, manager);
    styles.lastChildElement().setAttribute("name", "Default"); // whatever a file calls it
    for (const QString &name : qAsConst(names))
        manager->style(name)->save(document, styles, manager);
    return VyXml::toXml(styles);
}
}

QByteArray writeSnippet(const CopiedCells &cells)
{
    cells.sheet()->cellStorage()->bindFormulas();
    return SnippetWriter(cells).write();
}
}
