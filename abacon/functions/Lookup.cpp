// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include "Cell.h"
#include "CellStorage.h"
#include "ColumnIndex.h"
#include "Formula.h"
#include "FormulaSources.h"
#include "Limits.h"
#include "Map.h"
#include "Sheet.h"
#include "TextOrder.h"
#include "ValueStorage.h"

#include <QRegularExpression>

#include <algorithm>

namespace Orvanta::Abacon::Functions
{
// Searching

namespace
{
/**
 * A row or a column of an array, searched for a value. As with criteria, the case of letters never counts.
 */
class Line
{
public:
    Line(const Value &array, bool isRow, unsigned index = 0)
        : m_array(array)
        , m_isRow(isRow)
        , m_index(index)
        , m_length(int(isRow ? array.columns() : array.rows()))
    {
    }

    /// A range of one row or column.
    explicit Line(const Value &array)
        : Line(array, array.rows() < array.columns()) { }

    Value at(int position) const { return m_isRow ? m_array.element(unsigned(position), m_index) : m_array.element(m_index, unsigned(position)); }

    /// The first position that holds the value; −1 if there is none.
    int find(const Call &call, const Value &wanted) const
    {
        if (wanted.isEmpty())
            return -1;
        const Condition condition = wanted.isString() ? call.calc->textCondition(wanted.asString()) : Condition();
        const bool isPattern = !condition.pattern.pattern().isEmpty();
        const auto isFound = [&](int position) {
            return isPattern ? call.calc->matches(condition, at(position)) : isEqual(position, wanted);
        };
        if (const auto places = isPattern ? std::nullopt : candidates(wanted)) {
            const auto found = std::find_if(places->begin(), places->end(), isFound);
            return found == places->end() ? -1 : *found;
        }
        int position = 0;
        while (position < m_length && !isFound(position))
            ++position;
        return position < m_length ? position : -1;
    }

    /// The last position of a sorted line whose value is not behind the wanted one; −1 if there is none.
    /// People also search what isn't sorted, and other programs answer by the same steps.
    int findSorted(const Value &wanted, bool descending = false) const
    {
        if (wanted.isEmpty())
            return -1;
        const QVector<int> places = placesLike(wanted);
        const auto order = [&](int place) { return descending ? compare(wanted, at(places.at(place))) : compare(at(places.at(place)), wanted); };
        int first = 0;
        int end = places.size();
        while (first < end) {
            const int middle = (first + end - 1) / 2;
            const int middleOrder = order(middle);
            if (middleOrder == 0) {
                for (first = middle + 1; first < end && order(first) == 0; ++first) { }
                break;
            }
            (middleOrder < 0 ? first : end) = middleOrder < 0 ? middle + 1 : middle;
        }
        const int found = first > 0 ? places.at(first - 1) : -1;
        if (!wanted.isString() || isEqual(found, wanted))
            return found;
        const int equal = findLastEqual(wanted);
        return equal >= 0 && codeOrder(places).isKept(descending) ? equal : found;
    }

private:
    const ColumnIndex *indexFor(const Value &wanted) const
    {
        return m_isRow || !(wanted.isString() || wanted.isNumber()) ? nullptr : m_array.columnIndex(m_index);
    }

    /// Where values of the same kind stand: blanks, errors and other kinds take no part in an order.
    QVector<int> placesLike(const Value &wanted) const
    {
        if (const ColumnIndex *index = indexFor(wanted))
            return wanted.isString() ? index->textRows() : index->numberRows();
        QVector<int> places;
        for (int i = 0; i < m_length; ++i) {
            if (isSameKind(at(i), wanted))
                places.append(i);
        }
        return places;
    }

    /// Where an equal value may stand, if that is known without a look at each.
    std::optional<QVector<int>> candidates(const Value &wanted) const
    {
        const ColumnIndex *index = indexFor(wanted);
        if (!index)
            return std::nullopt;
        return wanted.isString() ? index->rowsOf(wanted.asString()) : index->rowsOf(wanted.asFloat());
    }

    int findLastEqual(const Value &wanted) const
    {
        if (const auto places = candidates(wanted)) {
            const auto found = std::find_if(places->rbegin(), places->rend(), [&](int position) { return isEqual(position, wanted); });
            return found == places->rend() ? -1 : *found;
        }
        int position = m_length - 1;
        while (position >= 0 && !isEqual(position, wanted))
            --position;
        return position;
    }

    /// Programs sort texts differently. In what is sorted at all, the very text is found.
    CodeOrder codeOrder(const QVector<int> &textPlaces) const
    {
        if (const ColumnIndex *const index = m_isRow ? nullptr : m_array.columnIndex(m_index))
            return index->codeOrder();
        CodeOrder order;
        for (const int place : textPlaces)
            order.add(at(place).asString());
        return order;
    }

    bool isEqual(int position, const Value &wanted) const
    {
        const Value value = position < 0 ? Value() : at(position);
        return isSameKind(value, wanted) && value.compare(wanted, Qt::CaseInsensitive) == 0;
    }

    static int compare(const Value &a, const Value &b)
    {
        return a.isString() && b.isString() ? compareTexts(a.asString(), b.asString()) : a.compare(b);
    }

    static bool isSameKind(const Value &a, const Value &b) { return a.type() == b.type() || (a.isNumber() && b.isNumber()); }

    const Value &m_array;
    bool m_isRow;
    unsigned m_index;
    int m_length;
};
}

/// Nothing between two semicolons is searched as 0; what a blank cell holds is nowhere.
static Value searched(const Call &call, const Value &value)
{
    return call.isLeftOut(0) ? Value(0) : value;
}

/// VLOOKUP and HLOOKUP: searches the first column (or row) and answers from another one.
template<bool isHorizontal>
static Value lookUp(const Call &call, Value wanted, Range table, int index, std::optional<bool> isSorted)
{
    const int lines = int(isHorizontal ? table.value.rows() : table.value.columns());
    if (index < 1)
        return Value::errorVALUE();
    if (index > lines)
        return Value::errorREF();
    const Line keys(table.value, isHorizontal);
    const bool looksAtAll = isSorted.value_or(true);
    const int position = looksAtAll ? keys.findSorted(searched(call, wanted)) : keys.find(call, searched(call, wanted));
    if (call.extra && call.extra->read && call.region(1).isContiguous()) { // else it reads all
        const int length = int(isHorizontal ? table.value.columns() : table.value.rows());
        const int count = looksAtAll || position < 0 ? length : position + 1;
        Sheet *const sheet = call.region(1).firstSheet();
        const QPoint corner = call.region(1).firstRange().topLeft();
        *call.extra->read = {{sheet, QRect(corner, isHorizontal ? QSize(count, 1) : QSize(1, count))}};
        if (position >= 0)
            call.extra->read->append({sheet, QRect(corner + (isHorizontal ? QPoint(position, index - 1) : QPoint(index - 1, position)), QSize(1, 1))});
    }
    if (position < 0)
        return Value::errorNA();
    const Value found = Line(table.value, isHorizontal, unsigned(index - 1)).at(position);
    return found.isEmpty() ? Value(0) : found;
}

static Value lookUpLine(const Call &call, Value wanted, Range keys, std::optional<Range> results)
{
    const Value &table = keys.value;
    const bool isRow = table.rows() < table.columns();
    const int position = Line(table, isRow).findSorted(searched(call, wanted));
    if (position < 0)
        return Value::errorNA();
    if (results)
        return Line(results->value).at(position);
    return Line(table, isRow, (isRow ? table.rows() : table.columns()) - 1).at(position);
}

static Value match(const Call &call, Value wanted, Range range, std::optional<int> order)
{
    if (range.value.rows() > 1 && range.value.columns() > 1)
        return Value::errorNA();
    const Line line(range.value);
    const int type = order.value_or(call.isLeftOut(2) ? 0 : 1);
    const bool isPattern = wanted.isString() && (wanted.asString().contains('*') || wanted.asString().contains('?')); // patterns have no place in an order
    const int position = type == 0 || isPattern ? line.find(call, searched(call, wanted)) : line.findSorted(searched(call, wanted), type < 0);
    return position < 0 ? Value::errorNA() : Value(position + 1);
}

// References

/// What stands in some cells, and the reference to them as well.
static Value cells(const Call &call, const QRect &rect, Sheet *sheet)
{
    if (!sheet || rect.left() < 1 || rect.top() < 1 || rect.right() > lastColumn || rect.bottom() > lastRow || rect.isEmpty())
        return Value::errorREF();
    const Region region(rect, sheet);
    call.extra->result = region;
    return rect.size() == QSize(1, 1) ? Cell(sheet, rect.topLeft()).value() : sheet->cellStorage()->valueRegion(region);
}

static Value arrayPart(const Value &array, const QRect &part)
{
    if (part.size() == QSize(1, 1))
        return array.element(unsigned(part.left()), unsigned(part.top()));
    ValueStorage elements;
    for (int row = 0; row < part.height(); ++row) {
        for (int column = 0; column < part.width(); ++column)
            elements.insert(column + 1, row + 1, array.element(unsigned(part.left() + column), unsigned(part.top() + row)));
    }
    return Value(elements, part.size());
}

/// Row or column 0 stands for all of them.
static Value index(const Call &call, Range range, std::optional<int> row, std::optional<int> column, std::optional<int> area)
{
    const Region region = call.region(0);
    const QVector<QRect> areas = region.rects();
    if (area.value_or(1) < 1 || area.value_or(1) > qMax(1, areas.count()))
        return Value::errorREF();
    const QRect cellRect = areas.value(area.value_or(1) - 1);
    const int rows = areas.isEmpty() ? int(range.value.rows()) : cellRect.height();
    const int columns = areas.isEmpty() ? int(range.value.columns()) : cellRect.width();

    int wantedRow = row.value_or(0);
    int wantedColumn = column.value_or(0);
    if (rows == 1 && !column && call.args.count() < 3) // a single row is counted by columns
        std::swap(wantedRow, wantedColumn);
    if (wantedRow < 0 || wantedColumn < 0 || wantedRow > rows || wantedColumn > columns)
        return Value::errorREF();
    const QRect part(qMax(0, wantedColumn - 1), qMax(0, wantedRow - 1), wantedColumn == 0 ? columns : 1, wantedRow == 0 ? rows : 1);
    if (areas.isEmpty())
        return arrayPart(range.value, part);
    if (call.extra->read)
        call.extra->read->clear(); // who takes the reference reads it
    return cells(call, part.translated(cellRect.topLeft()), region.firstSheet());
}

static Value offset(const Call &call, Range, int rows, int columns, std::optional<int> height, std::optional<int> width)
{
    const auto within = [](int lines) { return qBound(-2 * lastRow, lines, 2 * lastRow); }; // what lies beyond is none anyway
    const Region region = call.region(0);
    if (region.isEmpty())
        return Value::errorVALUE();
    const QRect start = region.firstRange();
    const QRect rect(start.left() + within(columns), start.top() + within(rows), within(width.value_or(start.width())), within(height.value_or(start.height())));
    return cells(call, rect, region.firstSheet());
}

/// "R2C3" or "R2C3:R4C5"; "R[1]C[-1]" counts from the formula's cell.
static QRect fromRowColumnText(const Call &call, const QString &text)
{
    const int colon = text.indexOf(':');
    if (colon >= 0) {
        const QRect first = fromRowColumnText(call, text.left(colon));
        const QRect last = fromRowColumnText(call, text.mid(colon + 1));
        return first.isNull() || last.isNull() ? QRect() : first | last;
    }
    static const QRegularExpression pattern("^R(\\[?)(-?\\d*)\\]?C(\\[?)(-?\\d*)\\]?$", QRegularExpression::CaseInsensitiveOption);
    const QRegularExpressionMatch match = pattern.match(text);
    if (!match.hasMatch())
        return QRect();
    const auto coordinate = [&](int group, int own) {
        const QString number = match.captured(group + 1);
        return number.isEmpty() ? own : number.toInt() + (match.captured(group).isEmpty() ? 0 : own);
    };
    return QRect(coordinate(3, call.extra->column), coordinate(1, call.extra->row), 1, 1);
}

static Value indirect(const Call &call, QString text, std::optional<bool> isUsualStyle)
{
    Sheet *sheet = call.extra ? call.extra->sheet : nullptr;
    if (!sheet)
        return Value::errorREF();
    if (!isUsualStyle.value_or(true)) {
        Sheet *const named = Region(QString(), sheet->map()).filterSheetName(text);
        return cells(call, fromRowColumnText(call, text), named ? named : sheet);
    }
    const Region region(text, sheet->map(), sheet);
    return region.isValid() && region.isContiguous() ? cells(call, region.firstRange(), region.firstSheet()) : Value::errorREF();
}

static Value address(const Call &call, int row, int column, std::optional<int> kind, std::optional<bool> isUsualStyle, std::optional<QString> sheet)
{
    constexpr int kinds = 4; // 5 to 8 are the same again
    if (row < 1 || column < 1 || row > lastRow || column > lastColumn || kind.value_or(1) < 1 || kind.value_or(1) > 2 * kinds)
        return Value::errorVALUE();
    const int fixed = (kind.value_or(1) - 1) % kinds + 1;
    const bool isRowFixed = fixed <= 2;
    const bool isColumnFixed = fixed % 2 == 1;
    const bool isUsual = isUsualStyle.value_or(true) || call.isLeftOut(3);
    const char sign = isUsual ? '.' : '!'; // as INDIRECT reads it in other programs, too
    const QString prefix = sheet && !sheet->isEmpty() ? Region::quotedSheetName(*sheet) + sign : QString();
    if (isUsual)
        return Value(QString(prefix + (isColumnFixed ? "$" : "") + Cell::columnName(uint(column)) + (isRowFixed ? "$" : "") + QString::number(row)));
    const auto coordinate = [](int number, bool isFixed) { return isFixed ? QString::number(number) : '[' + QString::number(number) + ']'; };
    return Value(QString(prefix + 'R' + coordinate(row, isRowFixed) + 'C' + coordinate(column, isColumnFixed)));
}

/// The cells that the formula fills: several if it is an array formula.
static QRect ownCells(const Call &call)
{
    const FuncExtra &own = *call.extra;
    return own.sheet && own.row > 0 ? Cell(own.sheet, own.column, own.row).lockedCells() : QRect(own.column, own.row, 1, 1);
}

/// The numbers of the rows or columns of a reference, or those of the formula's own cells.
static Value positions(const Call &call, bool rows)
{
    const QRect rect = call.args.isEmpty() ? ownCells(call) : call.region(0).firstRange();
    if (rect.isNull())
        return Value::errorVALUE();
    const int count = rows ? rect.height() : rect.width();
    const int first = rows ? rect.top() : rect.left();
    if (count == 1)
        return Value(first);
    ValueStorage numbers;
    for (int i = 0; i < count; ++i)
        numbers.insert(rows ? 1 : i + 1, rows ? i + 1 : 1, Value(first + i));
    return Value(numbers, rows ? QSize(1, count) : QSize(count, 1));
}

static Value row(const Call &call, std::optional<Range>)
{
    return positions(call, true);
}

static Value column(const Call &call, std::optional<Range>)
{
    return positions(call, false);
}

static int rows(const Call &call, Range range)
{
    return call.isReference(0) ? call.region(0).firstRange().height() : int(range.value.rows());
}

static int columns(const Call &call, Range range)
{
    return call.isReference(0) ? call.region(0).firstRange().width() : int(range.value.columns());
}

static Value areas(const Call &call, Range)
{
    const int count = call.region(0).rects().count();
    return count == 0 ? Value::errorVALUE() : Value(count);
}

/// Of a reference, of a sheet's name, or of the formula
static Value sheet(const Call &call, std::optional<Range> place)
{
    Sheet *sheet = call.isReference(0) ? call.region(0).firstSheet() : call.extra->sheet;
    if (sheet && place && !call.isReference(0))
        sheet = sheet->map()->findSheet(place->value.asString());
    return sheet ? Value(sheet->map()->sheetList().indexOf(sheet) + 1) : Value::errorNA();
}

static Value sheets(const Call &call, std::optional<Range>)
{
    if (call.isReference(0))
        return Value(call.region(0).rects().count());
    return call.extra->sheet ? Value(call.extra->sheet->map()->count()) : Value::errorNA();
}

static Value transpose(Range range)
{
    QVector<QPoint> filled; // a range may be a whole sheet
    for (unsigned i = 0; i < range.value.count(); ++i)
        filled.append(range.value.elementPosition(i));
    std::stable_sort(filled.begin(), filled.end(), [](const QPoint &a, const QPoint &b) { return a.x() < b.x(); });
    ValueStorage elements;
    for (const QPoint &position : qAsConst(filled))
        elements.insert(position.y() + 1, position.x() + 1, range.value.element(unsigned(position.x()), unsigned(position.y())));
    return Value(elements, QSize(int(range.value.rows()), int(range.value.columns())));
}

static Value hyperlink(Value address, std::optional<Value> text)
{
    return text ? *text : address;
}

/// The result of another formula, as if the replaced cells held what other cells hold.
static Value multipleOperations(const Call &call, Range, Range, Range, std::optional<Range>, std::optional<Range>)
{
    const auto cell = [&](int argument) {
        const Region region = call.region(argument);
        return region.isEmpty() ? Cell() : Cell(region.firstSheet(), region.firstRange().topLeft());
    };
    CellIndirection replacements;
    for (int i = 1; i + 1 < call.args.count(); i += 2)
        replacements.insert(cell(i), cell(i + 1));
    const Cell formula = cell(0);
    const auto isMissing = [](const Cell &replacement) { return replacement.isNull(); };
    if (formula.isNull() || replacements.contains(Cell()) || std::any_of(replacements.cbegin(), replacements.cend(), isMissing))
        return Value::errorVALUE();
    return formula.isFormula() ? formula.formula().eval(replacements) : replacements.value(formula, formula).value();
}

static Value noPivotData(QVector<Range>)
{
    return Value::errorREF();
}

Table lookupFunctions()
{
    return {
        entry<address>("ADDRESS"),
        entry<areas>("AREAS", TakesPlaces),
        entry<column>("COLUMN", TakesPlaces),
        entry<columns>("COLUMNS", TakesPlaces),
        entry<noPivotData>("GETPIVOTDATA"),
        entry<lookUp<true>>("HLOOKUP", CalculatesArrays),
        entry<hyperlink>("HYPERLINK"),
        entry<index>("INDEX", CalculatesArrays),
        entry<indirect>("INDIRECT", IsVolatile),
        entry<lookUpLine>("LOOKUP", CalculatesArrays),
        entry<match>("MATCH", CalculatesArrays),
        entry<multipleOperations>("MULTIPLE.OPERATIONS", IsVolatile),
        entry<offset>("OFFSET", IsVolatile | TakesFirstPlace),
        entry<row>("ROW", TakesPlaces),
        entry<rows>("ROWS", TakesPlaces),
        entry<sheet>("SHEET", TakesPlaces),
        entry<sheets>("SHEETS", TakesPlaces),
        entry<transpose>("TRANSPOSE", CalculatesArrays),
        entry<lookUp<false>>("VLOOKUP", CalculatesArrays),
    };
}
}
