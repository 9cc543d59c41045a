// SPDX-License-Identifier: LGPL-2.0-or-later
// Proves that no chain of dependencies leads back to where it began, and that all dates follow from fixed ones.
#include "Task.h"

#include "LDIList.h"
#include "Project.h"

#include <algorithm>

namespace Quarn
{
/// Goes on to a place. True, with an error, if the way has been there already.
bool Task::checkPathForLoops(LDIList &path, bool atEnd)
{
    const auto place = [](const QString &name, bool end) {
        return QStringLiteral("%1 (%2)").arg(name, end ? QLatin1String("End") : QLatin1String("Start"));
    };
    // A place is a task together with one of its sides, so passing both start and end of a task is
    // no loop.
    const LDIEntry entry{this, atEnd};
    if (!path.contains(entry)) {
        path.append(entry);
        return false;
    }
    QString loop;
    // The message begins at the first visit, since what led there isn't part of the loop. Coming
    // back to B's start after B's end reports B start, B end, B start.
    for (auto it = std::find(path.begin(), path.end(), entry); it != path.end(); ++it)
        loop += place(it->task->getId(), it->atEnd) + QLatin1String(" -> ");
    errorMessage(QStringLiteral("Dependency loop detected: %1").arg(loop + place(getName(), atEnd)));
    return true;
}

// Walks from both sides of a root task. The caller passes the same list of checked places for all
// tasks, so that what one walk has cleared is not walked again.
bool Task::loopDetector(LDIList &checked)
{
    if (getParent())
        return false; // the walk from its root comes by
    LDIList path;
    return loopDetection(path, checked, false, true) || loopDetection(path, checked, true, true);
}

/// Coming from outside, a walk enters a task: its sub-tasks, then its other side. From inside it leaves for the
/// neighbours.
bool Task::loopDetection(LDIList &path, LDIList &checked, bool atEnd, bool fromOutside)
{
    // Everything beyond this place was already followed without finding a loop.
    if (checked.contains({this, atEnd}))
        return false;
    if (checkPathForLoops(path, atEnd))
        return true;
    if (fromOutside) {
        for (CoreAttributes *child : getSubList()) {
            if (static_cast<Task *>(child)->loopDetection(path, checked, atEnd, true))
                return true;
        }
        // Having come in at the start, the walk goes on from the end, now from inside, and the
        // reverse.
        if (loopDetection(path, checked, !atEnd, false))
            return true;
    } else {
        if (getParent() && getParent()->loopDetection(path, checked, atEnd, false))
            return true;
        for (Task *neighbour : atEnd ? m_followers : m_previous) {
            // Leaving at an end leads to the start of a follower, leaving at a start to the end of
            // a predecessor.
            if (neighbour->loopDetection(path, checked, !atEnd, true))
                return true;
        }
    }
    // Moves the place over only after all ways from it came back without a loop. This also
    // restores the path for the caller.
    checked.append(path.takeLast());
    return false;
}

bool Task::startCanBeDetermined(LDIList &path, int sc)
{
    TaskScenario &scenario = record(sc);
    // Only a true result is reused. A false one may merely come from the path taken, so it is
    // worked out again on the next call.
    if (scenario.startDetermined)
        return true;
    if (path.contains({this, false}))
        return false; // this way it would follow from itself
    path.append({this, false});

    bool determined = scenario.specifiedStart != 0;
    for (const Task *ancestor = getParent(); ancestor && !determined; ancestor = ancestor->getParent())
        determined = ancestor->scenario(sc).specifiedStart != 0;
    // A task scheduled backwards gets its start from its end and its estimate; a milestone needs
    // no estimate.
    if (!determined && m_scheduling == ALAP && (scenario.hasEstimate() || m_milestone))
        determined = endCanBeDetermined(path, sc);
    // One predecessor with a known end is enough.
    if (!determined)
        determined = std::any_of(m_predecessors.constBegin(), m_predecessors.constEnd(),
                                 [&](CoreAttributes *task) { return static_cast<Task *>(task)->endCanBeDetermined(path, sc); });
    // The start of a container depends on all its children, so a single open one leaves it open.
    if (!determined && isContainer())
        determined = std::all_of(getSubList().begin(), getSubList().end(),
                                 [&](CoreAttributes *child) { return static_cast<Task *>(child)->startCanBeDetermined(path, sc); });
    // Taken off whatever the result, since the caller goes on with the same path.
    path.takeLast();
    return scenario.startDetermined = determined;
}

// Mirrors the search for the start: fixed ends, the start of a task scheduled forwards,
// successors, then children. The two call each other, and the shared path keeps them from
// circling.
bool Task::endCanBeDetermined(LDIList &path, int sc)
{
    TaskScenario &scenario = record(sc);
    if (scenario.endDetermined)
        return true;
    if (path.contains({this, true}))
        return false;
    path.append({this, true});

    bool determined = scenario.specifiedEnd != 0;
    for (const Task *ancestor = getParent(); ancestor && !determined; ancestor = ancestor->getParent())
        determined = ancestor->scenario(sc).specifiedEnd != 0;
    if (!determined && m_scheduling == ASAP && (scenario.hasEstimate() || m_milestone))
        determined = startCanBeDetermined(path, sc);
    if (!determined)
        determined = std::any_of(m_successors.constBegin(), m_successors.constEnd(),
                                 [&](CoreAttributes *task) { return static_cast<Task *>(task)->startCanBeDetermined(path, sc); });
    if (!determined && isContainer())
        determined = std::all_of(getSubList().begin(), getSubList().end(),
                                 [&](CoreAttributes *child) { return static_cast<Task *>(child)->endCanBeDetermined(path, sc); });
    path.takeLast();
    return scenario.endDetermined = determined;
}

bool Task::checkDetermination(int sc)
{
    LDIList path;
    const QString text = QStringLiteral("The %1 of task '%2' is underspecified. This is caused by underspecified "
                                        "dependent tasks. You must use more fixed dates to solve this problem.");
    if (!startCanBeDetermined(path, sc)) {
        // Without predecessors the failure is returned but no message is given, because the text
        // blames dependent tasks.
        if (hasPrevious())
            errorMessage(text.arg(QLatin1String("start"), getName()));
        return false;
    }
    // The path is empty again here, as the search for the start removed all it had added.
    if (!endCanBeDetermined(path, sc)) {
        if (hasFollowers())
            errorMessage(text.arg(QLatin1String("end"), getName()));
        return false;
    }
    return true;
}
}
