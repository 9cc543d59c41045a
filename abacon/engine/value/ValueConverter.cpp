// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueConverter.h"

#include "CalculationSettings.h"
#include "ValueParser.h"

#include <KLocalizedString>

#include <QLocale>
#include <QRegularExpression>

#include <cmath>
#include <limits>

namespace Orvanta::Abacon
{
/// The digits of a text that gives the same number when it is read again.
static QString exactText(Number number)
{
    const Number magnitude = std::abs(number);
    const bool fixed = magnitude == 0.0 || (magnitude >= 1e-10 && magnitude < 1e21);
    return QString::number(number, fixed ? 'f' : 'g', QLocale::FloatingPointShortest);
}

/// What 15 digits hold: none of the last bits that a calculation gets wrong.
static QString roundedText(Number number)
{
    const QString text = QString::number(number, 'g', 15);
    return text.contains('e') ? exactText(text.toDouble()).toUpper() : text;
}

static QString withDecimalSymbol(QString text, const Localization &locale)
{
    const int point = text.indexOf('.');
    return point < 0 || locale.decimalSymbol().isEmpty() ? text : text.replace(point, 1, locale.decimalSymbol());
}

/// A hundred times the number, moved in decimal: multiplying makes 7.000000000000001 of 0.07.
static Number percentage(Number number)
{
    const QString text = QString::number(number, 'e', QLocale::FloatingPointShortest);
    const int exponentAt = text.indexOf('e') + 1;
    return (text.left(exponentAt) + QString::number(text.mid(exponentAt).toInt() + 2)).toDouble();
}

static QString complexText(const std::complex<Number> &number, QString (*partText)(Number), const Localization &locale)
{
    const QString sign = number.imag() >= 0.0 ? "+" : "";
    return withDecimalSymbol(partText(number.real()), locale) + sign + withDecimalSymbol(partText(number.imag()), locale) + 'i';
}

/// A time of day in the locale's form; more than a day, or less than nothing, in hours.
static QString timeText(Number days, const Localization &locale)
{
    const qint64 seconds = std::llround(std::abs(days) * 86400.0);
    const bool withSeconds = seconds % 60 != 0;
    if (days >= 0.0 && seconds < 86400)
        return locale.formatTime(QTime(0, 0).addSecs(int(seconds)), withSeconds);

    QString text = QStringLiteral("%1:%2").arg(seconds / 3600).arg(seconds / 60 % 60, 2, 10, QLatin1Char('0'));
    if (withSeconds)
        text += QStringLiteral(":%1").arg(seconds % 60, 2, 10, QLatin1Char('0'));
    return days < 0.0 ? '-' + text : text;
}

ValueConverter::ValueConverter(const ValueParser *parser)
    : m_parser(parser)
{
}

const CalculationSettings *ValueConverter::settings() const
{
    return m_parser->settings();
}

const ValueParser *ValueConverter::parser() const
{
    return m_parser;
}

/// Exported lists have signs where people don't type them: "- 5", "5-".
static Value parsedWithSign(const ValueParser *parser, const QString &text)
{
    static const QRegularExpression pattern("^\\s*(?:-\\s+(\\d.*)|(\\d.*)-)\\s*$");
    const QRegularExpressionMatch match = text.contains('-') ? pattern.match(text) : QRegularExpressionMatch();
    return match.hasMatch() ? parser->tryParseNumber('-' + match.captured(match.lastCapturedIndex())) : Value();
}

/// The real number in a text; 0 if there is none, as in "7j".
static Value parsedNumber(const ValueParser *parser, const Value &text, bool *ok)
{
    Value value = parser->parse(text.asString());
    if (value.isComplex())
        value = value.asComplex().imag() == 0.0 ? Value(value.asComplex().real()) : Value();
    else if (!value.isNumber())
        value = parsedWithSign(parser, text.asString());
    if (ok)
        *ok = value.isNumber();
    return value.isNumber() ? value : Value(0.0);
}

Value ValueConverter::asBoolean(const Value &value, bool *ok) const
{
    if (ok)
        *ok = true;
    switch (value.type()) {
    case Value::Boolean:
        return value;
    case Value::Integer:
    case Value::Float:
    case Value::Complex:
        return Value(value.asFloat() != 0.0);
    case Value::String:
        return Value(m_parser->tryParseBool(value.asString(), ok).asBoolean());
    case Value::Array:
        return asBoolean(value.element(0, 0));
    default:
        return Value(false);
    }
}

Value ValueConverter::asInteger(const Value &value, bool *ok) const
{
    if (ok)
        *ok = true;
    switch (value.type()) {
    case Value::Boolean:
        return Value(int(value.asBoolean()));
    case Value::Integer:
        return value;
    case Value::String:
        return Value(parsedNumber(m_parser, value, ok).asInteger());
    case Value::Array:
        return asInteger(value.element(0, 0));
    default:
        return Value(value.asInteger());
    }
}

Value ValueConverter::asFloat(const Value &value, bool *ok) const
{
    if (ok)
        *ok = true;
    switch (value.type()) {
    case Value::Boolean:
        return Value(Number(value.asBoolean()));
    case Value::Float:
        return value;
    case Value::String:
        return Value(parsedNumber(m_parser, value, ok).asFloat());
    case Value::Array:
        return asFloat(value.element(0, 0));
    default:
        return Value(value.asFloat());
    }
}

Value ValueConverter::asNumeric(const Value &value, bool *ok) const
{
    if (ok)
        *ok = true;
    if (value.isNumber())
        return value;
    if (value.isString())
        return parsedNumber(m_parser, value, ok);
    if (value.isArray())
        return asNumeric(value.element(0, 0));
    return asFloat(value);
}

Value ValueConverter::asComplex(const Value &value, bool *ok) const
{
    if (ok)
        *ok = true;
    if (value.isComplex())
        return value;
    if (value.isString()) {
        const Value parsed = m_parser->parse(value.asString());
        return parsed.isComplex() ? parsed : Value(parsedNumber(m_parser, value, ok).asComplex());
    }
    if (value.isArray())
        return asComplex(value.element(0, 0));
    return Value(std::complex<Number>(asFloat(value).asFloat()));
}

Value ValueConverter::asString(const Value &value) const
{
    const Localization &locale = *settings()->locale();
    switch (value.type()) {
    case Value::Boolean:
        return Value(value.asBoolean() ? i18n("TRUE") : i18n("FALSE"));
    case Value::String:
        return value;
    case Value::Array:
        return asString(value.element(0, 0));
    case Value::Error:
        return Value(value.errorMessage());
    case Value::Empty:
        return Value(QString());
    default:
        break;
    }

    switch (value.format()) {
    case Value::Format::DateTime:
        return Value(locale.dateText(value.asDate(settings()), locale.dateFormatShort()) + ' '
                     + timeText(value.asFloat() - Number(value.asInteger()), locale));
    case Value::Format::Date:
        return Value(locale.dateText(value.asDate(settings()), locale.dateFormatShort()));
    case Value::Format::Time:
        return Value(timeText(value.asFloat(), locale));
    default:
        break;
    }

    if (value.isComplex())
        return Value(complexText(value.asComplex(), exactText, locale));
    if (value.format() == Value::Format::Percent)
        return Value(withDecimalSymbol(exactText(percentage(value.asFloat())), locale) + " %");
    if (value.isInteger())
        return Value(QString::number(value.asInteger()));
    return Value(withDecimalSymbol(exactText(value.asFloat()), locale));
}

using Attempt = Value (ValueParser::*)(const QString &, bool *) const;

/// A text that holds both date and time serves for either.
static Value parsedMoment(const ValueParser *parser, const QString &text, Attempt tryParse, bool *ok)
{
    bool parsed = false;
    Value value = (parser->*tryParse)(text, &parsed);
    if (!parsed)
        value = parser->tryParseDateTime(text, &parsed);
    if (ok)
        *ok = parsed;
    return parsed ? value : Value::errorVALUE();
}

/// What dates and times have in common. `now` is the date or time that an empty value stands for.
template<typename Now>
static Value asMoment(const ValueParser *parser, const Value &value, Value::Format format, Attempt tryParse, Now now, bool *ok)
{
    if (ok)
        *ok = true;
    Value moment;
    switch (value.type()) {
    case Value::Empty:
    case Value::Boolean:
        return Value(now(), parser->settings());
    case Value::Error:
        return Value();
    case Value::Array:
        return asMoment(parser, value.element(0, 0), format, tryParse, now, nullptr);
    case Value::String:
        moment = parsedMoment(parser, value.asString(), tryParse, ok);
        break;
    default:
        moment = Value(value.asFloat());
    }
    moment.setFormat(format);
    return moment;
}

Value ValueConverter::asDateTime(const Value &value, bool *ok) const
{
    return asMoment(m_parser, value, Value::Format::DateTime, &ValueParser::tryParseDate, [] { return QDateTime::currentDateTime(); }, ok);
}

Value ValueConverter::asDate(const Value &value, bool *ok) const
{
    return asMoment(m_parser, value, Value::Format::Date, &ValueParser::tryParseDate, [] { return QDate::currentDate(); }, ok);
}

Value ValueConverter::asTime(const Value &value, bool *ok) const
{
    return asMoment(m_parser, value, Value::Format::Time, &ValueParser::tryParseTime, [] { return QTime::currentTime(); }, ok);
}

bool ValueConverter::toBoolean(const Value &value) const
{
    return asBoolean(value).asBoolean();
}

int ValueConverter::toInteger(const Value &value) const
{
    constexpr qint64 least = std::numeric_limits<int>::min();
    constexpr qint64 greatest = std::numeric_limits<int>::max();
    return int(qBound(least, asInteger(value).asInteger(), greatest));
}

Number ValueConverter::toFloat(const Value &value) const
{
    return value.isFloat() ? value.asFloat() : asFloat(value).asFloat();
}

std::complex<Number> ValueConverter::toComplex(const Value &value) const
{
    return asComplex(value).asComplex();
}

QString ValueConverter::toString(const Value &value) const
{
    return asString(value).asString();
}

QDateTime ValueConverter::toDateTime(const Value &value) const
{
    return asDateTime(value).asDateTime(settings());
}

QDate ValueConverter::toDate(const Value &value) const
{
    return asDate(value).asDate(settings());
}

QTime ValueConverter::toTime(const Value &value) const
{
    return asTime(value).asTime(settings());
}

QString ValueConverter::toPlainText(const Value &value) const
{
    const Localization &locale = *settings()->locale();
    switch (value.type()) {
    case Value::Integer:
        return QString::number(value.asInteger());
    case Value::Float:
        return withDecimalSymbol(roundedText(value.asFloat()), locale);
    case Value::Complex:
        return complexText(value.asComplex(), roundedText, locale);
    case Value::Array:
        return toPlainText(value.element(0, 0));
    default:
        return toString(value);
    }
}
}
