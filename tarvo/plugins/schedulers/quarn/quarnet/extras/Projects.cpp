// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LDIList.h"
#include "Project.h"
#include "TimeUtilities.h"

#include <QDebug>

namespace Quarn
{
namespace
{
// Holds project-wide settings and drives the scheduling of the scenarios. Setters that can refuse
// a value return false and leave the old state alone, while a weekday out of range ends the
// program. scheduleAllScenarios runs the enabled scenarios in list order and completes buffers and
// indices once after the last. Working days are derived from the weekly hours together with
// vacations.
bool define(CustomAttributeDefinitions &definitions, const QString &id, const CustomAttributeDefinition &definition)
{
    if (definitions.contains(id))
        return false;
    definitions.insert(id, definition);
    return true;
}
}

void Project::setWeekStartsMonday(bool on)
{
    m_weekStartsMonday = on;
    // What these two hold may rest on the former start of the week, so it is dropped with it.
    m_slotGrid.reset();
    m_freeTimes.clear();
}

bool Project::setTimeZone(const QString &zone)
{
    if (!isKnownTimeZone(zone))
        return false;
    m_timeZone = zone;
    return true;
}

void Project::addAllowedFlag(const QString &flag)
{
    if (!isAllowedFlag(flag))
        m_allowedFlags.append(flag);
}

// An id that isValidId already accepts isn't added again, and it doesn't become the current one
// either, even if `makeCurrent` is set.
bool Project::addId(const QString &id, bool makeCurrent)
{
    if (isValidId(id))
        return false;
    m_ids.append(id);
    if (makeCurrent)
        m_currentId = id;
    return true;
}

QString Project::getIdIndex(const QString &id) const
{
    int position = m_ids.indexOf(id);
    if (position < 0)
        return QStringLiteral("?");
    QString letters;
    do {
        letters.prepend(QLatin1Char(char('A' + position % 25)));
        position /= 25;
    } while (position > 25);
    return letters;
}

bool Project::addTaskAttribute(const QString &id, const CustomAttributeDefinition &definition)
{
    return define(m_taskAttributes, id, definition);
}

bool Project::addResourceAttribute(const QString &id, const CustomAttributeDefinition &definition)
{
    return define(m_resourceAttributes, id, definition);
}

void Project::setWorkingHours(int day, const QVector<Interval> &hours)
{
    if (day < 0 || day > 6)
        qFatal("day out of range");
    m_workingHours.setDay(day, hours);
}

const QVector<Interval> &Project::getWorkingHours(int day) const
{
    if (day < 0 || day > 6)
        qFatal("day out of range");
    return m_workingHours.day(day);
}

bool Project::isWorkingDay(Time t) const
{
    return !m_workingHours.isFree(t) && !isVacation(t);
}

// Looks at each day the interval touches, so a day covered in part counts in full: Monday 15:00 to
// Tuesday 09:00 gives 2 if both are working days.
int Project::calcWorkingDays(const Interval &interval) const
{
    int days = 0;
    // Stepping with nextDay keeps to midnight when the clocks change, and the end is inclusive.
    for (Time day = dayStart(interval.getStart()); day <= interval.getEnd(); day = nextDay(day))
        days += isWorkingDay(day);
    return days;
}

QString Project::getScenarioName(int sc) const
{
    const Scenario *scenario = getScenario(sc);
    return scenario ? scenario->getName() : QString();
}

bool Project::scheduleAllScenarios()
{
    bool succeeded = true;
    for (Scenario *scenario : m_scenarios) {
        if (!scenario->getEnabled())
            continue;
        quarnDebug(this, Driver, 1) << "Scheduling scenario:" << scenario->getId();
        // The operator doesn't short-circuit, so the scenarios after a failed one are still
        // scheduled.
        succeeded &= scheduleScenario(scenario);
        // A break leaves at once, without completing buffers and indices.
        if (m_break)
            return false;
    }
    completeBuffersAndIndices();
    return succeeded;
}

void Project::completeBuffersAndIndices()
{
    for (Task *task : m_tasks)
        task->computeBuffers();
    m_tasks.createIndex(false);
    m_resources.createIndex(false);
    m_shifts.createIndex(false);
}

void Project::overlayScenario(int base, int sc)
{
    // The tasks are overlaid for `sc` before its children are visited, since each child takes `sc`
    // as its base.
    for (Task *task : m_tasks)
        task->overlayScenario(base, sc);
    for (CoreAttributes *child : getScenario(sc)->getSubList())
        overlayScenario(sc, int(child->getSequenceNo()) - 1);
}
}
