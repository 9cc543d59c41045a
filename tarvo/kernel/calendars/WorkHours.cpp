// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkHours.h"

#include "DateTime.h"

#include <algorithm>

namespace Mondrel
{
void WorkHours::append(qint64 start, qint64 end)
{
    if (!m_spans.isEmpty())
        start = qMax(start, m_spans.last().end); // hours of days in different time zones may overlap
    if (start >= end)
        return;
    if (!m_spans.isEmpty() && m_spans.last().end == start)
        m_spans.last().end = end;
    else
        m_spans.append({start, end, m_spans.isEmpty() ? 0 : m_spans.last().before + m_spans.last().end - m_spans.last().start});
}

int WorkHours::firstEndingAfter(qint64 time) const
{
    const auto span = std::partition_point(m_spans.cbegin(), m_spans.cend(), [time](const Span &span) { return span.end <= time; });
    return int(span - m_spans.cbegin());
}

qint64 WorkHours::workUntil(qint64 time) const
{
    const int place = firstEndingAfter(time);
    if (place == m_spans.count())
        return m_spans.isEmpty() ? 0 : m_spans.last().before + m_spans.last().end - m_spans.last().start;
    const Span &span = m_spans.at(place);
    return span.before + qMax<qint64>(0, time - span.start);
}

qint64 WorkHours::between(qint64 from, qint64 to) const
{
    return workUntil(to) - workUntil(from);
}

qint64 WorkHours::forward(qint64 from, qint64 work) const
{
    const qint64 wanted = workUntil(from) + work;
    // The first span in which so much is reached
    const auto span = std::partition_point(m_spans.cbegin(), m_spans.cend(), [wanted](const Span &span) {
        return span.before + span.end - span.start < wanted;
    });
    return span == m_spans.cend() ? DateTime::noSeconds : span->start + wanted - span->before;
}

qint64 WorkHours::backward(qint64 from, qint64 work) const
{
    const qint64 wanted = workUntil(from) - work;
    if (wanted < 0 || m_spans.isEmpty())
        return DateTime::noSeconds;
    // The last span that begins with no more than that
    const auto after = std::partition_point(m_spans.cbegin(), m_spans.cend(), [wanted](const Span &span) { return span.before <= wanted; });
    const Span &span = *(after - 1);
    return span.start + wanted - span.before;
}
}
