// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TaskNetwork.h"

namespace Mondrel
{
/// Where a task lies, and who is booked for it.
struct Placement {
    struct Booking {
        int resource; ///< In TaskNetwork::times
        qint64 start, end;
        double load;
    };

    qint64 start = 0, end = 0;
    QVector<Booking> bookings;
    bool isFinished = true; ///< False: nobody could do the work before the horizon.
};

/// Finds places for tasks between nights, holidays and what is booked already.
class TaskPlacer
{
public:
    TaskPlacer(TaskNetwork &network, const Horizon &horizon, bool overbooking);

    void ignoreBookings(bool ignore) { m_withBookings = !ignore && !m_overbooking; }

    /**
     * Forward from its earliest moment, or backward from its latest.
     *
     * Nights, holidays and short bookings interrupt a task. But it doesn't begin for less work than it then has to wait
     * because its people are busy elsewhere.
     */
    Placement place(const NetworkTask &task, qint64 time, Direction direction);
    /// Exactly there, with everybody who is free.
    Placement placeBetween(const NetworkTask &task, qint64 start, qint64 end);

    /// The last moment up to a time at which anybody works on the task by calendar; the time itself for work that needs no hours.
    qint64 lastWorkUntil(const NetworkTask &task, qint64 time);

    void book(const Placement &placement, bool takeBack = false);

private:
    struct Load {
        int resource;
        double asked; ///< By requests of its own, which add up
        double required; ///< For those of others: two people in one van fill it no more than one does.

        double sum() const { return qMax(asked, required); }
    };

    static QVector<NetworkRequest> workersOf(const NetworkTask &task);
    qint64 waitBetween(const QVector<NetworkRequest> &requests, qint64 from, qint64 to);
    void placeWork(const NetworkTask &task, qint64 time, Direction direction, Placement *placement);
    void bookOthers(const QVector<NetworkRequest> &requests, Placement *placement);
    double rateAt(const QVector<NetworkRequest> &requests, qint64 time, Direction direction, qint64 *until);

    TaskNetwork &m_network;
    Horizon m_horizon;
    bool m_overbooking;
    bool m_withBookings;
    QVector<Load> m_loads; ///< What rateAt() found
};
}
