// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QList>
#include <QVector>

namespace Mondrel
{
class Appointment;
class AppointmentIntervals;

/// How much of some work lies before each moment. It grows evenly from step to step.
class WorkCurve
{
public:
    struct Step {
        qint64 time; ///< In seconds since 1970
        double before;
    };

    WorkCurve() = default;
    WorkCurve(std::initializer_list<Step> steps)
        : m_steps(steps)
    {
    }
    explicit WorkCurve(const AppointmentIntervals &work); ///< In seconds of work
    explicit WorkCurve(const QList<Appointment *> &bookings); ///< The same of all together

    bool isEmpty() const { return m_steps.isEmpty(); }
    void append(const Step &step) { m_steps.append(step); }
    double whole() const { return m_steps.last().before; }

    double before(qint64 moment) const;
    qint64 momentOf(double work) const; ///< The first one before which so much is done.
    /// As shares of the whole, which at these moments were known to be others than the curve has.
    WorkCurve through(const QVector<Step> &known) const;
    qint64 end() const { return m_steps.last().time; }

private:
    QVector<Step> m_steps;
};
}
