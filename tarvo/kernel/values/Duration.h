// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QMetaType>
#include <QStringList>

namespace Mondrel
{
/// A signed span of time in whole milliseconds.
class MONDRELKERNEL_EXPORT Duration
{
public:
    enum Unit {
        Unit_Year = 0,
        Unit_Month,
        Unit_Week,
        Unit_Day,
        Unit_Hour,
        Unit_Minute,
        Unit_Second,
        Unit_Millisecond = 7,
    };

    constexpr Duration() = default;
    constexpr explicit Duration(qint64 milliseconds)
        : m_milliseconds(milliseconds) { }
    Duration(double amount, int unit);

    constexpr qint64 milliseconds() const { return m_milliseconds; }

    /// In elapsed units: a day has 24 hours, a month 30 days, a year 365.
    double toDouble(int unit = Unit_Hour) const;

    /// "12.5" or "7.75", with the decimal sign of the language at hand.
    static QString amountText(double amount);
    /// "12.5h". Negative `decimals`: as many as amountText() gives.
    QString format(int unit = Unit_Hour, int decimals = -1) const;

    /// "Year" … "Millisecond"
    static QStringList unitList(bool translated = false);

    // clang-format off
    Duration &operator+=(Duration other) { m_milliseconds += other.m_milliseconds; return *this; }
    Duration &operator-=(Duration other) { m_milliseconds -= other.m_milliseconds; return *this; }
    // clang-format on
    constexpr Duration operator-() const { return Duration(-m_milliseconds); }

private:
    qint64 m_milliseconds = 0;
};

constexpr Duration operator+(Duration a, Duration b) { return Duration(a.milliseconds() + b.milliseconds()); }
constexpr Duration operator-(Duration a, Duration b) { return Duration(a.milliseconds() - b.milliseconds()); }
MONDRELKERNEL_EXPORT Duration operator*(Duration duration, double factor);
inline Duration operator*(double factor, Duration duration) { return duration * factor; }
MONDRELKERNEL_EXPORT Duration operator/(Duration duration, double divisor);

constexpr bool operator==(Duration a, Duration b) { return a.milliseconds() == b.milliseconds(); }
constexpr bool operator!=(Duration a, Duration b) { return a.milliseconds() != b.milliseconds(); }
constexpr bool operator<(Duration a, Duration b) { return a.milliseconds() < b.milliseconds(); }
constexpr bool operator>(Duration a, Duration b) { return a.milliseconds() > b.milliseconds(); }
constexpr bool operator<=(Duration a, Duration b) { return a.milliseconds() <= b.milliseconds(); }
constexpr bool operator>=(Duration a, Duration b) { return a.milliseconds() >= b.milliseconds(); }
}

Q_DECLARE_METATYPE(Mondrel::Duration)
