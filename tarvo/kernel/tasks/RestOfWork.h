// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PlannedWork.h"

namespace Mondrel
{
/**
 * What remains of a task at a moment of some day, for planning the rest anew.
 *
 * Reports speak of whole days. Until the next one work is taken to go on as planned today, so that it doesn't matter when a plan
 * is made.
 */
class MONDRELKERNEL_EXPORT RestOfWork
{
public:
    /// Both outlive it.
    RestOfWork(const PlannedWork &plan, const Completion &done, qint64 now);

    double share() const; ///< Of the estimate
    double done() const; ///< As a share of what it takes by now.
    struct Today {
        Duration hours; ///< Planned until now and not told yet; less than nothing if tonight was told already.
        double share = 1; ///< Of what was told for today, how much is done by now.
        WorkList work; ///< Of which nothing was told: it is taken to go on as planned.
    };
    Today today() const;
    qint64 toldUntil() const;
    double sinceReport() const; ///< The share that the plan has since then.

private:
    bool goesOnByItself() const;
    bool isFollowed() const;
    bool areBookedStillAsked(qint64 from, qint64 to) const;
    Today asPlanned(qint64 since) const;
    Duration hoursOfPast() const;
    double restByHours() const;

    const PlannedWork &m_plan;
    const NodeSchedule *const m_schedule; ///< Null without a plan.
    const Completion &m_done;
    const qint64 m_now;
};
}
