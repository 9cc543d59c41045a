// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"
#include "abaconodf_export.h"

#include <QHash>
#include <QString>
#include <QVector>

#include <memory>
#include <vector>

namespace Orvanta::Abacon
{
class ValueStorage;

/// Whether texts, one after the other, are sorted by the codes of their letters, with or without regard to case. Other programs do so.
class ABACONODF_EXPORT CodeOrder
{
public:
    void add(const QString &text);
    bool isKept(bool descending) const { return descending ? m_falls || m_fallsFolded : m_rises || m_risesFolded; }

private:
    QString m_last, m_lastFolded; // null before the first
    bool m_rises = true, m_risesFolded = true;
    bool m_falls = true, m_fallsFolded = true;
};

/**
 * Where the texts and numbers of a column stand.
 *
 * Thousands of formulas may search the same column: each would look at all of it.
 */
class ABACONODF_EXPORT ColumnIndex
{
public:
    ColumnIndex(const ValueStorage &elements, int column);

    // The rows, counted from 0 and ascending, where an equal value may stand: letters of the other case,
    // numbers that differ by rounding errors and texts that read as the number are among them.
    QVector<int> rowsOf(const QString &text) const { return m_texts.value(text.toCaseFolded()); } ///< also of errors
    QVector<int> rowsOf(Number number) const { return rowsBetween(number, number); }
    // The same for all numbers from the least to the greatest
    QVector<int> rowsBetween(Number least, Number greatest) const;
    int countBetween(Number least, Number greatest) const;
    bool isOrdered() const { return m_isOrdered; } ///< no number is NaN, which equals all others
    // All rows with a text or a number, ascending
    const QVector<int> &textRows() const { return m_textRows; }
    const QVector<int> &numberRows() const { return m_numberRows; }
    /// All numbers in order, without texts that read as such; null if something else is in their way, such as an error.
    std::shared_ptr<const std::vector<Number>> sortedNumbers() const;
    const CodeOrder &codeOrder() const { return m_codeOrder; } ///< of all texts

private:
    using Numbers = QVector<QPair<Number, int>>;
    QPair<Numbers::const_iterator, Numbers::const_iterator> between(Number least, Number greatest) const;

    QHash<QString, QVector<int>> m_texts;
    Numbers m_numbers; // in order
    bool m_isOrdered = true;
    bool m_hasOnlyPlainValues = true;
    mutable std::shared_ptr<const std::vector<Number>> m_sortedNumbers; // made when first asked for
    QVector<int> m_textRows;
    QVector<int> m_numberRows;
    CodeOrder m_codeOrder;
};
}
