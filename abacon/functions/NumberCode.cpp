// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NumberCode.h"

#include "CalculationSettings.h"
#include "Call.h"
#include "Rounding.h"
#include "ValueConverter.h"

#include <Utils.h>

#include <QDateTime>
#include <QHash>
#include <QLocale>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace Orvanta::Abacon::Functions
{
/// Which of "." and "," is the decimal point of a code: the locale's, unless the code only makes sense the other way. People
/// write codes as they write numbers, and send their workbooks abroad.
static QChar decimalPoint(QString code, const Localization &locale)
{
    // Quoted texts, bracketed parts and characters behind a backslash are cut out first, so that a
    // point or comma inside them is not taken for a sign of the number.
    static const QRegularExpression words("\"[^\"]*\"|\\[[^\\]]*\\]|\\\\.");
    // A sign counts only with a place behind it; the place before it may be missing. In "#,##0.00"
    // the first match takes "#,##0", so the second one is ".00" with nothing captured before the
    // point.
    static const QRegularExpression sign("([0#?]?)([.,])([0#?]+)");
    QRegularExpressionMatch last;
    QString signs;
    for (auto matches = sign.globalMatch(code.remove(words)); matches.hasNext();) {
        last = matches.next();
        signs += last.captured(2);
    }
    const QChar usual = locale.decimalSymbol() == "," ? ',' : '.';
    if (signs.isEmpty())
        return usual;
    // When both signs occur, the one nearest the end is the decimal point: "#.##0,00" gives the
    // comma whatever the locale says.
    const QChar found = signs.back();
    const QChar other = found == ',' ? '.' : ',';
    if (signs.contains(other)) // "#,##0.00"
        return found;
    const QString behind = last.captured(3);
    // The locale's own sign is believed except in the typical grouping pattern. "#,##0" where the
    // comma is usual would be a number with three decimals, so the comma groups there and the
    // point becomes the decimal sign.
    if (found == usual)
        return last.captured(1) == "#" && behind == "##0" ? other : found;
    // Here the only sign is the unusual one, and it needs a clear pattern to win. Where the comma
    // is usual, "0.00" has a decimal point but "0.000" is grouped; where the point is usual,
    // "0,00" has a decimal comma but "#,##0" is grouped.
    const bool isPoint = found == '.' ? behind == "0" || behind == "00" : last.captured(1) == "0" && behind == "00"; // "0,0" groups
    return isPoint ? found : other;
}

/// The letters of days and years in codes of the user's language.
static NumberFormatLetters userLetters()
{
    // clang-format off
    static const QHash<QString, NumberFormatLetters> letters = {
        {"de", {'t', 'j'}}, {"fr", {'j', 'a'}}, {"it", {'g', 'a'}}, {"es", {'d', 'a'}}, {"pt", {'d', 'a'}}, {"nl", {'d', 'j'}},
    };
    // clang-format on
    return letters.value(QLocale::system().name().left(2));
}

/// "# ##0" in languages that write 1 234: the sign between three places each is no text. In "00 00 00" it is.
static void readSeparators(QVector<NumberCode::Token> &tokens, const QString &separator)
{
    using Token = NumberCode::Token;
    // Changes go into a copy, because a later group of the wrong size must undo those already
    // accepted. In "0 00 000" the last blank has three places behind it, but the first has only
    // two, so both stay text.
    QVector<Token> changed = tokens;
    int places = 0;
    // The walk runs from the end because groups are counted from there. It stops at a fraction
    // line, so the blank in "# ?/?" keeps separating the whole number from the fraction.
    for (int i = tokens.count() - 1; i >= 0 && tokens.at(i).kind != Token::Fraction; --i) {
        const Token &token = tokens.at(i);
        const bool isInside = places > 0 && i > 0 && tokens.at(i - 1).kind == Token::Digit;
        if (token.kind == Token::Digit) {
            ++places;
        } else if (token.kind == Token::Point) {
            // Everything seen so far was behind the decimal point, where nothing is grouped, so
            // the separators found there become text again and the count starts anew.
            changed = tokens;
            places = 0;
        } else if (isInside && token.kind == Token::Literal && Localization::typeable(token.text) == separator) {
            // For "# ##0" three places have been counted when the blank is reached, and it becomes
            // a separator. For "00 00 00" there are two, and the return leaves the tokens as they
            // came.
            if (places != 3)
                return;
            changed[i].kind = Token::Separator;
            places = 0;
        }
    }
    tokens = changed;
}

// Splits the code into sections of tokens once, so that text() only has to choose a section and
// fill it. The settings are kept as a pointer and read again for each text, so they must outlive
// this object.
NumberCode::NumberCode(const QString &code, const CalculationSettings *settings)
    : m_settings(settings)
{
    // The first section decides for all, so that the parts for positive and negative numbers read
    // their signs alike.
    const QChar point = decimalPoint(code.section(';', 0, 0), *settings->locale());
    for (const NumberFormatSection &section : numberFormatSections(code, userLetters()))
        m_sections.append(sectionOf(section, point));
    // This can only follow sectionOf(), since it looks for literals standing between finished
    // digit tokens.
    for (Section &section : m_sections)
        readSeparators(section.tokens, settings->locale()->thousandsSeparator());
    // A lone section with a condition needs a second one for the numbers that fail it, because
    // sectionFor() sends those to the last section for numbers. "[>100]0.0" shows 5 by this added
    // General.
    if (m_sections.count() == 1 && !m_sections.first().condition.isEmpty())
        m_sections.append(Section{{{Token::General, QString()}}, QString()});
}

bool NumberCode::Section::has(Token::Kind kind) const
{
    return std::any_of(tokens.cbegin(), tokens.cend(), [kind](const Token &token) { return token.kind == kind; });
}

/// The signs of a run such as "#,##0.00E+0" or "# ?/?".
static void addDigits(QVector<NumberCode::Token> &tokens, const QString &run, QChar point)
{
    using Token = NumberCode::Token;
    for (int i = 0; i < run.length(); ++i) {
        const QChar c = run.at(i);
        if (c == 'E' || c == 'e') {
            // The exponent token takes its letter and the sign behind it, "E+" or "E-", and the
            // increment skips that sign. The places that follow become digits of their own, which
            // numberText() counts for the width of the exponent.
            tokens.append({Token::Exponent, run.mid(i++, 2)});
            continue;
        }
        // Each place gets its own token, so places can be counted by counting tokens. Of point and
        // comma, the one that is not the decimal point is a separator; figures such as the 16 in
        // "?/16" fall through to literals, except that a 0 is a digit.
        const Token::Kind kind = c == '0' || c == '#' || c == '?' ? Token::Digit
            : c == point                                          ? Token::Point
            : c == '.' || c == ','                                ? Token::Separator
            : c == '/'                                            ? Token::Fraction
                                                                  : Token::Literal;
        tokens.append({kind, c});
    }
}

// Translates one parsed section into tokens. A condition and a language go into fields of the
// section instead, and fills and colors leave nothing behind, so a section that has only a color
// ends up without tokens and shows an empty text.
NumberCode::Section NumberCode::sectionOf(const NumberFormatSection &parts, QChar point)
{
    Section section;
    const auto add = [&section](Token::Kind kind, const QString &text) { section.tokens.append({kind, text}); };
    for (const NumberFormatToken &part : parts) {
        // The letter is repeated as often as the code has it, since dateText() picks the form by
        // length: "mmm" for a short name, "mm" for two figures.
        const auto addLetters = [&](char letter) { add(part.elapsed ? Token::Elapsed : Token::DatePart, QString(part.count, letter)); };
        switch (part.type) {
        case NumberFormatToken::Literal:
        case NumberFormatToken::Currency:
            add(Token::Literal, part.text);
            break;
        case NumberFormatToken::TextContent:
            add(Token::Text, "@");
            break;
        case NumberFormatToken::Percent:
            add(Token::Percent, "%");
            break;
        case NumberFormatToken::Condition:
            section.condition = part.text;
            break;
        case NumberFormatToken::Digits:
            addDigits(section.tokens, part.text, point);
            break;
        case NumberFormatToken::General:
            add(Token::General, QString());
            break;
        case NumberFormatToken::AmPm:
            // Both spellings become one kind of token, and dateText() tells them apart by their
            // length, 3 or 5.
            add(Token::HalfDay, part.count == 1 ? "A/P" : "AM/PM");
            break;
        case NumberFormatToken::Year:
            addLetters('y');
            break;
        case NumberFormatToken::Month:
            addLetters('m');
            break;
        case NumberFormatToken::Day:
            addLetters('d');
            break;
        case NumberFormatToken::Hour:
            addLetters('h');
            break;
        case NumberFormatToken::Minute:
            // Months and minutes share a letter in codes, so minutes of a clock get the capital.
            // Elapsed minutes keep the small one, as their kind already tells them from months,
            // and dateText() looks for it.
            addLetters(part.elapsed ? 'm' : 'M');
            break;
        case NumberFormatToken::Second:
            addLetters('s');
            break;
        case NumberFormatToken::Language:
            section.language = part.languageId;
            break;
        case NumberFormatToken::Fill:
        case NumberFormatToken::Color:
            break;
        }
    }
    return section;
}

// The length of the comparison at the start of a condition: 2 for ">=100", "<=0" and "<>0", 1 for
// ">100". What follows it is the number to compare with.
static int signLength(const QString &condition)
{
    return condition.length() > 1 && QStringLiteral("=>").contains(condition.at(1)) ? 2 : 1;
}

static bool holds(const QString &condition, Number number)
{
    const QString sign = condition.left(signLength(condition));
    const int order = Value::compare(number, condition.mid(sign.length()).toDouble());
    // Each character of the sign admits one outcome of the comparison, so combined signs need no
    // cases of their own: "<>" holds for smaller and greater, "<=" for smaller and equal.
    return (order < 0 && sign.contains('<')) || (order > 0 && sign.contains('>')) || (order == 0 && sign.contains('='));
}

/// One behind others that has the place for a text is for texts alone.
int NumberCode::numberSections() const
{
    // "0;-0;0;@" has three sections for numbers, "0;@" has one. A lone "@" still counts as one, so
    // numbers have a section in any case.
    return m_sections.count() - (m_sections.count() > 1 && m_sections.last().has(Token::Text));
}

/// The section that applies to a number. One of its own for negative numbers shows their sign, if at all, itself.
const NumberCode::Section &NumberCode::sectionFor(Number &number) const
{
    // Changes the caller's number. Where a condition lets only numbers up to 0 into a section,
    // that section shows their sign itself: "[<0](0);0" writes -5 as "(5)". A limit above 0 leaves
    // the sign, as positive and negative numbers could both arrive there.
    const auto dropSign = [&](const QString &condition, QChar sign) {
        if (numberSections() > 1 && condition.startsWith(sign) && !condition.startsWith("<>") && condition.mid(signLength(condition)).toDouble() <= 0.0)
            number = std::abs(number);
    };
    // Conditions are tried from left to right and the first that holds wins, so their order in the
    // code matters.
    for (const Section &section : m_sections) {
        if (!section.condition.isEmpty() && holds(section.condition, number)) {
            dropSign(section.condition, '<');
            return section;
        }
    }
    const QString &first = m_sections.first().condition;
    if (!first.isEmpty()) {
        // The number has failed the first condition. If that was ">0" or ">=0", what is left is
        // not positive, hence the opposite sign is asked for here: "[>=0]0.0;(0.0)" turns -3 into
        // "(3.0)".
        dropSign(first, '>');
        return m_sections.at(numberSections() - 1);
    }
    if (number < 0.0 && numberSections() > 1) {
        // Without conditions the second section is for negative numbers and gets the magnitude:
        // "0;(0)" writes -5 as "(5)". With a single section the number stays negative, and
        // numberText() or dateText() puts the minus.
        number = -number;
        return m_sections.at(1);
    }
    return number == 0.0 && numberSections() > 2 ? m_sections.at(2) : m_sections.first();
}

/// A text among what else the code has.
static QString withLiterals(const QString &text, const QVector<NumberCode::Token> &tokens)
{
    QString result;
    for (const NumberCode::Token &token : tokens)
        result += token.kind == NumberCode::Token::Text || token.kind == NumberCode::Token::General ? text : token.text;
    return result;
}

// Converts the value, picks its section and hands it to the writer for that kind of code. The
// checks are ordered from the special to the general, and sectionFor() may have taken the sign off
// the number before any of them.
Value NumberCode::text(const Value &value, const ValueConverter &converter) const
{
    bool isNumber = true;
    Number number = converter.asFloat(value, &isNumber).asFloat();
    // A text that can be read as a number is formatted as one, but a boolean is written as text
    // even though it may convert. Texts use the last section if it has an "@" and otherwise stay
    // as they are.
    if (!isNumber || value.isBoolean()) {
        const QString text = converter.toPlainText(value);
        return Value(m_sections.last().has(Token::Text) ? withLiterals(text, m_sections.last().tokens) : text);
    }
    const Section &section = sectionFor(number);
    if (section.tokens.isEmpty())
        return Value(QString());
    if (section.has(Token::Text))
        return Value(withLiterals(converter.toPlainText(Value(number)), section.tokens));
    // Elapsed time goes before the check of the year, because a duration is a count of hours,
    // minutes or seconds and no calendar limits it.
    if (section.has(Token::Elapsed))
        return Value(dateText(number, section));
    if (!section.has(Token::DatePart) && !section.has(Token::HalfDay))
        return Value(numberText(number, section, converter));
    // Numbers from 1e8 on, some 270,000 years in days, are not even converted to a date but
    // treated as lying behind the last year.
    const int year = std::abs(number) < 1e8 ? Value(number).asDateTime(m_settings).date().year() : latestYear + 1;
    return year > latestYear ? Value::errorVALUE() : Value(dateText(number, section));
}

static int digitCount(const QVector<NumberCode::Token> &tokens)
{
    return int(std::count_if(tokens.cbegin(), tokens.cend(), [](const auto &token) { return token.kind == NumberCode::Token::Digit; }));
}

/// The digits before the point, written from their end: where the code has more places they stay empty or become 0.
static QString integerText(const QVector<NumberCode::Token> &tokens, QString digits, const QString &separator)
{
    using Token = NumberCode::Token;
    QString backwards;
    int written = 0;
    // Parts of several characters are added back to front, so that the final reversal restores
    // them: "kg" is stored as "gk".
    const auto add = [&](const QString &part) { std::reverse_copy(part.cbegin(), part.cend(), std::back_inserter(backwards)); };
    const auto addDigit = [&](QChar digit) {
        // Groups are counted by digits written, not by where the code has its separators. "#,##0"
        // has one separator, yet 1234567 becomes "1,234,567".
        if (written > 0 && written % 3 == 0)
            add(separator);
        backwards += digit;
        ++written;
    };
    int places = digitCount(tokens);
    for (int i = tokens.count() - 1; i >= 0; --i) {
        const Token &token = tokens.at(i);
        if (token.kind == Token::Separator)
            continue;
        if (token.kind != Token::Digit) {
            add(token.text);
            continue;
        }
        // Once the digits run out, "?" holds its place with a blank, "0" writes a zero and "#"
        // writes nothing.
        if (digits.isEmpty() && token.text == "?")
            backwards += ' ';
        else if (!digits.isEmpty() || token.text == "0")
            addDigit(digits.isEmpty() ? QChar('0') : digits.back());
        digits.chop(1);
        // With "00" and 1234 the last place writes 4 and the first 3; then no place is left and
        // this loop adds 2 and 1, so large numbers are not cut.
        for (--places; places == 0 && !digits.isEmpty(); digits.chop(1)) // the first place takes all that is left
            addDigit(digits.back());
    }
    std::reverse(backwards.begin(), backwards.end());
    return backwards;
}

/// The digits behind the point. Zeros at the end show only where the code has them.
static QString fractionText(const QVector<NumberCode::Token> &tokens, const QString &digits)
{
    using Token = NumberCode::Token;
    // For 1.5 and "0.0##" the digits are "500" and only one is needed; the two "#" behind it stay
    // empty. A "0" writes its digit even beyond this count, and a "?" a blank that keeps columns
    // aligned.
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
        else if (token.text == "?")
            text += ' ';
    }
    return text;
}

/// "1 3/4": the nearest fraction that the places below the line have room for, or the one with the denominator that stands there.
static QString fraction(Number number, const QVector<NumberCode::Token> &tokens, int line)
{
    using Token = NumberCode::Token;
    // Below the line a figure counts as a place too, so that the denominator in "# ?/16" is read
    // as a whole.
    const auto isPlace = [&](int i) { return i >= 0 && i < tokens.count() && (tokens.at(i).kind == Token::Digit || (i > line && tokens.at(i).text.at(0).isDigit())); };
    int start = line;
    while (isPlace(start - 1))
        --start;
    int end = line + 1;
    QString below;
    for (; isPlace(end); ++end)
        below += tokens.at(end).text;

    constexpr int longestDenominator = 4;
    const int wanted = below.toInt();
    const int most = wanted > 0 ? wanted : int(std::pow(10.0, qBound(1, below.length(), longestDenominator))) - 1;
    const QVector<Token> before = tokens.mid(0, start);
    const bool isMixed = digitCount(before) > 0;
    const Number magnitude = std::abs(number);
    Number whole = isMixed ? std::floor(magnitude) : 0.0;
    Number numerator = 0.0;
    int denominator = 0;
    Number distance = std::numeric_limits<Number>::infinity();
    for (int candidate = wanted > 0 ? wanted : 1; candidate <= most; ++candidate) {
        const Number nearest = std::round((magnitude - whole) * candidate);
        const Number candidateDistance = std::abs(magnitude - whole - nearest / candidate);
        // A later candidate must be clearly better, so the smallest denominator wins: 0.5 gives
        // 1/2, not 2/4. For 0.75 and one place, 1 and 2 miss by 0.25, 3 by 0.083, and 4 hits with
        // 3/4.
        if (candidateDistance < distance - 1e-12) {
            distance = candidateDistance;
            numerator = nearest;
            denominator = candidate;
        }
    }
    // The rest may round up to a whole: 1.95 with "# ?/4" gives 4/4, which becomes 2 without a
    // fraction.
    if (isMixed && numerator == denominator) {
        ++whole;
        numerator = 0.0;
    }

    const bool wantsZero = std::any_of(tokens.begin() + start, tokens.begin() + line, [](const Token &token) { return token.text == "0"; });
    // A missing fraction is replaced by as many blanks as it would take, so that whole numbers
    // line up with others. A "0" above the line forces it: "# 0/0" writes 2 as "2 0/1".
    const bool hasFraction = numerator > 0.0 || !isMixed || wantsZero;
    QString text = hasFraction ? QString("%1/%2").arg(QString::number(numerator, 'f', 0).rightJustified(line - start)).arg(QString::number(denominator).leftJustified(below.length()))
                               : QString(end - start, ' ');
    // A whole part of 0 is left out beside a fraction, but shown when it is all there is.
    text.prepend(integerText(before, whole == 0.0 && hasFraction ? QString() : QString::number(whole, 'f', 0), QString()));
    for (const Token &token : tokens.mid(end))
        text += token.text;
    // A number that rounds to nothing has no sign, so -0.001 with "# ?/?" is not written as minus
    // zero.
    return number < 0.0 && (whole > 0.0 || numerator > 0.0) ? '-' + text : text;
}

// Scales the number, takes off the exponent, rounds, and only then writes the digits before and
// behind the point. This order matters, since each step changes which digits the rounding sees.
QString NumberCode::numberText(Number number, const Section &section, const ValueConverter &converter) const
{
    const QVector<Token> &tokens = section.tokens;
    const auto position = [&](Token::Kind kind) {
        const auto found = std::find_if(tokens.cbegin(), tokens.cend(), [kind](const Token &token) { return token.kind == kind; });
        // A kind that does not occur has the position behind the last token, so the ranges below
        // need no special cases: without an exponent the decimals run to the end, and without a
        // point there are none.
        return int(found - tokens.cbegin());
    };
    const int exponentAt = position(Token::Exponent);
    const int pointAt = qMin(position(Token::Point), exponentAt);
    const QVector<Token> before = tokens.mid(0, pointAt);
    const QVector<Token> behind = tokens.mid(pointAt + 1, qMax(0, exponentAt - pointAt - 1));
    const int decimals = qMin(digitCount(behind), 30);

    // The sign is taken off first so that it stands before the literals too: with "$" before
    // General, -5 becomes "-$5".
    if (section.has(Token::General))
        return (number < 0.0 ? "-" : "") + withLiterals(converter.toPlainText(Value(std::abs(number))), tokens);
    if (section.has(Token::Fraction))
        return fraction(number, tokens, position(Token::Fraction));

    // Separators between digits group them, those behind them and before the point divide by a thousand.
    const auto isBeforeDigit = [&tokens](int i) {
        while (i < tokens.count() && tokens.at(i).kind == Token::Separator)
            ++i;
        return i < tokens.count() && tokens.at(i).kind == Token::Digit;
    };
    bool isGrouped = false;
    for (int i = 0; i < tokens.count(); ++i) {
        // Each percent sign and each trailing separator counts: "0.0%" turns 0.1234 into 12.34,
        // and the last two commas in "#,##0,," turn 1234567890 into 1234.56789, shown as "1,235".
        if (tokens.at(i).kind == Token::Percent)
            number *= 100.0;
        else if (tokens.at(i).kind == Token::Separator && !isBeforeDigit(i))
            number /= 1000.0;
        else if (tokens.at(i).kind == Token::Separator)
            isGrouped = true;
    }

    QString exponent;
    if (exponentAt < tokens.count()) {
        const int step = qMax(1, digitCount(before)); // "##0.0E+0" has exponents of 3, 6, 9 …
        // The power is rounded down to a multiple of the step. 12345 with "##0.0E+0" has the
        // logarithm 4.09, a third of that rounds down to 1, so the power is 3 and "12.3E+3"
        // results. Zero has no logarithm and gets the power 0.
        int power = number == 0.0 ? 0 : int(std::floor(std::log10(std::abs(number)) / step)) * step;
        if (std::abs(roundDecimals(number / std::pow(10.0, power), decimals, ::round)) >= std::pow(10.0, step)) // 9.96 with one decimal
            power += step;
        number /= std::pow(10.0, power);
        // "E+" shows a plus for powers that are not negative, "E-" shows a sign only for negative
        // ones.
        const QString sign = power < 0 ? "-" : (tokens.at(exponentAt).text.endsWith('+') ? "+" : "");
        exponent = tokens.at(exponentAt).text.left(1) + sign + QString::number(std::abs(power)).rightJustified(digitCount(tokens.mid(exponentAt)), '0');
        for (const Token &token : tokens.mid(exponentAt + 1))
            exponent += token.kind == Token::Digit ? QString() : token.text;
    }

    const Number rounded = roundDecimals(number, decimals, ::round);
    const QString digits = fixedText(std::abs(rounded), decimals);
    const QString integer = digits.section('.', 0, 0);
    const Localization &locale = *m_settings->locale();
    // A whole part of 0 is passed as no digits, so the code decides: 0.5 is ".50" with "#.00" and
    // "0.50" with "0.00".
    QString text = integerText(before, integer == "0" ? QString() : integer, isGrouped ? locale.thousandsSeparator() : QString());
    if (pointAt < exponentAt)
        text += locale.decimalSymbol() + fractionText(behind, digits.section('.', 1));
    // The sign comes from the rounded number, so -0.004 with two decimals is "0.00" without a
    // minus.
    return (rounded < 0.0 ? "-" : "") + text + exponent;
}

QString NumberCode::dateText(Number number, const Section &section) const
{
    // Seconds of a clock without decimals are cut, but not for a last bit that is missing.
    const int decimals = digitCount(section.tokens);
    if (decimals > 0 || section.has(Token::Elapsed)) {
        const Number parts = 86400.0 * std::pow(10.0, decimals);
        // Rounding the whole number lets a carry reach the larger parts: 59.96 seconds with
        // "mm:ss.0" become "01:00.0".
        number = std::round(number * parts) / parts;
    }
    // Comes after the rounding, so that a duration that rounds to zero has no sign. An hour and a
    // half below zero with "[h]:mm" gives "-1:30".
    if (number < 0.0 && section.has(Token::Elapsed)) // the sign stands before all parts, not in the first
        return '-' + dateText(-number, section);
    const QDateTime dateTime = Value(number).asDateTime(m_settings);
    const qint64 seconds = std::llround(number * 86400.0);
    const QLocale known = REVAZIV::Utils::localeForLangId(section.language);
    const QLocale locale = known == QLocale::c() ? QLocale(QLocale::system().name()) : known; // itself it has no short names that stand alone
    const bool hasHalfDays = section.has(Token::HalfDay);
    // The width is limited to 10, however long a run of letters the code has. Longer values keep
    // all their digits.
    const auto padded = [](qint64 value, int length) { return QString::number(value).rightJustified(qMin(length, 10), '0'); };

    QString text;
    for (int i = 0; i < section.tokens.count(); ++i) {
        const Token &token = section.tokens.at(i);
        const int length = token.text.length();
        if (token.kind == Token::HalfDay) {
            const QString half = dateTime.time().hour() < 12 ? "AM" : "PM";
            text += length == 3 ? half.left(1).toLower() : half;
        } else if (token.kind == Token::Elapsed) {
            // Elapsed parts count the whole duration instead of the clock: 1.5 days with "[h]" are
            // 129600 seconds, divided by 3600, so 36 hours.
            const qint64 unit = token.text.startsWith('h') ? 3600 : (token.text.startsWith('m') ? 60 : 1);
            text += padded(seconds / unit, length);
        } else if (token.kind == Token::DatePart) {
            switch (token.text.front().unicode()) {
            case 'y':
                text += length <= 2 ? padded(dateTime.date().year() % 100, 2) : QString::number(dateTime.date().year());
                break;
            case 'm':
                // Five letters give the initial of the month, three its short name. The rest goes
                // to the locale: one or two letters give figures, and four or more the full name.
                text += length == 5 ? locale.monthName(dateTime.date().month()).left(1)
                    : length == 3   ? locale.standaloneMonthName(dateTime.date().month(), QLocale::ShortFormat) // "Jan", not "Jan."
                                    : locale.toString(dateTime.date(), QString(qMin(length, 4), 'M'));
                break;
            case 'd':
                text += length == 3 ? locale.standaloneDayName(dateTime.date().dayOfWeek(), QLocale::ShortFormat)
                                    : locale.toString(dateTime.date(), QString(qMin(length, 4), 'd'));
                break;
            case 'h':
                // Twelve-hour clocks have no 0: hour 0 gives 11 % 12 + 1 = 12, and hour 13 gives
                // 24 % 12 + 1 = 1.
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
            // The place follows from the digits directly before this one: the first shows tenths,
            // the second hundredths, the third thousandths. 450 milliseconds with ".000" give 4, 5
            // and 0.
            const int place = i > 0 && section.tokens.at(i - 1).kind == Token::Digit ? (i > 1 && section.tokens.at(i - 2).kind == Token::Digit ? 2 : 1) : 0;
            text += QString::number(dateTime.time().msec() / powers[place] % 10);
        } else {
            // Only a point with a place behind it is a decimal point and follows the locale; any
            // other stays as written.
            text += token.kind == Token::Point && i + 1 < section.tokens.count() && section.tokens.at(i + 1).kind == Token::Digit ? m_settings->locale()->decimalSymbol()
                                                                                                                                  : token.text;
        }
    }
    return text;
}
}
