// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QTimeZone>
#include <QVector>

namespace Mondrel
{
/**
 * Turns a zone's wall-clock times into seconds since 1970.
 *
 * It asks the time zone once for all its clock changes: converting through
 * QDateTime costs a microsecond or more, and a plan has a thousand days.
 */
class ZoneClock
{
public:
    ZoneClock(const QTimeZone &zone, const QDate &first, const QDate &last);

    const QTimeZone &zone() const { return m_zone; }
    /// A time that the clocks skip counts as the one an hour later.
    qint64 seconds(const QDate &date, qint64 secondsOfDay) const;

private:
    struct Change {
        qint64 time;
        int offset; ///< From then on.
    };

    QTimeZone m_zone;
    int m_firstOffset;
    QVector<Change> m_changes;
};
}
