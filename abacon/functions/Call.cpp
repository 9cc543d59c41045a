// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Call.h"

#include "ColumnIndex.h"
#include "ValueStorage.h"

#include <QSize>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon::Functions
{
// Turns the arguments of a function call into the types its C++ parameters have, and typed results
// back into values for the cell. Each read() takes the argument at m_next and moves on, by itself
// or through another reader, so the calls have to follow the order of the parameters. A reader
// that fails throws nothing but leaves the error in m_error, so what it read counts only if none
// is there. Matrices, amounts and rates take the way back through toValue().
Number whole(Number number)
{
    // What Value::compare() holds equal to an integer becomes that integer; otherwise the fraction
    // is cut off towards zero, 2.7 to 2 and -2.7 to -2.
    const Number nearest = std::round(number);
    return Value::compare(number, nearest) == 0 ? nearest : std::trunc(number);
}

void ArgumentReader::read(Range &result)
{
    // Asked while m_next still stands at this argument. Errors within referenced cells are left to
    // the function.
    const bool isReference = m_call.isReference(m_next);
    read(result.value);
    if (result.value.isError() && !isReference) // "#REF!" in place of a range
        m_error = result.value;
}

void ArgumentReader::read(Number &result)
{
    bool ok = true;
    const Value argument = m_call.args.value(m_next++);
    result = m_call.converter().asFloat(argument, &ok).asFloat();
    if (argument.isError())
        m_error = argument;
    else if (!ok)
        m_error = Value::errorVALUE();
}

void ArgumentReader::read(int &result)
{
    const Number integer = whole(next<Number>());
    constexpr Number least = std::numeric_limits<int>::min();
    constexpr Number greatest = std::numeric_limits<int>::max();
    // Converting a number outside the range of int is undefined in C++, so 3e9 becomes 2147483647
    // and NaN 0.
    result = std::isnan(integer) ? 0 : int(qBound(least, integer, greatest));
}

void ArgumentReader::read(bool &result)
{
    bool ok = true;
    const Value argument = m_call.args.value(m_next++);
    result = m_call.converter().asBoolean(argument, &ok).asBoolean();
    // Text that is no truth value gets a second chance as a number, whose outcome replaces ok.
    if (!ok && argument.isString()) // "1"
        result = m_call.converter().asFloat(argument, &ok).asFloat() != 0.0;
    if (argument.isError())
        m_error = argument;
    else if (!ok)
        m_error = Value::errorVALUE();
}

void ArgumentReader::read(QString &result)
{
    const Value argument = m_call.args.value(m_next++);
    result = m_call.converter().toPlainText(argument);
    if (argument.isError())
        m_error = argument;
}

void ArgumentReader::read(QDate &result)
{
    const Number day = std::floor(next<Number>());
    constexpr Number furthest = 1e8;
    // Also false for NaN and infinity, so the cast below gets a number that fits.
    if (std::abs(day) < furthest)
        result = m_call.settings()->referenceDate().addDays(qint64(day));
    else
        m_error = Value::errorVALUE();
}

void ArgumentReader::read(Complex &result)
{
    const Value argument = m_call.args.value(m_next++);
    const std::optional<Complex> number = Complex::read(argument, m_call.converter());
    if (number)
        result = *number;
    else
        m_error = argument.isError() ? argument : Value::errorNUM();
}

void ArgumentReader::read(Numbers &result)
{
    const int index = m_next++;
    const Value argument = m_call.args.value(index);
    // Text or a truth value written directly as the argument is converted or refused like a single
    // number, for which m_next goes back. In references and arrays collect() passes over such
    // values instead.
    if (!argument.isArray() && !m_call.isReference(index) && !argument.isNumber()) {
        m_next = index;
        result.push_back(next<Number>());
        return;
    }
    collect(argument, result);
}

void ArgumentReader::read(SortedNumbers &result)
{
    const Value argument = m_call.args.value(m_next);
    const ColumnIndex *const index = argument.columns() == 1 ? argument.columnIndex(0) : nullptr;
    // An index over a single column may have the numbers sorted already. Without them m_next has
    // not moved, and the same argument is read and sorted here.
    result = index ? index->sortedNumbers() : nullptr;
    if (result) {
        ++m_next;
        return;
    }
    Numbers numbers = next<Numbers>();
    std::sort(numbers.begin(), numbers.end());
    result = std::make_shared<const Numbers>(std::move(numbers));
}

void ArgumentReader::collect(const Value &value, Numbers &result)
{
    if (value.isError()) {
        m_error = value;
    } else if (value.isNumber()) {
        result.push_back(value.asFloat());
    } else if (value.isArray()) {
        result.reserve(result.size() + value.count());
        for (unsigned i = 0; i < value.count(); ++i)
            collect(value.element(i), result);
    }
}

void ArgumentReader::read(Matrix &result)
{
    const Value argument = m_call.args.value(m_next++);
    constexpr quint64 mostElements = 1 << 24;
    // Checked before the matrix is allocated, and in 64 bits: 65536 * 65536 would wrap to 0 in 32.
    if (quint64(argument.rows()) * argument.columns() > mostElements) {
        m_error = Value::errorVALUE();
        return;
    }
    result = Matrix(int(argument.rows()), int(argument.columns()));
    for (int row = 0; row < result.rows; ++row) {
        for (int column = 0; column < result.columns; ++column) {
            const Value element = argument.element(unsigned(column), unsigned(row));
            if (element.isError())
                m_error = element;
            else if (!element.isNumber() && !element.isBoolean())
                m_error = Value::errorVALUE();
            result(row, column) = m_call.converter().toFloat(element);
        }
    }
}

Value Matrix::toValue() const
{
    ValueStorage elements;
    for (int row = 0; row < rows; ++row) {
        // The storage counts from 1 and takes the column first. An element that is not finite
        // becomes an error of its own, and the others stay usable.
        for (int column = 0; column < columns; ++column)
            elements.insert(column + 1, row + 1, std::isfinite((*this)(row, column)) ? Value((*this)(row, column)) : Value::errorNUM());
    }
    return Value(elements, QSize(columns, rows));
}

Value toValue(const Call &call, Amount result)
{
    // An array is judged by its first element alone.
    const auto formatOf = [](const Value &argument) { return argument.isArray() ? argument.element(0, 0).format() : argument.format(); };
    const auto money = std::find_if(call.args.begin(), call.args.end(), [&](const Value &argument) { return Value::isMoney(formatOf(argument)); });
    Value amount(result.number);
    if (money != call.args.end()) // else nobody knows in which
        amount.setFormat(formatOf(*money));
    return amount;
}

Value toValue(const Call &, Rate result)
{
    Value rate(result.number);
    rate.setFormat(Value::Format::Percent);
    return rate;
}
}
