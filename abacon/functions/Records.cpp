// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Tables.h"

#include <cmath>

namespace Orvanta::Abacon::Functions
{
namespace
{
/**
 * A table with its headings in the first row, and criteria below headings of their own: those in a
 * row must all hold, and one row of them is enough.
 */
class Records
{
public:
    // Keeps references to the call and to the values of both ranges, so these must outlive the
    // object, as they do in ofRecords().
    Records(const Call &call, const Range &table, const Value &field, const Range &criteria)
        : m_call(call)
        , m_table(table.value)
        , m_criteria(criteria.value)
        , m_field(column(field))
    {
    }

    // To be asked before values(), which uses the columns found without checking them again.
    bool isValid() const { return (m_field >= 0 || m_isAnyField) && !hasUnknownCriterion(); }

    /// The field's values in all records that match; 1 for each record if no field is named.
    QVector<Value> values() const
    {
        const QVector<QVector<Test>> alternatives = tests();
        QVector<Value> values;
        // Row 0 has the headings, so records start at 1.
        for (unsigned row = 1; row < m_table.rows(); ++row) {
            const auto matches = [&](const QVector<Test> &tests) {
                return std::all_of(tests.cbegin(), tests.cend(), [&](const Test &test) {
                    return m_call.calc->matches(test.condition, m_table.element(unsigned(test.column), row));
                });
            };
            // Without a row below the criteria's headings there is no alternative, and no record
            // matches.
            if (std::any_of(alternatives.cbegin(), alternatives.cend(), matches))
                values.append(m_isAnyField ? Value(1) : m_table.element(unsigned(m_field), row));
        }
        return values;
    }

private:
    struct Test {
        int column;
        Condition condition;
    };

    /// The column of a field, by its heading or its number.
    int column(const Value &field)
    {
        // An empty field is valid but has no column; this flag tells it apart from a heading that
        // was not found, as both give -1.
        m_isAnyField = field.isEmpty();
        if (field.isNumber())
            return field.asInteger() >= 1 && field.asInteger() <= m_table.columns() ? int(field.asInteger()) - 1 : -1;
        return headed(field);
    }

    int headed(const Value &heading) const
    {
        // The first of several equal headings wins. An empty heading is never found, even if the
        // table has an empty one.
        for (unsigned column = 0; column < m_table.columns(); ++column) {
            if (!heading.isEmpty() && m_call.calc->strEqual(m_table.element(column, 0), heading, false))
                return int(column);
        }
        return -1;
    }

    /// Without a criterion whose heading is misspelled, the result would be that of other records.
    bool hasUnknownCriterion() const
    {
        for (unsigned column = 0; column < m_criteria.columns(); ++column) {
            for (unsigned row = 1; row < m_criteria.rows(); ++row) {
                // A heading matters only if a criterion stands below it, so columns that are blank
                // below may have any heading or none.
                if (!m_criteria.element(column, row).isEmpty() && headed(m_criteria.element(column, 0)) < 0)
                    return true;
            }
        }
        return false;
    }

    QVector<QVector<Test>> tests() const
    {
        QVector<QVector<Test>> alternatives;
        for (unsigned row = 1; row < m_criteria.rows(); ++row) {
            QVector<Test> tests;
            for (unsigned column = 0; column < m_criteria.columns(); ++column) {
                const Value criterion = m_criteria.element(column, row);
                if (criterion.isEmpty())
                    continue;
                // The column is at least 0 here, because hasUnknownCriterion() has already refused
                // a criterion without a known heading.
                Test test{headed(m_criteria.element(column, 0)), Condition()};
                m_call.calc->getCond(test.condition, criterion);
                tests.append(test);
            }
            // A blank row is added as well. It has no tests, all of none hold, and so it lets
            // every record through.
            alternatives.append(tests);
        }
        return alternatives;
    }

    const Call &m_call;
    const Value &m_table;
    const Value &m_criteria;
    // Must stay before m_field: column() sets this flag while m_field is being initialized, and
    // members are initialized in the order of their declaration. Behind it, the default would set
    // the flag back to false.
    bool m_isAnyField = false;
    int m_field;
};
}

using Aggregate = Value (*)(ValueCalc &calc, const QVector<Value> &values);

// The aggregate is a template argument, so each instance is a plain function that entry() can
// take. Finding the records is the same for all of them; only the last step differs.
template<Aggregate aggregate>
static Value ofRecords(const Call &call, Range table, Value field, Range criteria)
{
    const Records records(call, table, field, criteria);
    // An unknown field or criterion ends here with "#VALUE!" before any record is read.
    return records.isValid() ? aggregate(*call.calc, records.values()) : Value::errorVALUE();
}

static Value average(ValueCalc &calc, const QVector<Value> &values)
{
    return calc.div(calc.sum(values, false), calc.count(values, false));
}

static Value count(ValueCalc &calc, const QVector<Value> &values)
{
    return Value(calc.count(values, false));
}

static Value countAll(ValueCalc &calc, const QVector<Value> &values)
{
    return Value(calc.count(values, true));
}

static Value single(ValueCalc &, const QVector<Value> &values)
{
    // Exactly one record must match: none gives "#VALUE!", several give "#NUM!".
    return values.isEmpty() ? Value::errorVALUE() : (values.count() > 1 ? Value::errorNUM() : values.first());
}

static Value greatest(ValueCalc &calc, const QVector<Value> &values)
{
    const Value result = calc.max(values, false);
    // An empty result of the maximum, with nothing found to compare, becomes 0; least() does the
    // same.
    return result.isEmpty() ? Value(0) : result;
}

static Value least(ValueCalc &calc, const QVector<Value> &values)
{
    const Value result = calc.min(values, false);
    return result.isEmpty() ? Value(0) : result;
}

static Value product(ValueCalc &calc, const QVector<Value> &values)
{
    return calc.product(values, Value(0), false);
}

static Value sum(ValueCalc &calc, const QVector<Value> &values)
{
    return calc.sum(values, false);
}

static Value sampleDeviation(ValueCalc &calc, const QVector<Value> &values)
{
    return calc.stddev(values, false);
}

static Value populationDeviation(ValueCalc &calc, const QVector<Value> &values)
{
    return calc.stddevP(values, false);
}

static Value sampleVariance(ValueCalc &calc, const QVector<Value> &values)
{
    // The variance is the square of the deviation, so a deviation of 3 gives 9.
    // populationVariance() does the same with stddevP.
    return calc.sqr(calc.stddev(values, false));
}

static Value populationVariance(ValueCalc &calc, const QVector<Value> &values)
{
    return calc.sqr(calc.stddevP(values, false));
}

Table databaseFunctions()
{
    // A new function of this kind needs only an aggregate over the values found and a line here.
    return {
        entry<ofRecords<average>>("DAVERAGE"),
        entry<ofRecords<count>>("DCOUNT"),
        entry<ofRecords<countAll>>("DCOUNTA"),
        entry<ofRecords<single>>("DGET"),
        entry<ofRecords<greatest>>("DMAX"),
        entry<ofRecords<least>>("DMIN"),
        entry<ofRecords<product>>("DPRODUCT"),
        entry<ofRecords<sampleDeviation>>("DSTDEV"),
        entry<ofRecords<populationDeviation>>("DSTDEVP"),
        entry<ofRecords<sum>>("DSUM"),
        entry<ofRecords<sampleVariance>>("DVAR"),
        entry<ofRecords<populationVariance>>("DVARP"),
    };
}
}
