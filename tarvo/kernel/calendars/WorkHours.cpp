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

qint64 WorkHours::startOfWork(qint64 work, qint64 otherwise) const
{
    const auto span = std::partition_point(m_spans.cbegin(), m_spans.cend(), [work](const Span &span) {
        return span.before + span.end - span.start <= work;
    });
    return span == m_spans.cend() ? otherwise : span->start + work - span->before;
}

qint64 WorkHours::endOfWork(qint64 work, qint64 otherwise) const
{
    const auto after = std::partition_point(m_spans.cbegin(), m_spans.cend(), [work](const Span &span) { return span.before < work; });
    return after == m_spans.cbegin() ? otherwise : std::prev(after)->start + work - std::prev(after)->before;
}

WorkHours WorkHours::within(qint64 from, qint64 to) const
{
    if (m_spans.isEmpty() || (m_spans.first().start >= from && m_spans.last().end <= to))
        return *this;
    WorkHours part;
    for (int i = firstEndingAfter(from); i < m_spans.count() && m_spans.at(i).start < to; ++i)
        part.append(qMax(from, m_spans.at(i).start), qMin(to, m_spans.at(i).end));
    return part;
}

WorkHours WorkHours::within(const WorkHours &others) const
{
    WorkHours part;
    for (const Span &other : others.m_spans) {
        for (int i = firstEndingAfter(other.start); i < m_spans.count() && m_spans.at(i).start < other.end; ++i)
            part.append(qMax(other.start, m_spans.at(i).start), qMin(other.end, m_spans.at(i).end));
    }
    return part;
}
}
