// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueFormatter.h"

#include "CalculationSettings.h"
#include "Currency.h"
#include "Localization.h"
#include "Rounding.h"
#include "ValueConverter.h"

#include <QRegularExpression>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

namespace Orvanta::Abacon
{
namespace
{
constexpr int mostDecimals = 30;

/// How a number is to be written.
struct NumberLook {
    Format::Type type;
    int precision;
    FloatFormat floatFormat;
    QString currencySymbol;
    QString formatString;
    bool thousandsSeparator;
};

/// A format string such as "EUR #,##0.00 net", taken apart.
struct NumberPattern {
    explicit NumberPattern(const QString &formatString)
    {
        static const QRegularExpression parts("^([^0#]*?)(\\.?[0#][0#.,]*(?:E\\+0+)?)(.*)$", QRegularExpression::DotMatchesEverythingOption);
        const QRegularExpressionMatch match = parts.match(formatString);
        hasNumber = match.hasMatch();
        prefix = hasNumber ? match.captured(1) : formatString;
        postfix = match.captured(3);

        const QString digits = match.captured(2);
        const int pointAt = digits.indexOf('.');
        integerDigits = digits.left(pointAt).count('0');
        hasThousandsSeparator = digits.contains(',');
        isScientific = digits.contains('E');
        for (int i = pointAt + 1; pointAt >= 0 && i < digits.length() && (digits.at(i) == '0' || digits.at(i) == '#'); ++i)
            ++decimals;
    }

    QString prefix;
    QString postfix;
    bool hasNumber = false;
    bool hasThousandsSeparator = false;
    bool isScientific = false;
    int integerDigits = 0; ///< at least; a postal code has leading zeros
    int decimals = 0;
};
}

/// A number shows about ten digits unless its cell says otherwise.
static int automaticDecimals(Number number)
{
    const Number magnitude = std::abs(number);
    return magnitude < 1.0 ? 9 : qMax(0, 9 - int(std::log10(magnitude)));
}

static QString withoutThousandsSeparators(QString text, const QString &separator)
{
    if (separator.isEmpty())
        return text;
    // A blank before the currency symbol is none.
    for (int at = text.indexOf(separator); at > 0; at = text.indexOf(separator, at + 1)) {
        const int next = at + separator.length();
        if (text.at(at - 1).isDigit() && next < text.length() && text.at(next).isDigit())
            text.remove(at--, separator.length());
    }
    return text;
}

static QString withoutTrailingZeros(QString text, const QString &decimalSymbol)
{
    const int pointAt = text.indexOf(decimalSymbol);
    if (pointAt < 0)
        return text;
    const int exponentAt = text.indexOf('E');
    const int end = exponentAt < 0 ? text.length() : exponentAt;
    int keep = end;
    while (text.at(keep - 1) == '0')
        --keep;
    if (keep == pointAt + decimalSymbol.length())
        keep = pointAt;
    return text.remove(keep, end - keep);
}

static bool showsPlainDigits(const Localization &locale)
{
    return locale.positiveSign().isEmpty() && locale.negativeSign() == "-";
}

/// Whether numbers are shown by their digits alone.
static bool isPlain(const NumberLook &look, const Localization &locale)
{
    return !look.thousandsSeparator && look.floatFormat != FloatFormat::AlwaysSigned && showsPlainDigits(locale);
}

constexpr int decimalsOfOthers = 2; // of percentages, for example

static QString decimalSymbolOf(const Localization &locale)
{
    return locale.decimalSymbol().isEmpty() ? QStringLiteral(".") : locale.decimalSymbol();
}

static QString roundedDigits(Number number, int decimals, const QString &decimalSymbol)
{
    const Number rounded = Value::isZero(number) ? 0.0 : roundDecimals(number, decimals, ::round) + 0.0; // no negative zero
    return withoutTrailingZeros(fixedText(rounded, decimals).replace('.', decimalSymbol), decimalSymbol);
}

/// As many digits as a cell shows that says nothing of them. It runs for most numbers of a workbook, on several threads.
static QString plainDigits(Number number, const QString &decimalSymbol)
{
    if (number == std::floor(number) && std::abs(number) < 1e15)
        return QString::number(qint64(number));

    // With few digits there is nothing to round.
    constexpr int shownDigits = 10;
    char text[400]; // the longest double without exponent has 310 digits before the point, or 327 behind it
    const auto *const end = std::to_chars(std::begin(text), std::end(text), double(number), std::chars_format::fixed).ptr;
    const auto *const point = std::find(std::cbegin(text), end, '.');
    if (end - text - (number < 0.0) <= shownDigits + 1 && point != end)
        return QString::fromLatin1(text, int(point - text)) + decimalSymbol + QLatin1String(point + 1, int(end - point - 1));

    return roundedDigits(number, automaticDecimals(number), decimalSymbol);
}

static QString numberText(Number number, const NumberLook &look, const CalculationSettings &settings)
{
    const Localization &locale = *settings.locale();
    if (look.floatFormat == FloatFormat::NeverSigned)
        number = std::abs(number);
    if (look.type == Format::Percentage)
        number *= 100.0;

    bool automatic = look.precision == -1;
    const QString decimalSymbol = decimalSymbolOf(locale);
    if (automatic && settings.defaultDecimalPrecision() == -1 && isPlain(look, locale)) {
        if (look.type == Format::Number)
            return plainDigits(number, decimalSymbol);
        if (look.type == Format::Percentage)
            return roundedDigits(number, decimalsOfOthers, decimalSymbol);
    }

    const bool isMoney = look.type == Format::Money;
    int decimals = automatic ? settings.defaultDecimalPrecision() : look.precision;
    if (automatic && isMoney) {
        decimals = locale.monetaryDecimalPlaces();
        automatic = false;
    } else if (automatic && decimals == -1) {
        decimals = look.type == Format::Number ? automaticDecimals(number) : decimalsOfOthers;
    }
    decimals = qBound(0, decimals, mostDecimals);

    QString text;
    if (look.type == Format::Scientific) {
        text = QString::number(number, 'E', decimals).replace('.', decimalSymbol);
    } else {
        number = Value::isZero(number) ? 0.0 : roundDecimals(number, decimals, ::round) + 0.0; // no negative zero
        if (isMoney)
            text = locale.formatMoney(number, look.currencySymbol.isEmpty() ? locale.currencySymbol() : look.currencySymbol, decimals);
        else if (!isPlain(look, locale))
            text = locale.formatNumber(number, decimals);
        else
            text = fixedText(number, decimals).replace('.', decimalSymbol);
    }

    if (automatic)
        text = withoutTrailingZeros(text, decimalSymbol);
    if (!look.thousandsSeparator && !(isMoney && look.precision == -1))
        text = withoutThousandsSeparators(text, isMoney ? locale.monetaryThousandsSeparator() : locale.thousandsSeparator());
    if (look.floatFormat == FloatFormat::AlwaysSigned && number >= 0.0 && locale.positiveSign().isEmpty())
        text.prepend('+');
    return text;
}

/// The separator stands between groups of three digits; there may be none.
static QString withLeadingZeros(QString text, int integerDigits, const QString &separator)
{
    int start = 0;
    while (start < text.length() && !text.at(start).isDigit())
        ++start;
    int digits = 0;
    for (int at = start; at < text.length() && (text.at(at).isDigit() || separator.contains(text.at(at))); ++at)
        digits += text.at(at).isDigit();
    for (; digits < integerDigits; ++digits)
        text.insert(start, digits > 0 && digits % 3 == 0 ? '0' + separator : QString('0'));
    return text;
}

constexpr QChar currencySign = 0xA4;

/// Money by a format such as "¤0" or "0 ¤", which says where the currency symbol stands whatever the locale.
static QString placedMoney(Number number, NumberLook look, const CalculationSettings &settings)
{
    const QString symbol = look.currencySymbol.isEmpty() ? settings.locale()->currencySymbol() : look.currencySymbol;
    const QString place = look.formatString;
    look.type = Format::Number;
    if (look.precision == -1)
        look.precision = settings.locale()->monetaryDecimalPlaces();
    QString text = numberText(number, look, settings);
    QString sign;
    if (text.startsWith('-') || text.startsWith('+')) {
        sign = text.left(1);
        text.remove(0, 1);
    }
    return sign + QString(place).replace('0', text).replace(currencySign, symbol);
}

static QString formattedNumber(Number number, NumberLook look, const CalculationSettings &settings)
{
    if (look.type == Format::Money && look.formatString.contains(currencySign))
        return placedMoney(number, look, settings);
    if (look.formatString.isEmpty()) {
        const QString text = numberText(number, look, settings);
        return look.type == Format::Percentage ? text + '%' : text;
    }

    const NumberPattern pattern(look.formatString);
    if (!pattern.hasNumber)
        return pattern.prefix;
    if (look.precision != -1 || pattern.decimals > 0 || pattern.integerDigits > 1)
        look.precision = pattern.decimals;
    if (pattern.isScientific)
        look.type = Format::Scientific;

    if (pattern.hasThousandsSeparator || pattern.integerDigits > 1)
        look.thousandsSeparator = pattern.hasThousandsSeparator;

    QString text = numberText(number, look, settings);
    if (pattern.integerDigits > 1)
        text = withLeadingZeros(text, qMin(pattern.integerDigits, mostDecimals), pattern.hasThousandsSeparator ? settings.locale()->thousandsSeparator() : QString());
    if (pattern.prefix.endsWith('-') && text.startsWith('-'))
        text.remove(0, 1);
    const bool needsPercent = look.type == Format::Percentage && !pattern.postfix.endsWith('%');
    return pattern.prefix + text + pattern.postfix + (needsPercent ? "%" : "");
}

static QString complexText(const std::complex<Number> &number, NumberLook look, const CalculationSettings &settings)
{
    look.formatString.clear();
    NumberLook imaginary = look;
    look.currencySymbol.clear();
    imaginary.floatFormat = FloatFormat::AlwaysSigned;
    return formattedNumber(number.real(), look, settings) + formattedNumber(number.imag(), imaginary, settings) + 'i';
}

namespace
{
struct Fraction {
    int numerator = 0; // 0: none is nearer than the integer below
    int denominator = 1;
};
}

static Fraction nearestWithDenominator(Number part, int denominator)
{
    return {int(std::ceil(part * denominator - 0.5)), denominator};
}

/// By the continued fraction of the number: each step comes as near as its denominator allows.
static Fraction nearestUpTo(Number part, int limit)
{
    Fraction before{1, 0}, best;
    for (Number rest = part; rest > std::floor(rest);) {
        rest = 1 / (rest - std::floor(rest));
        const int most = (limit - before.denominator) / best.denominator;
        const int steps = int(std::min<Number>(std::floor(rest), most));
        const Fraction next{steps * best.numerator + before.numerator, steps * best.denominator + before.denominator};
        if (rest >= most + 1) {
            const auto error = [part](const Fraction &fraction) { return std::abs(part - Number(fraction.numerator) / fraction.denominator); };
            return steps > 0 && error(next) < error(best) ? next : best;
        }
        before = std::exchange(best, next);
    }
    return best;
}

static Fraction nearestFraction(Number part, Format::Type type, const QString &pattern)
{
    switch (type) {
    case Format::Fraction2:
        return nearestWithDenominator(part, 2);
    case Format::Fraction4:
        return nearestWithDenominator(part, 4);
    case Format::Fraction8:
        return nearestWithDenominator(part, 8);
    case Format::Fraction16:
        return nearestWithDenominator(part, 16);
    case Format::Fraction10:
        return nearestWithDenominator(part, 10);
    case Format::Fraction100:
        return nearestWithDenominator(part, 100);
    case Format::FractionOneDigit:
        return nearestUpTo(part, 9);
    case Format::FractionTwoDigits:
        return nearestUpTo(part, 99);
    default:
        break;
    }
    const QString denominator = pattern.section('/', 1);
    if (denominator.toInt() > 0)
        return nearestWithDenominator(part, denominator.toInt());
    constexpr int mostDigits = 9;
    return nearestUpTo(part, denominator.isEmpty() ? 999 : int(std::pow(10, std::min(denominator.size(), mostDigits))) - 1);
}

/// "1 1/2", or "3/2" where the pattern has no place for the whole: "??/??".
static QString fractionText(Number number, Format::Type type, const QString &pattern)
{
    const Number magnitude = std::abs(number);
    Number integer = std::floor(magnitude);
    Fraction fraction = nearestFraction(magnitude - integer, type, pattern);
    const QString numerator = pattern.section('/', 0, 0);
    if (!pattern.isEmpty() && !numerator.contains('#') && !numerator.contains('0'))
        return (number < 0.0 ? "-" : "") + QString::number(integer * fraction.denominator + fraction.numerator, 'f', 0) + '/' + QString::number(fraction.denominator);
    if (fraction.numerator == fraction.denominator) {
        integer += 1.0;
        fraction = Fraction();
    }

    const QString integerText = QString::number(integer, 'f', 0);
    const QString sign = number < 0.0 && (integer > 0.0 || fraction.numerator > 0) ? "-" : "";
    if (fraction.numerator == 0)
        return sign + integerText;
    const QString text = QStringLiteral("%1/%2").arg(fraction.numerator).arg(fraction.denominator);
    return integer == 0.0 ? sign + text : sign + integerText + ' ' + text;
}

Format::Type ValueFormatter::timeType(const Value &time)
{
    return std::llround(double(time.asFloat()) * 86400) % 60 == 0 ? Format::Time9 : Format::Time8;
}

/// The type that a cell without one shows its value in.
static Format::Type automaticType(const Value &value)
{
    if (Value::isMoney(value.format()))
        return Format::Money;
    switch (value.format()) {
    case Value::Format::Percent:
        return Format::Percentage;
    case Value::Format::DateTime:
        return Format::DateTime;
    case Value::Format::Date:
        return Format::ShortDate;
    case Value::Format::Time:
        return ValueFormatter::timeType(value);
    case Value::Format::Number: {
        const Number magnitude = std::abs(value.asFloat());
        return magnitude > 1e14 || (magnitude > 0.0 && magnitude < 1e-6) ? Format::Scientific : Format::Number;
    }
    default:
        return Format::Text;
    }
}

static bool isNumberType(Format::Type type)
{
    return type == Format::Number || type == Format::Money || type == Format::Percentage || type == Format::Scientific;
}

static Format::Type shownType(const Value &value, Format::Type type)
{
    if (value.isString() || value.isBoolean())
        return Format::Text;
    if (type == Format::Generic)
        return automaticType(value);
    const bool isKnown = type == Format::Text || type == Format::DateTime || isNumberType(type) || Format::isDate(type)
        || Format::isTime(type) || Format::isFraction(type);
    return isKnown ? type : Format::Number;
}

/// A number in a cell for text: dates stay dates, and the last bits of a calculation don't show.
static QString plainText(const Value &value, const ValueConverter &converter)
{
    switch (value.format()) {
    case Value::Format::Percent:
    case Value::Format::DateTime:
    case Value::Format::Date:
    case Value::Format::Time:
        return converter.toString(value);
    default:
        return converter.toPlainText(value);
    }
}

ValueFormatter::ValueFormatter(const ValueConverter *converter)
    : m_converter(converter)
{
}

const CalculationSettings *ValueFormatter::settings() const
{
    return m_converter->settings();
}

ValueFormatter::PlainLook ValueFormatter::plainLook() const
{
    const Localization &locale = *settings()->locale();
    const bool isPlain = settings()->defaultDecimalPrecision() == -1 && showsPlainDigits(locale);
    return {settings(), isPlain ? decimalSymbolOf(locale) : QString(), settings()->locale()->dateFormatShort(), QLocale::system()};
}

QString ValueFormatter::textInPlainLook(const Value &value, const PlainLook &look)
{
    const Format::Type type = automaticType(value);
    if (type == Format::ShortDate)
        return Localization::dateText(value.asDate(look.settings), look.dateFormat, look.names);
    if (look.decimalSymbol.isNull())
        return QString();
    if (type == Format::Percentage)
        return roundedDigits(value.asFloat() * 100.0, decimalsOfOthers, look.decimalSymbol) + '%';
    return type == Format::Number ? plainDigits(value.asFloat(), look.decimalSymbol) : QString();
}

Value ValueFormatter::formatText(const Value &value, Format::Type type, int precision, FloatFormat floatFormat, const QString &prefix,
                                 const QString &postfix, const QString &currencySymbol, const QString &formatString,
                                 bool thousandsSeparator) const
{
    if (value.isEmpty())
        return Value(QString());
    if (value.isError())
        return Value(value.errorMessage());
    if (value.isArray())
        return formatText(value.element(0, 0), type, precision, floatFormat, prefix, postfix, currencySymbol, formatString, thousandsSeparator);

    const bool isAutomatic = type == Format::Generic;
    type = shownType(value, type);
    thousandsSeparator |= isAutomatic && type == Format::Money;
    QString text;
    Value::Format format = Value::Format::Number;
    if (type == Format::Text) {
        text = plainText(value, *m_converter);
        format = value.isBoolean() ? Value::Format::Boolean : Value::Format::String;
    } else if (type == Format::DateTime || (Format::isDate(type) && !formatString.isEmpty())) {
        text = dateTimeFormat(value.asDateTime(settings()), type, formatString);
        format = Value::Format::DateTime;
    } else if (Format::isDate(type)) {
        text = dateFormat(value.asDate(settings()), type);
        format = Value::Format::Date;
    } else if (Format::isTime(type)) {
        text = timeFormat(value.asDateTime(settings()), type, formatString);
        format = Value::Format::Time;
    } else if (Format::isFraction(type)) {
        text = fractionText(value.asFloat(), type, formatString);
    } else {
        const bool isOtherMoney = value.format() >= Value::Format::OtherMoney && (isAutomatic || currencySymbol.isEmpty());
        const QString symbol = isOtherMoney ? Currency::of(value.format()).symbol() : currencySymbol;
        const NumberLook look{type, precision, floatFormat, symbol, formatString, thousandsSeparator};
        text = value.isComplex() ? complexText(value.asComplex(), look, *settings()) : formattedNumber(value.asFloat(), look, *settings());
    }

    if (!prefix.isEmpty())
        text = prefix + ' ' + text;
    if (!postfix.isEmpty())
        text += ' ' + postfix;
    Value result(text);
    if (prefix.isEmpty() && postfix.isEmpty())
        result.setFormat(format);
    return result;
}

Value ValueFormatter::formatText(const Value &value, const Look &look) const
{
    return formatText(value, look.type, look.precision, look.floatFormat, look.prefix, look.postfix, look.currencySymbol, look.formatString, look.thousandsSeparator);
}

bool ValueFormatter::isForThreads(Value::Format values, const Look &look)
{
    if (look.type == Format::Generic)
        return values == Value::Format::Number || values == Value::Format::Percent || values == Value::Format::Money || values == Value::Format::Date;
    return isNumberType(look.type) || Format::isFraction(look.type) || (Format::isDate(look.type) && look.type != Format::DateTime);
}
}
