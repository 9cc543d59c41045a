// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"

#include "TimeUtilities.h"

#include <QDateTime>

namespace Quarn
{
// Sets up a project with one scenario and default working hours, owns its objects until the end,
// and keeps two caches that depend on the time frame. slotGrid() and freeTime() fill these when
// asked, and a new start, end or granularity empties them. Tasks are held both in a list and by
// id.
Project::Project()
{
    setNow(QDateTime::currentSecsSinceEpoch());
    new Scenario(this, QStringLiteral("tarvo"), QStringLiteral("Tarvo"));
    // Seconds of the day, the last one included: 09:00:00 to 11:59:59 and 13:00:00 to 17:59:59, 8
    // hours in all.
    const QVector<Interval> hours{Interval(9 * 3600, 12 * 3600 - 1), Interval(13 * 3600, 18 * 3600 - 1)};
    for (int day = 1; day <= 5; ++day)
        m_workingHours.setDay(day, hours);
}

Project::~Project()
{
    m_tasks.deleteContents();
    m_resources.deleteContents();
    m_shifts.deleteContents();
    m_scenarios.deleteContents();
}

void Project::setStart(Time t)
{
    m_start = t;
    m_slotGrid.reset();
    // The hours alone are the key here, so cells made for another frame would be found again.
    m_freeTimes.clear();
}

void Project::setEnd(Time t)
{
    m_end = t;
    m_slotGrid.reset();
    m_freeTimes.clear();
}

void Project::setScheduleGranularity(Time seconds)
{
    m_granularity = seconds;
    m_slotGrid.reset();
    m_freeTimes.clear();
}

const SlotGrid &Project::slotGrid() const
{
    if (!m_slotGrid)
        m_slotGrid.emplace(Interval(m_start, m_end), m_granularity, m_weekStartsMonday);
    return *m_slotGrid;
}

Scoreboard Project::freeTime(const QVector<Interval> &workTime) const
{
    for (const auto &known : m_freeTimes) {
        if (known.first == workTime)
            return known.second;
    }
    const SlotGrid &grid = slotGrid();
    Scoreboard scoreboard(grid.size());
    for (Interval work : workTime) {
        if (!work.overlap(Interval(m_start, m_end)))
            continue;
        const Time first = grid.roundUp(work.getStart());
        // Only whole slots count: with hourly slots on the hour, 09:30:00 to 11:59:59 becomes
        // 10:00 to 12:00, two slots.
        const Time end = grid.roundDown(work.getEnd() + 1);
        if (first < end)
            scoreboard.fill(grid.index(first), grid.index(end) - 1, Scoreboard::Free);
    }
    m_freeTimes.emplace_back(workTime, scoreboard);
    return scoreboard;
}

bool Project::isWorkingTime(const Interval &interval) const
{
    return !isVacation(interval.getStart()) && m_workingHours.contains(interval);
}

void Project::addScenario(Scenario *scenario)
{
    m_scenarios.append(scenario);
    m_scenarios.createIndex(true);
    m_scenarios.createIndex(false);
}

QString Project::getScenarioId(int sc) const
{
    const Scenario *scenario = getScenario(sc);
    return scenario ? scenario->getId() : QString();
}

void Project::addTask(Task *task)
{
    m_tasks.append(task);
    // The first task with an id keeps the entry; deleteTask() leaves it alone when a later
    // namesake goes.
    if (!m_tasksById.contains(task->getId()))
        m_tasksById.insert(task->getId(), task);
}

void Project::deleteTask(Task *task)
{
    if (!m_tasks.removeOne(task) || m_tasksById.value(task->getId()) != task)
        return;
    m_tasksById.remove(task->getId());
}

int Project::randomNumber(int below)
{
    // Both limits are inclusive, so below must be at least 1.
    return std::uniform_int_distribution<int>(0, below - 1)(m_random);
}
}
