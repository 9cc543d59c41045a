// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorksheetHandler.h"

#include "GlobalsHandler.h"
#include "PageRecords.h"
#include "records/RecordTable.h"

#include <algorithm>
#include <cmath>

namespace Brantel
{
namespace
{
// Points per pixel at 96 dpi; the padding is in pixels and belongs to a whole column.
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
    // The name must match exactly. Arial is not in the table and gets the usual width: at 10
    // points a digit is 5.56 points wide.
    const auto known = std::find_if(std::begin(digitWidths), std::end(digitWidths), [&](const DigitWidth &width) { return font.family == width.family; });
    // A single character from U+2E80 on, where the East Asian scripts begin, is enough in the
    // font's name.
    const bool isEastAsian = std::any_of(font.family.begin(), font.family.end(), [](QChar c) { return c.unicode() >= 0x2E80; });
    const double width = known != std::end(digitWidths) ? known->width : (isEastAsian ? eastAsianDigitWidth : usualDigitWidth);
    // The limits keep a font size of zero or a huge one from making columns vanish or explode;
    // defaultColumnWidth() also divides by a number made from this.
    return std::clamp(font.size * width, 1.0, 100.0);
}

// Row in the upper half, column in the lower: row 2, column 3 gives 0x00020003. Both must fit 16
// bits, or different cells would share a key.
quint32 keyOf(const QPoint &cell)
{
    return quint32(cell.y()) << 16 | quint32(cell.x());
}

double numberOf(quint64 bits)
{
    double number;
    std::memcpy(&number, &bits, sizeof number);
    return number;
}

// For all records that name their corners this way. The last row and column belong to the range,
// as QRect's constructor from two points expects.
template<class Stored> QRect rangeOf(const Stored &stored)
{
    return QRect(QPoint(int(stored.firstColumn), int(stored.firstRow)), QPoint(int(stored.lastColumn), int(stored.lastRow)));
}
}

QVector<QRect> cellsOf(const std::vector<CellRange> &ranges)
{
    QVector<QRect> all;
    for (const CellRange &range : ranges) {
        // The last column is cut to 255, the last that a sheet has here. A range that begins
        // behind it, or whose corners are reversed, becomes invalid and is dropped.
        const QRect cells(QPoint(int(range.firstColumn), int(range.firstRow)), QPoint(int(std::min(range.lastColumn, 0xFFu)), int(range.lastRow)));
        if (cells.isValid())
            all.append(cells);
    }
    return all;
}

// The fonts of the workbook must have been read before, since font 0 sets the digit width for all
// columns. Without fonts it is the default one, Arial with 10 points.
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

// The file counts in 1/256 of a digit: 2560 are ten digits, or 55.6 points with Arial 10.
double WorksheetHandler::columnWidth(quint32 characters256) const
{
    return characters256 / 256.0 * m_digitWidth;
}

// Adds the padding and rounds up to a multiple of 8 pixels, then turns the pixels back into digits
// and these into points. With Arial 10 a digit takes 7 pixels, so 8 characters need 61, rounded up
// to 64; 64 / 7 * 5.56 gives about 50.8 points.
double WorksheetHandler::defaultColumnWidth(int characters) const
{
    const double digitPixels = std::max(std::round(m_digitWidth / pointsPerPixel), 1.0);
    return std::ceil((characters * digitPixels + columnPadding) / 8) * 8 / digitPixels * m_digitWidth;
}

// Finishes what needs the whole sheet, so the sheet is complete only when the handler is gone, and
// the sheet, the workbook and the globals must live until then. The old pictures become the
// drawing only when no record brought an OfficeArt one.
WorksheetHandler::~WorksheetHandler()
{
    resolvePointers();
    resolveNotes();
    if (m_sheet.drawing.isEmpty())
        m_sheet.drawing = m_oldDrawing.container();
}

void WorksheetHandler::handleRecord(const Record &record)
{
    enum OldFormula { // some programs still use these numbers
        OldFormula3 = 0x0206,
        OldFormula4 = 0x0406,
    };
    const auto setValue = [this](const auto &stored, Value::Type type, double number, const QString &text = QString()) {
        // Works for each record type with a row, a column and an xfIndex.
        addCell(stored.row, stored.column, stored.xfIndex).value = {type, number, text};
    };
    if (record.type == ViewBeginRecord::id || record.type == ViewEndRecord::id)
        m_isInView = record.type == ViewBeginRecord::id;
    if (m_isInView) // what somebody saved to look at it later is not what the sheet looks like
        return;
    switch (record.type) {
    case ExternCountRecord::id:
    case ExternSheetRecord::id:
    case ExternNameRecord::id:
        return handleOldReferences(record);
    case LabelSSTRecord::id: {
        const auto stored = read<LabelSSTRecord>(record);
        // The text is lost, but the cell stays for the sake of its format.
        if (stored.sstIndex >= quint32(m_workbook.strings.size())) {
            ++m_workbook.lostTexts;
            return setValue(stored, Value::String, 0);
        }
        const Text &text = m_workbook.strings.at(int(stored.sstIndex));
        Cell &cell = addCell(stored.row, stored.column, stored.xfIndex);
        cell.value = {Value::String, 0, text.text};
        // The number is kept only where runs of fonts have to be looked up later; plain text is
        // complete in the cell.
        cell.sharedString = text.runs.isEmpty() ? -1 : int(stored.sstIndex);
        return;
    }
    case NumberRecord::id: {
        const auto stored = read<NumberRecord>(record);
        return setValue(stored, Value::Number, stored.number);
    }
    case RKRecord::id: {
        const auto stored = read<RKRecord>(record);
        return setValue(stored, Value::Number, decodeRk(stored.encodedRK));
    }
    case MulRKRecord::id:
        return handleRKs(record);
    case FormulaRecord::id:
    case OldFormula3:
    case OldFormula4:
        return handleFormula(record);
    case StringRecord::id:
        // The text belongs to the formula cell added last. The flag is set only after a cell was
        // added, so back() exists, and addCell() clears it, so a text that comes after another
        // cell is ignored.
        if (m_awaitsText)
            m_sheet.cells.back().value = {Value::String, 0, read<StringRecord>(record).ustring};
        m_awaitsText = false;
        return;
    case BoolErrRecord::id: {
        const auto stored = read<BoolErrRecord>(record);
        return stored.error ? setValue(stored, Value::Error, 0, errorText(quint8(stored.value))) : setValue(stored, Value::Boolean, stored.value);
    }
    case LabelRecord::id:
    case RStringRecord::id: {
        const auto stored = read<RStringRecord>(record);
        return setValue(stored, Value::String, 0, stored.label);
    }
    case BlankRecord::id: {
        const auto stored = read<BlankRecord>(record);
        // The value stays Empty; the cell is there for its format.
        addCell(stored.row, stored.column, stored.xfIndex);
        return;
    }
    case MulBlankRecord::id:
        return handleBlanks(record);
    case SharedFormulaRecord::id:
        return handleSharedFormula(record);
    case ArrayFormulaRecord::id:
        return handleArrayFormula(record);
    case DataTableRecord::id:
        return handleDataTable(record);
    case RowRecord::id:
        return handleRow(record);
    case ColInfoRecord::id:
        return handleColumns(record);
    case MergedCellsRecord::id:
        return handleMergedCells(record);
    case DefaultRowHeightRecord::id: {
        const auto stored = read<DefaultRowHeightRecord>(record);
        m_sheet.hidesEmptyRows = stored.dyZero;
        // In twentieths of a point: 255 gives 12.75. Zero keeps the height that was set before.
        if (stored.miyRw > 0)
            m_sheet.defaultRowHeight = stored.miyRw / 20.0;
        return;
    }
    case DefaultColWidthRecord::id:
        // This record and StandardWidthRecord set the same field, so the later one in the file
        // wins.
        m_sheet.defaultColumnWidth = defaultColumnWidth(int(read<DefaultColWidthRecord>(record).cchdefColWidth));
        return;
    case StandardWidthRecord::id:
        if (const quint32 width = read<StandardWidthRecord>(record).width)
            m_sheet.defaultColumnWidth = columnWidth(width);
        return;
    case CalcModeRecord::id:
        m_sheet.calculatesItself = read<CalcModeRecord>(record).calcMode != 0;
        return;
    case CalcIterRecord::id:
        m_sheet.iterates = read<CalcIterRecord>(record).iterativeCalcs;
        return;
    case CalcCountRecord::id:
        if (const auto count = read<CalcCountRecord>(record); count.iterCount > 0)
            m_sheet.mostIterations = count.iterCount;
        return;
    case CalcDeltaRecord::id:
        // The comparison also turns away NaN, which would be no usable limit.
        if (const auto delta = read<CalcDeltaRecord>(record); delta.isValid && delta.numDelta >= 0)
            m_sheet.iterationDifference = delta.numDelta;
        return;
    case Window2Record::id:
        return handleWindow(record);
    case SheetExtRecord::id:
        m_sheet.tabColor = m_workbook.color(int(read<SheetExtRecord>(record).icvPlain));
        return;
    case ZoomLevelRecord::id:
        if (const auto zoom = read<ZoomLevelRecord>(record); zoom.numerator > 0 && zoom.denominator > 0)
            m_sheet.zoom = std::clamp(100 * zoom.numerator / zoom.denominator, 10, 400);
        return;
    case PaneRecord::id:
        // Relies on m_isFrozen from the Window2Record before it: the same two numbers are counts
        // of columns and rows in a frozen window, else distances in twips, of which 3000 make 200
        // pixels.
        if (const auto pane = read<PaneRecord>(record); pane.isValid) {
            constexpr int twipsPerPixel = 15;
            const QPoint split(int(pane.columns), int(pane.rows));
            (m_isFrozen ? m_sheet.frozenCells : m_sheet.splitAt) = m_isFrozen ? split : split / twipsPerPixel;
            m_sheet.firstMovingCell = QPoint(int(pane.leftColumn), int(pane.topRow));
        }
        return;
    case CondFmtRecord::id:
        return handleConditionalFormat(record);
    case CFRecord::id:
        return handleCondition(record);
    case AutoFilterInfoRecord::id:
        m_sheet.isFiltered = true;
        return;
    case AutoFilterRecord::id:
        return handleFilter(record);
    case HLinkRecord::id:
        return handleHyperlink(record);
    case DataValidationRecord::id:
        return handleValidation(record);
    case MsoDrawingRecord::id:
        // One drawing may be spread over many records, with those of its objects in between; their
        // bodies joined in file order make up the container.
        m_sheet.drawing.append(reinterpret_cast<const char *>(record.data), int(record.size));
        return;
    case ObjRecord::id:
        return handleObject(record);
    case PictureRecord::id:
        return m_oldDrawing.addPicture(record);
    case TxORecord::id:
        return handleObjectText(record);
    case NoteRecord::id:
        return handleNote(record);
    case BkHimRecord::id:
        return handleBackground(record);
    case ProtectRecord::id:
        m_sheet.protection.isOn = read<ProtectRecord>(record).locked;
        return;
    case PasswordRecord::id:
        m_sheet.protection.passwordSum = quint16(read<PasswordRecord>(record).wPassword);
        return;
    case FeatHdrRecord::id:
        return handleFeature(record);
    default:
        readPageRecord(record, m_sheet.page);
    }
}

void WorksheetHandler::handleOldReferences(const Record &record)
{
    // Only in this version does a sheet bring its own table of references for its formulas; in
    // others these records are ignored here.
    if (record.version != Biff5)
        return;
    if (record.type == ExternCountRecord::id)
        m_references.books.clear(); // those of the globals are for names only
    else if (record.type == ExternSheetRecord::id)
        readExternSheet(record, m_references);
    else
        readExternName(record, m_references);
}

// The reference is valid only until the next cell is added, as the vector may move its contents.
// Columns are cut to 8 bits, so callers that count columns up must stop at 255 themselves.
Cell &WorksheetHandler::addCell(quint32 row, quint32 column, quint32 xf)
{
    m_awaitsText = false;
    Cell cell;
    cell.row = int(row);
    cell.column = column & 0xFF;
    cell.xf = quint16(xf);
    m_sheet.cells.push_back(std::move(cell));
    return m_sheet.cells.back();
}

void WorksheetHandler::handleRKs(const Record &record)
{
    const auto stored = read<MulRKRecord>(record);
    quint32 column = stored.firstColumn;
    for (const RKCell &cell : stored.cells) {
        // Column 256 would wrap to 0 in addCell() and put a second cell there.
        if (column > 0xFF)
            break;
        addCell(stored.row, column++, cell.xfIndex).value = {Value::Number, decodeRk(cell.encodedRK), QString()};
    }
}

void WorksheetHandler::handleBlanks(const Record &record)
{
    const auto stored = read<MulBlankRecord>(record);
    quint32 column = stored.firstColumn;
    for (const Number16 &xfIndex : stored.xfIndexes) {
        if (column > 0xFF)
            break;
        addCell(stored.row, column++, xfIndex.value);
    }
}

// Formulas

QString WorksheetHandler::decode(const QByteArray &tokens, const QByteArray &arrays, const QPoint &cell) const
{
    // `cell` is where the formula stands, from which relative references are resolved.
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
    const auto stored = read<FormulaRecord>(record);
    // Upper 16 bits of 0xFFFF, a NaN as a double, mark a result that is no number. Then the lowest
    // byte is its kind and the third its value: 0xFFFF000000010001 is a Boolean, true.
    const bool isNumber = stored.result >> 48 != 0xFFFF;
    const auto kind = quint8(stored.result), result = quint8(stored.result >> 16);
    Cell &cell = addCell(stored.row, stored.column, stored.xfIndex);
    if (isNumber)
        cell.value = {Value::Number, numberOf(stored.result), QString()};
    else if (kind == Boolean)
        cell.value = {Value::Boolean, double(result), QString()};
    else if (kind == Error)
        cell.value = {Value::Error, 0, errorText(result)};
    else
        cell.value = {Value::String, 0, QStringLiteral("")};
    // Must follow addCell(), which clears the flag. Only a Text result has its characters in a
    // StringRecord to come; an Empty one stays an empty string.
    m_awaitsText = !isNumber && kind == Text;

    // Shared formulas, array formulas and data tables that follow are filed under this cell.
    m_formulaCell = QPoint(cell.column, cell.row);
    QPoint master;
    if (FormulaDecoder::isPointer(stored.tokens, record.version, &master)) {
        // The formula it points to may come later in the file, so it is looked up at the end. An
        // index is stored because references to cells do not survive the growth of the vector.
        m_pointers.push_back({m_sheet.cells.size() - 1, master});
    } else {
        cell.formula = decode(stored.tokens, stored.arrays, m_formulaCell);
        // A null string means that decoding failed, and counts as one; the cell still has its
        // result.
        m_workbook.lostFormulas += cell.formula.isNull();
    }
}

void WorksheetHandler::handleSharedFormula(const Record &record)
{
    const auto stored = read<SharedFormulaRecord>(record);
    // The key is the formula cell before this record, which pointers name as their master, and not
    // the corner of the range.
    m_commonFormulas.insert(keyOf(m_formulaCell), {CommonFormula::Shared, rangeOf(stored), stored.tokens, stored.arrays});
}

void WorksheetHandler::handleArrayFormula(const Record &record)
{
    const auto stored = read<ArrayFormulaRecord>(record);
    m_commonFormulas.insert(keyOf(m_formulaCell), {CommonFormula::Array, rangeOf(stored), stored.tokens, stored.arrays});
}

void WorksheetHandler::handleDataTable(const Record &record)
{
    const auto stored = read<DataTableRecord>(record);
    // Tokens and arrays stay empty, as tableFormula() builds the text from the input cells alone.
    CommonFormula table{CommonFormula::Table, rangeOf(stored)};
    table.hasRowInput = stored.rowInput;
    table.hasTwoInputs = stored.rowColTable;
    table.firstInput = QPoint(int(stored.inputColumn1), int(stored.inputRow1));
    table.secondInput = QPoint(int(stored.inputColumn2), int(stored.inputRow2));
    m_commonFormulas.insert(keyOf(m_formulaCell), table);
}

void WorksheetHandler::resolvePointers()
{
    for (const Pointer &pointer : m_pointers) {
        Cell &cell = m_sheet.cells[pointer.cell];
        const QPoint place(cell.column, cell.row);
        const auto formula = m_commonFormulas.constFind(keyOf(pointer.master));
        if (formula == m_commonFormulas.constEnd()) {
            // Without a common formula the cell keeps the result that the file has for it.
            ++m_workbook.lostFormulas;
            continue;
        }
        if (formula->kind == CommonFormula::Array) {
            // Only the top left cell carries an array formula and adds its range; the others keep
            // their results and do not count as lost.
            if (place != formula->cells.topLeft())
                continue; // is a part of the result
            m_sheet.arrayFormulas.append(formula->cells);
        }
        // Decoded anew for each cell, so that the relative references of a shared formula move
        // along with it.
        cell.formula = formula->kind == CommonFormula::Table ? tableFormula(*formula, place) : decode(formula->tokens, formula->arrays, place);
        m_workbook.lostFormulas += cell.formula.isNull();
    }
}

/// What the formula at the table's edge gives with the values of this row and column in place of the input cells.
QString WorksheetHandler::tableFormula(const CommonFormula &table, const QPoint &cell) const
{
    // Each reference brings its own leading semicolon, so they can simply be strung together; the
    // first one is cut off at the end. Rows count from 0 here but from 1 in the text.
    const auto reference = [](int column, int row) {
        return ";[.$" + columnName(column) + '$' + QString::number(row + 1) + ']';
    };
    // The formulas and the values to put in stand one row above and one column left of the
    // results. A table at the sheet's edge has no room for them; the null string makes the caller
    // count a lost formula.
    const int top = table.cells.top() - 1, left = table.cells.left() - 1;
    if (top < 0 || left < 0)
        return QString();
    const QString first = reference(table.firstInput.x(), table.firstInput.y());
    const QString second = reference(table.secondInput.x(), table.secondInput.y());
    const QString inRow = reference(cell.x(), top), inColumn = reference(left, cell.y());
    // For the table B2:D4 with the inputs F1 and F2, cell C3 gets
    // [.$A$1];[.$F$1];[.$C$1];[.$F$2];[.$A$3]. With one input, the formula is at the left edge of
    // the cell's row for a row input, [.$A$3], and else at the top of its column, [.$C$1].
    QString arguments;
    if (table.hasTwoInputs)
        arguments = reference(left, top) + first + inRow + second + inColumn;
    else if (table.hasRowInput)
        arguments = reference(left, cell.y()) + first + inRow;
    else
        arguments = reference(cell.x(), top) + first + inColumn;
    return "MULTIPLE.OPERATIONS(" + arguments.mid(1) + ')';
}

// Rows, columns and the page

void WorksheetHandler::handleRow(const Record &record)
{
    const auto stored = read<RowRecord>(record);
    if (!stored.isValid)
        return;
    Row row;
    row.row = int(stored.row);
    // Uses the default known so far, so DefaultRowHeightRecord has to come before the rows. A
    // stored height of 300 is 15 points.
    row.height = stored.height > 0 && !stored.hasUsualHeight ? stored.height / 20.0 : m_sheet.defaultRowHeight;
    row.xf = stored.hasFormat ? int(stored.xfIndex) : -1;
    row.outlineLevel = int(stored.outlineLevel);
    // A height of 0 hides the row unless it is flagged as usual; the row still gets the default
    // height, for when it is shown again.
    row.isHidden = stored.hidden || (stored.height == 0 && !stored.hasUsualHeight);
    row.isCollapsed = stored.collapsed;
    m_sheet.rows.push_back(row);
}

void WorksheetHandler::handleColumns(const Record &record)
{
    const auto stored = read<ColInfoRecord>(record);
    // Ranges that begin behind column 255 are dropped; those that only end there are cut below.
    if (!stored.isValid || stored.firstColumn > 0xFF)
        return;
    Columns columns;
    columns.first = int(stored.firstColumn);
    columns.last = int(std::min(stored.lastColumn, 0xFFu));
    // A width of 0 means hidden, and the default width is stored in its place.
    columns.width = stored.width > 0 ? columnWidth(stored.width) : m_sheet.defaultColumnWidth;
    columns.xf = int(stored.xfIndex);
    columns.outlineLevel = int(stored.outlineLevel);
    columns.isHidden = stored.hidden || stored.width == 0;
    columns.isCollapsed = stored.collapsed;
    m_sheet.columns.push_back(columns);
}

void WorksheetHandler::handleMergedCells(const Record &record)
{
    // Added to the list, since a sheet can have several of these records.
    m_sheet.mergedCells += cellsOf(read<MergedCellsRecord>(record).ranges);
}

void WorksheetHandler::handleFeature(const Record &record)
{
    enum {
        SheetProtection = 2,
    };
    const auto stored = read<FeatHdrRecord>(record);
    // The same record type also serves other features, whose data must not be taken for
    // permissions.
    if (!stored.isValid || stored.feature != SheetProtection)
        return;
    // Only the exceptions are set here; whether the sheet is protected at all comes from
    // ProtectRecord.
    Protection &protection = m_sheet.protection;
    protection.selectsLocked = stored.selectsLocked;
    protection.selectsUnlocked = stored.selectsUnlocked;
    protection.insertsColumns = stored.insertsColumns;
    protection.insertsRows = stored.insertsRows;
    protection.deletesColumns = stored.deletesColumns;
    protection.deletesRows = stored.deletesRows;
}

void WorksheetHandler::handleWindow(const Record &record)
{
    const auto window = read<Window2Record>(record);
    m_sheet.showsFormulas = window.fDspFmlaRt;
    m_sheet.showsGrid = window.fDspGridRt;
    m_sheet.showsZeros = window.fDspZerosRt;
    m_sheet.showsHeaders = window.fDspRwColRt;
    m_sheet.isRightToLeft = window.fRightToLeft;
    m_sheet.showsOutline = window.fDspGuts;
    m_sheet.showsPageBreaks = window.fSLV;
    m_sheet.firstVisibleCell = QPoint(int(window.colLeft), int(window.rwTop));
    // Decides how a PaneRecord after this one is read.
    m_isFrozen = window.fFrozenRt;
}
}
