// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QVector>

namespace Mondrel
{
/**
 * Working time as a sorted table of spans, in seconds since 1970.
 *
 * Each span knows how much work lies before it: the work between any two
 * moments, and the moment at which some work is done, cost one search.
 */
class MONDRELKERNEL_EXPORT WorkHours
{
public:
    struct Span {
        qint64 start, end;
        qint64 before; ///< Seconds of work in all spans before this one.
    };

    void append(qint64 start, qint64 end); ///< Not before the last one; touching spans become one.
    const QVector<Span> &spans() const { return m_spans; }
    int firstEndingAfter(qint64 time) const; ///< The place of the first such span.

    qint64 workUntil(qint64 time) const; ///< Since the table begins.
    qint64 between(qint64 from, qint64 to) const; ///< Negative when `to` is earlier.

    /// The moment at which so many seconds of the table's work are done: where the next one begins, or the last one ended.
    qint64 startOfWork(qint64 work, qint64 otherwise) const;
    qint64 endOfWork(qint64 work, qint64 otherwise) const;

    WorkHours within(qint64 from, qint64 to) const;
    WorkHours within(const WorkHours &others) const; ///< What both have.

private:
    QVector<Span> m_spans;
};
}
