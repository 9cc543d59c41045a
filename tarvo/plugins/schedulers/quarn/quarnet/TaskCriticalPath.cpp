// SPDX-License-Identifier: LGPL-2.0-or-later
// How hard a task is to place, which chains of tasks leave no slack, and the buffers within tasks.
#include "Task.h"

#include "Project.h"

#include <QDebug>

namespace Quarn
{
// Rates tasks for the scheduler and later finds the chains in the finished schedule that leave too
// little slack. A task's own criticalness comes first, because the path rating adds the ratings of
// whatever follows it and stores the sum in the same scenario record. Once dates exist, the
// critical path search starts at each task with nothing before it, walks followers depth first and
// marks tasks and links on the way back. One Path object is shared by all branches of such a
// search, while the busy time is passed by value and so belongs to a single branch.
void Task::computeCriticalness(int sc)
{
    TaskScenario &s = record(sc);
    const double workingShare = project()->getYearlyWorkingDays() / 365;
    // Without effort no resources compete, so the time span itself is the rating. A length counts
    // working days and is stretched to calendar days to compare with a duration: 10 days at a
    // working share of 0.5 rate as 20.
    if (s.effort <= 0) {
        if (m_duration > 0)
            s.criticalness = m_duration;
        else if (m_length > 0)
            s.criticalness = m_length / workingShare;
        else
            s.criticalness = m_milestone ? 1 : 0;
        return;
    }
    double demand = 0; // for those who are asked for least, one from each allocation
    for (const auto &allocation : m_allocations) {
        double smallest = 0;
        for (Resource *candidate : allocation->getCandidates()) {
            double sum = 0;
            int members = 0;
            // The callback returns false so that the visit goes on through the leaves; a group is
            // judged by the average of its members.
            candidate->anyLeaf([&](const Resource *leaf) {
                sum += leaf->getAllocationProbability(sc);
                ++members;
                return false;
            });
            if (smallest == 0 || sum / members < smallest)
                smallest = sum / members;
        }
        demand += smallest;
    }
    const double days = (project()->getEnd() - project()->getStart()) / 86400.0;
    const double supply = days * double(m_allocations.size()) * workingShare;
    // Effort 10 with a demand of 50 against a supply of 100 gives 15. Without allocations the
    // supply is 0 and the effort stands alone.
    s.criticalness = s.effort * (1 + (supply > 0 ? demand / supply : 0));
}

double Task::computePathCriticalness(int sc)
{
    // Keeps its own way instead of recursing: chains may be ten thousands of tasks long.
    std::vector<Task *> way{this};
    while (!way.empty()) {
        Task *task = way.back();
        TaskScenario &s = task->record(sc);
        // A negative rating means not yet computed. A task can be pushed by several predecessors,
        // so later copies are simply dropped here. Chains must be free of loops, or the stack
        // would never empty.
        if (s.pathCriticalness >= 0) {
            way.pop_back();
            continue;
        }
        double longest = 0;
        bool known = true;
        const auto lookAt = [&](const CoreAttributesList &next) {
            for (CoreAttributes *object : next) {
                auto *other = static_cast<Task *>(object);
                const double rating = other->getPathCriticalness(sc);
                longest = qMax(longest, rating);
                if (rating < 0) {
                    way.push_back(other);
                    known = false;
                }
            }
        };
        if (task->isContainer()) {
            lookAt(task->getSubList());
        } else {
            // What follows a container also waits for the tasks inside it, so the followers of all
            // ancestors count as well.
            for (const Task *member = task; member; member = member->getParent())
                lookAt(member->m_followers);
        }
        // With an unrated neighbour the task stays below it on the stack and is looked at again
        // later. Own criticalness 3 with followers rated 4 and 7 gives 10.
        if (known) {
            s.pathCriticalness = s.criticalness + longest;
            way.pop_back();
        }
    }
    return getPathCriticalness(sc);
}

struct Task::Path {
    Time start = 0;
    double minSlack = 0;
    Time tolerableIdleTime = 0;
    long count = 0;
    long criticalCount = 0;
};

void Task::checkAndMarkCriticalPath(int sc, double minSlack, Time latestEnd)
{
    if (isContainer() || hasPrevious())
        return;
    quarnDebug(project(), CriticalPath, 3) << "Starting critical path search at" << getId();
    Path path;
    path.start = getStart(sc);
    path.minSlack = minSlack;
    // The slack is a fraction: 0.05 over 100 days tolerates 5 idle days.
    path.tolerableIdleTime = Time((latestEnd - path.start) * minSlack);
    analyzePath(sc, path, 0);
}

/// Follows all paths from here on; true if one of them is critical. `busyTime` is the work on the way so far.
bool Task::analyzePath(int sc, Path &path, long busyTime)
{
    const long maxPaths = project()->getScenario(sc)->getMaxPaths();
    if (maxPaths > 0 && path.count >= maxPaths)
        return false;
    TaskScenario &s = record(sc);
    bool critical = false;
    if (isContainer()) {
        // No short cut after the first critical child, since every child has to be walked to get
        // its own mark.
        for (CoreAttributes *child : getSubList())
            critical |= static_cast<Task *>(child)->analyzePath(sc, path, busyTime);
        s.isOnCriticalPath |= critical;
        return critical;
    }
    // Idle time only grows along a path, so a branch beyond the tolerance for the longest possible
    // span is given up early. It still counts as a path.
    if (s.start - path.start - busyTime > path.tolerableIdleTime) {
        ++path.count;
        return false;
    }
    // The end is the last second that belongs to the task, hence the 1.
    busyTime += long(s.end - s.start + 1);

    const QVector<Task *> followers = directFollowers();
    QVector<Task *> skipped; // reached through others, too
    for (Task *task : followers)
        task->collectTransientFollowers(skipped);
    for (const Task *task : followers) {
        // If a container and a task within it both follow, only the inner task is walked from
        // here.
        for (Task *ancestor = task->getParent(); ancestor; ancestor = ancestor->getParent()) {
            if (followers.contains(ancestor)) {
                skipped.append(ancestor);
                break;
            }
        }
    }
    for (Task *task : followers) {
        if (skipped.contains(task) || !task->analyzePath(sc, path, busyTime))
            continue;
        critical = true;
        if (!s.criticalLinks.contains(task))
            s.criticalLinks.append(task);
        quarnDebug(project(), CriticalPath, 5) << "  +++ Critical link" << getName() << "->" << task->getId();
    }
    if (followers.isEmpty()) {
        const Time span = s.end - path.start + 1;
        // With a slack of 0.1 and a span of 100 hours, more than 90 busy hours make the path
        // critical.
        critical = span > 0 && double(busyTime) / double(span) > 1 - path.minSlack;
        path.criticalCount += critical ? 1 : 0;
        quarnDebug(project(), CriticalPath, critical ? 5 : 11)
            << "Path ending at" << getId() << (critical ? "is critical" : "is not critical");
        // The count is at least 1 here, so a maximum of 0 never matches and means no limit.
        if (++path.count == maxPaths) {
            warningMessage(
                QStringLiteral("Maximum number of paths reached during critical path analysis. Set 'maxPaths' to 0 if "
                               "you want an exhaustive search. Aborting critical paths detection."));
            return false;
        }
    }
    // Adds to the mark, because an earlier path may already have set it.
    s.isOnCriticalPath |= critical;
    return critical;
}

/// Its own followers and, unless they belong to the same container, those of the containers around it.
QVector<Task *> Task::directFollowers() const
{
    QVector<Task *> followers;
    bool leaves = true;
    for (Task *task : m_followers) {
        followers.append(task);
        // Turns false once a follower lies within the same parent: the chain then stays inside,
        // and the followers of the containers are reached through that sibling.
        leaves &= !(getParent() && (task == getParent() || task->isDescendantOf(getParent())));
    }
    for (const Task *ancestor = getParent(); ancestor && leaves; ancestor = ancestor->getParent()) {
        for (Task *task : ancestor->m_followers) {
            if (!followers.contains(task))
                followers.append(task);
        }
    }
    return followers;
}

void Task::collectTransientFollowers(QVector<Task *> &tasks) const
{
    // A container contributes its own followers in a single round; another task contributes those
    // of all its ancestors, but not its own.
    for (const Task *source = isContainer() ? this : getParent(); source;
         source = isContainer() ? nullptr : source->getParent()) {
        for (Task *task : source->m_followers) {
            // Keeps entries unique and also ends the recursion where chains meet again.
            if (!tasks.contains(task)) {
                tasks.append(task);
                task->collectTransientFollowers(tasks);
            }
        }
    }
}

}
