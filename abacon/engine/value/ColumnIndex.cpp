// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColumnIndex.h"

#include "ValueStorage.h"

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
ColumnIndex::ColumnIndex(const ValueStorage &elements, int column)
{
    for (int row = 0; row < elements.rows(); ++row) {
        const Value value = elements.lookup(column + 1, row + 1);
        if (value.isNumber() || value.isString())
            (value.isString() ? m_textRows : m_numberRows).append(row);
        if (value.isNumber() && !std::isnan(value.asFloat()))
            m_numbers.append({value.asFloat(), row});
        if (!value.isString() && !value.isError())
            continue;
        const QString text = value.isError() ? value.errorMessage() : value.asString();
        m_texts[text.toCaseFolded()].append(row);
        bool isNumber = false;
        const double number = text.toDouble(&isNumber);
        if (isNumber && !std::isnan(number))
            m_numbers.append({number, row});
    }
    std::sort(m_numbers.begin(), m_numbers.end());
}

QVector<int> ColumnIndex::rowsOf(Number number) const
{
    const Number tolerance = std::abs(number) * 0x1p-40; // more than Value::compare() has
    QVector<int> rows;
    for (auto found = std::lower_bound(m_numbers.begin(), m_numbers.end(), qMakePair(number - tolerance, 0));
         found != m_numbers.end() && found->first <= number + tolerance; ++found)
        rows.append(found->second);
    if (!std::is_sorted(rows.begin(), rows.end()))
        std::sort(rows.begin(), rows.end());
    return rows;
}
}
