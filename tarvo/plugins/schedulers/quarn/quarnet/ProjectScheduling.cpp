// SPDX-License-Identifier: LGPL-2.0-or-later
// How a project gets its schedule: all data is tied together and checked, then the most urgent task
// that has a date to start from takes slots until it is done, which gives its neighbours their dates.
#include "Project.h"

#include "LDIList.h"
#include "TimeUtilities.h"

#include <KLocalizedString>

#include <algorithm>
#include <QDebug>

namespace Quarn
{
// Works in two stages on shared state. pass2() ties up and checks the data for all scenarios and
// has to succeed first; scheduleScenario() then takes one scenario through prepareScenario(),
// schedule() and finishScenario(). During schedule(), m_leaves holds the tasks by urgency and
// m_ready the ranks of those that want slots; dates that spread from one task may add the ranks of
// others. Success is judged by comparing error counts, and m_break ends the loops early.
bool Project::pass2(bool noDependencyCheck)
{
    if (m_tasks.isEmpty()) {
        m_messages.reportError(i18nc("@info/plain", "The project does not contain any tasks."), nullptr);
        return false;
    }
    const int oldErrors = m_messages.errorCount();
    m_tasks.createIndex(true);
    m_resources.createIndex(true);
    m_shifts.createIndex(true);
    // Seeding from the start date makes randomNumber() repeat its sequence after each pass2() with
    // the same start.
    m_random.seed(uint(m_start));

    QHash<QString, Task *> tasksById;
    tasksById.reserve(m_tasks.size());
    for (Task *task : m_tasks)
        tasksById.insert(task->getId(), task);
    for (Task *task : m_tasks)
        task->xRef(tasksById);
    for (Task *task : m_tasks) {
        task->implicitXRef();
        task->sortAllocations();
        task->saveSpecifiedBookedResources();
    }
    for (Resource *resource : m_resources)
        resource->saveSpecifiedBookings();

    setProgressInfo(QStringLiteral("Checking scheduling data..."));
    // The &= below doesn't stop at the first false, so each task gets to report its own faults in
    // every scenario.
    bool sound = true;
    for (int sc = 0; sc < getMaxScenarios(); ++sc) {
        for (Task *task : m_tasks)
            sound &= task->preScheduleOk(sc);
    }
    if (!sound)
        return false;

    if (!noDependencyCheck) {
        setProgressInfo(QStringLiteral("Searching for dependency loops ..."));
        // Shared by all walks, so that a place cleared by one needn't be walked again by the next.
        LDIList checked;
        for (Task *task : m_tasks) {
            if (task->loopDetector(checked))
                return false;
        }
        setProgressInfo(QStringLiteral("Searching for underspecified tasks ..."));
        for (int sc = 0; sc < getMaxScenarios(); ++sc) {
            for (Task *task : m_tasks)
                sound &= task->checkDetermination(sc);
        }
        if (!sound)
            return false;
    }
    // The steps without a result of their own, such as xRef(), can show a failure only in the
    // error count.
    return succeededSince(oldErrors);
}

bool Project::scheduleScenario(Scenario *scenario)
{
    const int oldErrors = m_messages.errorCount();
    // Sequence numbers count from 1, scenario indices from 0.
    const int sc = int(scenario->getSequenceNo()) - 1;
    prepareScenario(sc);
    if (!schedule(sc)) {
        quarnDebug(this, Driver, 2) << "Scheduling errors in scenario: " << scenario->getId();
        if (m_break)
            return false;
    }
    // Errors don't keep an incomplete plan from being finished; only a break does.
    finishScenario(sc);
    for (Resource *resource : m_resources) {
        if (!resource->bookingsOk(sc))
            break;
    }
    // Includes the booking errors, so lacksOnlyTime() holds only if the unplaced tasks account for
    // all errors: 2 of 2, but not 2 of 3.
    m_errorCount = m_messages.errorCount() - oldErrors;
    return m_errorCount == 0;
}

// The loops stay apart so that each step has been done for all tasks, neighbours included, before
// the next one starts. Whatever the last step makes ready is collected later by sortLeaves(),
// which clears m_ready and fills it anew.
void Project::prepareScenario(int sc)
{
    for (Resource *resource : m_resources) {
        resource->resetAllocationProbability(sc);
        resource->prepareScenario(sc);
    }
    for (Task *task : m_tasks)
        task->prepareScenario(sc);
    for (Task *task : m_tasks)
        task->countOpenNeighbours();
    for (Task *task : m_tasks)
        task->computeCriticalness(sc);
    for (Task *task : m_tasks)
        task->computePathCriticalness(sc);
    for (Task *task : m_tasks)
        task->propagateInitialValues(sc);
}

bool Project::schedule(int sc)
{
    const int oldErrors = m_messages.errorCount();
    sortLeaves(sc);
    do {
        while (!m_break && sweep(sc)) { }
    } while (!m_break && wakeWaitingTasks(sc));

    // Without a rank, noteReady() and noteScheduled() ignore a task, so later steps such as
    // postpone() can't touch the queue or the progress.
    for (Task *task : m_leaves)
        task->setRank(-1);
    if (m_break) {
        setProgressInfo(QString());
        setProgressBar(0, 0);
        m_messages.reportInfo(i18nc("@info/plain", "Scheduling aborted on user request"), nullptr);
        return false;
    }
    reportRunaways();
    postponeTasks(sc);
    if (succeededSince(oldErrors))
        setProgressBar(100, 100);
    setProgressInfo(QStringLiteral("Checking schedule of scenario %1").arg(getScenarioId(sc)));
    checkSchedule(sc);
    return succeededSince(oldErrors);
}

/// Puts all tasks to be placed in the order of their urgency.
void Project::sortLeaves(int sc)
{
    TaskList leaves;
    for (Task *task : m_tasks) {
        if (task->isLeaf())
            leaves.append(task);
    }
    leaves.setSortScenario(sc);
    leaves.setSorting(CoreAttributesList::PrioDown, 0);
    leaves.setSorting(CoreAttributesList::PathCriticalnessDown, 1);
    leaves.setSorting(CoreAttributesList::SequenceUp, 2);
    leaves.sort();

    m_leaves.clear();
    m_ready.clear();
    m_scheduledCount = 0;
    for (Task *task : leaves) {
        // The rank is the index in m_leaves and has to be set before noteReady(), which passes
        // over tasks without one.
        task->setRank(int(m_leaves.size()));
        m_leaves.push_back(task);
        m_scheduledCount += task->isSchedulingDone();
        noteReady(*task);
    }
}

void Project::spread(int sc, const KnownDate &date)
{
    m_knownDates.push_back(date);
    // The front entry stays queued while its neighbours are told, so a nested call finds at least
    // two entries and returns, leaving its own to the loop below. Popping earlier would let a
    // nested call start a second loop inside the first.
    if (m_knownDates.size() > 1)
        return; // whoever was the first goes on
    while (!m_knownDates.empty()) {
        const KnownDate next = m_knownDates.front();
        if (next.atEnd)
            next.task->spreadEnd(sc);
        else
            next.task->spreadStart(sc);
        m_knownDates.pop_front();
    }
}

void Project::noteReady(const Task &task)
{
    // The hint at the end is quick when ranks come in rising order, as from sortLeaves();
    // elsewhere the set still sorts them and drops duplicates.
    if (task.getRank() >= 0 && task.isReadyForScheduling())
        m_ready.insert(m_ready.end(), task.getRank());
}

void Project::noteScheduled(const Task &task)
{
    m_scheduledCount += task.getRank() >= 0;
}

/**
 * One round through the tasks that want slots. The first of them names a slot, which is offered to all
 * of the same urgency. False when there was none.
 *
 * Where taking turns makes no difference, the first one gets all its slots at once.
 */
bool Project::sweep(int sc)
{
    const Task *leader = nullptr;
    Time slot = 0;
    for (auto next = m_ready.begin(); next != m_ready.end();) {
        Task *task = m_leaves[size_t(*next)];
        // Stepping on first keeps next valid when place is erased; ranks added during offerSlot()
        // don't disturb the iterators of a std::set.
        const auto place = next++;
        if (task->isSchedulingDone()) {
            m_ready.erase(place);
            continue;
        }
        if (!leader) {
            slot = task->nextSlot(m_granularity);
            if (slot == 0 || isOutside(slot)) {
                m_ready.erase(place);
                // Without a slot to name, the task leaves the queue but isn't given up, and the
                // next one may lead.
                if (slot == 0)
                    continue;
                task->giveUp(sc);
                return true; // its neighbours may be the next
            }
            leader = task;
            if (task->isIndependentOfTurns()) {
                scheduleToEnd(sc, task);
                m_ready.erase(place);
                return true;
            }
        } else if ((task->getScheduling() != leader->getScheduling() && !task->isMilestone())
                   || task->getPriority() < leader->getPriority()
                   || task->getPathCriticalness(sc) < leader->getPathCriticalness(sc)) {
            // The queue runs from urgent to less urgent, so the first that falls behind the leader
            // ends the round: after a leader of priority 500, one of 400 gets no offer.
            break;
        }
        offerSlot(sc, task, slot);
    }
    return leader;
}

void Project::scheduleToEnd(int sc, Task *task)
{
    Time lastOffer = 0;
    while (!task->isSchedulingDone() && !m_break) {
        task->skipBusySlots(m_granularity);
        const Time slot = task->nextSlot(m_granularity);
        // The same slot twice means no progress, and going on would never end.
        if (slot == lastOffer)
            return; // it can't go on, and has said why
        if (isOutside(slot)) {
            task->giveUp(sc);
            return;
        }
        offerSlot(sc, task, slot);
        lastOffer = slot;
    }
}

bool Project::isOutside(Time slot) const
{
    // m_end is itself the last second, so a whole slot must start by m_end - m_granularity + 1:
    // with an end of 7199 and hourly slots, by 3600.
    return slot < m_start || slot > m_end - m_granularity + 1;
}

void Project::offerSlot(int sc, Task *task, Time slot)
{
    const int tens = m_scheduledCount / 10;
    // Progress is sent only when the count of placed tasks reaches another ten, as from 19 to 20.
    if (!task->schedule(sc, slot, m_granularity) || m_scheduledCount / 10 == tens)
        return;
    setProgressBar(int(100.0 * m_scheduledCount / int(m_leaves.size())), m_scheduledCount);
    setProgressInfo(QStringLiteral("Scheduling scenario %1 at %2").arg(getScenarioId(sc), formatTimeWithOffset(slot)));
}

/// When nobody wants a slot, looks for tasks that have learnt their dates only now. False if there are none.
bool Project::wakeWaitingTasks(int sc)
{
    bool woken = false;
    for (Task *task : m_leaves) {
        if (task->isSchedulingDone() || task->isReadyForScheduling())
            continue;
        if (task->getScheduling() == Task::ASAP) {
            if (const Time earliest = task->earliestStart(sc)) {
                task->propagateStart(sc, earliest);
            } else if (task->hasAlapPredecessor() && task->latestEnd(sc) > 0) {
                task->changeDirection(Task::ALAP);
                task->propagateEnd(sc, task->latestEnd(sc));
            }
        } else if (const Time latest = task->latestEnd(sc)) {
            task->propagateEnd(sc, latest);
        }
        woken |= task->isSchedulingDone() || task->isReadyForScheduling();
    }
    // wakePredecessor() is the last resort, tried only when no task woke here.
    return woken || wakePredecessor(sc);
}

/// Backwards, a task may wait for a follower that will never be placed. Then another follower has to do.
bool Project::wakePredecessor(int sc)
{
    const Task *start = getTask(QStringLiteral("Quarn::StartJob"));
    if (!start || start->getScheduling() != Task::ALAP)
        return false;
    for (const Task *follower : m_leaves) {
        if (!follower->isSchedulingDone() || follower->isRunaway())
            continue;
        for (Task *task : follower->getPrevious()) {
            if (task->isSchedulingDone() || task->isReadyForScheduling())
                continue;
            const Time latest = task->latestEndBefore(sc, follower);
            if (latest <= 0)
                continue;
            task->propagateEnd(sc, latest);
            // One woken task is enough; the sweeps go on before another date is settled this way.
            if (task->isSchedulingDone() || task->isReadyForScheduling())
                return true;
        }
    }
    return false;
}

void Project::reportRunaways()
{
    // Exactly one error follows for each unplaced task, which lets isPlanned() compare the counts.
    m_unplacedCount = m_conflictCount = 0;
    for (Task *task : m_tasks) {
        if (!task->isRunaway())
            continue;
        ++m_unplacedCount;
        QStringList people;
        for (const auto &allocation : task->getAllocations()) {
            for (const Resource *candidate : allocation->getCandidates())
                people << candidate->getName();
        }
        people.removeDuplicates();
        m_messages.reportError(people.isEmpty() ? i18n("There is not enough working time for \"%1\".", task->getName())
                                                : i18n("There is not enough working time for \"%1\": %2", task->getName(), people.join(QStringLiteral(", "))),
                               task);
    }
}

void Project::postponeTasks(int sc)
{
    std::vector<Task *> tasks;
    std::copy_if(m_leaves.begin(), m_leaves.end(), std::back_inserter(tasks),
                 [](const Task *task) { return task->isPostponed(); });
    // The latest start goes first, so a task finds those that start after it already dealt with;
    // equal starts stay in order of urgency.
    std::stable_sort(
        tasks.begin(), tasks.end(), [](const Task *a, const Task *b) { return a->workingStart() > b->workingStart(); });
    for (Task *task : tasks)
        task->postpone(sc, m_granularity);
}

void Project::finishScenario(int sc)
{
    for (Resource *resource : m_resources)
        resource->finishScenario(sc);
    for (Task *task : m_tasks)
        task->finishScenario(sc);

    const double minSlackRate = getScenario(sc)->getMinSlackRate();
    // A rate of 0 or less turns the critical path search off.
    if (minSlackRate <= 0)
        return;
    setProgressInfo(QStringLiteral("Computing critical pathes..."));
    Time latestEnd = 0;
    for (const Task *task : m_tasks)
        latestEnd = qMax(latestEnd, task->getEnd(sc));
    for (Task *task : m_tasks)
        task->checkAndMarkCriticalPath(sc, minSlackRate, latestEnd);
}

bool Project::checkSchedule(int sc)
{
    const int oldErrors = m_messages.errorCount();
    for (Task *task : m_tasks) {
        if (task->isRoot())
            task->scheduleOk(sc);
        // The count isn't limited to this scenario, and the message below adds one more error to
        // it.
        if (m_maxErrors > 0 && m_messages.errorCount() >= m_maxErrors) {
            m_messages.reportError(i18nc("@info/plain", "Too many errors. Giving up."), nullptr);
            return false;
        }
    }
    return succeededSince(oldErrors);
}

}
