// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QChar>
#include <QVector>

namespace Orvanta::Abacon
{
class Value;

/**
 * A number as formulas write it: "2.50" are 250, of which two digits are decimals.
 *
 * So it needs no memory of its own and still reads as it was written. Only the usual way counts: not "1E3", ".5" or "007".
 */
struct WrittenNumber {
    qint64 digits : 56;
    qint64 decimals : 8;

    /// So many digits, and this power of ten, are exact as floating point numbers: their quotient is what the text stands for.
    static constexpr int longest = 15;

    /// Reads what begins at `text` and answers how long it is; 0 if there is no such number.
    int read(const QChar *text, const QChar *end, QChar decimalSign);
    int write(QChar *out, QChar decimalSign) const;
    Value value() const;

    bool operator==(const WrittenNumber &other) const { return digits == other.digits && decimals == other.decimals; }
    bool operator!=(const WrittenNumber &other) const { return !(*this == other); }
};

using WrittenNumbers = QVector<WrittenNumber>;
}

Q_DECLARE_TYPEINFO(Orvanta::Abacon::WrittenNumber, Q_PRIMITIVE_TYPE);
