// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Scoreboard.h"
#include "Shift.h"
#include "TaskList.h"

#include <QHash>

#include <functional>
#include <optional>
#include <vector>

class QDomDocument;
class QDomElement;

namespace Quarn
{
class ResourceList;
class Task;

/// How many slots may be booked; 0 is no limit. `dailyUnits` is a percentage of a day's working slots.
struct UsageLimits {
    uint dailyMax = 0;
    uint weeklyMax = 0;
    uint monthlyMax = 0;
    uint dailyUnits = 0;
};

/// A task and when somebody is booked for it.
struct Booking {
    Interval interval;
    Task *task = nullptr;
};
using BookingList = QVector<Booking>;

/// Selects nothing: the same bookings count for every account.
enum AccountType {
    Cost = 0,
    Revenue = 1
};

/**
 * A person, team or thing that tasks book.
 *
 * For each scenario it keeps a scoreboard of the project's slots. While a scenario is scheduled, its
 * scoreboard is the working one: isAvailable() and book() read and write it alone.
 */
class Resource : public CoreAttributes
{
public:
    enum Availability {
        Available = 0,
        NotWorking = 1,
        OverLimit = 2,
        BookedElsewhere = 4
    };

    Resource(Project *project, const QString &id, const QString &name, Resource *parent = nullptr,
             const QString &definitionFile = QString(), uint definitionLine = 0);
    ~Resource() override;
    CAType getType() const override { return CA_Resource; }
    Resource *getParent() const { return static_cast<Resource *>(CoreAttributes::getParent()); }
    bool isGroup() const { return hasSubs(); }

    void setMinEffort(double effort) { m_minEffort = effort; }
    double getMinEffort() const { return m_minEffort; }
    void setLimits(const std::optional<UsageLimits> &limits) { m_limits = limits; }
    const std::optional<UsageLimits> &getLimits() const { return m_limits; }
    /// Work done in an hour; 0 for what does none.
    void setEfficiency(double efficiency) { m_efficiency = efficiency; }
    double getEfficiency() const { return m_efficiency; }
    void setRate(double rate) { m_rate = rate; }
    double getRate() const { return m_rate; }
    /// False when somebody in the group does no work.
    bool isWorker() const;
    /// Takes what the parent has, or the project's settings.
    void inheritValues();

    // Working time
    void setWorkingHours(int day, const QVector<Interval> &hours) { m_workingHours.setDay(day, hours); }
    const WorkingHours &getWorkingHours() const { return m_workingHours; }
    /// The only times of work, ascending; weekly hours and shifts are then not asked.
    void setWorkTime(const QVector<Interval> &workTime) { m_workTime = workTime; }
    bool addShift(const Interval &period, const Shift *shift) { return m_shifts.insert({period, shift}); }
    const ShiftSelectionList &getShiftList() const { return m_shifts; }
    void addVacation(const Interval &vacation) { m_vacations.append(vacation); }
    const QVector<Interval> &getVacationList() const { return m_vacations; }
    bool hasVacationDay(Time t) const;
    bool isOnShift(const Interval &slot) const;

    // The working scoreboard
    uint sbIndex(Time t) const;
    Time index2start(uint slot) const;
    Time index2end(uint slot) const;
    void initScoreboard();
    Availability isAvailable(Time t);
    bool isBookedFor(const Task *task, Time t) const;
    /// Books a cell if its mark is not above `overtime`: 1 allows off-hours, 2 also vacations.
    bool bookSlot(uint slot, Task *task, int overtime = 0);
    /// Books the slot in which the interval of a booking begins.
    bool book(const Booking &booking) { return bookSlot(sbIndex(booking.interval.getStart()), booking.task); }
    /// Books all slots or, after an error for each conflict, none. `sloppy` 1 to 3 hides conflicts
    /// with off-hours, vacations and other tasks; such slots stay as they are.
    bool bookInterval(const Booking &booking, int sloppy = 0, int overtime = 0);
    /// Frees what is booked for a task within an interval, and says what that was.
    QVector<Interval> takeSlots(const Task *task, const Interval &interval);
    /// The slots nearest to a time, it included, in which nobody has booked this resource; 0 if there is none.
    Time nextFreeSlot(Time t);
    Time previousFreeSlot(Time t);

    // Scenarios
    bool addBooking(int sc, const Booking &booking, int sloppy = 0, int overtime = 0);
    void saveSpecifiedBookings();
    void prepareScenario(int sc);
    void finishScenario(int sc);
    bool bookingsOk(int sc);
    void resetAllocationProbability(int sc) { m_scenarios[size_t(sc)].allocationProbability = 0; }
    void addAllocationProbability(int sc, double x) { m_scenarios[size_t(sc)].allocationProbability += x; }
    double getAllocationProbability(int sc) const { return m_scenarios[size_t(sc)].allocationProbability; }

    // Bookings on the working scoreboard; a task stands for all below it, null for every task
    uint getWorkSlots(Time t) const;
    uint getCurrentDaySlots(Time t, const Task *task) const;
    uint getCurrentWeekSlots(Time t, const Task *task) const;
    uint getCurrentMonthSlots(Time t, const Task *task) const;
    double getCurrentLoad(const Interval &interval, const Task *task) const;

    // Bookings of a scenario; loads are days of work, effective ones count the efficiency
    uint getAllocatedSlots(int sc, uint first, uint last, AccountType account, const Task *task) const;
    long getAllocatedTime(int sc, const Interval &interval, AccountType account, const Task *task) const;
    double getAllocatedTimeLoad(int sc, const Interval &interval, AccountType account, const Task *task) const;
    double getEffectiveLoad(int sc, const Interval &interval, AccountType account, const Task *task) const;
    double getCredits(int sc, const Interval &interval, AccountType account, const Task *task) const;
    uint getAvailableSlots(int sc, uint first, uint last);
    long getAvailableTime(int sc, const Interval &interval);
    double getAvailableTimeLoad(int sc, const Interval &interval);
    double getEffectiveFreeLoad(int sc, const Interval &interval);
    /// A null project id stands for every project.
    bool isAllocated(int sc, const Interval &interval, const QString &projectId) const;
    bool isAllocated(int sc, const Interval &interval, const Task *task) const;
    void getPIDs(int sc, const Interval &interval, const Task *task, QStringList &pids) const;
    QString getProjectIDs(int sc, const Interval &interval, const Task *task) const;
    BookingList getJobs(int sc) const;
    const TaskList &getTaskList(int sc) const { return m_scenarios[size_t(sc)].allocatedTasks; }

    // These look for the task alone, without those below it.
    QVector<Interval> getBookedIntervals(int sc, const Task *task) const;
    Time getStartOfFirstSlot(int sc, const Task *task) const;
    Time getEndOfLastSlot(int sc, const Task *task) const;

    QDomElement xmlIDElement(QDomDocument &document) const;

    /// Asks the resource, or all in the group at any depth, until `asked` returns true; whether that happened.
    template<class Asked> bool anyLeaf(Asked asked)
    {
        if (isLeaf())
            return asked(this);
        for (CoreAttributes *member : getSubList()) {
            if (static_cast<Resource *>(member)->anyLeaf(asked))
                return true;
        }
        return false;
    }

private:
    struct ScenarioRecord {
        Scoreboard scoreboard;
        Scoreboard specifiedBookings; // those made before scheduling
        double allocationProbability = 0;
        TaskList allocatedTasks;
        int firstSlot = -1, lastSlot = -1; // booked ones
    };

    Scoreboard madeScoreboard() const;
    void updateSlotMarks(int sc);
    bool overLimit(uint slot) const;
    Scoreboard::Cell cellOf(const Task *task) const; ///< 0 when nothing was ever booked for it
    Task *taskOf(Scoreboard::Cell cell) const { return m_tasks[size_t(cell - Scoreboard::FirstBooking)]; }
    uint countBookings(const Scoreboard &scoreboard, const SlotRange &range, const Task *task) const;
    SlotRange bookedRange(int sc, const Task *task) const; ///< first > last when there is none
    template<class Sum, class Query> Sum sumOfMembers(Query query) const;
    bool holdsTask(const SlotRange &range, int sc, const std::function<bool(const Task &)> &isWanted) const;

    double m_minEffort = 0;
    std::optional<UsageLimits> m_limits;
    double m_efficiency = 0;
    double m_rate = 0;
    WorkingHours m_workingHours;
    std::optional<QVector<Interval>> m_workTime;
    ShiftSelectionList m_shifts;
    QVector<Interval> m_vacations;

    Scoreboard m_scoreboard;
    std::vector<ScenarioRecord> m_scenarios;
    std::vector<Task *> m_tasks; // a booked cell is a place in here
    QHash<const Task *, Scoreboard::Cell> m_cells;
};

class ResourceList : public TypedList<Resource>
{
public:
    ResourceList();
    Resource *getResource(const QString &id) const { return find(id); }
    static bool isSupportedSortingCriteria(int criterion);
    int compareItemsLevel(const CoreAttributes *a, const CoreAttributes *b, int level) const override;
};

template<class Sum, class Query> Sum Resource::sumOfMembers(Query query) const
{
    Sum sum = 0;
    for (CoreAttributes *member : getSubList())
        sum += query(static_cast<Resource *>(member));
    return sum;
}
}
