// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartData.h"

#include <Charting.h>
#include <NumberFormatConverter.h>
#include <NumberFormatTokens.h>
#include <Numeral.h>
#include <QDateTime>
#include <QLocale>
#include <VyGenStyle.h>

namespace
{
constexpr int firstDataRow = 2; // readers take the names of series from the first
constexpr int lastRow = 1048576;

/// A format of the first section's tokens for QLocale.
QString dateFormat(const QString &code)
{
    QString format;
    for (const NumberFormatToken &token : numberFormatSections(code).value(0)) {
        // As many letters as the token has, but at least one and no more than given: a month of
        // five letters is written with four, which QLocale takes as the full name.
        const auto repeated = [&](const char *letter, int most) { return QString(QLatin1String(letter)).repeated(qBound(1, token.count, most)); };
        switch (token.type) {
        case NumberFormatToken::Year:
            format += token.count > 2 ? "yyyy" : "yy";
            break;
        case NumberFormatToken::Month:
            format += repeated("M", 4);
            break;
        case NumberFormatToken::Day:
            format += repeated("d", 4);
            break;
        case NumberFormatToken::Hour:
            format += repeated("h", 2);
            break;
        case NumberFormatToken::Minute:
            format += repeated("m", 2);
            break;
        case NumberFormatToken::Second:
            format += repeated("s", 2);
            break;
        case NumberFormatToken::AmPm:
            format += "AP";
            break;
        case NumberFormatToken::Literal:
            // Quoted, so that letters in the text are not taken for parts of the date; a quote
            // inside is doubled.
            format += '\'' + QString(token.text).replace('\'', "''") + '\'';
            break;
        default:
            break;
        }
    }
    return format;
}
}

QString columnNumberToName(int column)
{
    return numeral(column, "A");
}

QString ChartData::text(const Point &point) const
{
    bool isNumber = false;
    const double number = point.value.toDouble(&isNumber);
    // Texts, errors and numbers without a special format stay as the file has them.
    if (!isNumeric || !isNumber || format.isEmpty() || format == "General")
        return point.value;
    const int kind = NumberFormatConverter::convert(format, nullptr).type();
    // 0.25 becomes 25%, with as many digits as the number needs and not as the format asks.
    if (kind == VyGenStyle::PercentageStyle)
        return QString::number(number * 100) + '%';
    // The bound keeps the date arithmetic small; the last day of the year 9999 is 2958465.
    if ((kind != VyGenStyle::DateStyle && kind != VyGenStyle::TimeStyle) || qAbs(number) > 3000000)
        return point.value;
    constexpr qint64 secondsOfDay = 86400;
    // Days are counted from 30 December 1899, and the fraction is the time of day: 1.5 is noon on
    // the 31st. UTC keeps changes of summer time out of the sum.
    const QDateTime moment = QDateTime(QDate(1899, 12, 30), QTime(0, 0), Qt::UTC).addSecs(qRound64(number * secondsOfDay));
    return QLocale::c().toString(moment, dateFormat(format));
}

QString ChartData::writeDataTable(Charting::DataTable &table, int column) const
{
    // At least one row, and no more than fit below the head. The count may be too small, so points
    // further down extend it.
    int rows = qBound(1, count, lastRow - firstDataRow + 1);
    for (const Point &point : points) {
        // Index 0 goes to row 2, so the last index that fits is 1048574.
        if (point.index < 0 || point.index > lastRow - firstDataRow)
            continue;
        rows = qMax(rows, point.index + 1);
        Charting::DataTableCell *cell = table.cell(column, point.index + firstDataRow, true);
        if (!cell)
            continue;
        bool isNumber = false;
        point.value.toDouble(&isNumber); // some are errors, as "#N/A"
        cell->value = point.value;
        cell->valueType = isNumeric && isNumber ? QStringLiteral("float") : QStringLiteral("string");
    }
    if (points.isEmpty())
        return QString();
    const QString letters = columnNumberToName(column);
    // Column 3 with a count of 3 and points at 0 and 4 has five rows and gives local!$C$2:$C$6.
    return QStringLiteral("local!$%1$%2:$%1$%3").arg(letters).arg(firstDataRow).arg(rows + firstDataRow - 1);
}
