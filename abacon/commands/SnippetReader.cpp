// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CopiedCells.h"
#include "Snippet.h"

#include <CalculationSettings.h>
#include <Cell.h>
#include <CellStorage.h>
#include <Condition.h>
#include <CustomStyle.h>
#include <Global.h>
#include <Map.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>
#include <Style.h>
#include <StyleManager.h>
#include <SubStyle.h>
#include <Validity.h>

#include <VyXmlDocument.h>
#include <VyXmlElement.h>

#include <QLoggingCategory>

namespace Orvanta::Abacon
{
static Q_LOGGING_CATEGORY(pasting, "orvanta.abacon.paste", QtInfoMsg)

namespace
{
/// A number between 1 and `last`; 0 if it is anything else.
int readNumber(const VyXmlElement &element, const char *name, int last)
{
    const int number = element.attribute(name).toInt();
    return number >= 1 && number <= last ? number : 0;
}

/// Makes a workbook of a snippet.
class SnippetReader
{
public:
    SnippetReader(const VyXmlElement &root, Map *target)
        : m_root(root)
        , m_target(target)
        , m_size(readNumber(root, "columns", lastColumn), readNumber(root, "rows", lastRow))
    {
    }

    std::shared_ptr<const CopiedCells> read();

private:
    QPoint firstCell() const;
    int firstLine(const char *wholeLines, int count, int last) const;
    void readStyles(const VyXmlElement &styles);
    void readName(const VyXmlElement &element);
    QRect readPlace(const VyXmlElement &element) const;
    void readArea(const VyXmlElement &area);
    void readColumns(const VyXmlElement &columns);
    void readRows(const VyXmlElement &rows);
    void setLook(const QRect &lines, const VyXmlElement &element);
    void readCell(const VyXmlElement &element);
    void readAlike(const Cell &first, const QRect &cells);

    const VyXmlElement m_root;
    Map *const m_target;
    const QSize m_size;
    QPoint m_offset;
    std::unique_ptr<Map> m_map = std::make_unique<Map>();
    Sheet *m_sheet = nullptr;
    Region m_cells;
    CopiedNames m_names;
    QVector<QRect> m_arrays; ///< locked once their results are read
};

std::shared_ptr<const CopiedCells> SnippetReader::read()
{
    if (m_root.isNull() || m_size.isEmpty())
        return nullptr;
    m_map->setLoading(true);
    if (m_root.hasAttribute("decimal"))
        m_map->calculationSettings()->locale()->setDecimalSymbol(m_root.attribute("decimal"));
    m_sheet = m_map->addNewSheet();
    int count = 0;
    m_offset = firstCell() - QPoint(1, 1);
    for (VyXmlElement child = m_root.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        constexpr int elementsAtOnce = 1000;
        if (++count % elementsAtOnce == 0 && m_target && !m_target->mayGoOn())
            return nullptr;
        const QString name = child.tagName();
        if (name == "cell")
            readCell(child);
        else if (name == "area")
            readArea(child);
        else if (name == "styles")
            readStyles(child);
        else if (name == "columns")
            readColumns(child);
        else if (name == "rows")
            readRows(child);
        else if (name == "name")
            readName(child);
    }
    for (const QRect &array : qAsConst(m_arrays))
        m_sheet->cellStorage()->lockCells(array);
    if (m_cells.isEmpty())
        m_cells.add(QRect(m_offset + QPoint(1, 1), m_size), m_sheet);
    const bool keepsReferences = m_root.hasAttribute("references") || m_root.hasAttribute("cut");
    return std::make_shared<const CopiedCells>(std::move(m_map), m_cells, m_names, keepsReferences ? CopiedCells::SameCells : CopiedCells::AtSameDistance, m_root.attribute("cut-mark"));
}

/// What was cut lies where it did, because its formulas name the cells that they read.
QPoint SnippetReader::firstCell() const
{
    const QPoint cut(readNumber(m_root, "cut-column", lastColumn - m_size.width() + 1), readNumber(m_root, "cut-row", lastRow - m_size.height() + 1));
    return Region::isValid(cut) ? cut : QPoint(firstLine("rows", m_size.width(), lastColumn), firstLine("columns", m_size.height(), lastRow));
}

/// In the middle of the sheet relative references have room on all sides. Whole columns begin with the first row, whole rows with the first column.
int SnippetReader::firstLine(const char *wholeLines, int count, int last) const
{
    return m_root.firstChildElement(wholeLines).isNull() ? (last - count) / 2 + 1 : 1;
}

void SnippetReader::readStyles(const VyXmlElement &styles)
{
    for (VyXmlElement element = styles.firstChildElement(); !element.isNull(); element = element.nextSiblingElement()) {
        const QString name = element.attribute("name");
        if (name == "Default")
            m_map->styleManager()->defaultStyle()->loadXML(element, name);
        auto style = std::make_unique<CustomStyle>(name);
        if (!name.isEmpty() && !m_map->styleManager()->style(name) && style->loadXML(element, name))
            m_map->styleManager()->insertStyle(style.release());
    }
}

/// Null if it names no cells.
QRect SnippetReader::readPlace(const VyXmlElement &element) const
{
    const QPoint position(readNumber(element, "column", lastColumn), readNumber(element, "row", lastRow));
    const QSize size(readNumber(element, "columns", lastColumn), readNumber(element, "rows", lastRow));
    const QRect cells = QRect(position + m_offset, size) & wholeSheet();
    return Region::isValid(position) && !size.isEmpty() && !cells.isEmpty() ? cells : QRect();
}

void SnippetReader::readArea(const VyXmlElement &area)
{
    const QRect cells = readPlace(area);
    if (!cells.isNull())
        m_cells.add(cells, m_sheet);
}

void SnippetReader::readName(const VyXmlElement &element)
{
    m_names.insert({element.attribute("name"), element.attribute("formula"), readPlace(element)});
}

/// The look of a whole column or row.
void SnippetReader::setLook(const QRect &lines, const VyXmlElement &element)
{
    const VyXmlElement format = element.firstChildElement("format");
    Style look;
    if (!format.isNull() && look.loadXML(format))
        m_sheet->cellStorage()->setStyle(Region(lines, m_sheet), look);
}

void SnippetReader::readColumns(const VyXmlElement &columns)
{
    const int count = readNumber(columns, "count", lastColumn);
    const int first = readNumber(columns, "column", lastColumn);
    const QRect cells = QRect(first + m_offset.x(), 1, count, lastRow) & wholeSheet();
    if (!count || !first || cells.isEmpty())
        return;
    m_cells.add(cells, m_sheet);
    for (VyXmlElement element = columns.firstChildElement("column"); !element.isNull(); element = element.nextSiblingElement("column")) {
        auto format = std::make_unique<ColumnFormat>();
        format->setSheet(m_sheet);
        if (!format->load(element, m_offset.x()))
            continue;
        if (!element.hasAttribute("default"))
            m_sheet->insertColumnFormat(format.release());
    }
}

void SnippetReader::readRows(const VyXmlElement &rows)
{
    const int count = readNumber(rows, "count", lastRow);
    const int first = readNumber(rows, "row", lastRow);
    const QRect cells = QRect(1, first + m_offset.y(), lastColumn, count) & wholeSheet();
    if (!count || !first || cells.isEmpty())
        return;
    m_cells.add(cells, m_sheet);
    for (VyXmlElement element = rows.firstChildElement("row"); !element.isNull(); element = element.nextSiblingElement("row")) {
        RowFormat format;
        format.setSheet(m_sheet);
        if (!format.load(element, m_offset.y()))
            continue;
        const int last = std::min(format.row() + std::max(1, readNumber(element, "repeat", lastRow)) - 1, cells.bottom());
        if (!element.hasAttribute("default"))
            m_sheet->rowFormats()->setFormat(format.row(), last, format);
        setLook(QRect(QPoint(1, format.row()), QPoint(lastColumn, last)), element);
    }
}

void SnippetReader::readCell(const VyXmlElement &element)
{
    const QPoint position(readNumber(element, "column", lastColumn), readNumber(element, "row", lastRow));
    const QSize alike(std::max(1, readNumber(element, "columns", lastColumn)), std::max(1, readNumber(element, "rows", lastRow)));
    if (!Region::isValid(position) || !QRect(QPoint(1, 1), m_size).contains(position))
        return;
    Cell cell(m_sheet, position + m_offset);
    if (!cell.load(element, m_offset.x(), m_offset.y()))
        return;
    if (alike != QSize(1, 1))
        readAlike(cell, QRect(cell.cellPosition(), alike) & wholeSheet());
    const QSize results(readNumber(element, "array-columns", lastColumn), readNumber(element, "array-rows", lastRow));
    const QRect array(cell.cellPosition(), results);
    if (cell.isFormula() && !results.isEmpty() && wholeSheet().contains(array))
        m_arrays.append(array);
}

/// Cells without content that share their look and rules.
void SnippetReader::readAlike(const Cell &first, const QRect &cells)
{
    CellStorage *const storage = m_sheet->cellStorage();
    const Region all(cells, m_sheet);
    storage->replaceLooks(cells, {{cells, first.style()}});
    if (!first.conditions().isEmpty())
        storage->setConditions(all, first.conditions());
    if (!first.validity().isEmpty())
        storage->setValidity(all, first.validity());
    if (!first.comment().isEmpty())
        storage->setComment(all, first.comment());
}
}

std::shared_ptr<const CopiedCells> readSnippet(const QByteArray &snippet, Map *map)
{
    VyXmlDocument document;
    QString message;
    int line = 0;
    int column = 0;
    qCDebug(pasting) << "Parsing" << snippet.size() << "bytes";
    if (!document.setContent(snippet, false, &message, &line, &column))
        qCDebug(pasting) << "An error occurred." << "line:" << line << "col:" << column << message;
    return SnippetReader(document.documentElement(), map).read();
}
}
