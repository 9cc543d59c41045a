// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorksheetHandler.h"

#include "GlobalsHandler.h"
#include "PageRecords.h"
#include "Records.h"

#include <algorithm>
#include <cmath>

namespace Brantel
{
namespace
{
constexpr double pointsPerPixel = 0.75, columnPadding = 5;

/// Of a digit, in parts of the font's size. The fonts themselves may not be at hand.
struct DigitWidth {
    const char *family;
    double width;
};
// clang-format off
constexpr DigitWidth digitWidths[] = {
    {"Arial Narrow", 0.456}, {"Calibri", 0.507},      {"Courier", 0.6},          {"Courier New", 0.6}, {"DejaVu Sans", 0.636},
    {"Garamond", 0.469},     {"Tahoma", 0.546},       {"Times New Roman", 0.5},  {"Verdana", 0.636},
};
// clang-format on
constexpr double usualDigitWidth = 0.556, eastAsianDigitWidth = 0.53; // about half as wide as a letter

/// Columns are as wide as so many digits of the workbook's usual font. On the screens of its time a digit took whole pixels;
/// in columns that narrow, numbers that just fitted would not be shown any more.
double digitWidth(const FontFormat &font)
{
    const auto known = std::find_if(std::begin(digitWidths), std::end(digitWidths), [&](const DigitWidth &width) { return font.family == width.family; });
    const bool isEastAsian = std::any_of(font.family.begin(), font.family.end(), [](QChar c) { return c.unicode() >= 0x2E80; });
    const double width = known != std::end(digitWidths) ? known->width : (isEastAsian ? eastAsianDigitWidth : usualDigitWidth);
    return std::clamp(font.size * width, 1.0, 100.0);
}

quint32 keyOf(const QPoint &cell)
{
    return quint32(cell.y()) << 16 | quint32(cell.x());
}

/// Six bytes: rows in two each, columns in one each.
QRect readSmallRange(RecordReader &in)
{
    const int top = in.u16(), bottom = in.u16(), left = in.u8(), right = in.u8();
    return QRect(QPoint(left, top), QPoint(right, bottom));
}
}

WorksheetHandler::WorksheetHandler(Workbook &workbook, const GlobalsHandler &globals, Sheet &sheet)
    : m_workbook(workbook)
    , m_globals(globals)
    , m_references(globals.references())
    , m_sheet(sheet)
    , m_digitWidth(digitWidth(workbook.font(0)))
    , m_oldDrawing(workbook)
{
    m_sheet.defaultColumnWidth = defaultColumnWidth(8);
}

double WorksheetHandler::columnWidth(quint32 characters256) const
{
    return characters256 / 256.0 * m_digitWidth;
}

double WorksheetHandler::defaultColumnWidth(int characters) const
{
    const double digitPixels = std::max(std::round(m_digitWidth / pointsPerPixel), 1.0);
    return std::ceil((characters * digitPixels + columnPadding) / 8) * 8 / digitPixels * m_digitWidth;
}

WorksheetHandler::~WorksheetHandler()
{
    resolvePointers();
    resolveNotes();
    if (m_sheet.drawing.isEmpty())
        m_sheet.drawing = m_oldDrawing.container();
}

void WorksheetHandler::handleRecord(const Record &record)
{
    const auto setValue = [&](Value::Type type, double number, const QString &text = QString()) {
        addCell(record).value = {type, number, text};
    };
    if (record.type == Records::ViewBegin || record.type == Records::ViewEnd)
        m_isInView = record.type == Records::ViewBegin;
    if (m_isInView) // what somebody saved to look at it later is not what the sheet looks like
        return;
    switch (record.type) {
    case Records::ExternCount:
    case Records::ExternSheet:
    case Records::ExternName:
        return handleOldReferences(record);
    case Records::LabelSST::type: {
        const quint32 index = Records::LabelSST(record).index;
        if (index >= quint32(m_workbook.strings.size()))
            return setValue(Value::String, 0);
        const Text &text = m_workbook.strings.at(index);
        Cell &cell = addCell(record);
        cell.value = {Value::String, 0, text.text};
        cell.sharedString = text.runs.isEmpty() ? -1 : int(index);
        return;
    }
    case Records::Number::type:
        return setValue(Value::Number, Records::Number(record).number);
    case Records::RK::type:
        return setValue(Value::Number, decodeRk(Records::RK(record).rk));
    case Records::MulRK:
        return handleRKs(record);
    case Records::Formula::type:
    case Records::OldFormula3:
    case Records::OldFormula4: // some programs still use their numbers
        return handleFormula(record);
    case Records::String:
        if (m_awaitsText)
            m_sheet.cells.back().value = {Value::String, 0, RecordReader(record).text16()};
        m_awaitsText = false;
        return;
    case Records::BoolErr::type: {
        const Records::BoolErr stored(record);
        return stored.isError ? setValue(Value::Error, 0, errorText(stored.value)) : setValue(Value::Boolean, stored.value);
    }
    case Records::Label:
    case Records::RString:
        return setValue(Value::String, 0, RecordReader(record, 6).text16());
    case Records::Blank:
        addCell(record);
        return;
    case Records::MulBlank:
        return handleBlanks(record);
    case Records::SharedFormula:
        return handleSharedFormula(record);
    case Records::ArrayFormula:
        return handleArrayFormula(record);
    case Records::DataTable:
        return handleDataTable(record);
    case Records::Row::type:
        return handleRow(record);
    case Records::ColInfo::type:
        return handleColumns(record);
    case Records::MergedCells:
        return handleMergedCells(record);
    case Records::DefaultRowHeight::type: {
        const Records::DefaultRowHeight stored(record);
        m_sheet.hidesEmptyRows = stored.isHidden;
        if (stored.height > 0)
            m_sheet.defaultRowHeight = stored.height / 20.0;
        return;
    }
    case Records::DefaultColWidth::type:
        m_sheet.defaultColumnWidth = defaultColumnWidth(Records::DefaultColWidth(record).characters);
        return;
    case Records::StandardWidth::type:
        if (const quint32 width = Records::StandardWidth(record).width)
            m_sheet.defaultColumnWidth = columnWidth(width);
        return;
    case Records::CalcMode::type:
        m_sheet.calculatesItself = Records::CalcMode(record).isAutomatic;
        return;
    case Records::Window2::type:
        return handleWindow(record);
    case Records::SheetExt::type:
        m_sheet.tabColor = m_workbook.color(int(Records::SheetExt(record).tabColor));
        return;
    case Records::Zoom::type:
        if (const Records::Zoom zoom(record); zoom.numerator > 0 && zoom.denominator > 0)
            m_sheet.zoom = int(std::clamp(100 * zoom.numerator / zoom.denominator, 10u, 400u));
        return;
    case Records::Pane::type:
        if (const Records::Pane pane(record); m_isFrozen && pane.isValid()) {
            m_sheet.frozenCells = QPoint(pane.columns, pane.rows);
            m_sheet.firstMovingCell = QPoint(pane.leftColumn, pane.topRow);
        }
        return;
    case Records::CondFmt:
        return handleConditionalFormat(record);
    case Records::CF::type:
        return handleCondition(record);
    case Records::AutoFilter:
        return handleFilter(record);
    case Records::HLink:
        return handleHyperlink(record);
    case Records::DataValidation:
        return handleValidation(record);
    case Records::MsoDrawing:
        m_sheet.drawing.append(reinterpret_cast<const char *>(record.data), record.size);
        return;
    case Records::Obj::type:
        return handleObject(record);
    case Records::Picture:
        return m_oldDrawing.addPicture(record);
    case Records::TxO::type:
        return handleObjectText(record);
    case Records::Note::type:
        return handleNote(record);
    case Records::BkHim:
        return handleBackground(record);
    default:
        readPageRecord(record, m_sheet.page);
    }
}

void WorksheetHandler::handleOldReferences(const Record &record)
{
    if (record.version != Biff5)
        return;
    if (record.type == Records::ExternCount)
        m_references.books.clear(); // those of the globals are for names only
    else if (record.type == Records::ExternSheet)
        readExternSheet(record, m_references);
    else
        readExternName(record, m_references);
}

Cell &WorksheetHandler::addCell(const Record &record)
{
    const Records::Cell stored(record);
    m_awaitsText = false;
    Cell cell;
    cell.row = stored.row;
    cell.column = stored.column & 0xFF;
    cell.xf = stored.xf;
    m_sheet.cells.push_back(std::move(cell));
    return m_sheet.cells.back();
}

void WorksheetHandler::handleRKs(const Record &record)
{
    const Records::Cell first(record);
    RecordReader in(record, 4);
    for (quint32 column = first.column; column <= 0xFF && in.bytesLeft() >= 8; ++column) {
        Cell &cell = addCell(record);
        cell.column = column;
        cell.xf = in.u16();
        cell.value = {Value::Number, decodeRk(in.u32()), QString()};
    }
}

void WorksheetHandler::handleBlanks(const Record &record)
{
    const Records::Cell first(record);
    RecordReader in(record, 4);
    for (quint32 column = first.column; column <= 0xFF && in.bytesLeft() >= 4; ++column) {
        Cell &cell = addCell(record);
        cell.column = column;
        cell.xf = in.u16();
    }
}

// Formulas

QString WorksheetHandler::decode(const QByteArray &tokens, const QByteArray &arrays, const QPoint &cell) const
{
    return FormulaDecoder(m_references, m_globals.version(), m_globals.codec()).decode(tokens, arrays, cell);
}

void WorksheetHandler::handleFormula(const Record &record)
{
    enum Result {
        Text = 0,
        Boolean = 1,
        Error = 2,
        Empty = 3,
    };
    const Records::Formula stored(record);
    Cell &cell = addCell(record);
    if (stored.isNumber)
        cell.value = {Value::Number, stored.number, QString()};
    else if (stored.resultKind == Boolean)
        cell.value = {Value::Boolean, double(stored.result), QString()};
    else if (stored.resultKind == Error)
        cell.value = {Value::Error, 0, errorText(stored.result)};
    else
        cell.value = {Value::String, 0, QStringLiteral("")};
    m_awaitsText = !stored.isNumber && stored.resultKind == Text;

    RecordReader in(record, Records::Formula::tokens);
    const quint32 tokenBytes = in.u16();
    const QByteArray tokens = in.bytes(tokenBytes);
    const QByteArray arrays = in.bytes(in.bytesLeft());
    m_formulaCell = QPoint(cell.column, cell.row);
    QPoint master;
    if (FormulaDecoder::isPointer(tokens, record.version, &master)) {
        m_pointers.push_back({m_sheet.cells.size() - 1, master});
    } else {
        cell.formula = decode(tokens, arrays, m_formulaCell);
        m_workbook.lostFormulas += cell.formula.isNull();
    }
}

void WorksheetHandler::handleSharedFormula(const Record &record)
{
    RecordReader in(record);
    CommonFormula formula;
    formula.cells = readSmallRange(in);
    in.skip(2);
    const quint32 tokenBytes = in.u16();
    formula.tokens = in.bytes(tokenBytes);
    formula.arrays = in.bytes(in.bytesLeft());
    m_commonFormulas.insert(keyOf(m_formulaCell), formula);
}

void WorksheetHandler::handleArrayFormula(const Record &record)
{
    RecordReader in(record);
    CommonFormula formula;
    formula.kind = CommonFormula::Array;
    formula.cells = readSmallRange(in);
    in.skip(6);
    const quint32 tokenBytes = in.u16();
    formula.tokens = in.bytes(tokenBytes);
    formula.arrays = in.bytes(in.bytesLeft());
    m_commonFormulas.insert(keyOf(m_formulaCell), formula);
}

void WorksheetHandler::handleDataTable(const Record &record)
{
    RecordReader in(record);
    CommonFormula table;
    table.kind = CommonFormula::Table;
    table.cells = readSmallRange(in);
    for (int i = 0; i < 5; ++i)
        table.tableInputs.append(in.u16());
    m_commonFormulas.insert(keyOf(m_formulaCell), table);
}

void WorksheetHandler::resolvePointers()
{
    for (const Pointer &pointer : m_pointers) {
        Cell &cell = m_sheet.cells[pointer.cell];
        const QPoint place(cell.column, cell.row);
        const auto formula = m_commonFormulas.constFind(keyOf(pointer.master));
        if (formula == m_commonFormulas.constEnd()) {
            ++m_workbook.lostFormulas;
            continue;
        }
        if (formula->kind == CommonFormula::Array) {
            if (place != formula->cells.topLeft())
                continue; // is a part of the result
            m_sheet.arrayFormulas.append(formula->cells);
        }
        cell.formula = formula->kind == CommonFormula::Table ? tableFormula(*formula, place) : decode(formula->tokens, formula->arrays, place);
        m_workbook.lostFormulas += cell.formula.isNull();
    }
}

/// What the formula at the table's edge gives with the values of this row and column in place of the input cells.
QString WorksheetHandler::tableFormula(const CommonFormula &table, const QPoint &cell) const
{
    enum Option {
        RowInput = 0x04,
        TwoInputs = 0x08,
    };
    const auto reference = [](int column, int row) {
        return ";[.$" + columnName(column) + '$' + QString::number(row + 1) + ']';
    };
    const int options = table.tableInputs[0];
    const int top = table.cells.top() - 1, left = table.cells.left() - 1;
    if (top < 0 || left < 0)
        return QString();
    const QString first = reference(table.tableInputs[2], table.tableInputs[1]);
    const QString second = reference(table.tableInputs[4], table.tableInputs[3]);
    const QString inRow = reference(cell.x(), top), inColumn = reference(left, cell.y());
    QString arguments;
    if (options & TwoInputs)
        arguments = reference(left, top) + first + inRow + second + inColumn;
    else if (options & RowInput)
        arguments = reference(left, cell.y()) + first + inRow;
    else
        arguments = reference(cell.x(), top) + first + inColumn;
    return "MULTIPLE.OPERATIONS(" + arguments.mid(1) + ')';
}

// Rows, columns and the page

void WorksheetHandler::handleRow(const Record &record)
{
    const Records::Row stored(record);
    if (!stored.isValid())
        return;
    Row row;
    row.row = stored.row;
    row.height = stored.height > 0 ? stored.height / 20.0 : m_sheet.defaultRowHeight;
    row.xf = stored.hasFormat ? int(stored.xf) : -1;
    row.outlineLevel = stored.outlineLevel;
    row.isHidden = stored.isHidden;
    row.isCollapsed = stored.isCollapsed;
    m_sheet.rows.push_back(row);
}

void WorksheetHandler::handleColumns(const Record &record)
{
    const Records::ColInfo stored(record);
    if (!stored.isValid() || stored.first > 0xFF)
        return;
    Columns columns;
    columns.first = stored.first;
    columns.last = std::min(stored.last, 0xFFu);
    columns.width = stored.width > 0 ? columnWidth(stored.width) : m_sheet.defaultColumnWidth;
    columns.xf = stored.xf;
    columns.outlineLevel = stored.outlineLevel;
    columns.isHidden = stored.isHidden || stored.width == 0;
    columns.isCollapsed = stored.isCollapsed;
    m_sheet.columns.push_back(columns);
}

void WorksheetHandler::handleMergedCells(const Record &record)
{
    RecordReader in(record);
    for (int count = in.u16(); count > 0 && in.bytesLeft() >= 8; --count) {
        const int top = in.u16(), bottom = in.u16(), left = in.u16(), right = in.u16();
        const QRect cells(QPoint(left, top), QPoint(std::min(right, 0xFF), bottom));
        if (cells.isValid())
            m_sheet.mergedCells.append(cells);
    }
}

void WorksheetHandler::handleWindow(const Record &record)
{
    const Records::Window2 window(record);
    m_sheet.showsFormulas = window.showsFormulas;
    m_sheet.showsGrid = window.showsGrid;
    m_sheet.showsZeros = window.showsZeros;
    m_sheet.isRightToLeft = window.isRightToLeft;
    m_sheet.showsOutline = window.showsOutline;
    m_sheet.showsPageBreaks = window.showsPageBreaks;
    m_sheet.firstVisibleCell = QPoint(window.leftColumn, window.topRow);
    m_isFrozen = window.isFrozen;
}
}
