// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AppointmentInterval.h"

#include "LocalDay.h"

namespace Mondrel
{
AppointmentInterval::AppointmentInterval(const DateTime &start, const DateTime &end, double load)
    : AppointmentInterval(start.seconds(), end.seconds(), load)
{
}

AppointmentInterval::AppointmentInterval(qint64 startSeconds, qint64 endSeconds, double load)
    : m_start(startSeconds)
    , m_end(endSeconds)
    , m_load(load)
{
}

QDate AppointmentInterval::date() const
{
    return localDate(m_start);
}

Duration AppointmentInterval::effort() const
{
    return isValid() ? Duration((m_end - m_start) * 1000) * (m_load / 100) : Duration();
}
}
