// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueCalc.h"

#include "Cell.h"
#include "CellStorage.h"
#include "Region.h"
#include "Sheet.h"

#include <QPoint>

#include <algorithm>

namespace Orvanta::Abacon
{
/// The values beside a checked range: as many cells, beginning at `start`.
static Value valuesBeside(const Cell &start, const Value &checkRange)
{
    const QRect area(start.column(), start.row(), int(checkRange.columns()), int(checkRange.rows()));
    return start.sheet()->cellStorage()->valueRegion(Region(area, start.sheet()));
}

namespace
{
/**
 * Ranges of the same shape, each with its condition. A position matches where all conditions hold.
 */
struct Criteria {
    ValueCalc *calc;
    QList<Value> ranges;
    QList<Condition> conditions;

    bool match(const QPoint &position) const
    {
        for (int i = 0; i < ranges.count(); ++i) {
            if (!calc->matches(conditions.at(i), ranges.at(i).element(unsigned(position.x()), unsigned(position.y()))))
                return false;
        }
        return true;
    }

    /// The rows to look at, where one of the conditions knows them.
    std::optional<QVector<int>> candidates() const
    {
        std::optional<QVector<int>> rows;
        for (int i = 0; i < ranges.count() && !rows; ++i)
            rows = calc->candidates(conditions.at(i), ranges.at(i));
        return rows;
    }

    /// An error in place of a range, else an empty value.
    Value error() const
    {
        const auto error = std::find_if(ranges.cbegin(), ranges.cend(), [](const Value &range) { return range.isError(); });
        return error == ranges.cend() ? Value() : *error;
    }
};

struct Total {
    Value sum = Value(0);
    int count = 0;
};
}

/// Adds up the numbers at matching positions; an error among them is the sum.
static Total total(const Value &values, const Criteria &criteria)
{
    if (values.isError() || criteria.error().isError())
        return {values.isError() ? values : criteria.error(), 0};
    Total total;
    const auto add = [&](const Value &value, const QPoint &position) {
        if ((value.isNumber() || value.isError()) && criteria.match(position)) {
            total.sum = criteria.calc->add(total.sum, value);
            ++total.count;
        }
    };
    if (const auto rows = criteria.candidates()) {
        for (int row : *rows) {
            if (unsigned(row) < values.rows())
                add(values.element(0, unsigned(row)), QPoint(0, row));
        }
        return total;
    }
    for (unsigned i = 0; i < values.count(); ++i)
        add(values.element(i), values.elementPosition(i));
    return total;
}

Value ValueCalc::sumIf(const Cell &sumStart, const Value &checkRange, const Condition &condition)
{
    return total(valuesBeside(sumStart, checkRange), {this, {checkRange}, {condition}}).sum;
}

Value ValueCalc::averageIf(const Cell &averageStart, const Value &checkRange, const Condition &condition)
{
    const Total found = total(valuesBeside(averageStart, checkRange), {this, {checkRange}, {condition}});
    return div(found.sum, found.count);
}

Value ValueCalc::sumIfs(const Cell &, const QList<Value> &ranges, const QList<Condition> &conditions, float limit)
{
    return total(ranges.value(0), {this, ranges.mid(1, int(limit)), conditions}).sum;
}

Value ValueCalc::averageIfs(const Cell &, const QList<Value> &ranges, const QList<Condition> &conditions, float limit)
{
    const Total found = total(ranges.value(0), {this, ranges.mid(1, int(limit)), conditions});
    return div(found.sum, found.count);
}

Value ValueCalc::countIfs(const Cell &, const QList<Value> &ranges, const QList<Condition> &conditions, float limit)
{
    const Criteria criteria{this, ranges.mid(0, int(limit) + 1), conditions};
    if (criteria.error().isError())
        return criteria.error();

    const unsigned rows = ranges.value(0).rows();
    const unsigned columns = ranges.value(0).columns();
    int count = 0;

    if (const auto candidates = criteria.candidates()) {
        for (int row : *candidates)
            count += unsigned(row) < rows && criteria.match(QPoint(0, row));
        return Value(count);
    }

    // Where a condition doesn't hold for blanks, only the stored elements of its range can match.
    for (int i = 0; i < criteria.ranges.count(); ++i) {
        const Value &range = criteria.ranges.at(i);
        if (!range.isArray() || matches(conditions.at(i), Value::empty()))
            continue;
        for (unsigned element = 0; element < range.count(); ++element) {
            const QPoint position = range.elementPosition(element);
            const bool isInside = unsigned(position.x()) < columns && unsigned(position.y()) < rows;
            count += isInside && criteria.match(position);
        }
        return Value(count);
    }

    constexpr quint64 mostPositions = 1 << 24;
    if (quint64(rows) * columns > mostPositions)
        return Value::errorVALUE();
    for (unsigned row = 0; row < rows; ++row) {
        for (unsigned column = 0; column < columns; ++column)
            count += criteria.match(QPoint(int(column), int(row)));
    }
    return Value(count);
}
}
