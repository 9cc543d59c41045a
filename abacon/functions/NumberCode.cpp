// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberCode.h"

#include "CalculationSettings.h"
#include "Rounding.h"
#include "ValueConverter.h"
#include "ValueFormatter.h"

#include <QDateTime>
#include <QHash>
#include <QLocale>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon::Functions
{
/// The sections of a code; semicolons in quotes and brackets divide nothing.
static QStringList divided(const QString &code)
{
    QStringList sections{QString()};
    QChar closing;
    for (int i = 0; i < code.length(); ++i) {
        const QChar c = code.at(i);
        if (closing.isNull() && c == ';') {
            sections.append(QString());
            continue;
        }
        if (closing.isNull() && (c == '"' || c == '['))
            closing = c == '"' ? '"' : ']';
        else if (c == closing)
            closing = QChar();
        sections.last() += c;
        if (closing.isNull() && c == '\\' && i + 1 < code.length())
            sections.last() += code.at(++i);
    }
    return sections;
}

NumberCode::NumberCode(const QString &code, const CalculationSettings *settings)
    : m_settings(settings)
{
    for (const QString &section : divided(code))
        m_sections.append(parse(section));
}

bool NumberCode::Section::has(Token::Kind kind) const
{
    return std::any_of(tokens.cbegin(), tokens.cend(), [kind](const Token &token) { return token.kind == kind; });
}

NumberCode::Section NumberCode::parse(const QString &code)
{
    Section section;
    const auto add = [&](Token::Kind kind, const QString &text) { section.tokens.append({kind, text}); };
    for (int i = 0; i < code.length(); ++i) {
        const QChar c = code.at(i);
        const QStringRef rest = code.midRef(i);
        if (c == '"') {
            const int end = code.indexOf('"', i + 1);
            add(Token::Literal, code.mid(i + 1, (end < 0 ? code.length() : end) - i - 1));
            i = end < 0 ? code.length() : end;
        } else if (c == '[') {
            const int end = qMax(code.indexOf(']', i), i);
            const QString inside = code.mid(i + 1, end - i - 1);
            if (!inside.isEmpty() && QStringLiteral("<>=").contains(inside.front()))
                section.condition = inside;
            else if (inside.startsWith('$'))
                add(Token::Literal, inside.mid(1).section('-', 0, 0));
            else if (!inside.isEmpty() && QStringLiteral("hms").contains(inside.front().toLower()) && inside.count(inside.front()) == inside.length())
                add(Token::Elapsed, inside.toLower());
            i = end;
        } else if (c == '\\' || c == '_' || c == '*') { // as it is, as wide as, filled with
            ++i;
            if (c != '*')
                add(Token::Literal, c == '\\' ? code.mid(i, 1) : " ");
        } else if (rest.startsWith("General", Qt::CaseInsensitive)) {
            add(Token::General, QString());
            i += 6;
        } else if (rest.startsWith("AM/PM", Qt::CaseInsensitive) || rest.startsWith("A/P", Qt::CaseInsensitive)) {
            const int length = rest.startsWith("A/P", Qt::CaseInsensitive) ? 3 : 5;
            add(Token::HalfDay, rest.left(length).toString());
            i += length - 1;
        } else if (rest.startsWith("E+", Qt::CaseInsensitive) || rest.startsWith("E-", Qt::CaseInsensitive)) {
            add(Token::Exponent, rest.left(2).toString());
            ++i;
        } else if (QStringLiteral("ymdhs").contains(c.toLower())) {
            int end = i;
            while (end < code.length() && code.at(end).toLower() == c.toLower())
                ++end;
            add(Token::DatePart, code.mid(i, end - i).toLower());
            i = end - 1;
        } else {
            const Token::Kind kind = c == '0' || c == '#' || c == '?' ? Token::Digit
                : c == '.'                                           ? Token::Point
                : c == ','                                           ? Token::Separator
                : c == '%'                                           ? Token::Percent
                : c == '@'                                           ? Token::Text
                : c == '/'                                           ? Token::Fraction
                                                                     : Token::Literal;
            add(kind, c);
        }
    }
    markMinutes(section);
    return section;
}

/// An "m" beside hours or seconds is one of minutes; they are told from months by a capital.
void NumberCode::markMinutes(Section &section)
{
    QChar previous;
    Token *minutes = nullptr;
    for (Token &token : section.tokens) {
        if (token.kind != Token::DatePart && token.kind != Token::Elapsed)
            continue;
        const QChar letter = token.text.front();
        if (token.kind == Token::DatePart && letter == 'm' && token.text.length() <= 2) {
            minutes = &token;
            if (previous == 'h')
                token.text = token.text.toUpper();
        } else if (letter == 's' && previous == 'm' && minutes) {
            minutes->text = minutes->text.toUpper();
        }
        previous = letter;
    }
}

static bool holds(const QString &condition, Number number)
{
    const int signLength = condition.length() > 1 && QStringLiteral("=>").contains(condition.at(1)) ? 2 : 1;
    const QString sign = condition.left(signLength);
    const int order = Value::compare(number, condition.mid(signLength).toDouble());
    return (order < 0 && sign.contains('<')) || (order > 0 && sign.contains('>')) || (order == 0 && sign.contains('=') );
}

/// The section that applies to a number. One of its own for negative numbers shows their sign, if at all, itself.
const NumberCode::Section &NumberCode::sectionFor(Number &number) const
{
    for (const Section &section : m_sections) {
        if (!section.condition.isEmpty() && holds(section.condition, number))
            return section;
    }
    if (!m_sections.first().condition.isEmpty())
        return m_sections.at(m_sections.count() > 1 ? m_sections.count() - 1 : 0);
    if (number < 0.0 && m_sections.count() > 1) {
        number = -number;
        return m_sections.at(1);
    }
    return number == 0.0 && m_sections.count() > 2 ? m_sections.at(2) : m_sections.first();
}

QString NumberCode::text(const Value &value, const ValueConverter &converter) const
{
    bool isNumber = true;
    Number number = converter.asFloat(value, &isNumber).asFloat();
    if (!isNumber || value.isBoolean()) {
        const QString text = converter.toPlainText(value);
        const Section &section = m_sections.last();
        if (!section.has(Token::Text))
            return text;
        QString result;
        for (const Token &token : section.tokens)
            result += token.kind == Token::Text ? text : token.text;
        return result;
    }
    const Section &section = sectionFor(number);
    const bool isDate = section.has(Token::DatePart) || section.has(Token::Elapsed);
    return isDate ? dateText(number, section) : numberText(number, section, converter);
}

/// "1 3/4", by what stands below the line in the code.
static QString fraction(Number number, const QVector<NumberCode::Token> &denominator, const ValueConverter &converter)
{
    static const QHash<QString, Format::Type> types{{"2", Format::Fraction2},     {"4", Format::Fraction4},        {"8", Format::Fraction8},
                                                    {"16", Format::Fraction16},   {"10", Format::Fraction10},      {"100", Format::Fraction100},
                                                    {"?", Format::FractionOneDigit}, {"??", Format::FractionTwoDigits}};
    QString text;
    for (const NumberCode::Token &token : denominator)
        text += token.text.trimmed();
    return ValueFormatter(&converter).formatText(Value(number), types.value(text, Format::FractionThreeDigits)).asString();
}

/// The text of a number among what else the code has.
static QString withLiterals(Number number, const QString &digits, const QVector<NumberCode::Token> &tokens)
{
    QString text = number < 0.0 ? "-" : "";
    for (const NumberCode::Token &token : tokens)
        text += token.kind == NumberCode::Token::General ? digits : token.text;
    return text;
}

static int digitCount(const QVector<NumberCode::Token> &tokens)
{
    return int(std::count_if(tokens.cbegin(), tokens.cend(), [](const auto &token) { return token.kind == NumberCode::Token::Digit; }));
}

/// The digits before the point, written from their end: where the code has more places they stay empty or become 0.
static QString integerText(const QVector<NumberCode::Token> &tokens, QString digits, const QString &separator)
{
    using Token = NumberCode::Token;
    QString text;
    int written = 0;
    const auto addDigit = [&](QChar digit) {
        if (written > 0 && written % 3 == 0)
            text.prepend(separator);
        text.prepend(digit);
        ++written;
    };
    int places = digitCount(tokens);
    for (int i = tokens.count() - 1; i >= 0; --i) {
        const Token &token = tokens.at(i);
        if (token.kind == Token::Separator)
            continue;
        if (token.kind != Token::Digit) {
            text.prepend(token.text);
            continue;
        }
        if (digits.isEmpty() && token.text == "?")
            text.prepend(' ');
        else if (!digits.isEmpty() || token.text == "0")
            addDigit(digits.isEmpty() ? QChar('0') : digits.back());
        digits.chop(1);
        for (--places; places == 0 && !digits.isEmpty(); digits.chop(1)) // the first place takes all that is left
            addDigit(digits.back());
    }
    return text;
}

/// The digits behind the point. Zeros at the end show only where the code has them.
static QString fractionText(const QVector<NumberCode::Token> &tokens, const QString &digits)
{
    using Token = NumberCode::Token;
    int needed = digits.length();
    while (needed > 0 && digits.at(needed - 1) == '0')
        --needed;
    QString text;
    int place = 0;
    for (const Token &token : tokens) {
        if (token.kind != Token::Digit)
            text += token.kind == Token::Separator ? QString() : token.text;
        else if (place++ < needed || token.text == "0")
            text += digits.mid(place - 1, 1);
    }
    return text;
}

QString NumberCode::numberText(Number number, const Section &section, const ValueConverter &converter) const
{
    const QVector<Token> &tokens = section.tokens;
    const auto position = [&](Token::Kind kind) {
        const auto found = std::find_if(tokens.cbegin(), tokens.cend(), [kind](const Token &token) { return token.kind == kind; });
        return int(found - tokens.cbegin());
    };
    const int exponentAt = position(Token::Exponent);
    const int pointAt = qMin(position(Token::Point), exponentAt);
    const QVector<Token> before = tokens.mid(0, pointAt);
    const QVector<Token> behind = tokens.mid(pointAt + 1, exponentAt - pointAt - 1);

    if (section.has(Token::General))
        return withLiterals(number, converter.toPlainText(Value(std::abs(number))), tokens);
    if (section.has(Token::Fraction))
        return fraction(number, tokens.mid(position(Token::Fraction) + 1), converter);

    // Separators between digits group them, those behind divide by a thousand.
    int lastDigit = tokens.count() - 1;
    while (lastDigit >= 0 && tokens.at(lastDigit).kind != Token::Digit)
        --lastDigit;
    bool isGrouped = false;
    for (int i = 0; i < tokens.count(); ++i) {
        if (tokens.at(i).kind == Token::Percent)
            number *= 100.0;
        else if (tokens.at(i).kind == Token::Separator && i > lastDigit)
            number /= 1000.0;
        else if (tokens.at(i).kind == Token::Separator)
            isGrouped = true;
    }

    QString exponent;
    if (exponentAt < tokens.count()) {
        const int power = number == 0.0 ? 0 : int(std::floor(std::log10(std::abs(number)))) - qMax(0, digitCount(before) - 1);
        number /= std::pow(10.0, power);
        const QString sign = power < 0 ? "-" : tokens.at(exponentAt).text.endsWith('+') ? "+" : "";
        exponent = tokens.at(exponentAt).text.left(1) + sign + QString::number(std::abs(power)).rightJustified(digitCount(tokens.mid(exponentAt)), '0');
        for (const Token &token : tokens.mid(exponentAt + 1))
            exponent += token.kind == Token::Digit ? QString() : token.text;
    }

    const int decimals = qMin(digitCount(behind), 30);
    const Number rounded = roundDecimals(number, decimals, ::round);
    const QString digits = QString::number(std::abs(rounded), 'f', decimals);
    const QString integer = digits.section('.', 0, 0);
    const KLocale &locale = *m_settings->locale();
    QString text = integerText(before, integer == "0" ? QString() : integer, isGrouped ? locale.thousandsSeparator() : QString());
    if (pointAt < exponentAt)
        text += locale.decimalSymbol() + fractionText(behind, digits.section('.', 1));
    return (rounded < 0.0 ? "-" : "") + text + exponent;
}

QString NumberCode::dateText(Number number, const Section &section) const
{
    // Seconds without decimals are cut, but not for a last bit that is missing.
    const QDateTime dateTime = Value(number).asDateTime(m_settings);
    const qint64 seconds = std::llround(number * 86400.0);
    const QLocale locale = QLocale::system();
    const bool hasHalfDays = section.has(Token::HalfDay);
    const auto padded = [](qint64 value, int length) { return QString::number(value).rightJustified(qMin(length, 10), '0'); };

    QString text;
    for (int i = 0; i < section.tokens.count(); ++i) {
        const Token &token = section.tokens.at(i);
        const int length = token.text.length();
        if (token.kind == Token::HalfDay) {
            const QString half = dateTime.time().hour() < 12 ? "AM" : "PM";
            text += length == 3 ? half.left(1) : half;
        } else if (token.kind == Token::Elapsed) {
            const qint64 unit = token.text.startsWith('h') ? 3600 : token.text.startsWith('m') ? 60 : 1;
            text += padded(seconds / unit, length);
        } else if (token.kind == Token::DatePart) {
            switch (token.text.front().unicode()) {
            case 'y':
                text += length <= 2 ? padded(dateTime.date().year() % 100, 2) : QString::number(dateTime.date().year());
                break;
            case 'm':
                text += length == 5 ? locale.monthName(dateTime.date().month()).left(1) : locale.toString(dateTime.date(), QString(qMin(length, 4), 'M'));
                break;
            case 'd':
                text += locale.toString(dateTime.date(), QString(qMin(length, 4), 'd'));
                break;
            case 'h':
                text += padded(hasHalfDays ? (dateTime.time().hour() + 11) % 12 + 1 : dateTime.time().hour(), length);
                break;
            case 'M':
                text += padded(dateTime.time().minute(), length);
                break;
            default:
                text += padded(dateTime.time().second(), length);
            }
        } else if (token.kind == Token::Digit) { // fractions of a second
            static const int powers[] = {100, 10, 1};
            const int place = i > 0 && section.tokens.at(i - 1).kind == Token::Digit ? (i > 1 && section.tokens.at(i - 2).kind == Token::Digit ? 2 : 1) : 0;
            text += QString::number(dateTime.time().msec() / powers[place] % 10);
        } else {
            text += token.kind == Token::Point && i + 1 < section.tokens.count() && section.tokens.at(i + 1).kind == Token::Digit ? m_settings->locale()->decimalSymbol()
                                                                                                                                  : token.text;
        }
    }
    return text;
}
}
