// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Value.h"
#include "abaconodf_export.h"

namespace Orvanta::Abacon
{
class ValueParser;

/**
 * Turns values of one type into another, texts by parsing them.
 *
 * An array stands for its first element. `ok` becomes false only for a text that can't be
 * read; an error counts as nothing, so whoever wants to pass it on tests for it first.
 */
class ABACONODF_EXPORT ValueConverter
{
public:
    explicit ValueConverter(const ValueParser *parser);

    const CalculationSettings *settings() const;
    const ValueParser *parser() const;

    Value asBoolean(const Value &value, bool *ok = nullptr) const;
    Value asInteger(const Value &value, bool *ok = nullptr) const;
    Value asFloat(const Value &value, bool *ok = nullptr) const;
    /// A number of whichever type the value has.
    Value asNumeric(const Value &value, bool *ok = nullptr) const;
    Value asComplex(const Value &value, bool *ok = nullptr) const;
    /// The value as somebody would write it, dates as dates.
    Value asString(const Value &value) const;
    Value asDateTime(const Value &value, bool *ok = nullptr) const;
    Value asDate(const Value &value, bool *ok = nullptr) const;
    Value asTime(const Value &value, bool *ok = nullptr) const;

    bool toBoolean(const Value &value) const;
    int toInteger(const Value &value) const;
    Number toFloat(const Value &value) const;
    std::complex<Number> toComplex(const Value &value) const;
    QString toString(const Value &value) const;
    QDateTime toDateTime(const Value &value) const;
    QDate toDate(const Value &value) const;
    QTime toTime(const Value &value) const;

    /**
     * The text that a value has inside a formula: numbers of any format as bare digits, so
     * that `">=" & A1` is a criterion also where A1 holds a date.
     */
    QString toPlainText(const Value &value) const;

private:
    const ValueParser *m_parser;
};
}
