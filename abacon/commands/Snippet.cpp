// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Snippet.h"

#include <Cell.h>
#include <CellStorage.h>
#include <CustomStyle.h>
#include <FormulaStorage.h>
#include <LineRun.h>
#include <Map.h>
#include <Region.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleManager.h>
#include <StyleStorage.h>
#include <UserInputStorage.h>
#include <ValueStorage.h>

#include <VyXml.h>

#include <QDomDocument>
#include <QSet>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// The place that the cells take, with all that merged ones cover.
QRect boundsOf(const Region &region)
{
    QRect bounds;
    for (const Region::Element *element : region)
        bounds |= element->sheet() ? element->sheet()->cellStorage()->withMerged(element->rect()) : element->rect();
    return bounds;
}

/// Writes the cells row by row: a whole document as a tree would take many times their memory.
class SnippetWriter
{
public:
    SnippetWriter(const Region &region, bool keepPositions)
        : m_region(region), m_bounds(boundsOf(region)), m_keepPositions(keepPositions)
    {
        if (const Sheet *const sheet = region.firstSheet()) {
            m_hiddenColumns = ClosedGaps(sheet->filteredLines(Qt::Horizontal, m_bounds.left(), m_bounds.right()));
            m_hiddenRows = ClosedGaps(sheet->filteredLines(Qt::Vertical, m_bounds.top(), m_bounds.bottom()));
        }
    }

    QByteArray write(const QString &cut, const QString &mark);

private:
    void writeElement(const Region::Element &element);
    void writeArea(const QRect &rect);
    void writeRowFormats(const Sheet *sheet, const QRect &rect);
    void writeColumnFormats(const Sheet *sheet, const QRect &rect);
    void writeCells(const Sheet *sheet, const QRect &rect, bool areRows, bool areColumns);
    int lastColumnLike(const Cell &cell, int end) const;
    QByteArray namedStyles() const;

    /// Where a cell stands when what a filter hides is left out. The first one is (1, 1).
    QPoint place(const QPoint &cell) const
    {
        return cell - m_bounds.topLeft() + QPoint(1, 1) - QPoint(m_hiddenColumns.before(cell.x()), m_hiddenRows.before(cell.y()));
    }
    QRect place(const QRect &cells) const { return QRect(place(cells.topLeft()), place(cells.bottomRight() + QPoint(1, 1)) - QPoint(1, 1)); }
    bool isHidden(const QPoint &cell) const { return m_hiddenColumns.isGone(cell.x()) || m_hiddenRows.isGone(cell.y()); }

    void start(const char *name) { m_element = m_document.createElement(name); }
    void attribute(const char *name, int value) { m_element.setAttribute(name, value); }
    void end() { m_text += VyXml::toXml(m_element); }

    const Region &m_region;
    const QRect m_bounds;
    const bool m_keepPositions;
    ClosedGaps m_hiddenColumns;
    ClosedGaps m_hiddenRows;
    QDomDocument m_document;
    QDomElement m_element;
    QByteArray m_text;
    QSet<QString> m_styles;
    const Map *m_map = nullptr;
};

QByteArray SnippetWriter::write(const QString &cut, const QString &mark)
{
    for (const Region::Element *element : m_region)
        writeElement(*element);

    QDomElement root = m_document.createElement("spreadsheet-snippet");
    root.setAttribute("rows", place(m_bounds).height());
    root.setAttribute("columns", place(m_bounds).width());
    if (!cut.isEmpty()) {
        root.setAttribute("cut", cut);
        root.setAttribute("cut-mark", mark);
    }
    QByteArray begin = VyXml::toXml(root);
    begin.replace("/>", ">");
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?><!DOCTYPE spreadsheet-snippet>" + begin + namedStyles() + m_text + "</spreadsheet-snippet>";
}

void SnippetWriter::writeElement(const Region::Element &element)
{
    const Sheet *const sheet = element.sheet();
    if (!sheet)
        return;
    m_map = sheet->map();
    const QRect rect = Region::normalized(element.rect());
    if (element.isRow())
        writeRowFormats(sheet, rect);
    if (element.isColumn())
        writeColumnFormats(sheet, rect);
    if (!element.isRow() && !element.isColumn())
        writeArea(sheet->cellStorage()->withMerged(rect));
    writeCells(sheet, rect, element.isRow(), element.isColumn());
}

void SnippetWriter::writeArea(const QRect &rect)
{
    const QRect area = place(rect);
    start("area");
    attribute("row", area.top());
    attribute("column", area.left());
    attribute("rows", area.height());
    attribute("columns", area.width());
    end();
}

void SnippetWriter::writeRowFormats(const Sheet *sheet, const QRect &rect)
{
    const QRect area = place(rect);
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
        if (isDefault && sheet->styleStorage()->rowStyle(row).isEmpty())
            continue;
        RowFormat format(rows, row);
        format.setSheet(const_cast<Sheet *>(sheet));
        QDomElement element = format.save(m_document, row - place(QPoint(1, row)).y());
        if (last > row)
            element.setAttribute("repeat", last - row + 1);
        m_element.appendChild(element);
    }
    end();
}

void SnippetWriter::writeColumnFormats(const Sheet *sheet, const QRect &rect)
{
    const QRect area = place(rect);
    start("columns");
    attribute("count", area.width());
    attribute("column", area.left());
    for (int column = rect.left(); column <= rect.right(); ++column) {
        ColumnFormat format = *sheet->columnFormat(column);
        if (format.isFiltered() || (format.isDefault() && sheet->styleStorage()->columnStyle(column).isEmpty()))
            continue;
        format.setSheet(const_cast<Sheet *>(sheet));
        format.setColumn(column);
        m_element.appendChild(format.save(m_document, column - place(QPoint(column, 1)).x()));
    }
    end();
}

/// The last row, up to this one, with the same cells: none of them has content then.
int lastRowLike(const CellStorage *cells, int row, int end)
{
    const auto &values = *cells->valueStorage();
    const auto &formulas = *cells->formulaStorage();
    const auto &inputs = *cells->userInputStorage();
    const auto hasContent = [&](int row) { return values.nextColumn(0, row) || formulas.nextColumn(0, row) || inputs.nextColumn(0, row); };
    if (hasContent(row))
        return row;
    const int last = std::min(end, cells->nextRowEdge(row) - 1);
    const int lastFilled = std::min(last, std::max({values.rows(), formulas.rows(), inputs.rows()}));
    for (int next = row + 1; next <= lastFilled; ++next) {
        if (hasContent(next))
            return next - 1;
    }
    return last;
}

/// The last column, up to this one, whose cells have nothing but the same look and rules.
int SnippetWriter::lastColumnLike(const Cell &cell, int end) const
{
    if (cell.isFormula() || !cell.value().isEmpty() || !cell.userInput().isEmpty() || cell.doesMergeCells())
        return cell.column();
    const int last = std::min(end, cell.sheet()->cellStorage()->lastFormattedLike(cell.column(), cell.row()));
    return m_hiddenColumns.before(last + 1) == m_hiddenColumns.before(cell.column()) ? last : cell.column();
}

/// Of whole rows the columns stay where they are, and the other way round. Cells without content that are alike are written as one:
/// looks and rules may cover the whole sheet.
void SnippetWriter::writeCells(const Sheet *sheet, const QRect &rect, bool areRows, bool areColumns)
{
    const CellStorage *const cells = sheet->cellStorage();
    const int bottom = std::min(rect.bottom(), cells->rows());
    for (int row = rect.top(), last = 0; row <= bottom; row = last + 1) {
        if (sheet->rowFormats()->isFiltered(row, &last))
            continue;
        last = lastRowLike(cells, row, std::min(last, bottom));
        int column = rect.left() - 1;
        for (Cell cell = cells->nextInRow(column, row, CellStorage::VisitAll); !cell.isNull() && cell.column() <= rect.right();
             cell = cells->nextInRow(column, row, CellStorage::VisitAll)) {
            column = cell.column();
            if (cell.isPartOfMerged() || isHidden(cell.cellPosition()))
                continue;
            column = lastColumnLike(cell, rect.right());
            const QPoint gone = cell.cellPosition() - place(cell.cellPosition());
            QDomElement element = cell.save(m_document, areRows ? 0 : gone.x(), areColumns ? 0 : gone.y(), m_keepPositions);
            if (element.isNull())
                continue;
            if (column > cell.column())
                element.setAttribute("columns", column - cell.column() + 1);
            if (last > row)
                element.setAttribute("rows", last - row + 1);
            const QRect results = cells->lockedCells(cell.column(), cell.row());
            const QPoint end = results.bottomRight();
            if (cells->locksCells(cell.column(), cell.row()) && rect.contains(results) && end - place(end) == gone) { // an array formula with all its cells
                element.setAttribute("array-columns", results.width());
                element.setAttribute("array-rows", results.height());
            }
            m_text += VyXml::toXml(element);
            const QString style = cell.style().parentName();
            if (!style.isEmpty())
                m_styles.insert(style);
        }
    }
}

/// The styles that cells name, with their ancestors: another workbook may not have them.
QByteArray SnippetWriter::namedStyles() const
{
    if (!m_map)
        return QByteArray();
    const StyleManager *const manager = m_map->styleManager();
    QSet<QString> names;
    for (QString name : m_styles) {
        for (; !name.isEmpty() && name != "Default" && !names.contains(name) && manager->style(name); name = manager->style(name)->parentName())
            names.insert(name);
    }
    if (names.isEmpty())
        return QByteArray();
    QDomDocument document;
    QDomElement styles = document.createElement("styles");
    for (const QString &name : qAsConst(names))
        manager->style(name)->save(document, styles, manager);
    return VyXml::toXml(styles);
}

QString quotedIfNeeded(const QString &text)
{
    if (!text.contains('\n') && !text.contains('\t'))
        return text;
    return '"' + QString(text).replace('"', "\"\"") + '"';
}
}

QByteArray saveRegionAsXml(const Region &region, bool keepPositions)
{
    return SnippetWriter(region, keepPositions).write(QString(), QString());
}

QByteArray saveCutRegionAsXml(const Region &region, const QString &mark)
{
    return SnippetWriter(region, true).write(region.name(), mark);
}

QString saveRegionAsPlainText(const Region &region)
{
    if (region.isSingular())
        return Cell(region.firstSheet(), region.firstRange().topLeft()).displayText();
    constexpr int most = 16 << 20; // beyond, nobody waits for it
    QString text;
    for (const Region::Element *element : region) {
        if (!text.isEmpty())
            text += '\n';
        const QRect range = Region::normalized(element->rect());
        QPoint reached = range.topLeft();
        element->sheet()->cellStorage()->visitContent(range, [&](const Cell &cell) {
            if (cell.isPartOfMerged() || text.size() > most)
                return;
            if (cell.row() > reached.y()) {
                text += QString(cell.row() - reached.y(), '\n');
                reached = {range.left(), cell.row()};
            }
            text += QString(cell.column() - reached.x(), '\t') + quotedIfNeeded(cell.displayText());
            reached = cell.cellPosition();
        });
        text += '\n';
    }
    return text.size() > most ? QString() : text;
}
}
