// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdfValue.h"

#include "CalculationSettings.h"
#include "ValueParser.h"

#include <VyUnit.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

namespace Orvanta::Abacon::OdfValue
{
namespace
{
// Turns attribute texts into values and values back into texts. Reader steps through a C string
// for date and duration, which give an empty Value as soon as a part doesn't fit; number needs no
// Reader, as it takes the whole text at once. In the other direction, dateText and durationText
// hand exactTime a way to write and a way to read, and it adds decimals until the text reads back
// as the same number. A change to date or duration therefore also affects what is written.
constexpr double secondsPerDay = 86400;

/// Reads numbers from the front of a text.
class Reader
{
public:
    // The text isn't copied: it must end with a zero byte and outlive the reader.
    explicit Reader(const char *text)
        : m_next(text)
        , m_end(text + std::strlen(text))
    {
    }

    bool atEnd() const { return m_next == m_end; }

    // Moves on only if the character matches, so a failed call can serve as a test for an optional
    // part.
    bool skip(char expected)
    {
        if (atEnd() || *m_next != expected)
            return false;
        ++m_next;
        return true;
    }

    template<typename Number>
    bool read(Number &number)
    {
        // from_chars alone would also take a minus sign and, for a double, "inf" or "nan". Signs
        // are left to the callers.
        if (atEnd() || *m_next < '0' || *m_next > '9')
            return false;
        // The position moves past the digits even if the number is too large for its type; the
        // result is then false.
        const auto result = std::from_chars(m_next, m_end, number);
        m_next = result.ptr;
        return result.ec == std::errc();
    }

private:
    const char *m_next;
    const char *m_end;
};

/// Errors are stored as the program that wrote them shows them, in its user's language.
struct ForeignErrors {
    // A function instead of a value, so that building this table at start-up doesn't call for the
    // errors yet.
    const Value &(*error)();
    // Encoded in UTF-8, which error() decodes before it compares.
    std::initializer_list<const char *> texts;
};
const ForeignErrors foreignErrors[] = {
    {Value::errorDIV0, {"#¡DIV/0!", "#DEEL/0!", "#DZIEL/0!", "#DIVISION/0!", "#JAKO/0!", "#ДЕЛ/0!"}},
    {Value::errorNA, {"#NV", "#N/D", "#N/D!", "#N/B", "#I/T", "#SAKNAS!", "#PUUTTUU!", "#Н/Д"}},
    {Value::errorNAME, {"#NOM?", "#¿NOMBRE?", "#NOME?", "#NAAM?", "#NAVN?", "#NAMN?", "#NAZWA?", "#NIMI?", "#ИМЯ?"}},
    {Value::errorNULL, {"#NUL!", "#¡NULO!", "#NULLO!", "#NULO!", "#LEEG!", "#ZERO!", "#TYHJÄ!", "#ПУСТО!"}},
    {Value::errorNUM, {"#ZAHL!", "#NOMBRE!", "#¡NUM!", "#NÚM!", "#GETAL!", "#LICZBA!", "#OGILTIGT!", "#LUKU!", "#ЧИСЛО!"}},
    {Value::errorREF, {"#BEZUG!", "#¡REF!", "#RIF!", "#VERW!", "#ADR!", "#REFERENS!", "#VIITTAUS!", "#ССЫЛКА!"}},
    {Value::errorVALUE, {"#WERT!", "#VALEUR!", "#¡VALOR!", "#VALORE!", "#VALOR!", "#WAARDE!", "#ARG!", "#VÆRDI!", "#VÄRDEFEL!", "#ARVO!", "#ЗНАЧ!"}},
};

Value withFormat(Value value, Value::Format format)
{
    value.setFormat(format);
    return value;
}

/// Hours, minutes and seconds with as few decimals as give back the same part of a day.
template<typename Write, typename Read>
QByteArray exactTime(double days, Write write, Read read)
{
    QByteArray text;
    // Half a day fits at once as 12:00:00; other values get three more decimals each round. If
    // none gives back the number, the text with twelve decimals is returned.
    for (const int decimals : {0, 3, 6, 9, 12}) {
        const double scale = std::pow(10, decimals);
        // Rounded before it is split, so that a fraction just below a full minute carries over
        // instead of giving 60 seconds.
        const double seconds = std::round(days * secondsPerDay * scale) / scale;
        const double hours = std::floor(seconds / 3600);
        const double minutes = std::floor((seconds - hours * 3600) / 60);
        text = write(hours, minutes, seconds - hours * 3600 - minutes * 60, decimals);
        if (read(text) == days)
            break;
    }
    return text;
}

/// At least two digits before the point
QByteArray twoDigits(double number, int decimals = 0)
{
    // The width counts two digits, the point and the decimals: 5.25 with three decimals is padded
    // to the six characters of "05.250".
    return QByteArray::number(number, 'f', decimals).rightJustified(decimals ? decimals + 3 : 2, '0');
}
}

Value number(const char *text)
{
    const char *end = text + std::strlen(text);
    // from_chars doesn't accept a plus sign in front.
    if (*text == '+')
        ++text;
    qint64 integer;
    const auto asInteger = std::from_chars(text, end, integer);
    // Unless the whole text was used it isn't an integer: "12.5" stops at the point. Integers
    // beyond 64 bits fail here too, and both go on to the double.
    if (asInteger.ec == std::errc() && asInteger.ptr == end)
        return Value(integer);
    double real;
    const auto asReal = std::from_chars(text, end, real);
    // from_chars also reads "inf" and "nan", which are turned down here.
    if (asReal.ec == std::errc() && asReal.ptr == end && std::isfinite(real))
        return Value(real);
    return Value();
}

QByteArray numberText(const Value &number)
{
    char text[400]; // the longest double without exponent has 310 digits before the point, or 327 behind it
    // Without a given precision, to_chars writes the fewest digits that read back as the same
    // double.
    const auto end = number.isInteger() ? std::to_chars(std::begin(text), std::end(text), number.asInteger())
                                        : std::to_chars(std::begin(text), std::end(text), double(number.asFloat()), std::chars_format::fixed);
    return QByteArray(text, end.ptr - text);
}

Value date(const char *text, const CalculationSettings *settings)
{
    Reader reader(text);
    int year, month, day;
    if (!(reader.read(year) && reader.skip('-') && reader.read(month) && reader.skip('-') && reader.read(day)))
        return Value();
    const QDate date(year, month, day);
    if (!date.isValid())
        return Value();
    const qint64 days = settings->referenceDate().daysTo(date);
    // Whatever follows the day other than a T is ignored, and the days stay an integer.
    if (!reader.skip('T'))
        return withFormat(Value(days), Value::Format::Date);

    int hours, minutes;
    double seconds = 0;
    // Seconds may be missing, but a colon after the minutes must be followed by them.
    if (!(reader.read(hours) && reader.skip(':') && reader.read(minutes)) || (reader.skip(':') && !reader.read(seconds)))
        return Value();
    const double time = (hours * 3600 + minutes * 60 + seconds) / secondsPerDay;
    // Midnight keeps an integer with the format DateTime, by which dateText knows to write
    // T00:00:00. Otherwise 18:30:15.25 adds 66615.25 / 86400 of a day.
    return withFormat(time == 0 ? Value(days) : Value(days + time), Value::Format::DateTime);
}

QByteArray dateText(const Value &date, const CalculationSettings *settings)
{
    const double number = date.asFloat();
    // Rounds down also before the reference date: -0.25 is the day before, at 0.75 of it.
    const double days = std::floor(number);
    const QByteArray day = settings->referenceDate().addDays(qint64(days)).toString(Qt::ISODate).toLatin1();
    const bool hasTime = number != days || date.format() == Value::Format::DateTime; // midnight is a time, too
    // Qt gives no ISO text for dates it can't write so, such as years above 9999; the result is
    // then empty, too.
    if (!hasTime || day.isEmpty())
        return day;
    const auto write = [&](double hours, double minutes, double seconds, int decimals) {
        return day + 'T' + twoDigits(hours) + ':' + twoDigits(minutes) + ':' + twoDigits(seconds, decimals);
    };
    // Compares the whole number, because adding the days costs the time some of its last digits.
    // The -1 can't equal a part of a day and asks for more decimals.
    return exactTime(number - days, write, [&](const QByteArray &text) {
        return double(OdfValue::date(text, settings).asFloat()) == number ? number - days : -1;
    });
}

Value error(const QString &text)
{
    // The program's own messages come first; only then are foreign ones looked up.
    for (const Value *known : {&Value::errorDIV0(), &Value::errorNA(), &Value::errorNAME(), &Value::errorNULL(), &Value::errorNUM(),
                               &Value::errorREF(), &Value::errorVALUE()}) {
        if (known->errorMessage() == text)
            return *known;
    }
    if (!text.startsWith('#') && !text.startsWith("Err:"))
        return Value();
    for (const ForeignErrors &foreign : foreignErrors) {
        const auto isText = [&text](const char *known) { return text == QString::fromUtf8(known); };
        if (std::any_of(foreign.texts.begin(), foreign.texts.end(), isText))
            return foreign.error();
    }
    // An unfamiliar text such as "#FOO!" becomes an error that keeps its wording, while "#1" or
    // "#Some words" gives an empty value.
    const bool isUnknown = text.startsWith("Err:") || (text.size() > 1 && text.at(1).isUpper() && !text.contains(' '));
    Value value;
    if (isUnknown)
        value.setError(text);
    return value;
}

QString inputFor(const QString &text, const ValueParser *parser)
{
    const auto isDigit = [](QChar character) { return character.isDigit(); };
    bool isOther = text.startsWith('=') || text.startsWith('\'');
    // Without digits only a truth value could be meant, which saves a full parse for ordinary
    // words.
    if (!isOther && std::none_of(text.begin(), text.end(), isDigit)) {
        parser->tryParseBool(text, &isOther); // the only values without digits
    } else if (!isOther) {
        // Text that would be read as a number or date gets the apostrophe, so "12" becomes "'12".
        const Value::Type type = parser->parse(text).type();
        isOther = type != Value::String && type != Value::Complex; // cells take complex numbers for texts
    }
    return isOther ? '\'' + text : text;
}

double lineSize(const QString &text)
{
    constexpr double steps = 20;
    const double size = VyUnit::parseValue(text, -1);
    // Sizes in points are taken as they are. Others go to the nearest twentieth: 0.1778in is
    // 12.8016 points and becomes 12.8.
    return size < 0 || text.endsWith("pt") ? size : std::round(size * steps) / steps;
}

Value duration(const char *text)
{
    static constexpr struct {
        char designator;
        // The order is that in which the parts must appear, since the loop below passes over the
        // units just once.
        double seconds;
    } units[] = {{'D', secondsPerDay}, {'H', 3600}, {'M', 60}, {'S', 1}};

    Reader reader(text);
    const bool isNegative = reader.skip('-');
    if (!reader.skip('P'))
        return Value();
    double seconds = 0;
    bool isTime = reader.skip('T');
    bool isEmpty = true;
    for (const auto &unit : units) {
        // The T may come after the days, as in "P1DT12H", or directly behind the P, where it has
        // been taken already.
        if (!isTime && unit.designator != 'D')
            isTime = reader.skip('T');
        // Days count only before the T, the other units only behind it.
        if (isTime == (unit.designator == 'D') || reader.atEnd())
            continue;
        // Works on a copy, so that a number with another designator can be read again for the next
        // unit: in "PT30M" the 30 is tried for H and then taken for M.
        Reader ahead = reader;
        double number;
        if (!ahead.read(number))
            return Value();
        if (!ahead.skip(unit.designator))
            continue;
        reader = ahead;
        // "PT25H30M00S" adds up to 90000 + 1800 + 0 = 91800 seconds, which is 1.0625 days.
        seconds += number * unit.seconds;
        isEmpty = false;
    }
    // "P" or "PT" alone names no length and gives an empty value, not zero.
    if (isEmpty || !reader.atEnd())
        return Value(); // also years and months, which have no fixed length
    return withFormat(Value((isNegative ? -seconds : seconds) / secondsPerDay), Value::Format::Time);
}

QByteArray durationText(const Value &duration)
{
    const double days = duration.asFloat();
    const auto write = [&](double hours, double minutes, double seconds, int decimals) {
        return (days < 0 ? "-PT" : "PT") + twoDigits(hours) + 'H' + twoDigits(minutes) + 'M' + twoDigits(seconds, decimals) + 'S';
    };
    // The sign is written apart, so both sides are compared without it: -0.5 gives "-PT12H00M00S".
    // Hours may pass 24, as days aren't written.
    return exactTime(std::abs(days), write, [](const QByteArray &text) { return std::abs(double(OdfValue::duration(text).asFloat())); });
}
}
