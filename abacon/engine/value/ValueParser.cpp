// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueParser.h"

#include "CalculationSettings.h"

#include <KLocalizedString>

#include <QHash>
#include <QLocale>
#include <QRegularExpression>

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <optional>

namespace Orvanta::Abacon
{
// Turns typed text into a Value by trying one reading after another: number, then boolean for
// texts without digits, otherwise money, date, time, and date with time. ValueParser::parse sets
// that order and keeps the text as it was typed when no reading fits. The tryParse methods rest on
// static readers that take the whole text or nothing and report failure by an empty optional, an
// invalid QDate or a zero month. Signs, separators and formats come from the Localization in the
// settings. Month names and translated words are built once, on first use, and shared by all later
// calls.
static void setOk(bool *ok, bool value)
{
    if (ok)
        *ok = value;
}

static std::optional<Number> finiteNumber(const QString &text)
{
    bool ok = false;
    const Number number = text.toDouble(&ok);
    return ok && std::isfinite(number) ? std::optional(number) : std::nullopt;
}

static bool startsWithLetter(const QString &text)
{
    // front() may not be called on an empty string, so the test for emptiness has to come first.
    return !text.isEmpty() && text.front().isLetter();
}

/// Takes the separators out of "1,234,567"; false when they stand at other places.
static bool removeThousandsSeparators(QString &digits, const QString &separator)
{
    if (separator.isEmpty() || !digits.contains(separator))
        return true;
    // With "," as separator, "1,234,567" gives the groups "1", "234" and "567". The first may have
    // one to three characters and the others need exactly three, so "1,23" and "12345,678" are
    // refused. Whether the characters are digits is left to the conversion that follows.
    const QStringList groups = digits.split(separator);
    if (groups.first().isEmpty() || groups.first().length() > 3)
        return false;
    for (int i = 1; i < groups.count(); ++i) {
        if (groups.at(i).length() != 3)
            return false;
    }
    // The caller's string changes only here, after all groups have passed; on failure it keeps its
    // separators.
    digits = groups.join(QString());
    return true;
}

/// "1 1/2"
static std::optional<Number> readMixedFraction(const QString &text)
{
    static const QRegularExpression pattern(QRegularExpression::anchoredPattern("([0-9]+) ([0-9]+)/([0-9]+)"));
    const QRegularExpressionMatch match = pattern.match(text);
    if (!match.hasMatch())
        return std::nullopt;
    // "1 1/2" is 1 + 1 / 2 = 1.5. A zero denominator makes the text no number instead of an
    // infinite one.
    const Number denominator = match.captured(3).toDouble();
    if (denominator == 0.0)
        return std::nullopt;
    const Number number = match.captured(1).toDouble() + match.captured(2).toDouble() / denominator;
    return std::isfinite(number) ? std::optional(number) : std::nullopt;
}

struct DecimalSign {
    int at; // -1: none
    int length;
};

/// Arabic and Persian keyboards lack their decimal sign, so people there type a point.
static DecimalSign findDecimalSign(const QString &text, const QString &sign)
{
    const int at = sign.isEmpty() ? -1 : text.indexOf(sign);
    const bool isOnKeyboards = sign == QLatin1String(".") || sign == QLatin1String(",");
    // Where the sign is "," or ".", a text without it has no decimal sign at all: with a comma,
    // "1.5" is not read as one and a half. Only for other signs does the point step in.
    return at >= 0 || isOnKeyboards ? DecimalSign{at, sign.length()} : DecimalSign{text.indexOf('.'), 1};
}

/// A real number; an integer as long as it has neither a fraction nor an exponent and fits.
static std::optional<Value> readNumber(const QString &text, const Localization &locale)
{
    if (startsWithLetter(text)) // most texts; all that follows takes long
        return std::nullopt;
    QString integerPart = text.trimmed();
    const QString &minus = locale.negativeSign(); // a copy would be counted by many threads at once
    const bool negative = !minus.isEmpty() && integerPart.startsWith(minus);
    const bool hasPlus = !negative && integerPart.startsWith('+');
    // The sign is cut off before anything else is looked at. Otherwise the "-123" of "-123,456"
    // would count as a group of four characters, and the pattern for mixed fractions, which knows
    // no sign, would not match.
    integerPart.remove(0, negative ? minus.length() : int(hasPlus));

    // A text with both a blank and a slash is either a mixed fraction or no number, so the steps
    // below are not tried for it. The sign holds for the whole sum: "-1 1/2" is -1.5. "1/2" has no
    // blank and does not come in here.
    if (integerPart.contains(' ') && integerPart.contains('/')) {
        const std::optional<Number> number = readMixedFraction(integerPart);
        return number ? std::optional(Value(negative ? -*number : *number)) : std::nullopt;
    }

    QString exponent;
    // The exponent goes first, then the fraction, so that only the integer part is left for the
    // check of the thousands separators. "1,234.5e3" falls apart into "e3", ".5" and "1,234" and
    // is joined again below as "1234.5e3".
    const int exponentAt = integerPart.indexOf('e', 0, Qt::CaseInsensitive);
    if (exponentAt >= 0) {
        exponent = integerPart.mid(exponentAt);
        integerPart.truncate(exponentAt);
    }
    QString fraction;
    const DecimalSign point = findDecimalSign(integerPart, locale.decimalSymbol());
    if (point.at >= 0) {
        fraction = '.' + integerPart.mid(point.at + point.length);
        integerPart.truncate(point.at);
    }
    if (!removeThousandsSeparators(integerPart, locale.thousandsSeparator()) || integerPart.contains('.')) // which means nothing here
        return std::nullopt;

    // The locale's own minus, which may be another character than "-", comes back as the ASCII
    // sign that the conversions understand.
    if (negative || hasPlus) // also before a second sign, which makes it a text
        integerPart.prepend(negative ? '-' : '+');
    // "5" becomes an integer, "5.0" and "5e0" do not. An integer too large for 64 bits is not
    // refused but goes on to become a floating-point number.
    if (exponent.isEmpty() && point.at < 0) {
        bool fits = false;
        const qint64 integer = integerPart.toLongLong(&fits);
        if (fits)
            return Value(integer);
    }
    const std::optional<Number> number = finiteNumber(integerPart + fraction + exponent);
    return number ? std::optional(Value(*number)) : std::nullopt;
}

/// The number beside the letter in "3i" or "j5".
static std::optional<Number> readImaginary(const QString &text, const Localization &locale)
{
    const auto isUnit = [](QChar c) { return c == 'i' || c == 'j'; };
    if (text.isEmpty() || (!isUnit(text.front()) && !isUnit(text.back())))
        return std::nullopt;
    // The unit is taken from one end only, from the front if it stands there. What remains is the
    // factor, which goes through readNumber() and so may have the locale's separators.
    const QString factor = isUnit(text.front()) ? text.mid(1) : text.chopped(1);
    // A bare unit counts once: "i" and "+i" are 1, and "-i" is -1 below. readNumber() would find
    // no digits in such a factor.
    if (factor.isEmpty() || factor == "+")
        return 1.0;
    if (factor == locale.negativeSign())
        return -1.0;
    const std::optional<Value> number = readNumber(factor, locale);
    return number ? std::optional(number->asFloat()) : std::nullopt;
}

static std::optional<Value> readComplex(const QString &text, const Localization &locale)
{
    const QString &minus = locale.negativeSign();
    // The search starts behind the first character, because a sign there belongs to the real part:
    // in "+3+4i" the second plus divides the parts. The minus is looked for only if there is no
    // such plus, and from behind its own length for the same reason.
    int signAt = text.indexOf('+', 1);
    int signLength = 1;
    if (signAt < 0 && !minus.isEmpty()) {
        signAt = text.indexOf(minus, minus.length());
        signLength = minus.length();
    }
    if (signAt < 0) {
        // Without a dividing sign the text can only be purely imaginary, like "3i". A single "i"
        // or "j" is left alone, so that the letter stays a text.
        const std::optional<Number> imaginary = text.length() > 1 ? readImaginary(text, locale) : std::nullopt;
        return imaginary ? std::optional(Value(std::complex<Number>(0.0, *imaginary))) : std::nullopt;
    }
    // The imaginary part is read first, and the real part only if that succeeds. The dividing sign
    // is not part of either piece; the last line applies it, so "3-4i" gives 3 and -4.
    const std::optional<Number> imaginary = readImaginary(text.mid(signAt + signLength).trimmed(), locale);
    const std::optional<Value> real = imaginary ? readNumber(text.left(signAt), locale) : std::nullopt;
    if (!real)
        return std::nullopt;
    return Value(std::complex<Number>(real->asFloat(), text.at(signAt) == '+' ? *imaginary : -*imaginary));
}

/// An amount with a currency symbol or in brackets, before or behind which its sign may stand: "-$5", "$ -5", "5$-", "($5)".
static std::optional<Value> readMoney(const QString &text, const Localization &locale)
{
    QString rest = text;
    // Removes the word from the front or, failing that, from the end of the rest, and trims what
    // remains. An empty word has to be refused: every text starts with it, so a locale without a
    // currency symbol would make any number an amount.
    const auto take = [&rest](const QString &word) {
        const bool isInFront = rest.startsWith(word, Qt::CaseInsensitive);
        if (word.isEmpty() || !(isInFront || rest.endsWith(word, Qt::CaseInsensitive)))
            return false;
        rest = (isInFront ? rest.mid(word.length()) : rest.chopped(word.length())).trimmed();
        return true;
    };
    const auto takeSymbol = [&] {
        const QString &symbol = locale.currencySymbol();
        const bool hasSign = symbol.length() > 1 && symbol.front().category() == QChar::Symbol_Currency; // "$ CA"
        // "Euro" must be tried before "EUR". As case is ignored, "EUR" also matches the start of
        // "Euro 5" and would leave "o 5", which is no number.
        return take(symbol) || (hasSign && take(symbol.left(1))) || (symbol == QChar(0x20AC) && (take("Euro") || take("EUR")));
    };
    const auto dropDashes = [&] { // "7,-" has no cents
        const int pointAt = rest.lastIndexOf(locale.monetaryDecimalSymbol());
        const int end = pointAt + locale.monetaryDecimalSymbol().length();
        // Everything behind the decimal sign has to be dashes: "7,-" becomes "7,", while "7,5-" is
        // left as it is.
        if (pointAt > 0 && end < rest.length() && rest.midRef(end) == QString(rest.length() - end, '-'))
            rest.truncate(end);
    };
    const auto takeBrackets = [&rest] {
        if (!rest.startsWith('(') || !rest.endsWith(')') || rest.length() < 2)
            return false;
        rest = rest.mid(1, rest.length() - 2).trimmed();
        return true;
    };
    const auto takePlus = [&] { return rest.startsWith('+') && take("+"); }; // "100 €+" is no amount
    bool hasSymbol = false, hasBrackets = false, isNegative = false, isPositive = false;
    // Peels the text from the outside, at most one thing in each round, until nothing more comes
    // off. "-$5" loses its minus, then its symbol, and the third round ends the loop. The flags
    // let the symbol and the sign each be taken once, so a second sign stays in the rest and is
    // refused below.
    for (bool found = true; found;) {
        // This has to run in every round and before the sign is looked for. In "7,- €" the dash is
        // at the end only once the symbol is gone, and it would then be taken for a minus.
        dropDashes();
        found = (!hasSymbol && (hasSymbol = takeSymbol()))
            || (!isNegative && !isPositive
                && ((isPositive = takePlus()) || (isNegative = (hasBrackets = takeBrackets()) || take(locale.negativeSign()))));
    }
    // Plain numbers end here. The sign alone does not make an amount, so "5-" stays without a
    // reading.
    if (!hasSymbol && !hasBrackets)
        return std::nullopt;

    const DecimalSign point = findDecimalSign(rest, locale.monetaryDecimalSymbol());
    const QString fraction = point.at < 0 ? QString() : rest.mid(point.at + point.length);
    // With no decimal sign the position is -1, for which left() returns the whole string.
    QString digits = rest.left(point.at);
    if (!removeThousandsSeparators(digits, locale.monetaryThousandsSeparator()))
        return std::nullopt;
    const QString plain = digits + '.' + fraction;
    const bool isPlain = plain.length() > 1 && std::all_of(plain.cbegin(), plain.cend(), [](QChar c) { return c.isDigit() || c == '.'; });
    const std::optional<Number> number = isPlain ? finiteNumber(plain) : std::nullopt;
    if (!number)
        return std::nullopt;
    Value amount(isNegative ? -*number : *number);
    amount.setFormat(Value::Format::Money);
    return amount;
}

/// 1 to 12, by the month's name or its beginning in the user's language or in English; 0 for any other word.
static int monthNumber(const QString &name)
{
    static const QHash<QString, int> months = [] { // asked for every word in a pasted table
        QHash<QString, int> months;
        // The system's language comes last and so overwrites English where the same word means
        // another month.
        for (const QLocale &locale : {QLocale(QLocale::English), QLocale::system()}) {
            // Counting down lets the earlier month win when two months of a language share a name
            // or short form.
            for (int month = 12; month >= 1; --month) {
                for (const QLocale::FormatType type : {QLocale::LongFormat, QLocale::ShortFormat}) {
                    for (const QString &name : {locale.standaloneMonthName(month, type), locale.monthName(month, type)}) // "Mär", "März"
                        months[QString(name).remove('.').toCaseFolded()] = month;
                }
            }
        }
        return months;
    }();
    // The keys have no points and are case-folded. Case is folded here too, but points are not
    // removed, so callers have to pass the letters alone.
    return months.value(name.toCaseFolded());
}

/// Years of two digits lie in the hundred years from the first one on: with 1930, 29 is 2029.
static int withCentury(int year, int digits, int firstYear)
{
    // With a first year of 1930, 30 becomes 30 + 1900 = 1930, and 29 gets another 100 because it
    // is below 30. Three digits are taken as the year itself.
    return digits > 2 ? year : year + firstYear / 100 * 100 + (year < firstYear % 100 ? 100 : 0);
}

static int numberIn(QStringView digits)
{
    // Gives 0 for no digits, which QDate refuses as a month or a day. There is no check for
    // overflow; callers pass four digits at most.
    return std::accumulate(digits.begin(), digits.end(), 0, [](int number, QChar digit) { return 10 * number + digit.digitValue(); });
}

/// The date that the whole text says by a format; without a year, one of this year.
static QDate readDateBy(QStringView format, QStringView text, int firstYear)
{
    std::optional<int> year;
    // A month or day that the format does not mention stays 1. The position is shared by the
    // lambdas below, which all move it forward.
    int month = 1, day = 1, at = 0;
    const auto skipBlanks = [&] {
        while (at < text.length() && text.at(at).isSpace())
            ++at;
    };
    const auto readWhile = [&](auto belongs, int longest) {
        const int start = at;
        while (at < text.length() && at - start < longest && belongs(text.at(at)))
            ++at;
        return text.mid(start, at - start);
    };
    const auto readDigits = [&](int longest) { return readWhile([](QChar c) { return c.isDigit(); }, longest); };
    const auto readWord = [&] { return readWhile([](QChar c) { return c.isLetter(); }, int(text.length())); };

    for (int i = 0; i < format.length(); ++i) {
        // Blanks in the text are skipped before every character of the format, and blanks in the
        // format ask for nothing. So "4.3.2014" and "4. 3. 2014" both fit "%e. %n. %Y".
        skipBlanks();
        if (format.at(i).isSpace())
            continue;
        if (format.at(i) != '%' || i + 1 == format.length()) {
            if (at == text.length() || text.at(at++) != format.at(i))
                return QDate();
            continue;
        }
        switch (format.at(++i).unicode()) {
        case 'Y':
        case 'y': {
            // Reads at most four digits, so that a format without separators works as well: by
            // "%Y%m%d", "20200209" is 2020, 02 and 09.
            const QStringView digits = readDigits(4);
            if (digits.isEmpty())
                return QDate();
            year = withCentury(numberIn(digits), int(digits.length()), firstYear);
            break;
        }
        case 'm':
        case 'n':
            month = numberIn(readDigits(2));
            break;
        case 'd':
        case 'e':
            day = numberIn(readDigits(2));
            break;
        case 'b':
        case 'B':
            month = monthNumber(readWord().toString());
            break;
        default:
            readWord(); // the day of the week
        }
    }
    skipBlanks();
    // Text left over means that the format does not fit; a date with a time behind it is refused
    // here.
    if (at != text.length())
        return QDate();
    return QDate(year ? *year : QDate::currentDate().year(), month, day); // to ask for today takes long
}

/// "2020-02-09" or "2020-2-9". Qt also reads dates before other text, and in 1575:07:12 hours.
static QDate readIsoDate(const QString &text)
{
    static const QRegularExpression pattern("^(\\d{4})-(\\d{1,2})-(\\d{1,2})$");
    // Counting the dashes is cheap and spares most texts the pattern.
    const QRegularExpressionMatch match = text.count('-') == 2 ? pattern.match(text) : QRegularExpressionMatch();
    return match.hasMatch() ? QDate(match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt()) : QDate();
}

/// A text in the locale's short date format. What stands behind the date is not always typed: "4. 3. 2014."
static QDate readShortDate(QStringView text, const QString &format, int firstYear)
{
    // The end of the last directive is two characters behind its percent sign. By "%Y. %n. %e."
    // the ending is ".", and both "2014. 3. 4." and "2014. 3. 4" are read.
    const int end = std::min(format.lastIndexOf('%') + 2, format.length());
    const QStringView ending = QStringView(format).mid(end);
    return readDateBy(QStringView(format).left(end), text.endsWith(ending) ? text.chopped(ending.length()) : text, firstYear);
}

/// "5 January 2020", "5-Jan-20", "5. January", "Jan 5, 2020", "Jan 2020" or "Jan 5"; not valid for anything else.
static QDate readNamedDate(const QString &text, int firstYear)
{
    static const QRegularExpression dayFirst("^(?<day>\\d{1,2})(?:\\. ?|[-/ ])(?<month>\\pL{3,})(?:\\. ?|, |[-/ ])(?<year>\\d{4}|\\d{2})$");
    static const QRegularExpression withoutYear("^(?<day>\\d{1,2})(?:\\. ?| )(?<month>\\pL{3,})\\.?$");
    static const QRegularExpression monthFirst("^(?<month>\\pL{3,})\\.? (?<day>\\d{1,2}),? (?<year>\\d{4})$");
    // The number of digits decides what follows the month: "Jan 2020" is a year, "Jan 20" a day.
    static const QRegularExpression monthOnly("^(?<month>\\pL{3,})\\.?[- ](?:(?<year>\\d{4})|(?<day>\\d{1,2}))$");
    // Most texts have another word there.
    const auto isLetter = [](QChar c) { return c.isLetter(); };
    const auto word = std::find_if(text.begin(), text.end(), isLetter);
    // Looks up the first run of letters only, which spares texts without a month the four
    // patterns.
    if (monthNumber(text.mid(int(word - text.begin()), int(std::find_if_not(word, text.end(), isLetter) - word))) == 0)
        return QDate();
    QRegularExpressionMatch match;
    for (const QRegularExpression *const form : {&dayFirst, &withoutYear, &monthFirst, &monthOnly}) {
        if (!match.hasMatch())
            match = form->match(text);
    }
    const int month = match.hasMatch() ? monthNumber(match.captured("month")) : 0;
    if (month == 0)
        return QDate();
    // The number of digits goes along with the year, as it decides about the century: "5-Jan-20"
    // with a first year of 1930 is in 2020. Without a year the current one is used, and without a
    // day the first of the month.
    const int year = match.capturedLength("year") > 0 ? withCentury(match.captured("year").toInt(), match.capturedLength("year"), firstYear) : QDate::currentDate().year();
    return QDate(year, month, match.capturedLength("day") > 0 ? match.captured("day").toInt() : 1);
}

/// The date format without its year and the separator beside it, but for a point: "24.12."; empty if it has no year.
static QString withoutYear(QString format)
{
    const int yearAt = format.indexOf("%y", 0, Qt::CaseInsensitive);
    if (yearAt < 0)
        return QString();
    const int previous = format.lastIndexOf('%', yearAt - 1);
    // The test for 0 is needed beside the other: the search above then starts from -1, which Qt
    // takes as the last character, and finds a later directive. A leading year goes with all that
    // stands before the next directive, so "%Y-%m-%d" becomes "%m-%d".
    if (yearAt == 0 || previous < 0) {
        const int next = format.indexOf('%', yearAt + 1);
        return next < 0 ? QString() : format.mid(next);
    }
    // A point belongs to the number before it and stays: "%d.%m.%Y" becomes "%d.%m.", but
    // "%m/%d/%Y" becomes "%m/%d".
    const int end = format.midRef(previous + 2, yearAt - previous - 2) == QLatin1String(".") ? yearAt : previous + 2;
    return format.left(end) + format.mid(yearAt + 2);
}

static QString inLowerCase(const KLocalizedString &text)
{
    // In lower case because tryParseTime() lowers the typed text before it is compared with these
    // words.
    return text.toString().toLower();
}

/// Loaders ask for every text of a workbook, so these are translated once: the marks of the hours before noon and after it.
static const std::array<QString, 2> &halfDayWords()
{
    // Indexed by a bool that says whether it is afternoon, so the order of the two words matters.
    static const std::array<QString, 2> words = {inLowerCase(ki18n("am")), inLowerCase(ki18n("pm"))};
    return words;
}

/**
 * Reads a time by one of the locale's formats.
 */
class TimeReader
{
public:
    TimeReader(const QString &text, const Localization &locale)
        : m_text(text), m_locale(locale) { }

    /// The milliseconds since midnight, which may be more than a day or negative.
    std::optional<qint64> read(const QString &format)
    {
        // One reader tries several formats in turn, so everything a failed attempt left behind has
        // to be cleared.
        m_at = 0;
        m_hour = m_minute = m_second = m_millisecond = 0;
        m_negative = m_halfDays = m_afternoon = false;
        for (int i = 0; i < format.length(); ++i) {
            const bool isDirective = format.at(i) == '%';
            if (isDirective && i + 1 == format.length())
                return std::nullopt;
            if (!(isDirective ? readDirective(format.at(++i)) : readLiteral(format.at(i))))
                return std::nullopt;
        }
        // The format has to use up the whole text; "12:30:15" does not pass for "%H:%M".
        if (m_at < m_text.length())
            return std::nullopt;
        // The twelfth hour is the zeroth of its half: 12 am becomes 0 and 12 pm becomes 12, while
        // 3 pm becomes 15.
        if (m_halfDays)
            m_hour = m_hour % 12 + (m_afternoon ? 12 : 0);
        // 14:30 gives 1000 * 60 * (30 + 60 * 14) = 52200000. The sign applies to the whole, so
        // "-1:30" is minus ninety minutes.
        const qint64 offset = m_millisecond + 1000 * (m_second + 60 * (m_minute + 60 * m_hour));
        return m_negative ? -offset : offset;
    }

private:
    bool readLiteral(QChar c)
    {
        return m_at < m_text.length() && (c.isSpace() || m_text.at(m_at) == c) && ++m_at;
    }

    bool readDirective(QChar directive)
    {
        // One blank is enough, since the text arrives simplified and has no two in a row.
        if (m_at < m_text.length() && m_text.at(m_at).isSpace())
            ++m_at;
        switch (directive.unicode()) {
        case 'H':
        case 'k':
            return readSign() && readNumber(m_hour, 0, longestHours);
        case 'I':
        case 'l':
            m_halfDays = true;
            return readSign() && readNumber(m_hour, 1, 12);
        case 'M':
            return readNumber(m_minute, 0, 59);
        case 'S':
            return readNumber(m_second, 0, 59) && readFraction();
        case 'p':
            m_afternoon = readWord(halfDayWords()[true]);
            return m_afternoon || readWord(halfDayWords()[false]);
        default:
            // Other directives read nothing and count as fulfilled.
            return true;
        }
    }

    // The sign is optional, so this succeeds either way and can stand in a chain before the hours.
    bool readSign()
    {
        m_negative = readWord("-");
        return true;
    }

    // Moves on only if the word stands at the current position; otherwise the position is kept and
    // another word can be tried.
    bool readWord(const QString &word)
    {
        if (m_text.midRef(m_at, word.length()) != word)
            return false;
        m_at += word.length();
        return true;
    }

    bool readNumber(qint64 &number, qint64 least, qint64 greatest)
    {
        const int start = m_at;
        for (number = 0; m_at < m_text.length() && m_text.at(m_at).isDigit(); ++m_at) {
            number = 10 * number + m_text.at(m_at).digitValue();
            // Stopping as soon as the limit is passed also keeps a long row of digits from
            // overflowing the number.
            if (number > greatest)
                return false;
        }
        // At least one digit is required. Without this, a missing number would pass as 0 wherever
        // 0 is allowed.
        return m_at > start && number >= least;
    }

    bool readFraction()
    {
        // The fraction is optional, but once the decimal sign is there, digits have to follow it.
        if (!readWord(m_locale.decimalSymbol()))
            return true;
        const int start = m_at;
        if (!readNumber(m_millisecond, 0, 999))
            return false;
        // Scales by the digits that are missing: ".5" is read as 5 and becomes 500, ".25" becomes
        // 250.
        for (int digits = m_at - start; digits < 3; ++digits)
            m_millisecond *= 10;
        return true;
    }

    // Hours are not limited to a day, so that durations like "100:00" can be read. At this limit
    // the milliseconds come to 3.6e15, well within 64 bits.
    static constexpr qint64 longestHours = 1000000000;

    const QString m_text; // simplified, in lower case
    // Only a reference, so the locale has to outlive the reader.
    const Localization &m_locale;
    int m_at = 0;
    qint64 m_hour = 0;
    qint64 m_minute = 0;
    qint64 m_second = 0;
    qint64 m_millisecond = 0;
    bool m_negative = false;
    bool m_halfDays = false;
    bool m_afternoon = false;
};

/// A time of day without a colon, where people write it so: "14.30". Other numbers with points are none.
static std::optional<qint64> readWrittenTime(const QString &text, const Localization &locale)
{
    const QString &format = locale.writtenTimeFormat();
    // The index of the character before the last two, which must be a separator: in "14.30" it is
    // the point, while "1430" has a digit there and is turned away before a reader is made.
    const int beforeMinutes = text.length() - 3;
    if (format.contains(':') || beforeMinutes < 1 || text.at(beforeMinutes).isDigit())
        return std::nullopt;
    constexpr qint64 day = 24 * 3600 * 1000;
    const std::optional<qint64> time = TimeReader(text, locale).read(format);
    // The reader itself accepts hours beyond a day, so "25.30" is sorted out here.
    return time && *time >= 0 && *time < day ? time : std::nullopt;
}

static std::optional<qint64> readTime(const QString &text, const Localization &locale)
{
    if (!text.contains(':') && locale.timeFormat().contains(':')) // most texts; the formats below take long
        return readWrittenTime(text, locale);
    const QString format = locale.timeFormat().simplified();
    const int secondsAt = format.indexOf("%S");
    // Cuts from the separator before the seconds to the end: "%H:%M:%S" becomes "%H:%M". A mark
    // for the half of the day behind the seconds is lost too; readHalfDayTime() reads such texts.
    const QString withoutSeconds = secondsAt > 0 ? format.left(secondsAt - 1) : format;

    TimeReader reader(text, locale);
    // The forms with colons and 24 hours come before the locale's own. Two numbers are hours and
    // minutes, as "1:30" lacks the second colon that the first form wants.
    for (const QString &candidate : {QStringLiteral("%H:%M:%S"), QStringLiteral("%H:%M"), format, withoutSeconds}) {
        if (const std::optional<qint64> time = reader.read(candidate))
            return time;
    }
    return std::nullopt;
}

/// "12:30 pm": the hours before noon and after it, of which the twelfth comes first.
static std::optional<qint64> readHalfDayTime(const QString &text, const Localization &locale)
{
    constexpr qint64 hour = 3600 * 1000;
    for (const bool afternoon : {true, false}) {
        const QString &marker = halfDayWords()[afternoon];
        // Every text ends with an empty marker, so a language without one has to be skipped.
        if (marker.isEmpty() || !text.endsWith(marker))
            continue;
        const QString clock = text.chopped(marker.length()).trimmed();
        const std::optional<qint64> time = readTime(clock.contains(':') ? clock : clock + ":00", locale); // "3pm"
        // The clock may go up to but not including 13 hours, as 12:59 is allowed: "13:30 pm" is no
        // time.
        if (!time || *time < 0 || *time >= 13 * hour)
            return std::nullopt;
        // The remainder puts the twelfth hour first: "12:30 pm" is 0:30 plus twelve hours, "12:30
        // am" just 0:30.
        return *time % (12 * hour) + (afternoon ? 12 * hour : 0);
    }
    return std::nullopt;
}

// Keeps the pointer without a check. The methods that read numbers, dates and times dereference
// it, so it must not be null and has to outlive their calls.
ValueParser::ValueParser(const CalculationSettings *settings)
    : m_settings(settings)
{
}

const CalculationSettings *ValueParser::settings() const
{
    return m_settings;
}

Value ValueParser::parse(const QString &text) const
{
    if (text.startsWith('\'')) // typed before what shall stay a text
        return Value(text.mid(1));
    constexpr int longestValue = 400; // the digits of the largest number
    if (text.size() > longestValue)
        return Value(text);

    // Dates and times are not normalized by their own methods, so they depend on this step. The
    // original text is kept for the fallback, blanks included.
    const QString trimmed = Localization::typeable(text).trimmed();
    bool ok = false;
    Value value = tryParseNumber(trimmed, &ok);
    if (ok)
        return value;

    const bool hasDigits = std::any_of(trimmed.cbegin(), trimmed.cend(), [](QChar c) { return c.isDigit(); });
    // Money, dates and times all need a digit, so words are done after the comparison with the
    // booleans. This spares the slower readers for most labels in a table.
    if (!hasDigits) {
        value = tryParseBool(trimmed, &ok);
        return ok ? value : Value(text);
    }

    if (const std::optional<Value> money = readMoney(trimmed, *m_settings->locale()))
        return *money;
    value = tryParseDate(trimmed, &ok);
    if (ok)
        return value;
    value = tryParseTime(trimmed, &ok);
    if (ok)
        return value;
    value = tryParseDateTime(trimmed, &ok);
    return ok ? value : Value(text);
}

/// Translated once, too.
static const std::array<QString, 2> &booleanWords()
{
    static const std::array<QString, 2> words = {inLowerCase(ki18n("false")), inLowerCase(ki18n("true"))};
    return words;
}

Value ValueParser::tryParseBool(const QString &text, bool *ok) const
{
    const auto &words = booleanWords();
    // Comparing the lengths first settles most texts without looking at their letters. The English
    // words are accepted beside the translated ones.
    const auto is = [&](const auto &word) { return text.size() == word.size() && text.compare(word, Qt::CaseInsensitive) == 0; };
    const bool isTrue = is(QLatin1String("true")) || is(words[true]);
    const bool isFalse = !isTrue && (is(QLatin1String("false")) || is(words[false]));
    setOk(ok, isTrue || isFalse);
    return isTrue || isFalse ? Value(isTrue) : Value();
}

Value ValueParser::tryParseNumber(const QString &text, bool *ok) const
{
    const Localization &locale = *m_settings->locale();
    const QString typed = Localization::typeable(text).trimmed();
    std::optional<Value> value;
    if (typed.endsWith('%')) {
        // "50%" gives 0.5 with the format Percent. readNumber() trims, so a blank before the sign
        // does no harm.
        value = readNumber(typed.chopped(1), locale);
        if (value) {
            value = Value(value->asFloat() / 100.0);
            value->setFormat(Value::Format::Percent);
        }
    } else if (typed.count('i') == 1 || typed.count('j') == 1) {
        value = readComplex(typed, locale);
    } else {
        value = readNumber(typed, locale);
    }
    setOk(ok, value.has_value());
    return value.value_or(Value());
}

Value ValueParser::tryParseDate(const QString &text, bool *ok) const
{
    const QString &format = m_settings->locale()->dateFormatShort(); // a copy would be counted by many threads at once
    const int firstYear = m_settings->referenceYear();
    QDate date = readShortDate(text, format, firstYear);
    // Only if the full format fails is the one without a year tried: by "%d.%m.%Y", "24.12." is
    // the 24th of December of this year. If the format has no year, the result is empty and the
    // step is left out.
    const QString yearless = date.isValid() ? QString() : withoutYear(format);
    if (!yearless.isEmpty())
        date = readShortDate(text, yearless, firstYear);
    // Comes after the locale's own order, which therefore wins for texts that fit both, like
    // "1/2/2020".
    if (!date.isValid() && !m_settings->locale()->hasHabits())
        date = readShortDate(text, "%n/%e/%Y", firstYear);
    if (!date.isValid())
        date = readIsoDate(text);
    if (!date.isValid())
        date = readNamedDate(text, firstYear);
    const bool isDate = date.isValid();
    setOk(ok, isDate);
    return isDate ? Value(date, m_settings) : Value();
}

Value ValueParser::tryParseTime(const QString &text, bool *ok) const
{
    const Localization &locale = *m_settings->locale();
    // TimeReader and the marks of the half days rely on single blanks and lower case.
    const QString typed = text.simplified().toLower();
    std::optional<qint64> milliseconds = readTime(typed, locale);
    if (!milliseconds)
        milliseconds = readHalfDayTime(typed, locale);
    setOk(ok, milliseconds.has_value());
    if (!milliseconds)
        return Value();
    // A time is a fraction of a day: 18:00 is 64800000 / 86400000 = 0.75. Longer durations exceed
    // 1, as "36:00" gives 1.5.
    Value value(Number(*milliseconds) / 86400000.0);
    value.setFormat(Value::Format::Time);
    return value;
}

Value ValueParser::tryParseDateTime(const QString &typed, bool *ok) const
{
    QString text = typed;
    constexpr int isoDate = 10;
    // "2020-02-09T18:00" gets a blank in place of the T so that the loop can divide it. The test
    // for a valid date before it keeps other texts with a T at this place unchanged.
    if (text.length() > isoDate && text.at(isoDate) == 'T' && QDate::fromString(text.left(isoDate), Qt::ISODate).isValid())
        text[isoDate] = ' ';
    // Dates and times may contain blanks themselves, so each blank is tried as the border: "5 Jan
    // 2020 2:30 pm" divides at the third. The loop ends at a blank in front, so the text has to
    // arrive trimmed.
    for (int blank = text.indexOf(' '); blank > 0; blank = text.indexOf(' ', blank + 1)) {
        bool isTime = false;
        const Value time = tryParseTime(text.mid(blank + 1), &isTime);
        // Negative times and those of a day or more are refused here, as they would move the sum
        // to another date.
        if (!isTime || time.asFloat() < 0.0 || time.asFloat() >= 1.0)
            continue;
        bool isDate = false;
        const Value date = tryParseDate(text.left(blank).trimmed(), &isDate);
        if (!isDate)
            continue;
        setOk(ok, true);
        // The date counts whole days and the time is the part of a day added to it, so 18:00 adds
        // 0.75.
        Value value(date.asFloat() + time.asFloat());
        value.setFormat(Value::Format::DateTime);
        return value;
    }
    setOk(ok, false);
    return Value();
}
}
