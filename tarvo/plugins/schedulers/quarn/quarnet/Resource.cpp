// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Resource.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <QDomElement>

#include <algorithm>

namespace Quarn
{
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
    return !const_cast<Resource *>(this)->anyLeaf([](const Resource *leaf) { return leaf->m_efficiency == 0; });
}

void Resource::inheritValues()
{
    const Project *project = getProject();
    if (const Resource *parent = getParent()) {
        for (const QString &flag : parent->getFlagList())
            addFlag(flag);
        m_workingHours = parent->m_workingHours;
        m_vacations += parent->m_vacations;
        m_minEffort = parent->m_minEffort;
        m_limits = parent->m_limits;
        m_rate = parent->m_rate;
        m_efficiency = parent->m_efficiency;
        inheritCustomAttributes(project->getResourceAttributeDict());
    } else {
        m_workingHours = project->getWorkingHours();
        m_minEffort = project->getMinEffort();
        m_limits = project->getResourceLimits();
        m_efficiency = 1;
    }
}

bool Resource::hasVacationDay(Time t) const
{
    const Interval day = Interval(t).firstDay();
    return std::any_of(m_vacations.begin(), m_vacations.end(), [&](const Interval &v) { return v.overlaps(day); })
        || m_shifts.isVacationDay(t) || m_workingHours.isFree(t);
}

bool Resource::isOnShift(const Interval &slot) const
{
    if (const ShiftSelection *selection = m_shifts.selectionFor(slot))
        return selection->shift->isOnShift(slot);
    return m_workingHours.contains(slot);
}

QDomElement Resource::xmlIDElement(QDomDocument &) const
{
    return {};
}

ResourceList::ResourceList()
{
    setSorting(TreeMode, 0);
    setSorting(IdUp, 1);
    setSorting(SequenceUp, 2);
}

bool ResourceList::isSupportedSortingCriteria(int criterion)
{
    return criterion == TreeMode || (criterion >= MinEffortUp && criterion <= RateDown)
        || CoreAttributesList::isSupportedSortingCriteria(criterion);
}

int ResourceList::compareItemsLevel(const CoreAttributes *first, const CoreAttributes *second, int level) const
{
    if (level < 0 || level >= maxSortingLevel)
        return -1;
    const auto *a = static_cast<const Resource *>(first);
    const auto *b = static_cast<const Resource *>(second);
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
