// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Allocation.h"
#include "TaskDependency.h"
#include "TaskScenario.h"

namespace Quarn
{
class LDIList;

/**
 * A unit of work.
 *
 * Each scenario has a record with what was specified and what came out. While a scenario is scheduled,
 * the task works on copies of its own: prepareScenario() makes them, schedule() and the propagations
 * change them slot by slot, finishScenario() writes them back.
 */
class Task : public CoreAttributes
{
public:
    enum SchedulingInfo {
        ASAP = 0,
        ALAP = 1
    };

    Task(Project *project, const QString &id, const QString &name, Task *parent = nullptr,
         const QString &definitionFile = QString(), uint definitionLine = 0);
    ~Task() override;
    CAType getType() const override { return CA_Task; }
    Task *getParent() const { return static_cast<Task *>(CoreAttributes::getParent()); }
    bool isContainer() const { return hasSubs(); }
    bool isSubTask(const Task *task) const { return isParentOf(task); }

    // What holds in every scenario
    void setProjectId(const QString &id) { m_projectId = id; }
    QString getProjectId() const { return m_projectId; }
    void setNote(const QString &note) { m_note = note; }
    QString getNote() const { return m_note; }
    void setReference(const QString &reference, const QString &label);
    QString getReference() const { return m_reference; }
    QString getReferenceLabel() const { return m_referenceLabel; }
    void setMilestone(bool on) { m_milestone = on; }
    bool isMilestone() const { return m_milestone; }
    void setPriority(int priority) { m_priority = priority; }
    int getPriority() const { return m_priority; }
    void setScheduling(SchedulingInfo direction) { m_scheduling = direction; }
    SchedulingInfo getScheduling() const { return m_scheduling; }
    void setResponsible(Resource *resource) { m_responsible = resource; }
    Resource *getResponsible() const { return m_responsible; }
    /// Once all tasks have their place, this one moves as late as its followers allow.
    void setPostponed(bool on) { m_postponed = on; }
    bool isPostponed() const { return m_postponed; }
    /// Its people are there from its first slot on, not only from its next working hour.
    void setBegun(bool on) { m_begun = on; }
    void setEndKept(bool on) { m_endKept = on; } ///< It doesn't end before its earliest end, however early its work is done.
    void setWaitsForNobody(bool on) { m_waitsForNobody = on; } ///< Its fixed date outweighs its dependencies.
    /// The only times that count towards the length, ascending; else those of the project do.
    void setWorkTime(const QVector<Interval> &workTime) { m_workTime = workTime; }
    bool addShift(const Interval &period, const Shift *shift) { return m_shifts.insert({period, shift}); }
    void inheritValues();

    // What each scenario has
    const TaskScenario &scenario(int sc) const { return m_scenarios[size_t(sc)]; }
    void setSpecifiedStart(int sc, Time t) { record(sc).specifiedStart = t; }
    void setSpecifiedEnd(int sc, Time t) { record(sc).specifiedEnd = t; }
    void setSpecifiedPeriod(int sc, const Interval &period);
    void setSpecifiedScheduled(int sc, bool on) { record(sc).specifiedScheduled = on; }
    void setStart(int sc, Time t) { record(sc).start = t; }
    Time getStart(int sc) const { return scenario(sc).start; }
    void setEnd(int sc, Time t) { record(sc).end = t; }
    Time getEnd(int sc) const { return scenario(sc).end; }
    void setScheduled(int sc, bool on) { record(sc).scheduled = on; }
    bool getScheduled(int sc) const { return scenario(sc).scheduled; }
    void setMinStart(int sc, Time t) { record(sc).minStart = t; }
    Time getMinStart(int sc) const { return scenario(sc).minStart; }
    void setMaxStart(int sc, Time t) { record(sc).maxStart = t; }
    Time getMaxStart(int sc) const { return scenario(sc).maxStart; }
    void setMinEnd(int sc, Time t) { record(sc).minEnd = t; }
    Time getMinEnd(int sc) const { return scenario(sc).minEnd; }
    void setMaxEnd(int sc, Time t) { record(sc).maxEnd = t; }
    Time getMaxEnd(int sc) const { return scenario(sc).maxEnd; }
    bool isStartOk(int sc) const { return scenario(sc).isStartOk(); }
    bool isEndOk(int sc) const { return scenario(sc).isEndOk(); }
    void setDuration(int sc, double days) { record(sc).duration = days; }
    double getDuration(int sc) const { return scenario(sc).duration; }
    void setLength(int sc, double days) { record(sc).length = days; }
    double getLength(int sc) const { return scenario(sc).length; }
    void setEffort(int sc, double days) { record(sc).effort = days; }
    double getEffort(int sc) const { return scenario(sc).effort; }
    void setStartBuffer(int sc, double percent) { record(sc).startBuffer = percent; }
    double getStartBuffer(int sc) const { return scenario(sc).startBuffer; }
    void setEndBuffer(int sc, double percent) { record(sc).endBuffer = percent; }
    double getEndBuffer(int sc) const { return scenario(sc).endBuffer; }
    Time getStartBufferEnd(int sc) const { return scenario(sc).startBufferEnd; }
    Time getEndBufferStart(int sc) const { return scenario(sc).endBufferStart; }
    void setStartCredit(int sc, double credit) { record(sc).startCredit = credit; }
    double getStartCredit(int sc) const { return scenario(sc).startCredit; }
    void setEndCredit(int sc, double credit) { record(sc).endCredit = credit; }
    double getEndCredit(int sc) const { return scenario(sc).endCredit; }
    void setComplete(int sc, double percent) { record(sc).complete = percent; }
    double getComplete(int sc) const { return scenario(sc).complete; }
    void setStatusNote(int sc, const QString &note) { record(sc).statusNote = note; }
    QString getStatusNote(int sc) const { return scenario(sc).statusNote; }

    // Who works on it
    void addAllocation(std::unique_ptr<Allocation> allocation) { m_allocations.push_back(std::move(allocation)); }
    const std::vector<std::unique_ptr<Allocation>> &getAllocations() const { return m_allocations; }
    void purgeAllocations() { m_allocations.clear(); }
    /// Puts those that do no work themselves first, so that nobody waits for a machine.
    void sortAllocations();
    const ResourceList &getBookedResources(int sc) const { return scenario(sc).bookedResources; }
    void addBookedResource(int sc, Resource *resource);
    bool isBookedResource(int sc, const Resource *resource) const;
    bool isDutyOf(int sc, Resource *resource) const;

    // Dependencies. Tasks are named by id; "!" before an id means one below the parent.
    TaskDependency *addDepends(const QString &id);
    TaskDependency *addPrecedes(const QString &id);
    const TaskDependencies &getDepends() const { return m_depends; }
    const TaskDependencies &getPrecedes() const { return m_precedes; }
    const TaskList &getPredecessors() const { return m_predecessors; } ///< whom it names itself
    const TaskList &getSuccessors() const { return m_successors; }
    const TaskList &getPrevious() const { return m_previous; } ///< whoever named whom
    const TaskList &getFollowers() const { return m_followers; }
    bool hasPrevious() const { return !m_previous.isEmpty(); }
    bool hasPrevious(Task *task) const { return m_previous.contains(task); }
    bool hasFollowers() const { return !m_followers.isEmpty(); }
    bool hasFollower(Task *task) const { return m_followers.contains(task); }
    QString resolveId(const QString &id);
    /// Finds the tasks that it names. True if one it depends on doesn't exist.
    bool xRef(const QHash<QString, Task *> &tasks);
    /// Takes fixed dates from containers, and makes a milestone of what has only one date and no estimate.
    void implicitXRef();
    bool hasStartDependency(int sc) const;
    bool hasEndDependency(int sc) const;
    bool hasStartDependency() const;
    bool hasEndDependency() const;

    // Checks before scheduling
    bool loopDetector(LDIList &checked);
    bool checkDetermination(int sc);
    bool preScheduleOk(int sc);

    // The road of a scenario
    void saveSpecifiedBookedResources();
    void overlayScenario(int base, int sc);
    void prepareScenario(int sc);
    void computeCriticalness(int sc);
    double computePathCriticalness(int sc);
    double getCriticalness(int sc) const { return scenario(sc).criticalness; }
    double getPathCriticalness(int sc) const { return scenario(sc).pathCriticalness; }
    void propagateInitialValues(int sc);
    void finishScenario(int sc);
    bool scheduleOk(int sc);

    // Scheduling, one slot after the other
    bool isReadyForScheduling() const;
    /// The slot it wants next; 0 when it wants none.
    Time nextSlot(Time slotDuration) const;
    /// Passes the slots in which none of its people is free.
    void skipBusySlots(Time slotDuration);
    /// Offers a slot. True exactly when that completes the task.
    bool schedule(int sc, Time slot, Time slotDuration);
    bool isSchedulingDone() const { return m_schedulingDone; }
    /// How many tasks had got their place before this one; -1 before a run.
    int getTurn() const { return m_turn; }
    Time workingStart() const { return m_start; }
    void setRunaway();
    bool isRunaway() const;
    /// Leaves a runaway without people. Its neighbours go on as if it took as long as its work.
    void giveUp(int sc);
    /// Whether it would book the same slots if others of its rank took turns with it.
    bool isIndependentOfTurns() const;
    /// Moves a scheduled task as late as its followers allow; it stays where that is no gain.
    void postpone(int sc, Time slotDuration);

    /// Sets a date, which spreads from task to task.
    void propagateStart(int sc, Time date);
    void propagateEnd(int sc, Time date);
    void spreadStart(int sc);
    void spreadEnd(int sc);
    bool scheduleContainer(int sc);
    /// What the tasks before and after it allow; 0 while that isn't known.
    Time earliestStart(int sc) const;
    Time latestEnd(int sc) const;
    Time latestEndBefore(int sc, const Task *follower) const;
    bool hasAlapPredecessor() const;
    /// Turns a task that isn't scheduled yet round.
    void changeDirection(SchedulingInfo direction);
    /// Counts the neighbours without dates, which earliestStart() and latestEnd() ask first.
    void countOpenNeighbours();
    /// Place among the tasks of the project in the order of urgency; -1 outside a run.
    void setRank(int rank) { m_rank = rank; }
    int getRank() const { return m_rank; }

    // Critical paths and buffers
    void checkAndMarkCriticalPath(int sc, double minSlack, Time latestEnd);
    bool isOnCriticalPath(int sc, bool leavesOnly = false) const;
    bool isOrHasDescendantOnCriticalPath(int sc) const;
    bool hasCriticalLinkTo(int sc, const Task *task) const;
    void computeBuffers();
    bool isBuffer(int sc, const Interval &interval) const;

    // Questions about a finished schedule; without a resource, all that are booked count
    double getLoad(int sc, const Interval &interval, const Resource *resource = nullptr) const;
    long getAllocatedTime(int sc, const Interval &interval, const Resource *resource = nullptr) const;
    double getAllocatedTimeLoad(int sc, const Interval &interval, const Resource *resource = nullptr) const;
    double getCalcEffort(int sc) const;
    double getCalcDuration(int sc) const;
    bool isActive(int sc, const Interval &interval) const;
    bool isCompleted(int sc, Time t) const;
    double getCompletedLoad(int sc) const;
    double getRemainingLoad(int sc) const;
    double getCompletionDegree(int sc) const;
    double getCalcedCompletionDegree(int sc) const { return scenario(sc).calcedCompletionDegree; }
    void calcCompletionDegree(int sc);
    void calcContainerCompletionDegree(int sc, Time now);
    TaskStatus getStatus(int sc) const { return scenario(sc).status; }
    QString getStatusText(int sc) const;
    QString getSchedulingText() const;

    void errorMessage(const QString &text);
    void warningMessage(const QString &text);
    QDomElement xmlElement(QDomDocument &document, bool absId = true) const;

private:
    enum Kind {
        LengthTask,
        EffortTask,
        Milestone,
        FixedInterval
    };
    struct Sums {
        double total = 0, completed = 0, reported = 0;
    };
    struct Path;

    TaskScenario &record(int sc) { return m_scenarios[size_t(sc)]; }
    Project *project() const { return getProject(); }
    template<class Found> bool anyAncestor(Found found) const;

    // Dependencies
    bool link(TaskDependency &dependency, bool before);
    bool linkAll(TaskDependencies &dependencies, const QHash<QString, Task *> &tasks, bool before, int &unknown);
    bool loopDetection(LDIList &path, LDIList &checked, bool atEnd, bool fromOutside);
    bool checkPathForLoops(LDIList &path, bool atEnd);
    bool startCanBeDetermined(LDIList &path, int sc);
    bool endCanBeDetermined(LDIList &path, int sc);

    // Scenario
    void takeSpecifiedBookings(int sc);
    void prepareAllocations(int sc);
    QString problemOf(int sc) const;
    QString problemOfLeaf(int sc) const;

    // Scheduling
    static bool isReached(double done, double wanted);
    Kind kind() const;
    bool hasWorkingEstimate() const { return m_effort != 0 || m_length != 0 || m_duration != 0; }
    void setWorkingStart(Time t);
    void setWorkingEnd(Time t);
    void setSchedulingDone();
    Time endBefore(int sc, const TaskDependency &dependency) const;
    bool isAnchored();
    bool takeSlot(Time slot, Time slotDuration);
    void beginAt(const Interval &slot);
    bool worksAt(const Interval &slot) const;
    bool scheduleLength(int sc, const Interval &slot);
    bool scheduleEffort(int sc, const Interval &slot);
    bool scheduleMilestone(int sc);
    bool scheduleFixedInterval(int sc, const Interval &slot);
    void completeAt(int sc, const Interval &slot);

    // Booking
    void bookResources(int sc, Time slot, Time slotDuration);
    bool mandatoryAllocationsServed(const Interval &slot);
    bool slotsWithinLimits(Allocation &allocation, Time slot, int &slotsToLimit) const;
    bool bookAllocation(int sc, Allocation &allocation, const Interval &slot, int slotsToLimit);
    bool bookResource(Allocation &allocation, Resource *resource, const Interval &slot, int &slotsToLimit, int &worst);
    bool bookLeaf(Allocation &allocation, Resource *leaf, const Interval &slot, int &worst);
    QList<Resource *> createCandidateList(int sc, Time slot, Allocation &allocation) const;
    int isAvailable(const Allocation &allocation, Resource *resource, Time slot) const;
    int isCompanionAvailable(Resource *required, Time slot) const;
    bool bookCompanion(Resource *required, const Interval &slot);
    void addBookedResource(Resource *resource);

    // Postponing
    struct Place;
    Place leavePlace();
    void returnTo(const Place &place);
    bool workBackwards(int sc, const Interval &time, Time slotDuration);

    // Critical path
    bool analyzePath(int sc, Path &path, long busyTime);
    QVector<Task *> directFollowers() const;
    void collectTransientFollowers(QVector<Task *> &tasks) const;

    // Completion
    bool countMilestones(int sc, Time now, Sums &sums) const;
    bool sumUpEffort(int sc, Time now, Sums &sums) const;

    QString m_note, m_reference, m_referenceLabel;
    QString m_projectId;
    bool m_milestone = false;
    bool m_postponed = false;
    bool m_begun = false;
    bool m_endKept = false;
    bool m_waitsForNobody = false;
    int m_priority = 0;
    SchedulingInfo m_scheduling = ASAP;
    Resource *m_responsible = nullptr;
    ShiftSelectionList m_shifts;
    std::optional<QVector<Interval>> m_workTime;
    std::vector<std::unique_ptr<Allocation>> m_allocations;

    TaskDependencies m_depends, m_precedes;
    TaskList m_predecessors, m_successors, m_previous, m_followers;

    std::vector<TaskScenario> m_scenarios;

    // The scenario being scheduled
    Time m_start = 0, m_end = 0;
    double m_duration = 0, m_length = 0, m_effort = 0;
    double m_doneDuration = 0, m_doneLength = 0, m_doneEffort = 0;
    bool m_startFixed = false, m_endFixed = false; ///< by the user: work moves neither
    bool m_workStarted = false;
    Time m_tentativeStart = 0, m_tentativeEnd = 0; ///< the slot booked last
    Time m_lastSlot = 0; ///< how far it has come: the last second taken, ALAP the first one
    bool m_schedulingDone = false;
    bool m_runAway = false;
    ResourceList m_bookedResources;
    int m_openPrevious = 0; ///< ASAP tasks before it without an end
    int m_openFollowers = 0; ///< ALAP tasks after it without a start
    int m_rank = -1;
    int m_turn = -1;
};

QDebug operator<<(QDebug debug, const Task &task);
QDebug operator<<(QDebug debug, const Task *task);
}
