// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LocalFormat.h"

#include <NumberFormatConverter.h>
#include <QHash>
#include <QLocale>
#include <QRegularExpression>
#include <Utils.h>

namespace Brantel
{
namespace
{
// Fits number format codes to the reader, that is, to the default QLocale. localFormat lets
// systemFormat answer for codes marked as the system's own, then goes through other date codes
// piece by piece and puts what dateSeparator finds in the place of each slash. localBuiltInFormat
// is independent of that and looks numbers up in small tables. Both construct the default locale
// anew at each call, so it has to be set before them.
QString dateSeparator(const QLocale &locale)
{
    static const QRegularExpression separator("[-./]");
    const QString found = separator.match(locale.dateFormat(QLocale::ShortFormat)).captured();
    return found.isEmpty() ? QString('/') : found;
}

/// What marks a format as the system's own. The code behind it is how American systems have it.
QString systemFormat(const QString &code)
{
    const QLocale reader;
    if (reader.language() == QLocale::C)
        return code;
    // QLocale quotes literal text with apostrophes, format codes with double quotes.
    if (code.startsWith("[$-F800]"))
        return reader.dateFormat(QLocale::LongFormat).replace('\'', '"');
    if (code.startsWith("[$-F400]") && !reader.timeFormat(QLocale::ShortFormat).contains('a', Qt::CaseInsensitive))
        return "hh:mm:ss";
    return code;
}
}

QString localFormat(const QString &code)
{
    // A system format that came back unchanged goes on, so under the C locale its slashes are
    // still handled below.
    if (const QString own = systemFormat(code); own != code)
        return own;
    if (!NumberFormatConverter::isDateFormat(code) || code.startsWith(NumberFormatConverter::usualDate))
        return code;
    // AM/PM, quoted texts and escaped characters come before the lone slash, so theirs are matched
    // whole and stay. Group 1 is a language, 2 a slash, 3 a year.
    static const QRegularExpression part("AM/PM|A/P|\"[^\"]*\"|\\\\.|\\[\\$-([0-9A-F]+)\\]|\\[[^\\]]*\\]|(/)|(g*e+)", QRegularExpression::CaseInsensitiveOption);
    QString separator = dateSeparator(QLocale()), result;
    int end = 0;
    for (auto parts = part.globalMatch(code); parts.hasNext();) {
        const QRegularExpressionMatch found = parts.next();
        result += code.midRef(end, found.capturedStart() - end);
        end = found.capturedEnd();
        // Without a language the capture is empty and gives 0, which keeps the separator found so
        // far.
        const uint language = found.captured(1).toUInt(nullptr, 16) & 0xFFFF;
        if (language)
            separator = dateSeparator(REVAZIV::Utils::localeForLangId(language));
        if (found.capturedLength(2) > 0)
            result += '\\' + separator;
        else if (found.capturedLength(3) > 0)
            result += "yyyy"; // also for that of an era
        else
            result += found.capturedRef();
    }
    return result + code.midRef(end);
}

QString localBuiltInFormat(int number)
{
    const QLocale reader;
    const bool isAmerican = reader.language() == QLocale::C || reader.language() == QLocale::English;
    // clang-format off
    static const QHash<int, QString> datesWithPoints = {{15, "D. MMM YY"}, {16, "D. MMM"}, {17, "MMM YY"}};
    static const QHash<int, QString> timesWithZeros = {{20, "hh:mm"}, {21, "hh:mm:ss"}};
    static const QHash<int, QString> signedNumbers = { // without parentheses
        {37, "#,##0_);-#,##0_)"}, {38, "#,##0_);[Red]-#,##0_)"}, {39, "#,##0.00_);-#,##0.00_)"}, {40, "#,##0.00_);[Red]-#,##0.00_)"},
    };
    // clang-format on
    if (isAmerican)
        return QString();
    if (timesWithZeros.contains(number) && reader.timeFormat(QLocale::ShortFormat).startsWith("HH"))
        return timesWithZeros[number];
    if (datesWithPoints.contains(number) && reader.dateFormat(QLocale::LongFormat).contains("d. "))
        return datesWithPoints[number];
    // Numbers in no table give an empty string, as for American readers.
    return signedNumbers.value(number);
}
}
