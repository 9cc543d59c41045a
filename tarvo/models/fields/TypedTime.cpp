// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TypedTime.h"

#include <QRegularExpression>
#include <QSet>

namespace Mondrel
{
namespace
{
// Writes moments in the short format of a locale and reads them back from much freer text.
// typedTime() tries the whole text as a date, then as a time with or without a date before it, and
// at last in the exact format of the locale. typedDate() sorts the text into numbers, words and
// separators, and the two dateOf() decide which number is the day, the month and the year. Gaps
// are filled from the former moment; doubtful text gives an invalid result instead of a guess.
QString dateFormat(const QLocale &locale)
{
    // Two letters standing alone become four, so "dd.MM.yy" turns into "dd.MM.yyyy"; a format that
    // has four already is left as it is.
    static const QRegularExpression shortYear(QStringLiteral("(?<!y)yy(?!y)"));
    return locale.dateFormat(QLocale::ShortFormat).replace(shortYear, QStringLiteral("yyyy"));
}

QString timeFormat(const QLocale &locale, bool withSeconds)
{
    QString format = locale.timeFormat(QLocale::ShortFormat);
    if (!format.startsWith(QLatin1Char('h'), Qt::CaseInsensitive)) // with words before the hour, which nobody would type
        format = QStringLiteral("HH:mm");
    // Seconds get the sign that stands before the minutes: "h:mm AP" becomes "h:mm:ss AP".
    const int minutes = format.lastIndexOf(QLatin1String("mm"));
    if (withSeconds && minutes > 0 && !format.contains(QLatin1String("ss")))
        format.insert(minutes + 2, format.at(minutes - 1) + QStringLiteral("ss"));
    return format;
}

/// With the digits known everywhere, and without the marks that say in which direction to read.
QString plain(const QString &text)
{
    QString plain;
    for (const QChar sign : text.simplified()) {
        if (sign.isDigit())
            plain += QChar('0' + sign.digitValue());
        else if (sign.category() != QChar::Other_Format)
            plain += sign;
    }
    return plain;
}

/// 1 to `count` if the word begins the name of exactly one, else 0.
template<class Name>
int numberOf(const QString &word, int count, const Name &name)
{
    // A set, because the long and the short name of one month count once: "Dec" finds 12 twice and
    // is certain, "Ju" finds 6 and 7 and is not.
    QSet<int> found;
    for (int number = 1; number <= count; ++number) {
        for (const QLocale::FormatType type : {QLocale::LongFormat, QLocale::ShortFormat}) {
            if (name(number, type).startsWith(word, Qt::CaseInsensitive))
                found << number;
        }
    }
    return found.count() == 1 ? *found.cbegin() : 0;
}

int monthOf(const QString &word, const QLocale &locale)
{
    for (const QLocale &names : {locale, QLocale::c()}) {
        const int month = numberOf(word, 12, [&](int month, QLocale::FormatType type) { return names.monthName(month, type); });
        // Two letters are too few even if they fit one month alone, as "De" does in English.
        if (month && word.size() > 2)
            return month;
    }
    return 0;
}

bool isWeekday(const QString &word, const QLocale &locale)
{
    for (const QLocale &names : {locale, QLocale::c()}) {
        if (word.size() > 1 && numberOf(word, 7, [&](int day, QLocale::FormatType type) { return names.dayName(day, type); }))
            return true;
    }
    return false;
}

QDate dateOf(const QString &year, const QString &month, const QString &day, const QDate &former)
{
    constexpr int ahead = 50;
    int number = year.isEmpty() ? former.year() : year.toInt();
    // In 2026, 76 is 2076, just 50 years ahead, while 77 would be 2077 and so becomes 1977.
    if (year.size() == 2) { // the century that is nearest
        const int now = QDate::currentDate().year();
        number += now - now % 100;
        number += number > now + ahead ? -100 : (number <= now - ahead ? 100 : 0);
    }
    // Three digits are a year not yet typed to its end.
    const bool isYear = year.isEmpty() || year.size() == 2 || (year.size() == 4 && number >= 1000);
    return isYear && month.size() <= 2 && day.size() <= 2 ? QDate(number, month.toInt(), day.toInt()) : QDate();
}

/// Three numbers, or two without the year, in the order of the locale.
QDate dateOf(const QStringList &numbers, const QString &separator, const QDate &former, const QLocale &locale)
{
    // Quoted words in the format may contain a d, M or y that stands for no part of the date.
    const QString order = locale.dateFormat(QLocale::ShortFormat).remove(QRegularExpression(QStringLiteral("'[^']*'")));
    const bool dayFirst = order.indexOf(QLatin1Char('d')) < order.indexOf(QLatin1Char('M'));
    const bool yearFirst = order.indexOf(QLatin1Char('y')) < order.indexOf(QLatin1Char('M'));
    const bool hasYear = numbers.count() == 3;
    // "2026-12-14" begins with its year in any locale; "26-12-14" does so where the locale puts
    // the year first.
    if (hasYear && (numbers.first().size() > 2 || (yearFirst && numbers.last().size() <= 2)))
        return dateOf(numbers.at(0), numbers.at(1), numbers.at(2), former);

    const QString year = hasYear ? numbers.last() : QString();
    const QDate usual = dateOf(year, numbers.at(dayFirst ? 1 : 0), numbers.at(dayFirst ? 0 : 1), former);
    // With the signs of elsewhere the order may be that of elsewhere, too.
    const bool isForeign = !order.contains(separator);
    // In the American order "26.03.2027" has no month 26, and the point is foreign there, so it is
    // read as 26 March. "26/03/2027" stays invalid, and "04.03.2027" is 3 April, since the usual
    // order wins if it gives a date.
    return usual.isValid() || !isForeign ? usual : dateOf(year, numbers.at(dayFirst ? 0 : 1), numbers.at(dayFirst ? 1 : 0), former);
}

QDate typedDate(const QString &text, const QDate &former, const QLocale &locale)
{
    static const QRegularExpression parts(QStringLiteral("(\\d+)|(\\p{L}[\\p{L}\\p{M}]*)|([\\s,./-]+)|(.)"));
    static const QStringList ordinals{QStringLiteral("st"), QStringLiteral("nd"), QStringLiteral("rd"), QStringLiteral("th")};
    QStringList numbers;
    QString separator;
    int month = 0;
    for (auto part = parts.globalMatch(text); part.hasNext();) {
        const QRegularExpressionMatch match = part.next();
        const QString word = match.captured(2);
        if (match.capturedLength(1)) {
            numbers << match.captured(1);
        } else if (match.capturedLength(3)) {
            if (separator.isEmpty())
                separator = match.captured(3).trimmed();
        } else if (const int named = month ? 0 : monthOf(word, locale); named && !word.isEmpty()) {
            // A second name of a month isn't looked up any more and makes the text unreadable,
            // unless it also passes as a weekday or an ordinal ending.
            month = named;
        } else if (word.isEmpty() || !(isWeekday(word, locale) || (!numbers.isEmpty() && ordinals.contains(word)))) {
            // Weekdays are passed over without being compared with the date.
            return QDate();
        }
    }
    if (!month)
        return numbers.count() == 2 || numbers.count() == 3 ? dateOf(numbers, separator, former, locale) : QDate();
    if (numbers.isEmpty() || numbers.count() > 2)
        return QDate();
    // "2026 Dec 14" is turned round, so that the day comes first as in "14 Dec 2026".
    if (numbers.first().size() > 2)
        std::reverse(numbers.begin(), numbers.end());
    return dateOf(numbers.value(1), QString::number(month), numbers.first(), former);
}

/// "8:00", "08.30:15", "3pm", "8 Uhr"
QTime timeOf(const QRegularExpressionMatch &match, const QLocale &locale)
{
    const auto bare = [](QString text) { return text.remove(QRegularExpression(QStringLiteral("[.\\s]"))).toLower(); };
    const QString word = bare(match.captured(QStringLiteral("word")));
    const bool isMorning = word == QLatin1String("am") || word == bare(locale.amText());
    const bool isAfternoon = word == QLatin1String("pm") || word == bare(locale.pmText());
    const bool isHour = word == QLatin1String("uhr") || word == QLatin1String("h");
    const bool hasMinutes = match.capturedLength(QStringLiteral("minute"));
    int hour = match.captured(QStringLiteral("hour")).toInt();
    // A bare "8" is no time: without minutes it takes a word, and the word must be a known one.
    if (word.isEmpty() ? !hasMinutes : !isMorning && !isAfternoon && !isHour)
        return QTime();
    if (!word.isEmpty() && !isHour) {
        if (hour < 1 || hour > 12)
            return QTime();
        // 12 am becomes 0, 12 pm stays 12, and 3 pm becomes 15.
        hour = hour % 12 + (isAfternoon ? 12 : 0);
    }
    return QTime(hour, match.captured(QStringLiteral("minute")).toInt(), match.captured(QStringLiteral("second")).toInt());
}
}

QString timeText(const QDateTime &time, TimeParts parts, const QLocale &locale)
{
    const QString date = locale.toString(time.date(), dateFormat(locale));
    // Seconds are written if they aren't 0; left out, they are read back as 0.
    return parts == TimeParts::Date ? date : date + QLatin1Char(' ') + locale.toString(time.time(), timeFormat(locale, time.time().second()));
}

QDateTime typedTime(const QString &text, TimeParts parts, const QDateTime &former, const QLocale &locale)
{
    const QString typed = plain(text);
    const QDateTime basis = former.isValid() ? former : QDate::currentDate().startOfDay();
    // The date has to be tried first, because "04.01.27" would also fit the pattern below, as one
    // minute past four. In German "8.10" is therefore 8 October, but "8.15", with no month 15,
    // goes on to be a time.
    const QDate date = typedDate(typed, basis.date(), locale);
    if (date.isValid())
        return QDateTime(date, basis.time());
    if (parts == TimeParts::Date)
        return QDateTime(locale.toDate(text, dateFormat(locale)), basis.time()); // with the signs that only the locale knows

    // The date ends at a space or at the T of ISO. What follows the digits must begin with a
    // letter and is judged by timeOf().
    static const QRegularExpression withTime(
        QStringLiteral("^(?:(?<date>.*\\S)[\\sT])?\\s*(?<hour>\\d{1,2})(?:[:.](?<minute>\\d\\d))?(?:[:.](?<second>\\d\\d))?\\s*(?<word>\\p{L}[\\p{L}\\p{M}\\p{Po}\\s]*)?$"));
    const QRegularExpressionMatch match = withTime.match(typed);
    const QTime time = match.hasMatch() ? timeOf(match, locale) : QTime();
    const QString before = match.captured(QStringLiteral("date"));
    const QDate day = before.isEmpty() ? basis.date() : typedDate(before, basis.date(), locale);
    if (day.isValid() && time.isValid())
        return QDateTime(day, time);
    // This takes the text as it was typed, not the plain one, since the locale may expect its own
    // digits and signs.
    return locale.toDateTime(text, dateFormat(locale) + QLatin1Char(' ') + timeFormat(locale, false));
}
}
