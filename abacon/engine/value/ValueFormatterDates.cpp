// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ValueFormatter.h"

#include "CalculationSettings.h"

#include <KLocalizedString>

#include <QLocale>
#include <QStringList>

#include <iterator>

namespace Orvanta::Abacon
{
/// Date1 to Date33 in Localization's directives; X is the initial of the month.
// clang-format off
static const char *const datePatterns[] = {
    "%d-%b-%y", "%d-%b-%Y", "%d-%b",    "%d-%m",    "%d/%m/%y", "%d/%m/%Y", "%b-%y",    "%B-%y", "%B-%Y",
    "X-%y",     "%d/%b",    "%d/%m",    "%d/%b/%Y", "%Y/%b/%d", "%Y-%b-%d", "%Y-%m-%d", "%e %B %Y", "%m/%d/%Y",
    "%m/%d/%y", "%b/%d/%y", "%b/%d/%Y", "%b-%Y",    "%Y",       "%y",       "%Y/%m/%d", "%Y/%b/%d", "%b/%y",
    "%b/%Y",    "%B/%y",    "%B/%Y",    "%d-%m",    "%m/%y",    "%m-%y",
};
// clang-format on
static_assert(std::size(datePatterns) == Format::Date33 - Format::Date1 + 1);

/// A format string in Qt's letters, where X is the initial of the month and a letter behind a backslash is text.
QString ValueFormatter::byFormatString(const QDateTime &dateTime, const QString &format, const QLocale &locale)
{
    // `text` gathers literal characters, and `pattern` is what QLocale gets.
    QString pattern;
    QString text;
    // A whole run of literals is quoted at once: two quoted pieces side by side, 'a''b', would put
    // a quote between them. A quote within the run is doubled, as Qt expects.
    const auto quoteText = [&] {
        if (!text.isEmpty())
            pattern += '\'' + text.replace('\'', "''") + '\'';
        text.clear();
    };
    for (int i = 0; i < format.length(); ++i) {
        const QChar c = format.at(i);
        // A backslash at the very end has nothing behind it and goes into the pattern as it is.
        if (c == '\\' && i + 1 < format.length()) {
            text += format.at(++i);
        } else if (c == 'X') {
            // The initial counts as text, or the M of March would be read as a letter for the
            // month.
            text += locale.monthName(dateTime.date().month()).leftRef(1);
        } else if (c == '\'') {
            // Quotes don't protect letters here, unlike in Qt's own format strings; a backslash
            // does.
            text += c;
        } else {
            quoteText();
            pattern += c;
        }
    }
    quoteText();

    QString result = locale.toString(dateTime, pattern);
    const QDate date = dateTime.date();
    // A pattern with a full stop behind such a name would show two: "Jan.." becomes "Jan." again.
    for (const QString &name : {locale.monthName(date.month(), QLocale::ShortFormat), locale.dayName(date.dayOfWeek(), QLocale::ShortFormat)}) {
        if (name.endsWith('.')) // in some languages short names have a full stop of their own
            result.replace(name + '.', name);
    }
    return result;
}

QString ValueFormatter::dateFormat(const QDate &date, Format::Type type, const QString &formatString) const
{
    // In UTC each day has a midnight, which local time may skip when the clocks change.
    if (!formatString.isEmpty())
        return byFormatString(QDateTime(date, QTime(0, 0), Qt::UTC), formatString);

    const Localization &locale = *settings()->locale();
    if (type == Format::LongDate)
        return locale.dateText(date, locale.dateFormat());
    // These two are English everywhere.
    if (type == Format::Date34)
        return locale.dateText(date, "%a %e %b %y", QLocale(QLocale::English));
    if (type == Format::Date35)
        return locale.dateText(date, "%A %e %b %Y", QLocale(QLocale::English));
    // This also keeps the index into `datePatterns` within its bounds.
    if (type < Format::Date1 || type > Format::Date33)
        return locale.dateText(date, locale.dateFormatShort());

    // The initial is put in before the directives are read: in March "X-%y" turns into "M-%y",
    // then "M-14" for 2014.
    QString pattern = datePatterns[type - Format::Date1];
    pattern.replace('X', QLocale::system().monthName(date.month()).left(1));
    return locale.dateText(date, pattern);
}

static QString twoDigits(qint64 number)
{
    // Two is the least width, so 5 gives "05" while 2160 keeps its four digits.
    return QStringLiteral("%1").arg(number, 2, 10, QLatin1Char('0'));
}

/// "m" are all minutes, "h:mm" all hours and the minutes beyond them.
static QString elapsedText(qint64 seconds, const QString &format)
{
    QString text;
    for (int i = 0; i < format.length();) {
        const QChar letter = format.at(i);
        // Zero marks a character that is no unit and is copied.
        const qint64 unit = letter == 'h' ? 3600 : (letter == 'm' ? 60 : (letter == 's' ? 1 : 0));
        if (unit == 0) {
            i += letter == '\\' && i + 1 < format.length();
            text += format.at(i++);
            continue;
        }
        const int start = i;
        while (i < format.length() && format.at(i) == letter)
            ++i;
        // The number of equal letters is the least width: 5 minutes are "5" by "m" and "05" by
        // "mm".
        text += QString::number(seconds / unit).rightJustified(i - start, '0');
        // The next letter sees only the remainder, so units must go from great to small: 5400
        // seconds by "h:mm" give 1, then 1800 seconds or "30".
        seconds %= unit;
    }
    return text;
}

QString ValueFormatter::timeFormat(const QDateTime &dateTime, Format::Type type, const QString &formatString) const
{
    // These three count on beyond a day, which Qt's letters can't, so their format strings go to
    // elapsedText().
    const bool isElapsed = type == Format::Time7 || type == Format::Time8 || type == Format::Time9;
    if (!formatString.isEmpty() && !isElapsed)
        return byFormatString(dateTime, formatString);

    const QDateTime utc = dateTime.toUTC();
    // Noon on the day after the reference date gives 86400 + 43200 = 129600 seconds, or 36 hours.
    // At 22:30 on the day before it, -86400 + 81000 gives -5400. Other types leave the days out
    // and so are never negative.
    const qint64 days = isElapsed ? settings()->referenceDate().daysTo(utc.date()) : 0;
    const qint64 signedSeconds = 86400 * days + utc.time().msecsSinceStartOfDay() / 1000;
    // The sign is kept apart, or each remainder below would bring its own minus.
    const QString sign = signedSeconds < 0 ? "-" : "";
    const qint64 total = qAbs(signedSeconds);
    if (isElapsed && !formatString.isEmpty())
        return sign + elapsedText(total, formatString);
    const qint64 hours = total / 3600;
    const QString minutes = twoDigits(total / 60 % 60);
    const QString seconds = twoDigits(total % 60);

    // Hours 0 and 12 both give 12, and 13 gives 1.
    const QString hour = QString::number((hours + 11) % 12 + 1);
    const QString half = hours >= 12 ? i18n("PM") : i18n("AM");

    switch (type) {
    case Format::Time:
        return settings()->locale()->formatTime(utc.time(), false);
    case Format::Time1:
        return settings()->locale()->formatTime(utc.time(), true);
    case Format::Time2:
        return hour + ':' + minutes + ' ' + half;
    case Format::Time3:
        return hour + ':' + minutes + ':' + seconds + ' ' + half;
    case Format::Time4:
        return QStringList{twoDigits(hours), i18n("h"), minutes, i18n("min"), seconds, i18n("s")}.join(' ');
    case Format::Time5:
        return twoDigits(hours) + ':' + minutes;
    case Format::Time6:
        return twoDigits(hours) + ':' + minutes + ':' + seconds;
    case Format::Time9:
        return sign + QString::number(hours) + ':' + minutes;
    case Format::Time8:
        return sign + QString::number(hours) + ':' + minutes + ':' + seconds;
    case Format::Time7:
        // Minutes aren't split into hours: 129600 seconds are "2160:00".
        return sign + twoDigits(total / 60) + ':' + seconds;
    default:
        return QString();
    }
}

QString ValueFormatter::dateTimeFormat(const QDateTime &dateTime, Format::Type type, const QString &formatString) const
{
    Q_UNUSED(type)
    if (!formatString.isEmpty())
        return byFormatString(dateTime, formatString);
    // The locale decides only between twelve and twenty-four hours; neither form shows seconds.
    const Format::Type time = settings()->locale()->hasTwelveHours() ? Format::Time2 : Format::Time5;
    return dateFormat(dateTime.date(), Format::ShortDate) + ' ' + timeFormat(dateTime, time);
}
}
