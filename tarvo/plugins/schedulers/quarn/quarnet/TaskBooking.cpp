// SPDX-License-Identifier: LGPL-2.0-or-later
// Who works on a task in a slot: each allocation is served by the first of its candidates who is free.
#include "Task.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <KLocalizedString>
#include <QDebug>
#include <QSet>

namespace Quarn
{
// Books people for a task, one time slot at a time. bookResources is the way in: it rules out
// slots the task can't use, lets mandatoryAllocationsServed look ahead without booking, then hands
// the allocations that their limits allow to bookAllocation, which goes down through bookResource
// to bookLeaf. Ratings come from isAvailable, the worst of a resource and its required companions,
// and the worst one met travels back up by reference to decide whether a conflict begins. The
// allocation carries state from slot to slot: the locked resource, the start of a conflict and the
// used-up day.
int Task::isAvailable(const Allocation &allocation, Resource *resource, Time slot) const
{
    int worst = resource->isAvailable(slot);
    if (allocation.hasRequiredResources(resource)) {
        for (Resource *required : allocation.getRequiredResources(resource))
            worst = qMax(worst, isCompanionAvailable(required, slot));
    }
    return worst;
}

/// One of a group is enough, and whoever is there already: two people in one van fill it no more than one does.
int Task::isCompanionAvailable(Resource *required, Time slot) const
{
    // The starting value caps the result: a group without leaves, or with leaves that are all
    // rated worse, comes out as BookedElsewhere.
    int best = Resource::BookedElsewhere;
    required->anyLeaf([&](Resource *leaf) {
        best = leaf->isBookedFor(this, slot) ? int(Resource::Available) : qMin<int>(best, leaf->isAvailable(slot));
        return best == Resource::Available;
    });
    return best;
}

// Searches the whole group for somebody already booked for this task before it books anyone, so a
// second call for the same group and slot adds nobody. Otherwise it takes the first leaf that is
// free and accepts the booking. Companions join the booked resources but add nothing to
// m_doneEffort, and companions of their own are not looked up.
bool Task::bookCompanion(Resource *required, const Interval &slot)
{
    if (required->anyLeaf([&](const Resource *leaf) { return leaf->isBookedFor(this, slot.getStart()); }))
        return true;
    return required->anyLeaf([&](Resource *leaf) {
        if (leaf->isAvailable(slot.getStart()) != Resource::Available || !leaf->book({slot, this}))
            return false;
        addBookedResource(leaf);
        return true;
    });
}

void Task::bookResources(int sc, Time start, Time slotDuration)
{
    // Ends are inclusive: a slot of 3600 seconds from 7200 ends at 10799 and doesn't touch the
    // next one at 10800.
    const Interval slot(start, start + slotDuration - 1);
    if (!m_shifts.isEmpty() && !m_shifts.isOnShift(slot)) {
        quarnDebug(project(), Booking, 15) << "Task" << getName() << "is not active at" << formatTimeWithOffset(start);
        return;
    }
    // In projection mode, new bookings before now are refused if the scenario has strict bookings
    // or if this task has specified bookings of its own. Without either, the past can still be
    // booked.
    const Scenario *scenario = project()->getScenario(sc);
    if (scenario->getProjectionMode() && start < project()->getNow()
        && (scenario->getStrictBookings() || !record(sc).specifiedBookedResources.isEmpty())) {
        quarnDebug(project(), Booking, 15) << "No allocations prior to current date for task" << getId();
        project()->messageHandler().reportDebug(QStringLiteral("Allocations prior to 'now' %1 is not allowed")
                                                    .arg(formatTimeWithOffset(project()->getNow())),
                                                this);
        return;
    }
    // Has to come before the loop: bookings made there are not taken back, so a mandatory
    // allocation found unserved halfway would leave others booked for nothing.
    if (!mandatoryAllocationsServed(slot))
        return;

    for (const auto &allocation : m_allocations) {
        // Asked again for each allocation because bookings add effort: the one that reaches the
        // goal keeps the later ones out of the same slot.
        if (m_effort != 0 && isReached(m_doneEffort, m_effort))
            return;
        if (!allocation->isOnShift(slot)) {
            quarnDebug(project(), Booking, 15) << "Allocation not on shift at" << formatTimeWithOffset(start);
            continue;
        }
        if (allocation->isUsedUp(start))
            continue;
        // -1 stands for no limit and stays if no limit is set. Otherwise slotsWithinLimits puts
        // the smallest rest here, which is at least 1 if it returns true.
        int slotsToLimit = -1;
        if (!allocation->getLimits() || slotsWithinLimits(*allocation, start, slotsToLimit))
            bookAllocation(sc, *allocation, slot, slotsToLimit);
    }
}

/// Whether all allocations that the task can't work without find somebody, each somebody else.
bool Task::mandatoryAllocationsServed(const Interval &slot)
{
    QSet<const Resource *> claimed;
    for (const auto &allocation : m_allocations) {
        if (!allocation->isMandatory())
            continue;
        if (!allocation->isOnShift(slot))
            return false;
        int worst = Resource::Available;
        bool served = false;
        // A persistent allocation that has its resource is judged by that one alone, since
        // bookAllocation will ask nobody else.
        if (allocation->isPersistent() && allocation->getLockedResource()) {
            worst = isAvailable(*allocation, allocation->getLockedResource(), slot.getStart());
            served = worst == Resource::Available;
        } else {
            for (Resource *candidate : allocation->getCandidates()) {
                // A group serves the allocation only if each of its leaves is free and unclaimed.
                // The lambda returns false throughout so that the walk doesn't stop early.
                bool allFree = true;
                candidate->anyLeaf([&](Resource *leaf) {
                    const int availability = isAvailable(*allocation, leaf, slot.getStart());
                    if (availability == Resource::Available && !claimed.contains(leaf)) {
                        claimed.insert(leaf);
                    } else {
                        allFree = false;
                        // A leaf refused just because it is claimed is still rated Available, so
                        // it can't by itself start a conflict below.
                        worst = qMax(worst, availability);
                    }
                    return false;
                });
                served |= allFree;
            }
        }
        if (!served) {
            // 0 means that no conflict is open. The first failing slot is kept, and later failures
            // leave it alone until bookAllocation gets a booking and clears it.
            if (worst >= Resource::BookedElsewhere && allocation->getConflictStart() == 0)
                allocation->setConflictStart(slot.getStart());
            return false;
        }
    }
    return true;
}

/// Whether the limits of an allocation leave anything at a time, and how many slots.
bool Task::slotsWithinLimits(Allocation &allocation, Time slot, int &slotsToLimit) const
{
    const UsageLimits &limits = *allocation.getLimits();
    // Adds up over the candidates, so a limit holds for the allocation as a whole and not for each
    // candidate separately.
    const auto sum = [&](auto query) {
        uint count = 0;
        for (const Resource *candidate : allocation.getCandidates())
            count += query(candidate);
        return int(count);
    };
    const auto today = [&](const Resource *r) { return r->getCurrentDaySlots(slot, this); };
    bool within = true;
    // Keeps the smallest rest: 5 left for the day and 2 for the week give 2. A rest below 1 turns
    // within false for good.
    const auto restrictTo = [&](int rest) {
        within &= rest >= 1;
        if (slotsToLimit < 0 || rest < slotsToLimit)
            slotsToLimit = rest;
    };

    if (limits.dailyUnits > 0) { // of one of them
        int work = 0;
        for (const Resource *candidate : allocation.getCandidates())
            work = qMax(work, int(candidate->getWorkSlots(slot)));
        // dailyUnits is a percentage of the largest number of work slots among the candidates: 50
        // of 8 slots gives 4, while 10 of 8 gives 0 in integer division and is raised to 1.
        if (work > 0)
            work = qMax(1, int(limits.dailyUnits) * work / 100);
        const int booked = sum(today);
        // With nothing booked yet, one slot is let through whatever the share. After that the rest
        // counts: of 4 slots with 3 booked 1 is left, with 4 booked none.
        restrictTo(booked == 0 ? 1 : work - booked);
    } else if (limits.dailyMax > 0) {
        restrictTo(int(limits.dailyMax) - sum(today));
    }
    // Stands before the weekly and monthly limits, so that only an exhausted daily limit marks the
    // day as used up.
    if (!within) {
        const SlotGrid &grid = project()->slotGrid();
        const SlotRange day = grid.day(grid.index(slot));
        allocation.setUsedUpDay(Interval(grid.startOf(day.first), grid.endOf(day.last)));
    }
    if (within && limits.weeklyMax > 0)
        restrictTo(int(limits.weeklyMax) - sum([&](const Resource *r) { return r->getCurrentWeekSlots(slot, this); }));
    if (within && limits.monthlyMax > 0)
        restrictTo(
            int(limits.monthlyMax) - sum([&](const Resource *r) { return r->getCurrentMonthSlots(slot, this); }));
    if (!within)
        quarnDebug(project(), Booking, 6) << "  Resource(s) of task" << getName() << "overloaded";
    return within;
}

// A persistent allocation keeps to its locked resource even when that one is busy, a lone
// candidate is asked directly, and otherwise the candidates are asked in turn until one can be
// booked.
bool Task::bookAllocation(int sc, Allocation &allocation, const Interval &slot, int slotsToLimit)
{
    int worst = Resource::Available;
    bool booked = false;
    if (allocation.isPersistent() && allocation.getLockedResource()) {
        booked = bookResource(allocation, allocation.getLockedResource(), slot, slotsToLimit, worst);
    } else if (allocation.getCandidates().size() == 1) {
        Resource *candidate = allocation.getCandidates().first();
        booked = bookResource(allocation, candidate, slot, slotsToLimit, worst);
        allocation.setLockedResource(booked ? candidate : nullptr);
    } else {
        // createCandidateList clears the lock, so if everybody is turned down it stays empty and
        // the next slot has no favourite to begin with.
        for (Resource *candidate : createCandidateList(sc, slot.getStart(), allocation)) {
            booked = bookResource(allocation, candidate, slot, slotsToLimit, worst);
            if (booked) {
                allocation.setLockedResource(candidate);
                break;
            }
        }
    }
    // The first booking after a conflict closes it and reports its span. Ratings milder than
    // BookedElsewhere don't open one.
    if (booked && allocation.getConflictStart() != 0) {
        quarnDebug(project(), Booking, 2)
            << "No resource of the allocation was available for task" << getName() << "from"
            << formatTimeWithZone(allocation.getConflictStart()) << "to" << formatTimeWithZone(slot.getStart());
        allocation.setConflictStart(0);
    } else if (!booked && worst >= Resource::BookedElsewhere && allocation.getConflictStart() == 0) {
        allocation.setConflictStart(slot.getStart());
    }
    return booked;
}

/// Books everybody in a group who is free, up to a limit; true if that was anybody.
bool Task::bookResource(Allocation &allocation, Resource *resource, const Interval &slot, int &slotsToLimit, int &worst)
{
    bool booked = false;
    resource->anyLeaf([&](Resource *leaf) {
        if (!bookLeaf(allocation, leaf, slot, worst))
            return false;
        booked = true;
        // Returning true ends the walk. With 2 slots left it goes on after the first leaf and
        // stops after the second; with -1 it never stops, and the whole group is asked.
        return slotsToLimit > 0 && --slotsToLimit == 0;
    });
    return booked;
}

bool Task::bookLeaf(Allocation &allocation, Resource *leaf, const Interval &slot, int &worst)
{
    const int availability = isAvailable(allocation, leaf, slot.getStart());
    if (availability != Resource::Available) {
        worst = qMax(worst, availability);
        return false;
    }
    // A resource rated free can still refuse. That gives a warning but doesn't raise worst, so it
    // starts no conflict.
    if (!leaf->book({slot, this})) {
        warningMessage(i18nc("@info/plain 1=resource name 2=datetime", "Failed to book resource: '%1' at %2",
                             leaf->getName(), formatLocaleTime(slot.getStart())));
        return false;
    }
    addBookedResource(leaf);
    quarnDebug(project(), Scheduling, 20)
        << " Booked resource" << leaf->getName() << "at" << formatTimeWithZone(slot.getStart());

    if (allocation.hasRequiredResources(leaf)) {
        for (Resource *required : allocation.getRequiredResources(leaf)) {
            // A companion who can't be booked only causes a warning; the leaf keeps its booking
            // and its effort counts.
            if (!bookCompanion(required, slot))
                warningMessage(
                    i18nc("@info/plain 1=resource name 2=datetime", "Failed to book required resource: '%1' at %2",
                          required->getName(), formatLocaleTime(slot.getStart())));
        }
    }
    // Only effort waits for people; other tasks go on without them.
    if (!m_workStarted && m_effort > 0)
        beginAt(slot);
    m_workStarted = true;
    // Overwritten with each booking, so both times describe the slot booked last.
    m_tentativeStart = slot.getStart();
    m_tentativeEnd = slot.getEnd();
    // Efficiency scales the gain: if a slot converts to 0.125 days, a leaf with efficiency 2 adds
    // 0.25. Each leaf of a group adds its own share.
    m_doneEffort += leaf->getEfficiency() * project()->convertToDailyLoad(slot.getDuration());
    return true;
}

/// The candidates in the order in which they are asked. Whoever was booked last is the first.
QList<Resource *> Task::createCandidateList(int sc, Time slot, Allocation &allocation) const
{
    QList<Resource *> rest = allocation.getCandidates();
    QList<Resource *> candidates;
    // The lock is taken away here; bookAllocation sets it again for whoever gets the booking.
    if (Resource *last = allocation.getLockedResource()) {
        candidates.append(last);
        rest.removeAll(last);
        allocation.setLockedResource(nullptr);
    }
    const auto load = [&](Resource *resource) {
        const bool limited = resource->getLimits() && resource->getLimits()->dailyMax > 0;
        // Weighs the load against the daily limit, so that people with less time count as fuller:
        // a load of 4 with a limit worth 0.5 rates 8, above an unlimited resource with 6.
        const double capacity = limited ? project()->slotLoad(resource->getLimits()->dailyMax) : 1;
        return resource->getCurrentLoad(Interval(project()->getStart(), slot), nullptr) / capacity;
    };
    // Takes the first one that no other beats.
    const auto takeBest = [&](auto rate, auto isBetter) {
        int best = 0;
        auto bestRating = rate(rest.first());
        for (int i = 1; i < rest.size(); ++i) {
            const auto rating = rate(rest.at(i));
            if (isBetter(rating, bestRating)) {
                best = i;
                bestRating = rating;
            }
        }
        candidates.append(rest.takeAt(best));
    };
    // Each pass moves one candidate out of rest, except that order takes them all as they stand.
    // The default has to end the program, as it moves nothing and the loop would go on forever.
    while (!rest.isEmpty()) {
        switch (allocation.getSelectionMode()) {
        case Allocation::order:
            candidates += rest;
            return candidates;
        case Allocation::minAllocationProbability: // those that nobody has asked for come last
            takeBest([&](Resource *r) { return r->getAllocationProbability(sc); },
                     [](double p, double best) { return best == 0 || p < best; });
            break;
        case Allocation::minLoad:
            takeBest(load, std::less<double>());
            break;
        case Allocation::maxLoad:
            takeBest(load, std::greater<double>());
            break;
        case Allocation::random:
            candidates.append(rest.takeAt(project()->randomNumber(rest.size())));
            break;
        default:
            qFatal("Illegal selection mode %d", allocation.getSelectionMode());
        }
    }
    return candidates;
}

// Runs for each slot booked, so the check keeps a resource from being listed once per slot.
void Task::addBookedResource(Resource *resource)
{
    if (!m_bookedResources.contains(resource))
        m_bookedResources.inSort(resource);
}
}
