// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Value.h"
#include "abaconodf_export.h"

namespace Orvanta::Abacon
{
class CalculationSettings;

/**
 * Reads what somebody typed, by the signs and formats of the workbook's locale.
 */
class ABACONODF_EXPORT ValueParser
{
public:
    explicit ValueParser(const CalculationSettings *settings);

    const CalculationSettings *settings() const;

    /// The value of a text: a number, boolean, amount of money, date or time, or else the text itself.
    Value parse(const QString &text) const;

    // Each tells by `ok` whether the text is such a value.
    Value tryParseBool(const QString &text, bool *ok = nullptr) const;
    /// Also percentages, mixed fractions and complex numbers.
    Value tryParseNumber(const QString &text, bool *ok = nullptr) const;
    Value tryParseDate(const QString &text, bool *ok = nullptr) const;
    Value tryParseTime(const QString &text, bool *ok = nullptr) const;
    /// A date, a blank and a time.
    Value tryParseDateTime(const QString &text, bool *ok = nullptr) const;

private:
    const CalculationSettings *m_settings;
};
}
