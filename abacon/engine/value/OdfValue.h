// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Value.h"

#include <QByteArray>

namespace Orvanta::Abacon
{
class ValueParser;
}

/**
 * Numbers, dates and durations as attributes write them.
 *
 * What is written reads back as the same value to the last digit. A text that
 * can't be read gives an empty value.
 */
namespace Orvanta::Abacon::OdfValue
{
/// An integer where the text is one.
ABACONODF_EXPORT Value number(const char *text);
/// Without an exponent.
ABACONODF_EXPORT QByteArray numberText(const Value &number);

/// "2012-03-07" or "2012-03-07T18:30:15.25"; a time zone is passed over, since cells have none.
ABACONODF_EXPORT Value date(const char *text, const CalculationSettings *settings);
/// With the time if there is one.
ABACONODF_EXPORT QByteArray dateText(const Value &date, const CalculationSettings *settings);

/// The error that is shown like this, also those that only other programs know
ABACONODF_EXPORT Value error(const QString &text);

/// What to type to get this text: what would be read as anything else needs an apostrophe.
ABACONODF_EXPORT QString inputFor(const QString &text, const ValueParser *parser);

/// Of a row or column, in points; -1 if the text is none. Other programs count in twentieths of a point, which texts of inches or
/// centimetres have rounded: a thousand rows would be a row too high.
ABACONODF_EXPORT double lineSize(const QString &text);

/// "PT25H30M00S", as a part of days
ABACONODF_EXPORT Value duration(const char *text);
ABACONODF_EXPORT QByteArray durationText(const Value &duration);
}
