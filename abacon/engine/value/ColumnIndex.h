// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"
#include "abaconodf_export.h"

#include <QHash>
#include <QString>
#include <QVector>

namespace Orvanta::Abacon
{
class ValueStorage;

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
    QVector<int> rowsOf(Number number) const;
    // All rows with a text or a number, ascending
    const QVector<int> &textRows() const { return m_textRows; }
    const QVector<int> &numberRows() const { return m_numberRows; }

private:
    QHash<QString, QVector<int>> m_texts;
    QVector<QPair<Number, int>> m_numbers; // in order
    QVector<int> m_textRows;
    QVector<int> m_numberRows;
};
}
