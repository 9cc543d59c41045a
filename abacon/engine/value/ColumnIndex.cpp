// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColumnIndex.h"

#include "ValueStorage.h"

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
// Reads a column once, so that searches for a text, a number or a range need no further pass over
// the cells. The constructor files texts under their case-folded form, sorts numbers together with
// their rows and lets CodeOrder note whether the strings rise or fall. Range queries share
// between(), a binary search that relies on this sorting.
void CodeOrder::add(const QString &text)
{
    const QString folded = text.toCaseFolded();
    // The flags can only turn false. "a" before "B" ends m_rises, as capitals have lower codes,
    // but m_risesFolded stays.
    if (!m_last.isNull()) {
        m_rises &= m_last <= text;
        m_falls &= m_last >= text;
        m_risesFolded &= m_lastFolded <= folded;
        m_fallsFolded &= m_lastFolded >= folded;
    }
    // A null m_last means that no text came yet, so a null text is kept as an empty one.
    m_last = text.isNull() ? QString("") : text;
    m_lastFolded = folded;
}

ColumnIndex::ColumnIndex(const ValueStorage &elements, int column)
{
    for (int row = 0; row < elements.rows(); ++row) {
        const Value value = elements.lookup(column + 1, row + 1);
        m_hasOnlyPlainValues &= !value.isError() && !value.isArray();
        if (value.isNumber() || value.isString())
            (value.isString() ? m_textRows : m_numberRows).append(row);
        // NaN would upset the sorting and every binary search after it, so it only clears
        // m_isOrdered.
        if (value.isNumber() && !std::isnan(value.asFloat()))
            m_numbers.append({value.asFloat(), row});
        else if (value.isNumber())
            m_isOrdered = false;
        if (!value.isString() && !value.isError())
            continue;
        const QString text = value.isError() ? value.errorMessage() : value.asString();
        if (value.isString())
            m_codeOrder.add(text);
        m_texts[text.toCaseFolded()].append(row);
        bool isNumber = false;
        // The text "12" is filed as text and as number, so either search finds it.
        const double number = text.toDouble(&isNumber);
        if (isNumber && !std::isnan(number))
            m_numbers.append({number, row});
    }
    std::sort(m_numbers.begin(), m_numbers.end());
}

auto ColumnIndex::between(Number least, Number greatest) const -> QPair<Numbers::const_iterator, Numbers::const_iterator>
{
    constexpr Number tolerance = 0x1p-40; // more than Value::compare() has
    // The margin is relative: around 2^40 it is 1, around 0 nothing. Row 0 sorts before other rows
    // of the same number.
    const auto first = std::lower_bound(m_numbers.begin(), m_numbers.end(), qMakePair(least - std::abs(least) * tolerance, 0));
    const auto isUpTo = [last = greatest + std::abs(greatest) * tolerance](const auto &number) { return number.first <= last; };
    return {first, std::partition_point(first, m_numbers.end(), isUpTo)};
}

std::shared_ptr<const std::vector<Number>> ColumnIndex::sortedNumbers() const
{
    if (m_sortedNumbers || !m_isOrdered || !m_hasOnlyPlainValues)
        return m_sortedNumbers;
    std::vector<Number> numbers;
    numbers.reserve(std::size_t(m_numberRows.size()));
    for (const auto &[number, row] : m_numbers) {
        // Works because the constructor appends rows in ascending order.
        if (m_textRows.isEmpty() || std::binary_search(m_numberRows.begin(), m_numberRows.end(), row))
            numbers.push_back(number);
    }
    return m_sortedNumbers = std::make_shared<const std::vector<Number>>(std::move(numbers));
}

int ColumnIndex::countBetween(Number least, Number greatest) const
{
    const auto [first, end] = between(least, greatest);
    return int(end - first);
}

QVector<int> ColumnIndex::rowsBetween(Number least, Number greatest) const
{
    const auto [first, end] = between(least, greatest);
    QVector<int> rows;
    rows.reserve(int(end - first));
    std::transform(first, end, std::back_inserter(rows), [](const auto &number) { return number.second; });
    // Rows come in the order of their numbers: 5 in row 0 and 3 in row 2 give 2, 0.
    if (!std::is_sorted(rows.begin(), rows.end()))
        std::sort(rows.begin(), rows.end());
    return rows;
}
}
