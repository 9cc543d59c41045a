// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateOrder.h"

#include <Localization.h>

#include <QDate>
#include <QLocale>

#include <algorithm>

namespace Orvanta::Abacon
{
/// "5/1/2024", "2024-01-05" or "5.1.24".
struct DateOrder::Numbers {
    int number[3] = {};
    int digits[3] = {};
    QChar separator;

    bool areDayAndMonth(int day, int month) const { return digits[day] <= 2 && digits[month] <= 2 && QDate(2000, number[month], number[day]).isValid(); }
    int orders() const
    {
        const bool endsWithYear = digits[2] == 2 || digits[2] == 4;
        const bool hasPoints = separator == '.'; // then the day comes first wherever people write so
        return (endsWithYear && areDayAndMonth(0, 1) ? DayFirst : 0) | (endsWithYear && areDayAndMonth(1, 0) && !hasPoints ? MonthFirst : 0)
            | (digits[0] == 4 && areDayAndMonth(2, 1) ? YearFirst : 0);
    }
};

DateOrder::DateOrder(const Localization *locale)
{
    const QString format = locale->dateFormatShort();
    const auto placeOf = [&](const char *digits, const char *plain) { return std::max(format.indexOf(digits), format.indexOf(plain)); };
    const int day = placeOf("%d", "%e"), month = placeOf("%m", "%n"), year = placeOf("%Y", "%y");
    m_usual = year < std::min(day, month) ? 0 : (day < month ? DayFirst : MonthFirst);
}

std::optional<DateOrder::Numbers> DateOrder::numbersOf(const QString &date)
{
    Numbers numbers;
    int place = 0;
    for (const QChar c : date.trimmed()) {
        if (c >= '0' && c <= '9' && numbers.digits[place] < 4) {
            numbers.number[place] = numbers.number[place] * 10 + c.unicode() - '0';
            ++numbers.digits[place];
            continue;
        }
        const bool isSeparator = place == 0 ? QString("./-").contains(c) : c == numbers.separator;
        if (!isSeparator || ++place > 2)
            return std::nullopt;
        numbers.separator = c;
    }
    return place == 2 && numbers.orders() ? std::optional(numbers) : std::nullopt;
}

void DateOrder::look(const QString &date)
{
    const std::optional<Numbers> numbers = numbersOf(date);
    if (numbers && numbers->orders() != YearFirst) // which tells nothing about the others
        m_possible &= numbers->orders();
}

QString DateOrder::readable(const QString &date) const
{
    const std::optional<Numbers> numbers = numbersOf(date);
    int order = numbers ? numbers->orders() : 0;
    if (order != YearFirst)
        order &= m_possible;
    if (order == (DayFirst | MonthFirst))
        order = m_usual;
    if (!order)
        return date;
    const int month = order == MonthFirst ? 0 : 1, day = order == DayFirst ? 0 : (order == MonthFirst ? 1 : 2), year = order == YearFirst ? 0 : 2;
    const QString digits = QString::number(numbers->number[year]).rightJustified(numbers->digits[year], '0');
    return QString("%1 %2 %3").arg(numbers->number[day]).arg(QLocale::c().monthName(numbers->number[month]), digits);
}
}
