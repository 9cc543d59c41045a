// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Localization.h"

#include "Rounding.h"

#include <VyXmlElement.h>

#include <KLocalizedString>

#include <QDate>
#include <QDomDocument>
#include <QMap>
#include <QRegularExpression>

#include <algorithm>
#include <cmath>

namespace Orvanta::Abacon
{
// Derives signs, separators and patterns from a QLocale, formats numbers, amounts, dates and times
// with them, and carries most of them to and from an XML element. Qt's pattern letters are turned
// into percent directives once, on construction; filledIn expands them later through timePart or
// datePart. Numbers go another way: they become digits with a point first, and separated then puts
// in the signs of the locale. The default constructor copies one shared object made from the
// system's locale, and load overrides what its element mentions.
constexpr QChar markOfDirection(0x200F); // stands in Arabic dates and symbols, but nobody types it

/// Qt's letters for a date as ours, with all digits of the year, since nobody can tell 1912 from 2012 by two.
static QString ownFormat(const QLocale &locale, QLocale::FormatType length)
{
    // A run of letters is looked up as a whole, since its length decides the meaning. Runs that
    // aren't listed, such as slashes and blanks, pass through unchanged.
    static const QMap<QString, QString> codes{{"d", "%e"}, {"dd", "%d"}, {"ddd", "%a"}, {"dddd", "%A"}, {"M", "%n"}, {"MM", "%m"}, {"MMM", "%b"}, {"MMMM", "%B"}};
    const QString letters = locale.dateFormat(length);
    QString format;
    bool isText = false;
    // Goes from run to run of equal characters: "d 'de' MMMM" becomes "%e de %B", and "dd/MM/yy"
    // becomes "%d/%m/%Y".
    for (int i = 0, end = 0; i < letters.size(); i = end) {
        const QChar letter = letters[i];
        for (end = i + 1; end < letters.size() && letters[end] == letter;)
            ++end;
        const QString run = letters.mid(i, end - i);
        // An odd run of quotes switches between pattern and literal text, an even one leaves the
        // state as it is. The quotes themselves are dropped.
        if (letter == '\'')
            isText ^= run.size() % 2;
        else if (letter != markOfDirection)
            format += isText ? run : letter == 'y' ? "%Y"
                                                   : codes.value(run, run);
    }
    return format;
}

static int currencyDecimals(const QLocale &locale)
{
    const QString one = locale.toCurrencyString(1.0, "X");
    const int point = one.indexOf(locale.decimalPoint());
    return point < 0 ? 0 : int(std::count_if(one.cbegin() + point, one.cend(), [](QChar c) { return c.isDigit(); }));
}

/// Qt's letters for hours and minutes as ours. Where the day has two halves, everybody also knows colons.
static QString writtenTime(const QLocale &locale)
{
    static const QRegularExpression hours("H+"), minutes("m+");
    const QString letters = locale.timeFormat(QLocale::ShortFormat);
    // A pattern with halves of the day gets plain 24-hour text; otherwise only the letters are
    // exchanged, so "HH.mm" becomes "%H.%M".
    return letters.contains("AP", Qt::CaseInsensitive) ? QString("%H:%M") : QString(letters).replace(hours, "%H").replace(minutes, "%M").remove('\'');
}

Localization::Localization(const QLocale &country)
{
    // The C locale belongs to no country: the defaults of the members stay, and hasHabits()
    // remains false.
    if (country.language() == QLocale::C)
        return;
    m_decimalSymbol = m_monetaryDecimalSymbol = country.decimalPoint();
    // Many locales group digits with a no-break blank or a typographic apostrophe; the plain
    // character is kept instead.
    m_thousandsSeparator = m_monetaryThousandsSeparator = typeable(country.groupSeparator());
    m_currencySymbol = currencySymbolOf(country);
    m_monetaryDecimalPlaces = currencyDecimals(country);
    // The symbol is a prefix if a digit comes somewhere after it: "X1.00" matches, "1.00 X"
    // doesn't. Both signs of an amount share the answer.
    m_positivePrefixCurrencySymbol = m_negativePrefixCurrencySymbol = country.toCurrencyString(1.0, "X").contains(QRegularExpression("X.*\\d"));
    m_dateFormatShort = ownFormat(country, QLocale::ShortFormat);
    m_dateFormat = ownFormat(country, QLocale::LongFormat);
    // Other countries keep the default with 24 hours and colons, even where people write a point
    // between hours and minutes.
    if (country.timeFormat(QLocale::ShortFormat).contains("AP", Qt::CaseInsensitive))
        m_timeFormat = "%I:%M:%S %p";
    m_writtenTimeFormat = writtenTime(country);
    m_weekStartsMonday = country.firstDayOfWeek() == Qt::Monday;
    m_hasHabits = true;
}

static const Localization &ofUser()
{
    // Made on first use and kept for the life of the program, so a later change of the system's
    // locale isn't seen here.
    static const Localization user(QLocale::system());
    return user;
}

Localization::Localization()
    : Localization(ofUser())
{
}

void Localization::defaultSystemConfig()
{
    *this = Localization();
}

/// The format with what `part` says in place of each letter behind a percent sign.
template<typename Part>
static QString filledIn(const QString &format, Part part)
{
    QString text;
    for (int i = 0; i < format.length(); ++i) {
        // A percent sign at the very end has no letter and is copied as it is. Otherwise the
        // letter is consumed along with it.
        if (format.at(i) == '%' && i + 1 < format.length())
            text += part(format.at(++i));
        else
            text += format.at(i);
    }
    return text;
}

/// "1234.5" with the given signs.
static QString separated(const QString &number, const QString &separator, const QString &decimalSymbol)
{
    // With "." between thousands and "," for decimals, "1234.5" first becomes "1234,5" and then
    // "1.234,5". The number must come without its sign, since counting starts with the first
    // digit.
    QString text = number;
    int end = 0;
    while (end < text.length() && text.at(end).isDigit())
        ++end;
    if (end < text.length() && text.at(end) == '.')
        text.replace(end, 1, decimalSymbol);
    // Goes from right to left, so that an insertion doesn't move the places still to come.
    // Stopping above 0 keeps "123" from getting a separator in front.
    for (int at = end - 3; at > 0; at -= 3)
        text.insert(at, separator);
    return text;
}

QString Localization::formatNumber(const QString &number) const
{
    // The flag also serves as the number of characters to cut off: 1 for the minus sign, otherwise
    // 0.
    const bool isNegative = number.startsWith('-');
    return (isNegative ? m_negativeSign : m_positiveSign) + separated(number.mid(isNegative), m_thousandsSeparator, m_decimalSymbol);
}

QString Localization::formatNumber(double number, int decimals) const
{
    return formatNumber(fixedText(number, decimals));
}

QString Localization::formatMoney(double amount, const QString &currencySymbol, int decimals) const
{
    const bool isNegative = amount < 0.0;
    const QString &sign = isNegative ? m_negativeSign : m_positiveSign;
    // Formatted without its sign, which the switch below attaches to the number or to the symbol.
    QString number = separated(fixedText(std::abs(amount), decimals), m_monetaryThousandsSeparator, m_monetaryDecimalSymbol);
    QString currency = currencySymbol;
    const bool isPrefix = isNegative ? m_negativePrefixCurrencySymbol : m_positivePrefixCurrencySymbol;
    switch (isNegative ? m_negativeMonetarySignPosition : m_positiveMonetarySignPosition) {
    // Brackets take the place of the sign and enclose only the number, not the symbol.
    case ParensAround:
        number = '(' + number + ')';
        break;
    case BeforeQuantity: // and before a symbol that stands in front of it
        (isPrefix ? currency : number).prepend(sign);
        break;
    case AfterQuantity:
        number.append(sign);
        break;
    // The sign sticks to the symbol wherever that stands, so a symbol behind the number gives
    // "5.00 -$".
    case BeforeMoney:
        currency.prepend(sign);
        break;
    case AfterMoney:
        currency.append(sign);
        break;
    }
    return isPrefix ? currency + ' ' + number : number + ' ' + currency;
}

static QString timePart(const QTime &time, QChar directive)
{
    const auto twoDigits = [](int number) { return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0')); };
    // Maps 0 to 12, 12 to 12 and 13 to 1, as a clock with twelve hours shows them.
    const int halfDayHour = (time.hour() + 11) % 12 + 1;
    switch (directive.unicode()) {
    case 'H':
        return twoDigits(time.hour());
    case 'k':
        return QString::number(time.hour());
    case 'I':
        return twoDigits(halfDayHour);
    case 'l':
        return QString::number(halfDayHour);
    case 'M':
        return twoDigits(time.minute());
    case 'S':
        return twoDigits(time.second());
    case 'p':
        return time.hour() >= 12 ? i18n("PM") : i18n("AM");
    // An unknown letter stands for itself, which also makes "%%" a single percent sign.
    default:
        return directive;
    }
}

QString Localization::formatTime(const QTime &time, bool withSeconds) const
{
    QString format = m_timeFormat;
    // "%I:%M:%S %p" becomes "%I:%M %p": three characters go, beginning with the colon. A format
    // that starts with the seconds has no sign before them and is left alone.
    const int secondsAt = format.indexOf("%S");
    if (!withSeconds && secondsAt > 0)
        format.remove(secondsAt - 1, 3); // and the sign before them
    return filledIn(format, [&time](QChar directive) { return timePart(time, directive); });
}

QString Localization::typeable(QString text)
{
    // Reading with at() leaves the shared text alone; only writing through text[i] makes it
    // detach. Each character is exchanged for exactly one, so positions stay valid.
    for (int i = 0; i < text.size(); ++i) { // most texts need no copy
        const QChar c = text.at(i);
        if (c.isSpace() && c != ' ')
            text[i] = ' ';
        else if (c == QChar(0x2019))
            text[i] = '\'';
        else if (c == QChar(0x2212))
            text[i] = '-';
    }
    return text;
}

QString Localization::currencySymbolOf(const QLocale &country)
{
    // The mark goes before the test for emptiness, so a symbol made of nothing else also falls
    // back to the code.
    const QString symbol = typeable(country.currencySymbol()).remove(markOfDirection);
    return symbol.isEmpty() ? country.currencySymbol(QLocale::CurrencyIsoCode) : symbol;
}

static QString datePart(const QDate &date, QChar directive, const QLocale &names)
{
    const auto twoDigits = [](int number) { return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0')); };
    switch (directive.unicode()) {
    case 'Y':
        return QString::number(date.year());
    case 'y':
        return QString::number(date.year()).right(2);
    case 'B':
        return names.monthName(date.month(), QLocale::LongFormat);
    case 'b':
        return names.monthName(date.month(), QLocale::ShortFormat);
    case 'm':
        return twoDigits(date.month());
    case 'n':
        return QString::number(date.month());
    case 'A':
        return names.dayName(date.dayOfWeek(), QLocale::LongFormat);
    case 'a':
        return names.dayName(date.dayOfWeek(), QLocale::ShortFormat);
    case 'd':
        return twoDigits(date.day());
    case 'e':
        return QString::number(date.day());
    default:
        return directive;
    }
}

QString Localization::dateText(const QDate &date, const QString &format, const QLocale &names)
{
    // An invalid date gives an empty text, since its parts would have no names or numbers to show.
    return date.isValid() ? filledIn(format, [&](QChar directive) { return datePart(date, directive, names); }) : QString();
}

// One row for a text that load and save treat alike; the pointer to a member lets both reach it in
// a loop.
struct Localization::TextSetting {
    const char *attribute;
    QString Localization::*text;
    const char *whenEmpty; // null: may be empty
};
// A new text setting needs only a row here to be both read and written. The attribute names are
// part of the stored format.
const Localization::TextSetting Localization::textSettings[] = {
    {"decimalSymbol", &Localization::m_decimalSymbol, "."},
    {"thousandsSeparator", &Localization::m_thousandsSeparator, nullptr},
    {"currencySymbol", &Localization::m_currencySymbol, nullptr},
    {"monetaryDecimalSymbol", &Localization::m_monetaryDecimalSymbol, "."},
    {"monetaryThousandsSeparator", &Localization::m_monetaryThousandsSeparator, nullptr},
    {"positiveSign", &Localization::m_positiveSign, nullptr},
    {"negativeSign", &Localization::m_negativeSign, "-"},
    {"timeFormat", &Localization::m_timeFormat, "%H:%M:%S"},
    {"dateFormat", &Localization::m_dateFormat, "%Y-%m-%d"},
    {"dateFormatShort", &Localization::m_dateFormatShort, "%Y-%m-%d"},
};

static QString flagText(bool flag)
{
    // Must stay spelled like this, because load compares with exactly "True".
    return flag ? QStringLiteral("True") : QStringLiteral("False");
}

void Localization::load(const VyXmlElement &element)
{
    const auto readFlag = [&element](const char *attribute, bool &flag) {
        if (element.hasAttribute(attribute))
            flag = element.attribute(attribute) == "True";
    };
    const auto readPosition = [&element](const char *attribute, SignPosition &position) {
        // Presence is tested too, because a missing attribute that reads as 0 would pass for
        // ParensAround. Numbers outside the enum leave the position as it was.
        const int stored = element.attribute(attribute).toInt();
        if (element.hasAttribute(attribute) && stored >= ParensAround && stored <= AfterMoney)
            position = SignPosition(stored);
    };
    if (element.hasAttribute("weekStartsMonday") && element.attribute("weekStartsMonday") != "False")
        m_weekStartsMonday = true;
    if (element.hasAttribute("fracDigits"))
        m_monetaryDecimalPlaces = element.attribute("fracDigits").toInt();
    // Attributes that are absent leave the present text in place, so the result depends on what
    // the object held before.
    for (const TextSetting &setting : textSettings) {
        if (!element.hasAttribute(setting.attribute))
            continue;
        const QString text = element.attribute(setting.attribute);
        // Without a decimal symbol "1234.5" would be shown as "12345", so an empty one is
        // replaced. An empty separator is valid and just means no grouping.
        this->*setting.text = text.isEmpty() && setting.whenEmpty ? setting.whenEmpty : text;
    }
    readFlag("positivePrefixCurrencySymbol", m_positivePrefixCurrencySymbol);
    readFlag("negativePrefixCurrencySymbol", m_negativePrefixCurrencySymbol);
    readPosition("positiveMonetarySignPosition", m_positiveMonetarySignPosition);
    readPosition("negativeMonetarySignPosition", m_negativeMonetarySignPosition);
}

QDomElement Localization::save(QDomDocument &doc) const
{
    // The written time format and hasHabits() aren't stored; after loading, they are still those
    // from construction.
    QDomElement element = doc.createElement("locale");
    element.setAttribute("weekStartsMonday", flagText(m_weekStartsMonday));
    element.setAttribute("fracDigits", m_monetaryDecimalPlaces);
    for (const TextSetting &setting : textSettings)
        element.setAttribute(setting.attribute, this->*setting.text);
    element.setAttribute("positivePrefixCurrencySymbol", flagText(m_positivePrefixCurrencySymbol));
    element.setAttribute("negativePrefixCurrencySymbol", flagText(m_negativePrefixCurrencySymbol));
    // Stored as the number of the enum, which load checks against its first and last value.
    element.setAttribute("positiveMonetarySignPosition", int(m_positiveMonetarySignPosition));
    element.setAttribute("negativeMonetarySignPosition", int(m_negativeMonetarySignPosition));
    return element;
}
}
