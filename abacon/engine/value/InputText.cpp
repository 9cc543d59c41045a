// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InputText.h"

#include "CalculationSettings.h"
#include "Value.h"

#include <QLocale>

#include <cmath>

using namespace Orvanta::Abacon;

/// The shortest text that reads back as the same number.
static QString plainNumber(const Value &value)
{
    // Whole numbers skip the way through a double, which can't hold each 64-bit integer.
    if (value.isInteger())
        return QString::number(value.asInteger());
    // The 'f' keeps exponents out and the C locale gives a point, so hundredfold and the callers
    // find just digits, a sign and at most one point.
    return QLocale::c().toString(double(value.asFloat()), 'f', QLocale::FloatingPointShortest).remove(QLocale::c().groupSeparator());
}

/// Times 100, without the rounding of a multiplication: 0.07 gives 7.
static QString hundredfold(const QString &number)
{
    // Only the text is changed: "0.07" loses its point and gains two zeros, "00700", gets the
    // point back two places on, "007.00", and is trimmed to "7".
    int point = number.indexOf('.');
    // A whole number gains two zeros, 12 becoming 1200; a zero would otherwise turn into "000".
    if (point < 0)
        return number == "0" ? number : number + "00";
    QString digits = number;
    digits.remove(point, 1);
    digits += "00";
    digits.insert(point + 2, '.');
    while (digits.endsWith('0'))
        digits.chop(1);
    if (digits.endsWith('.'))
        digits.chop(1);
    const int start = digits.startsWith('-');
    // Goes on only while another digit follows, so that "-000.5", made from "-0.005", keeps one
    // zero and ends as "-0.5".
    while (digits.size() > start + 1 && digits.at(start) == '0' && digits.at(start + 1).isDigit())
        digits.remove(start, 1);
    return digits;
}

static QString dateText(const QDate &date, const Localization *locale)
{
    const QString format = QString(locale->dateFormatShort()).replace("%y", "%Y"); // two digits of a year are ambiguous
    return Localization::dateText(date, format);
}

static QString timeText(double days, const Localization *locale)
{
    // Rounded once, before the split, so that 59.9996 seconds carry into the next minute instead
    // of showing as 60.
    const qint64 milliseconds = std::llround(std::abs(days) * 86400000);
    const qint64 seconds = milliseconds / 1000;
    const auto digits = [](qint64 number, int count) { return QString::number(number).rightJustified(count, '0'); };
    // Hours aren't wrapped at a day: 1.5 days give "36:00:00".
    const QString text = QString("%1:%2:%3").arg(seconds / 3600).arg(digits(seconds / 60 % 60, 2), digits(seconds % 60, 2));
    const QString fraction = milliseconds % 1000 ? locale->decimalSymbol() + digits(milliseconds % 1000, 3) : QString();
    return (days < 0 ? "-" : "") + text + fraction;
}

static QString moneyText(QString number, const Localization *locale)
{
    // Takes the monetary decimal symbol, which may differ from that of plain numbers. No thousands
    // separators are put in.
    number.replace('.', locale->monetaryDecimalSymbol());
    return locale->positivePrefixCurrencySymbol() ? locale->currencySymbol() + number : number + ' ' + locale->currencySymbol();
}

QString Orvanta::Abacon::inputText(const Value &value, const CalculationSettings *settings)
{
    const Localization *const locale = settings->locale();
    const double days = double(value.asFloat());
    const auto localized = [locale](QString number) { return number.replace('.', locale->decimalSymbol()); };
    Value::Format format = value.format();
    const bool isMoment = format == Value::Format::Date || format == Value::Format::Time || format == Value::Format::DateTime;
    const QDate date = isMoment ? value.asDate(settings) : QDate();
    // Changes only the local format, so the switch below treats such a value as a plain number.
    if (isMoment && (date.year() < 100 || date.year() > 9999)) // short years are read as those of our time
        format = Value::Format::Number; // a phone number in a column of dates
    switch (format) {
    case Value::Format::Percent:
        return localized(hundredfold(plainNumber(value))) + '%';
    case Value::Format::Money:
        return moneyText(plainNumber(value), locale);
    case Value::Format::Date:
        return dateText(date, locale);
    case Value::Format::Time:
        return timeText(days, locale);
    case Value::Format::DateTime:
        // Taking away the floor leaves a part of a day that isn't negative, also before the
        // reference date: -0.25 gives 0.75, which is 18:00:00.
        return dateText(date, locale) + ' ' + timeText(days - std::floor(days), locale);
    default:
        return localized(plainNumber(value));
    }
}
