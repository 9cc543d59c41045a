// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "MessageHandler.h"
#include "Resource.h"
#include "Scenario.h"
#include "Shift.h"
#include "SlotGrid.h"
#include "Task.h"

#include <QObject>

#include <atomic>
#include <deque>
#include <optional>
#include <random>
#include <set>

namespace Quarn
{
/**
 * All that is to be scheduled, and the way it is done.
 *
 * Scenarios, shifts, resources and tasks enter it when they are made, in this order, and belong to it.
 * Then pass2() ties them together and checks them, and scheduleScenario() gives the tasks their places.
 *
 * Two projects share nothing, so each can be scheduled on a thread of its own.
 */
class Project : public QObject
{
    Q_OBJECT
public:
    Project();
    ~Project() override;

    // Time frame; set before anything is made
    void setStart(Time t);
    Time getStart() const { return m_start; }
    void setEnd(Time t);
    Time getEnd() const { return m_end; }
    void setNow(Time t) { m_now = t / m_granularity * m_granularity; }
    Time getNow() const { return m_now; }
    void setScheduleGranularity(Time seconds);
    Time getScheduleGranularity() const { return m_granularity; }
    void setWeekStartsMonday(bool on);
    bool getWeekStartsMonday() const { return m_weekStartsMonday; }
    const SlotGrid &slotGrid() const;
    /// Leaves of an interval what it has in common with the project; false if that is nothing.
    bool clip(Interval &interval) const { return interval.overlap(Interval(m_start, m_end)); }
    /// A scoreboard on which the slots within some hours are free. People with the same hours share its cells.
    Scoreboard freeTime(const QVector<Interval> &workTime) const;

    // Descriptions and settings
    void setName(const QString &name) { m_name = name; }
    QString getName() const { return m_name; }
    void setVersion(const QString &version) { m_version = version; }
    QString getVersion() const { return m_version; }
    void setCustomer(const QString &customer) { m_customer = customer; }
    QString getCustomer() const { return m_customer; }
    void setAllowRedefinitions(bool on) { m_allowRedefinitions = on; }
    bool getAllowRedefinitions() const { return m_allowRedefinitions; }
    void setDrawEmptyContainersAsTasks(bool on) { m_drawEmptyContainersAsTasks = on; }
    bool getDrawEmptyContainersAsTasks() const { return m_drawEmptyContainersAsTasks; }
    /// A name that the system doesn't know is refused. The engine itself works in the local time of the process.
    bool setTimeZone(const QString &zone);
    QString getTimeZone() const { return m_timeZone; }
    void setTimeFormat(const QString &format) { m_timeFormat = format; }
    QString getTimeFormat() const { return m_timeFormat; }
    void setShortTimeFormat(const QString &format) { m_shortTimeFormat = format; }
    QString getShortTimeFormat() const { return m_shortTimeFormat; }
    void setPriority(int priority) { m_priority = priority; }
    int getPriority() const { return m_priority; }
    void setMinEffort(double effort) { m_minEffort = effort; }
    double getMinEffort() const { return m_minEffort; }
    void setResourceLimits(const std::optional<UsageLimits> &limits) { m_resourceLimits = limits; }
    const std::optional<UsageLimits> &getResourceLimits() const { return m_resourceLimits; }
    /// After so many errors the last check gives up; 0 for never.
    void setMaxErrors(int count) { m_maxErrors = count; }

    void addAllowedFlag(const QString &flag);
    bool isAllowedFlag(const QString &flag) const { return m_allowedFlags.contains(flag); }
    QStringList getAllowedFlags() const { return m_allowedFlags; }

    bool addId(const QString &id, bool makeCurrent = true);
    QString getId() const { return m_ids.value(0); }
    QString getCurrentId() const { return m_currentId; }
    bool isValidId(const QString &id) const { return m_ids.contains(id); }
    /// Letters that stand for an id in short texts.
    QString getIdIndex(const QString &id) const;
    QStringList getProjectIdList() const { return m_ids; }

    bool addTaskAttribute(const QString &id, const CustomAttributeDefinition &definition);
    const CustomAttributeDefinitions &getTaskAttributeDict() const { return m_taskAttributes; }
    bool addResourceAttribute(const QString &id, const CustomAttributeDefinition &definition);
    const CustomAttributeDefinitions &getResourceAttributeDict() const { return m_resourceAttributes; }

    // Working time
    void setDailyWorkingHours(double hours) { m_dailyWorkingHours = hours; }
    double getDailyWorkingHours() const { return m_dailyWorkingHours; }
    void setYearlyWorkingDays(double days) { m_yearlyWorkingDays = days; }
    double getYearlyWorkingDays() const { return m_yearlyWorkingDays; }
    double getMonthlyWorkingDays() const { return m_yearlyWorkingDays / 12; }
    double getWeeklyWorkingDays() const { return m_yearlyWorkingDays / 52.1429; }
    /// Seconds of work as working days.
    double convertToDailyLoad(long seconds) const { return seconds / (m_dailyWorkingHours * 3600); }
    double slotLoad(uint slotCount) const { return convertToDailyLoad(long(slotCount) * m_granularity); }
    void setWorkingHours(int day, const QVector<Interval> &hours);
    const WorkingHours &getWorkingHours() const { return m_workingHours; }
    const QVector<Interval> &getWorkingHours(int day) const;
    void addVacation(const QString &name, const Interval &interval) { m_vacations.add(name, interval); }
    const VacationList &getVacationList() const { return m_vacations; }
    bool isVacation(Time t) const { return m_vacations.isVacation(t); }
    QString vacationName(Time t) const { return m_vacations.vacationName(t); }
    bool isWorkingTime(Time t) const { return isWorkingTime(Interval(t)); }
    bool isWorkingTime(const Interval &interval) const;
    bool isWorkingDay(Time t) const;
    int calcWorkingDays(const Interval &interval) const;

    // What it consists of. Objects enter and leave by themselves.
    void addScenario(Scenario *scenario);
    void deleteScenario(Scenario *scenario) { m_scenarios.removeOne(scenario); }
    Scenario *getScenario(int sc) const { return m_scenarios.value(sc); }
    int getScenarioIndex(const QString &id) const { return m_scenarios.getIndex(id); } ///< counted from 1
    QString getScenarioId(int sc) const;
    QString getScenarioName(int sc) const;
    int getMaxScenarios() const { return m_scenarios.size(); }

    void addTask(Task *task);
    void deleteTask(Task *task);
    Task *getTask(const QString &id) const { return m_tasksById.value(id); }
    int taskCount() const { return m_tasks.size(); }
    const TaskList &getTaskList() const { return m_tasks; }

    void addResource(Resource *resource) { m_resources.append(resource); }
    void deleteResource(Resource *resource) { m_resources.removeOne(resource); }
    Resource *getResource(const QString &id) const { return m_resources.getResource(id); }
    int resourceCount() const { return m_resources.size(); }
    const ResourceList &getResourceList() const { return m_resources; }

    void addShift(Shift *shift) { m_shifts.append(shift); }
    void deleteShift(Shift *shift) { m_shifts.removeOne(shift); }
    Shift *getShift(const QString &id) const { return m_shifts.getShift(id); }
    int shiftCount() const { return m_shifts.size(); }
    const ShiftList &getShiftList() const { return m_shifts; }

    // Scheduling
    /// Ties tasks together and checks all data. Who knows that there are no loops and that all dates follow from others
    /// may skip these checks.
    bool pass2(bool noDependencyCheck);
    bool scheduleScenario(Scenario *scenario);
    bool scheduleAllScenarios();
    /// Whether the last scenario is a plan, but for tasks whose people lack the time; these are runaways.
    bool lacksOnlyTime() const { return m_unplacedCount > 0 && m_unplacedCount == m_errorCount; }
    /// Whether all others have their place, even if some come earlier than those they wait for.
    bool isPlanned() const { return m_unplacedCount + m_conflictCount == m_errorCount; }
    void noteConflict() { ++m_conflictCount; }
    /// Whether tasks keep to the earliest start and the latest end they were given. If not, these only tell whether all
    /// is well.
    void setBoundsHold(bool on) { m_boundsHold = on; }
    bool boundsHold() const { return m_boundsHold; }
    /// Ends a run soon, or the next one at once. Callable from any thread.
    void breakScheduling() { m_break = true; }
    void completeBuffersAndIndices();
    /// Values that a scenario and those below it lack come from the base.
    void overlayScenario(int base, int sc);
    void setProgressInfo(const QString &text) { Q_EMIT updateProgressInfo(text); }
    void setProgressBar(int percent, int count) { Q_EMIT updateProgressBar(percent, count); }

    /// One side of a task whose date is known.
    struct KnownDate {
        Task *task;
        bool atEnd;
    };
    /// Tells the neighbours, and theirs, until nothing new follows. This doesn't recurse: chains may be long.
    void spread(int sc, const KnownDate &date);
    /// A task with a date to start from wants slots from now on.
    void noteReady(const Task &task);
    void noteScheduled(const Task &task);
    int nextTurn() { return m_turns++; }
    int randomNumber(int below);
    QuarnMessageHandler &messageHandler() const { return m_messages; }
    DebugController &debugController() const { return m_debug; }

Q_SIGNALS:
    void updateProgressInfo(const QString &text);
    void updateProgressBar(int percent, int count);

private:
    bool succeededSince(int errorCount) const { return m_messages.errorCount() == errorCount; }
    void prepareScenario(int sc);
    void finishScenario(int sc);
    bool schedule(int sc);
    bool checkSchedule(int sc);
    void sortLeaves(int sc);
    bool sweep(int sc);
    void scheduleToEnd(int sc, Task *task);
    void offerSlot(int sc, Task *task, Time slot);
    bool isOutside(Time slot) const;
    bool wakeWaitingTasks(int sc);
    bool wakePredecessor(int sc);
    void reportRunaways();
    void postponeTasks(int sc);

    mutable QuarnMessageHandler m_messages;
    mutable DebugController m_debug;
    std::mt19937 m_random;

    Time m_start = 0, m_end = 0, m_now = 0;
    Time m_granularity = 3600;
    bool m_weekStartsMonday = true;
    mutable std::optional<SlotGrid> m_slotGrid; // made when first asked for
    mutable std::vector<std::pair<QVector<Interval>, Scoreboard>> m_freeTimes;

    QString m_name, m_version, m_customer, m_timeZone;
    QString m_timeFormat = QStringLiteral("%Y-%m-%d %H:%M");
    QString m_shortTimeFormat = QStringLiteral("%H:%M");
    bool m_allowRedefinitions = false;
    bool m_drawEmptyContainersAsTasks = false;
    int m_priority = 500;
    double m_minEffort = 0;
    std::optional<UsageLimits> m_resourceLimits;
    int m_maxErrors = 0;
    QStringList m_allowedFlags, m_ids;
    QString m_currentId;
    CustomAttributeDefinitions m_taskAttributes, m_resourceAttributes;

    double m_dailyWorkingHours = 8;
    double m_yearlyWorkingDays = 260.714;
    WorkingHours m_workingHours;
    VacationList m_vacations;

    ScenarioList m_scenarios;
    TaskList m_tasks;
    QHash<QString, Task *> m_tasksById;
    ResourceList m_resources;
    ShiftList m_shifts;

    bool m_boundsHold = true;
    std::atomic<bool> m_break{false};
    std::vector<Task *> m_leaves; // the most urgent first; a task's place here is its rank
    std::deque<KnownDate> m_knownDates; // still to be told
    std::set<int> m_ready; // ranks of the tasks that want slots
    int m_scheduledCount = 0;
    int m_turns = 0;
    int m_unplacedCount = 0, m_conflictCount = 0, m_errorCount = 0; // of the last scenario
};
}
