// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Duration.h"

#include <KLocalizedString>
#include <QLocale>

namespace Mondrel
{
namespace
{
constexpr double hour = 3600000;
constexpr double unitLengths[] = {365 * 24 * hour, 30 * 24 * hour, 7 * 24 * hour, 24 * hour, hour, 60000, 1000, 1};
constexpr const char *unitSuffixes[] = {"Y", "M", "w", "d", "h", "m", "s", "ms"};

int bounded(int unit)
{
    return qBound(int(Duration::Unit_Year), unit, int(Duration::Unit_Millisecond));
}

/// Amounts come from files and spin boxes: what no integer holds becomes the nearest that does.
qint64 wholeMilliseconds(double milliseconds)
{
    constexpr double most = 9e18;
    return milliseconds != milliseconds ? 0 : qint64(std::round(qBound(-most, milliseconds, most)));
}
}

Duration::Duration(double amount, int unit)
    : m_milliseconds(wholeMilliseconds(amount * unitLengths[bounded(unit)]))
{
}

double Duration::toDouble(int unit) const
{
    return m_milliseconds / unitLengths[bounded(unit)];
}

QString Duration::amountText(double amount)
{
    const bool isTenth = QString::number(amount, 'f', 2).endsWith(QLatin1Char('0'));
    return QLocale().toString(amount, 'f', isTenth ? 1 : 2);
}

QString Duration::format(int unit, int decimals) const
{
    const double amount = toDouble(unit);
    return (decimals < 0 ? amountText(amount) : QLocale().toString(amount, 'f', decimals)) + QLatin1String(unitSuffixes[bounded(unit)]);
}

QStringList Duration::unitList(bool translated)
{
    // clang-format off
    static const KLocalizedString units[] = {
        ki18n("Year"), ki18n("Month"), ki18n("Week"), ki18n("Day"), ki18n("Hour"), ki18n("Minute"), ki18n("Second"), ki18n("Millisecond"),
    };
    // clang-format on
    QStringList names;
    for (const KLocalizedString &unit : units)
        names << (translated ? unit.toString() : QString::fromUtf8(unit.untranslatedText()));
    return names;
}

Duration operator*(Duration duration, double factor)
{
    return Duration(wholeMilliseconds(duration.milliseconds() * factor));
}

Duration operator/(Duration duration, double divisor)
{
    return divisor == 0 ? Duration() : duration * (1 / divisor);
}
}
