// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkCurve.h"

#include "Appointment.h"

#include <algorithm>
#include <cmath>
#include <QMap>

namespace Mondrel
{
WorkCurve::WorkCurve(const AppointmentIntervals &work)
{
    m_steps.reserve(2 * work.list().count());
    double before = 0;
    for (const AppointmentInterval &interval : work.list()) {
        append({interval.startSeconds(), before});
        before += (interval.endSeconds() - interval.startSeconds()) * interval.load() / 100;
        append({interval.endSeconds(), before});
    }
}

WorkCurve::WorkCurve(const QList<Appointment *> &bookings)
{
    QMap<qint64, double> changes; // of the rate at which they work together
    for (const Appointment *booking : bookings) {
        const AppointmentIntervals intervals = booking->intervals();
        for (const AppointmentInterval &interval : intervals.list()) {
            changes[interval.startSeconds()] += interval.load() / 100;
            changes[interval.endSeconds()] -= interval.load() / 100;
        }
    }
    double rate = 0;
    for (auto change = changes.cbegin(); change != changes.cend(); ++change) {
        const Step last = isEmpty() ? Step{change.key(), 0} : m_steps.last();
        append({change.key(), last.before + rate * (change.key() - last.time)});
        rate += *change;
    }
}

double WorkCurve::before(qint64 moment) const
{
    const auto after = std::partition_point(m_steps.cbegin(), m_steps.cend(), [moment](const Step &step) { return step.time <= moment; });
    if (after == m_steps.cbegin())
        return 0;
    const Step &from = *std::prev(after);
    return after == m_steps.cend() ? from.before : from.before + (after->before - from.before) * (moment - from.time) / (after->time - from.time);
}

qint64 WorkCurve::momentOf(double work) const
{
    const auto to = std::partition_point(m_steps.cbegin(), m_steps.cend(), [work](const Step &step) { return step.before < work; });
    if (to == m_steps.cbegin() || to == m_steps.cend())
        return to == m_steps.cend() ? end() : to->time;
    const Step &from = *std::prev(to);
    return from.time + std::llround((to->time - from.time) * (work - from.before) / (to->before - from.before));
}

WorkCurve WorkCurve::through(const QVector<Step> &known) const
{
    WorkCurve changed;
    Step last{std::numeric_limits<qint64>::min(), 0};
    double share = 0;
    for (const Step &next : known) {
        const double work = before(next.time) - last.before;
        for (const Step &step : m_steps) {
            if (last.time < step.time && step.time < next.time)
                changed.append({step.time, work > 0 ? share + (next.before - share) * (step.before - last.before) / work : share});
        }
        if (work <= 0)
            changed.append({next.time, share});
        share = next.before;
        changed.append({next.time, share});
        last = {next.time, last.before + work};
    }
    return changed;
}
}
