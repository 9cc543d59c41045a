// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueCalc.h"

#include "CalculationSettings.h"
#include "ValueConverter.h"

namespace Orvanta::Abacon
{
ValueConverter *ValueCalc::conv() const
{
    return m_converter;
}

const CalculationSettings *ValueCalc::settings() const
{
    return m_converter->settings();
}

bool ValueCalc::equal(const Value &a, const Value &b)
{
    return m_converter->toFloat(a) == m_converter->toFloat(b);
}

bool ValueCalc::approxEqual(const Value &a, const Value &b)
{
    return Value::compare(m_converter->toFloat(a), m_converter->toFloat(b)) == 0;
}

bool ValueCalc::greater(const Value &a, const Value &b)
{
    return m_converter->toFloat(a) > m_converter->toFloat(b);
}

bool ValueCalc::gequal(const Value &a, const Value &b)
{
    return greater(a, b) || approxEqual(a, b);
}

bool ValueCalc::lower(const Value &a, const Value &b)
{
    return greater(b, a);
}

bool ValueCalc::equal(const Value &a, Number b)
{
    return m_converter->toFloat(a) == b;
}

bool ValueCalc::greater(const Value &a, Number b)
{
    return m_converter->toFloat(a) > b;
}

bool ValueCalc::lower(const Value &a, Number b)
{
    return m_converter->toFloat(a) < b;
}

bool ValueCalc::equal(Number a, const Value &b)
{
    return equal(b, a);
}

bool ValueCalc::greater(Number a, const Value &b)
{
    return lower(b, a);
}

bool ValueCalc::lower(Number a, const Value &b)
{
    return greater(b, a);
}

static QString comparedText(const ValueConverter &converter, const Value &value, bool caseSensitive)
{
    const QString text = converter.toString(value);
    return caseSensitive ? text : text.toLower();
}

bool ValueCalc::strEqual(const Value &a, const Value &b, bool caseSensitive)
{
    return comparedText(*m_converter, a, caseSensitive) == comparedText(*m_converter, b, caseSensitive);
}

bool ValueCalc::strGreater(const Value &a, const Value &b, bool caseSensitive)
{
    return comparedText(*m_converter, a, caseSensitive) > comparedText(*m_converter, b, caseSensitive);
}

bool ValueCalc::strGequal(const Value &a, const Value &b, bool caseSensitive)
{
    return !strGreater(b, a, caseSensitive);
}

bool ValueCalc::strLower(const Value &a, const Value &b, bool caseSensitive)
{
    return strGreater(b, a, caseSensitive);
}

bool ValueCalc::naturalEqual(const Value &a, const Value &b, bool caseSensitive)
{
    const Qt::CaseSensitivity sensitivity = caseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive;
    return a.allowComparison(b) ? a.equal(b, sensitivity) : strEqual(a, b, caseSensitive);
}

bool ValueCalc::naturalGreater(const Value &a, const Value &b, bool caseSensitive)
{
    const Qt::CaseSensitivity sensitivity = caseSensitive ? Qt::CaseSensitive : Qt::CaseInsensitive;
    return a.allowComparison(b) ? a.greater(b, sensitivity) : strGreater(a, b, caseSensitive);
}

bool ValueCalc::naturalGequal(const Value &a, const Value &b, bool caseSensitive)
{
    return naturalGreater(a, b, caseSensitive) || naturalEqual(a, b, caseSensitive);
}

bool ValueCalc::naturalLower(const Value &a, const Value &b, bool caseSensitive)
{
    return naturalGreater(b, a, caseSensitive);
}

bool ValueCalc::naturalLequal(const Value &a, const Value &b, bool caseSensitive)
{
    return naturalLower(a, b, caseSensitive) || naturalEqual(a, b, caseSensitive);
}
}
