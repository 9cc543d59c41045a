// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Shift.h"

#include "Project.h"
#include "TimeUtilities.h"

#include <algorithm>

namespace Quarn
{
// Decides whether a time is worked, by weekly hours, selected shifts and vacations. WorkingHours
// compares clock times with the stretches of one weekday, and Shift gives such a week a name.
// ShiftSelectionList first finds the selection around a slot and then asks its shift, while
// VacationList searches its intervals one by one.
bool WorkingHours::contains(const Interval &span) const
{
    const QVector<Interval> &hours = day(weekdayIndex(span.getStart(), false));
    if (hours.isEmpty())
        return false;
    // The date is dropped to compare with hours of the day: a slot from 9 to 10 becomes 32400 to
    // 35999. A span across a lunch break fails, since no single stretch holds it.
    const Interval clock(secondsIntoDay(span.getStart()), secondsIntoDay(span.getEnd()));
    return std::any_of(hours.begin(), hours.end(), [&](const Interval &work) { return work.contains(clock); });
}

bool WorkingHours::isFree(Time t) const
{
    return day(weekdayIndex(t, false)).isEmpty();
}

Shift::Shift(Project *project, const QString &id, const QString &name, Shift *parent, const QString &definitionFile,
             uint definitionLine)
    : CoreAttributes(project, id, name, parent, definitionFile, definitionLine)
{
    project->addShift(this);
}

Shift::~Shift()
{
    getProject()->deleteShift(this);
}

void Shift::inheritValues()
{
    // The hours are copied, so the parent or project must have its own before this call, and later
    // changes there have no effect here.
    m_hours = getParent() ? getParent()->m_hours : getProject()->getWorkingHours();
}

ShiftList::ShiftList()
{
    setSorting(TreeMode, 0);
    setSorting(SequenceUp, 1);
    setSorting(SequenceUp, 2);
}

int ShiftList::compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const
{
    if (level >= 0 && level < maxSortingLevel && getSorting(level) == TreeMode)
        return compareTreeMode(a, b, level);
    return CoreAttributesList::compareItemsLevel(a, b, level);
}

bool ShiftSelectionList::insert(const ShiftSelection &selection)
{
    // Checking before appending keeps the periods apart, so at most one selection can hold a slot.
    for (const ShiftSelection &other : qAsConst(m_selections)) {
        if (other.period.overlaps(selection.period))
            return false;
    }
    m_selections.append(selection);
    return true;
}

const ShiftSelection *ShiftSelectionList::selectionFor(const Interval &slot) const
{
    for (const ShiftSelection &selection : m_selections) {
        if (selection.period.contains(slot))
            return &selection;
    }
    return nullptr;
}

bool ShiftSelectionList::isOnShift(const Interval &slot) const
{
    const ShiftSelection *selection = selectionFor(slot);
    // A slot that lies only partly in a period has no selection either and so counts as on shift.
    return !selection || selection->shift->isOnShift(slot);
}

bool ShiftSelectionList::isVacationDay(Time t) const
{
    for (const ShiftSelection &selection : m_selections) {
        if (t > selection.period.getEnd())
            return false;
        if (selection.isVacationDay(t))
            return true;
    }
    return false;
}

bool VacationList::isVacation(Time t) const
{
    return std::any_of(begin(), end(), [t](const VacationInterval &vacation) { return vacation.interval.contains(t); });
}

QString VacationList::vacationName(Time t) const
{
    for (const VacationInterval &vacation : *this) {
        if (vacation.interval.contains(t))
            return vacation.name;
    }
    return {};
}
}
