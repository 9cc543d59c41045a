// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Project.h"

#include "TimeUtilities.h"

#include <QDateTime>
#include <QDebug>

namespace Quarn
{
Project::Project()
{
    setNow(QDateTime::currentSecsSinceEpoch());
    new Scenario(this, QStringLiteral("tarvo"), QStringLiteral("Tarvo"));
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

void Project::setWeekStartsMonday(bool on)
{
    m_weekStartsMonday = on;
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
        const Time end = grid.roundDown(work.getEnd() + 1);
        if (first < end)
            scoreboard.fill(grid.index(first), grid.index(end) - 1, Scoreboard::Free);
    }
    m_freeTimes.emplace_back(workTime, scoreboard);
    return scoreboard;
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

namespace
{
bool define(CustomAttributeDefinitions &definitions, const QString &id, const CustomAttributeDefinition &definition)
{
    if (definitions.contains(id))
        return false;
    definitions.insert(id, definition);
    return true;
}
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

bool Project::isWorkingTime(const Interval &interval) const
{
    return !isVacation(interval.getStart()) && m_workingHours.contains(interval);
}

bool Project::isWorkingDay(Time t) const
{
    return !m_workingHours.isFree(t) && !isVacation(t);
}

int Project::calcWorkingDays(const Interval &interval) const
{
    int days = 0;
    for (Time day = dayStart(interval.getStart()); day <= interval.getEnd(); day = nextDay(day))
        days += isWorkingDay(day);
    return days;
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

QString Project::getScenarioName(int sc) const
{
    const Scenario *scenario = getScenario(sc);
    return scenario ? scenario->getName() : QString();
}

void Project::addTask(Task *task)
{
    m_tasks.append(task);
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
    return std::uniform_int_distribution<int>(0, below - 1)(m_random);
}
}
