// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Duration.h"

#include <QDateTime>
#include <QTimeZone>

#include <limits>

namespace Mondrel
{
/**
 * A moment in whole seconds; local time unless a zone is given.
 *
 * Local times are dear to compare and to add to. What looks at many of them
 * counts in seconds() and makes a DateTime only of what it hands out.
 */
class MONDRELKERNEL_EXPORT DateTime : public QDateTime
{
public:
    DateTime() = default;
    DateTime(const QDateTime &time);
    DateTime(const QDate &date, const QTime &time);
    DateTime(const QDate &date, const QTime &time, const QTimeZone &zone); ///< The system's own zone is kept as local time.

    /// ISO with or without an offset, or Qt::TextDate. The result has the time spec asked for.
    static DateTime fromString(const QString &text, Qt::TimeSpec spec = Qt::LocalTime);
    QString toXml() const; ///< ISO with an offset; empty when invalid.
    QString toEnglish() const; ///< "Tue Jan 5 08:00:00 2027", in any language: fromString() reads it.

    static constexpr qint64 noSeconds = std::numeric_limits<qint64>::min(); ///< Stands for an invalid time.
    static DateTime fromSeconds(qint64 secondsSinceEpoch);
    qint64 seconds() const; ///< Since 1970.
};

MONDRELKERNEL_EXPORT Duration operator-(const DateTime &a, const DateTime &b);
MONDRELKERNEL_EXPORT DateTime operator+(const DateTime &time, Duration duration);
MONDRELKERNEL_EXPORT DateTime operator-(const DateTime &time, Duration duration);
}

Q_DECLARE_METATYPE(Mondrel::DateTime)
