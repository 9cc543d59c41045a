// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Snippet.h"

#include <Cell.h>
#include <CellStorage.h>
#include <CustomStyle.h>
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
#include <QUuid>

#include <algorithm>

namespace Orvanta::Abacon
{
namespace
{
/// Where a workbook remembers its last cut.
constexpr char cutMark[] = "cutMark";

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
    }

    QByteArray write(const QString &cut, const QString &mark);

private:
    void writeElement(const Region::Element &element);
    void writeArea(const QRect &rect);
    void writeRowFormats(const Sheet *sheet, const QRect &rect);
    void writeColumnFormats(const Sheet *sheet, const QRect &rect);
    void writeCells(const Sheet *sheet, const QRect &rect, const QPoint &offset);
    QByteArray namedStyles() const;

    void start(const char *name) { m_element = m_document.createElement(name); }
    void attribute(const char *name, int value) { m_element.setAttribute(name, value); }
    void end() { m_text += VyXml::toXml(m_element); }

    const Region &m_region;
    const QRect m_bounds;
    const bool m_keepPositions;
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
    root.setAttribute("rows", m_bounds.height());
    root.setAttribute("columns", m_bounds.width());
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
    writeCells(sheet, rect, QPoint(element.isRow() ? 0 : m_bounds.left() - 1, element.isColumn() ? 0 : m_bounds.top() - 1));
}

void SnippetWriter::writeArea(const QRect &rect)
{
    start("area");
    attribute("row", rect.top() - m_bounds.top() + 1);
    attribute("column", rect.left() - m_bounds.left() + 1);
    attribute("rows", rect.height());
    attribute("columns", rect.width());
    end();
}

void SnippetWriter::writeRowFormats(const Sheet *sheet, const QRect &rect)
{
    start("rows");
    attribute("count", rect.height());
    attribute("row", rect.top() - m_bounds.top() + 1);
    const RowFormatStorage *const rows = sheet->rowFormats();
    for (int row = rect.top(); row <= rect.bottom(); ++row) {
        int last = row;
        if (rows->isDefaultRow(row, &last)) {
            const int styled = sheet->styleStorage()->nextRowStyleIndex(row - 1);
            row = styled >= row && styled <= last ? styled : last + 1;
            if (row != styled || row > rect.bottom()) {
                --row;
                continue;
            }
        }
        RowFormat format(rows, row);
        format.setSheet(const_cast<Sheet *>(sheet));
        m_element.appendChild(format.save(m_document, m_bounds.top() - 1));
    }
    end();
}

void SnippetWriter::writeColumnFormats(const Sheet *sheet, const QRect &rect)
{
    start("columns");
    attribute("count", rect.width());
    attribute("column", rect.left() - m_bounds.left() + 1);
    for (int column = rect.left(); column <= rect.right(); ++column) {
        ColumnFormat format = *sheet->columnFormat(column);
        if (format.isDefault() && sheet->styleStorage()->columnStyle(column).isEmpty())
            continue;
        format.setSheet(const_cast<Sheet *>(sheet));
        format.setColumn(column);
        m_element.appendChild(format.save(m_document, m_bounds.left() - 1));
    }
    end();
}

void SnippetWriter::writeCells(const Sheet *sheet, const QRect &rect, const QPoint &offset)
{
    const CellStorage *const cells = sheet->cellStorage();
    const int lastRow = std::min(rect.bottom(), cells->rows());
    for (int row = rect.top(); row <= lastRow; ++row) {
        for (Cell cell = cells->nextInRow(rect.left() - 1, row, CellStorage::VisitAll); !cell.isNull() && cell.column() <= rect.right();
             cell = cells->nextInRow(cell.column(), row, CellStorage::VisitAll)) {
            if (cell.isPartOfMerged())
                continue;
            const QDomElement element = cell.save(m_document, offset.x(), offset.y(), m_keepPositions);
            if (element.isNull())
                continue;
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

QByteArray saveCutRegionAsXml(const Region &region)
{
    const QString mark = QUuid::createUuid().toString(QUuid::WithoutBraces);
    if (Sheet *const sheet = region.firstSheet())
        sheet->map()->setProperty(cutMark, mark);
    return SnippetWriter(region, true).write(region.name(), mark);
}

bool takeCutMark(Map *map, const QString &mark)
{
    if (mark.isEmpty() || map->property(cutMark).toString() != mark)
        return false;
    map->setProperty(cutMark, QVariant());
    return true;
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
