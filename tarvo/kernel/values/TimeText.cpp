// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TimeText.h"

#include "DateTime.h"

#include <ctime>

namespace Mondrel
{
namespace
{
constexpr int textLength = 19; // "2024-03-04T08:00:00"

void writeNumber(char *text, int number, int digits)
{
    for (int i = digits - 1; i >= 0; --i, number /= 10)
        text[i] = char('0' + number % 10);
}

/// -1 if one of the characters is no digit.
int readNumber(const QChar *text, int digits)
{
    int number = 0;
    for (int i = 0; i < digits; ++i) {
        const int digit = text[i].unicode() - '0';
        if (digit < 0 || digit > 9)
            return -1;
        number = 10 * number + digit;
    }
    return number;
}

/// Whether it is "Z", "+01:00" or the like, and what that means in seconds.
bool readOffset(const QStringRef &text, int *offset)
{
    *offset = 0;
    if (text == QLatin1String("Z"))
        return true;
    if (text.length() != 6 || text.at(3) != ':' || (text.at(0) != '+' && text.at(0) != '-'))
        return false;
    const int hours = readNumber(text.data() + 1, 2);
    const int minutes = readNumber(text.data() + 4, 2);
    *offset = (hours * 60 + minutes) * (text.at(0) == '-' ? -60 : 60);
    return hours >= 0 && minutes >= 0;
}
}

QByteArray timeToXml(qint64 secondsSinceEpoch)
{
    const time_t time = secondsSinceEpoch;
    tm local = {};
    if (secondsSinceEpoch == DateTime::noSeconds || !localtime_r(&time, &local) || local.tm_year < -1899 || local.tm_year > 8099)
        return QByteArray();

    if (local.tm_gmtoff % 60)
        gmtime_r(&time, &local); // before there were time zones, offsets had seconds, which no file can say

    QByteArray text("0000-00-00T00:00:00");
    writeNumber(text.data(), local.tm_year + 1900, 4);
    writeNumber(text.data() + 5, local.tm_mon + 1, 2);
    writeNumber(text.data() + 8, local.tm_mday, 2);
    writeNumber(text.data() + 11, local.tm_hour, 2);
    writeNumber(text.data() + 14, local.tm_min, 2);
    writeNumber(text.data() + 17, local.tm_sec, 2);
    if (local.tm_gmtoff == 0)
        return text + 'Z';

    const int minutes = int(std::abs(local.tm_gmtoff) / 60);
    text += local.tm_gmtoff < 0 ? "-00:00" : "+00:00";
    writeNumber(text.data() + textLength + 1, minutes / 60, 2);
    writeNumber(text.data() + textLength + 4, minutes % 60, 2);
    return text;
}

qint64 timeFromXml(const QString &text)
{
    int offset = 0;
    if (text.length() > textLength && text.at(10) == 'T' && readOffset(text.midRef(textLength), &offset)) {
        const QChar *digits = text.constData();
        const QDate date(readNumber(digits, 4), readNumber(digits + 5, 2), readNumber(digits + 8, 2));
        const int hour = readNumber(digits + 11, 2);
        const int minute = readNumber(digits + 14, 2);
        const int second = readNumber(digits + 17, 2);
        if (date.isValid() && QTime::isValid(hour, minute, second))
            return (date.toJulianDay() - 2440588) * 86400 + hour * 3600 + minute * 60 + second - offset;
    }
    return DateTime::fromString(text).seconds();
}
}
