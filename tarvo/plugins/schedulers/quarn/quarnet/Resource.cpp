// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Resource.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <QDomElement>

namespace Quarn
{
// Enters a resource in its project on construction and takes it out again on destruction, so the
// project has to outlive it. The other code answers from the settings whether a resource works, in
// general or in one slot, and orders resource lists by tree, then id, then sequence.
Resource::Resource(Project *project, const QString &id, const QString &name, Resource *parent,
                   const QString &definitionFile, uint definitionLine)
    : CoreAttributes(project, id, name, parent, definitionFile, definitionLine)
    , m_scenarios(size_t(project->getMaxScenarios()))
{
    project->addResource(this);
}

Resource::~Resource()
{
    getProject()->deleteResource(this);
}

bool Resource::isWorker() const
{
    // Stops at the first leaf with efficiency 0, which is also the initial value, so a resource is
    // no worker until it is given one.
    return !const_cast<Resource *>(this)->anyLeaf([](const Resource *leaf) { return leaf->m_efficiency == 0; });
}

bool Resource::isOnShift(const Interval &slot) const
{
    // A selected shift replaces the weekly hours altogether: if it says no, they are not asked.
    if (const ShiftSelection *selection = m_shifts.selectionFor(slot))
        return selection->shift->isOnShift(slot);
    return m_workingHours.contains(slot);
}

ResourceList::ResourceList()
{
    setSorting(TreeMode, 0);
    setSorting(IdUp, 1);
    setSorting(SequenceUp, 2);
}

int ResourceList::compareItemsLevel(const CoreAttributes *first, const CoreAttributes *second, int level) const
{
    if (level < 0 || level >= maxSortingLevel)
        return -1;
    const auto *a = static_cast<const Resource *>(first);
    const auto *b = static_cast<const Resource *>(second);
    // Having no limits compares like a daily limit of 0, so unlimited resources sort as the
    // smallest maximum.
    const auto dailyMax = [](const Resource *r) { return r->getLimits() ? r->getLimits()->dailyMax : 0; };
    switch (getSorting(level)) {
    case TreeMode:
        return compareTreeMode(a, b, level);
    case MinEffortUp:
        return compareValues(a->getMinEffort(), b->getMinEffort());
    case MinEffortDown:
        return compareValues(b->getMinEffort(), a->getMinEffort());
    case MaxEffortUp:
        return compareValues(dailyMax(a), dailyMax(b));
    case MaxEffortDown:
        return compareValues(dailyMax(b), dailyMax(a));
    case RateUp:
        return compareValues(a->getRate(), b->getRate());
    case RateDown:
        return compareValues(b->getRate(), a->getRate());
    default:
        return CoreAttributesList::compareItemsLevel(a, b, level);
    }
}
}
