// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FloatFormat.h"
#include "Format.h"
#include "Value.h"
#include "abaconodf_export.h"

#include <QLocale>

namespace Orvanta::Abacon
{
class ValueConverter;

/**
 * Writes the text that a cell shows for its value.
 */
class ABACONODF_EXPORT ValueFormatter
{
public:
    explicit ValueFormatter(const ValueConverter *converter);

    const CalculationSettings *settings() const;

    /**
     * The text as a value whose format tells how it came about: a text in a cell for
     * numbers stays a text. `precision` -1 shows as many decimals as the number has.
     */
    Value formatText(const Value &value, Format::Type type, int precision = -1,
                     FloatFormat floatFormat = FloatFormat::NegativeSigned, const QString &prefix = QString(),
                     const QString &postfix = QString(), const QString &currencySymbol = QString(),
                     const QString &formatString = QString(), bool thousandsSeparator = true) const;

    /// What a style says of the values in its cells, asked once for many of them.
    struct Look {
        Format::Type type;
        int precision;
        FloatFormat floatFormat;
        QString prefix, postfix, currencySymbol, formatString;
        bool thousandsSeparator;
    };
    Value formatText(const Value &value, const Look &look) const;
    /// Whether several threads may ask at once how such numbers are shown: times need translations.
    static bool isForThreads(Value::Format values, const Look &look);

    /// What the settings say of values in cells without a format, asked once for many of them.
    struct PlainLook {
        const CalculationSettings *settings;
        QString decimalSymbol; ///< null where numbers are more than plain digits
        QString dateFormat;
        QLocale names; ///< of months and days
    };
    PlainLook plainLook() const;
    /// How a cell without a format shows a time: with seconds where it has any.
    static Format::Type timeType(const Value &time);
    /// A number, percentage or date as such cells show it; null for what takes more work. Several threads may ask.
    static QString textInPlainLook(const Value &value, const PlainLook &look);

    // A format string, in Qt's letters, comes before the type.
    QString dateFormat(const QDate &date, Format::Type type, const QString &formatString = QString()) const;
    QString timeFormat(const QDateTime &dateTime, Format::Type type, const QString &formatString = QString()) const;
    QString dateTimeFormat(const QDateTime &dateTime, Format::Type type, const QString &formatString = QString()) const;
    /// With the names of months and days in the language of `locale`.
    static QString byFormatString(const QDateTime &dateTime, const QString &formatString, const QLocale &locale = QLocale::system());

private:
    const ValueConverter *m_converter;
};
}
