// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskList.h"

#include "Task.h"

namespace Quarn
{
// Sorts tasks by up to several criteria, one per level, and starts out with the task tree, then
// the earlier start, then the earlier end. Comparisons read dates, status and ratings from the one
// scenario chosen for sorting, so changing it can change the order. Criteria that are not specific
// to tasks go to the base class.
TaskList::TaskList()
{
    setSorting(TreeMode, 0);
    setSorting(StartUp, 1);
    setSorting(EndUp, 2);
}

int TaskList::compareItemsLevel(const CoreAttributes *first, const CoreAttributes *second, int level) const
{
    // A level out of range gives -1 whatever the tasks are, so it doesn't mean a real order.
    if (level < 0 || level >= maxSortingLevel)
        return -1;
    const auto *a = static_cast<const Task *>(first);
    const auto *b = static_cast<const Task *>(second);
    const int sc = m_sortScenario;
    // Compares in thousandths of a percent: 33.3331 and 33.3339 both become 33333 and tie.
    const auto completed = [sc](const Task *task) { return int(task->getCompletionDegree(sc) * 1000); };
    // Tasks without a responsible person yield an empty name and thus come first in ascending
    // order.
    const auto responsible
        = [](const Task *task) { return task->getResponsible() ? task->getResponsible()->getFullName() : QString(); };
    switch (getSorting(level)) {
    case TreeMode:
        return compareTreeMode(a, b, level);
    case StatusUp:
        return compareValues(a->getStatus(sc), b->getStatus(sc));
    // Descending criteria swap the operands instead of negating the result.
    case StatusDown:
        return compareValues(b->getStatus(sc), a->getStatus(sc));
    case CompletedUp:
        return compareValues(completed(a), completed(b));
    case CompletedDown:
        return compareValues(completed(b), completed(a));
    case PrioUp:
        // Only the sign matters: 500 against 700 gives -200. Equal priorities are told apart by
        // the scheduling direction.
        if (a->getPriority() != b->getPriority())
            return a->getPriority() - b->getPriority();
        return compareValues(a->getScheduling(), b->getScheduling());
    case PrioDown:
        if (a->getPriority() != b->getPriority())
            return b->getPriority() - a->getPriority();
        return compareValues(b->getScheduling(), a->getScheduling());
    case ResponsibleUp:
        return QString::compare(responsible(a), responsible(b));
    case ResponsibleDown:
        return QString::compare(responsible(b), responsible(a));
    case StartUp:
        return compareValues(a->getStart(sc), b->getStart(sc));
    case StartDown:
        return compareValues(b->getStart(sc), a->getStart(sc));
    case EndUp:
        return compareValues(a->getEnd(sc), b->getEnd(sc));
    case EndDown:
        return compareValues(b->getEnd(sc), a->getEnd(sc));
    case CriticalnessUp:
        return compareValues(a->getCriticalness(sc), b->getCriticalness(sc));
    case CriticalnessDown:
        return compareValues(b->getCriticalness(sc), a->getCriticalness(sc));
    case PathCriticalnessUp:
        return compareValues(a->getPathCriticalness(sc), b->getPathCriticalness(sc));
    case PathCriticalnessDown:
        return compareValues(b->getPathCriticalness(sc), a->getPathCriticalness(sc));
    default:
        return CoreAttributesList::compareItemsLevel(a, b, level);
    }
}
}
