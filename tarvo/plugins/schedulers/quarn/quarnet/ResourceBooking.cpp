// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Resource.h"

#include "Project.h"
#include "Task.h"
#include "TimeUtilities.h"

#include <KLocalizedString>
#include <QDebug>

namespace Quarn
{
// Turns working hours and vacations into a row of cells, one for each slot of the project's grid,
// and books tasks by writing their numbers into it. Scheduling asks isAvailable(), which also
// checks the limits, and then books; both use m_scoreboard, while m_tasks translates cells back
// into tasks. Around that lies a fixed order: saveSpecifiedBookings() once, then for each scenario
// prepareScenario(), the bookings and finishScenario(). bookingsOk() afterwards compares the
// stored result with the dates of the tasks.
uint Resource::sbIndex(Time t) const
{
    return getProject()->slotGrid().index(t);
}

Time Resource::index2start(uint slot) const
{
    return getProject()->slotGrid().startOf(slot);
}

Time Resource::index2end(uint slot) const
{
    return getProject()->slotGrid().endOf(slot);
}

// Builds the cells in layers, later ones overwriting earlier ones: working slots, the resource's
// vacations, then the project's. A vacation thus wins even over an explicit work time.
Scoreboard Resource::madeScoreboard() const
{
    const Project *project = getProject();
    const SlotGrid &grid = project->slotGrid();
    const Interval time(project->getStart(), project->getEnd());
    Scoreboard scoreboard;
    if (m_workTime) {
        scoreboard = project->freeTime(*m_workTime);
    } else {
        scoreboard = Scoreboard(grid.size());
        for (uint slot = 0; slot < grid.size() && grid.startOf(slot) <= time.getEnd(); ++slot) {
            if (isOnShift(Interval(grid.startOf(slot), grid.endOf(slot))))
                scoreboard.set(slot, Scoreboard::Free);
        }
    }
    for (const Interval &vacation : m_vacations) {
        // A vacation wholly outside the project leaves first >= end and is dropped. The end is
        // exclusive: if it is exactly the start of slot 8, end - 1 lies in slot 7 and slot 8 is
        // untouched.
        const Time first = qMax(vacation.getStart(), time.getStart());
        const Time end = qMin(vacation.getEnd(), time.getEnd() + 1); // slots that begin before it
        if (first < end)
            scoreboard.fill(grid.index(first), grid.index(end - 1), Scoreboard::Vacation);
    }
    for (const VacationInterval &vacation : project->getVacationList()) {
        if (vacation.interval.overlaps(time))
            scoreboard.fill(grid.index(qMax(vacation.interval.getStart(), time.getStart())),
                            grid.index(qMin(vacation.interval.getEnd(), time.getEnd())), Scoreboard::Vacation);
    }
    return scoreboard;
}

void Resource::initScoreboard()
{
    m_scoreboard = madeScoreboard();
}

// Looks at the cell before the limits, so a slot that is taken or off is not reported as
// OverLimit. Off-hours, vacations and times past the last slot all give NotWorking.
Resource::Availability Resource::isAvailable(Time t)
{
    if (m_scoreboard.isNull())
        initScoreboard();
    const uint slot = sbIndex(t);
    if (slot >= m_scoreboard.size())
        return NotWorking;

    const Scoreboard::Cell cell = m_scoreboard.at(slot);
    if (cell != Scoreboard::Free) {
        static constexpr const char *reasons[] = {"", "off-hour", "vacation", "UNDEFINED"};
        const bool booked = Scoreboard::isBooked(cell);
        quarnDebug(getProject(), Booking, 6).noquote()
            << QStringLiteral("  Resource %1 is busy (%2) at: %3")
                   .arg(getName(),
                        booked ? QLatin1String("allocated to ") + taskOf(cell)->getName()
                               : QString::fromLatin1(reasons[cell]),
                        formatTimeWithZone(t));
        return booked ? BookedElsewhere : NotWorking;
    }
    return m_limits && overLimit(slot) ? OverLimit : Available;
}

bool Resource::isBookedFor(const Task *task, Time t) const
{
    // Without the test for 0, a task that was never booked would match free cells, whose mark is 0
    // too.
    const Scoreboard::Cell cell = cellOf(task);
    return cell != 0 && !m_scoreboard.isNull() && sbIndex(t) < m_scoreboard.size() && m_scoreboard.at(sbIndex(t)) == cell;
}

/// Whether one more slot would be too many.
bool Resource::overLimit(uint slot) const
{
    const SlotGrid &grid = getProject()->slotGrid();
    // The 1 is the slot being asked about, which is not booked yet: with a limit of 8, the eighth
    // booking passes and the ninth is refused.
    const auto booked = [this](const SlotRange &range) { return 1 + m_scoreboard.count(range, Scoreboard::isBooked); };

    if (m_limits->dailyUnits > 0) {
        // Booked cells count as well, or the allowance would shrink with each booking.
        uint work = m_scoreboard.count(grid.day(slot),
                                       [](Scoreboard::Cell cell) { return cell == Scoreboard::Free || Scoreboard::isBooked(cell); });
        // 16 working slots at 50 percent allow 8. The division rounds down, so 3 slots at 20
        // percent would give 0; qMax makes that 1.
        work = qMax(1u, work * m_limits->dailyUnits / 100);
        if (booked(grid.day(slot)) > work) {
            quarnDebug(getProject(), Booking, 2)
                << "Resource is overloaded:" << getName() << "units=" << m_limits->dailyUnits << "work=" << work;
            return true;
        }
    }
    // A percentage takes the place of dailyMax, which then becomes 0 and is skipped like an unset
    // limit. The weekly and monthly limits apply either way.
    const struct
    {
        uint limit;
        SlotRange range;
        const char *period;
    } limits[] = {
        {m_limits->dailyUnits > 0 ? 0 : m_limits->dailyMax, grid.day(slot), "today"},
        {m_limits->weeklyMax, grid.week(slot), "this week"},
        {m_limits->monthlyMax, grid.month(slot), "this month"},
    };
    for (const auto &limit : limits) {
        if (limit.limit > 0 && booked(limit.range) > limit.limit) {
            quarnDebug(getProject(), Booking, 6).noquote() << "  Resource" << getName() << "overloaded" << limit.period;
            return true;
        }
    }
    return false;
}

// Marks rise with what it takes to override them: free 0, off-hours 1, vacation 2, bookings higher
// still. One comparison with `overtime` therefore decides. Limits are not checked here;
// isAvailable() does that.
bool Resource::bookSlot(uint slot, Task *task, int overtime)
{
    if (slot >= m_scoreboard.size() || m_scoreboard.at(slot) > overtime)
        return false;
    Scoreboard::Cell cell = cellOf(task);
    if (cell == 0) {
        // The cells can name LastBooking - FirstBooking + 1 tasks; once that many are known, the
        // next number would not fit.
        if (m_tasks.size() > Scoreboard::LastBooking - Scoreboard::FirstBooking) {
            getProject()->messageHandler().reportError(i18nc("@info/plain", "Too many tasks for one resource"), this);
            return false;
        }
        // Scoreboards of all scenarios hold these numbers, so a task must keep its place in
        // m_tasks, even after takeSlots() has freed its last slot.
        cell = Scoreboard::Cell(m_tasks.size() + Scoreboard::FirstBooking);
        m_tasks.push_back(task);
        m_cells.insert(task, cell);
    }
    m_scoreboard.set(slot, cell);
    return true;
}

Scoreboard::Cell Resource::cellOf(const Task *task) const
{
    // Mostly it is the one that came last.
    if (!m_tasks.empty() && m_tasks.back() == task)
        return Scoreboard::Cell(m_tasks.size() - 1 + Scoreboard::FirstBooking);
    return m_cells.value(task, 0);
}

// Goes over the slots twice, so that a conflict leaves the scoreboard unchanged: first it only
// reads and reports, then it books. Unlike isAvailable() it builds no scoreboard, so one must
// exist. The slot in which the interval ends is included.
bool Resource::bookInterval(const Booking &booking, int sloppy, int overtime)
{
    const uint first = sbIndex(booking.interval.getStart());
    const uint last = qMin(sbIndex(booking.interval.getEnd()), m_scoreboard.size() - 1);
    bool conflict = false;
    for (uint slot = first; slot <= last;) {
        const Scoreboard::Cell cell = m_scoreboard.at(slot);
        const uint begin = slot;
        // Joins equal neighbours into one run, so ten off-hour slots in a row give one error, with
        // the time of the first.
        while (++slot <= last && m_scoreboard.at(slot) == cell) { }
        // Bookings lie above Undefined and are capped to it, which is 3. So `sloppy` 2 hides a
        // vacation (2 >= 2) but not another task (2 < 3).
        if (cell <= overtime || sloppy >= qMin<int>(cell, Scoreboard::Undefined))
            continue;
        const QString time = formatLocaleTime(index2start(begin));
        QString text;
        if (cell == Scoreboard::OffHour)
            text = i18nc("@info/plain 1=datetime 2=task name",
                         "Resource is unavailable at %1. It cannot be assigned to task %2.", time, booking.task->getName());
        else if (!Scoreboard::isBooked(cell))
            text = i18nc("@info/plain 1=datetime 2=task name",
                         "Resource is on vacation at %1. It cannot be assigned to task %2.", time, booking.task->getName());
        else
            text = i18nc("@info/plain 1=datetime 2=task name 3=task name",
                         "Allocation conflict at %1. Conflicting tasks are %2 and %3.", time, taskOf(cell)->getName(),
                         booking.task->getName());
        getProject()->messageHandler().reportError(text, this);
        conflict = true;
    }
    if (conflict)
        return false;
    for (uint slot = first; slot <= last; ++slot) {
        if (m_scoreboard.at(slot) <= overtime)
            bookSlot(slot, booking.task, overtime);
    }
    return true;
}

QVector<Interval> Resource::takeSlots(const Task *task, const Interval &interval)
{
    // Collected first and freed afterwards, so that the scoreboard does not change while
    // eachBooking() walks over it.
    QVector<SlotRange> ranges;
    const Scoreboard::Cell wanted = cellOf(task);
    m_scoreboard.eachBooking(
        {sbIndex(interval.getStart()), sbIndex(interval.getEnd())}, [&](Scoreboard::Cell cell, const SlotRange &range) {
            if (cell == wanted)
                ranges.append(range);
            return true;
        });
    QVector<Interval> taken;
    for (const SlotRange &range : qAsConst(ranges)) {
        m_scoreboard.fill(range.first, range.last, Scoreboard::Free);
        taken.append(Interval(index2start(range.first), index2end(range.last)));
    }
    return taken;
}

// Goes by the marks alone; isAvailable() may still call the slot found OverLimit.
Time Resource::nextFreeSlot(Time t)
{
    if (m_scoreboard.isNull())
        initScoreboard();
    const uint slot = m_scoreboard.nextFree(sbIndex(t));
    return slot < m_scoreboard.size() ? index2start(slot) : 0;
}

Time Resource::previousFreeSlot(Time t)
{
    if (m_scoreboard.isNull())
        initScoreboard();
    // A time past the end starts the search at the last slot. The result is signed because slot 0
    // is a valid find and a negative number means none.
    const int slot = m_scoreboard.previousFree(int(qMin(sbIndex(t), m_scoreboard.size() - 1)));
    return slot >= 0 ? index2start(uint(slot)) : 0;
}

// Takes the snapshot from which prepareScenario() starts. Bookings put into a record after this
// are overwritten there.
void Resource::saveSpecifiedBookings()
{
    for (ScenarioRecord &record : m_scenarios)
        record.specifiedBookings = record.scoreboard;
}

// Starts from the snapshot, so scheduling a scenario again drops what an earlier run booked. If
// the snapshot is null, so is m_scoreboard, and isAvailable() builds it on first use.
void Resource::prepareScenario(int sc)
{
    ScenarioRecord &record = m_scenarios[size_t(sc)];
    record.scoreboard = record.specifiedBookings;
    m_scoreboard = record.scoreboard;
    updateSlotMarks(sc);
}

// Has to come before the next prepareScenario(), which overwrites m_scoreboard and with it the
// bookings not yet stored.
void Resource::finishScenario(int sc)
{
    m_scenarios[size_t(sc)].scoreboard = m_scoreboard;
    updateSlotMarks(sc);
}

// Reads m_scoreboard and not the record's copy, so the callers make the two equal first. It relies
// on ascending runs: the first sets firstSlot, the last one leaves lastSlot.
void Resource::updateSlotMarks(int sc)
{
    ScenarioRecord &record = m_scenarios[size_t(sc)];
    record.allocatedTasks.clear();
    record.firstSlot = record.lastSlot = -1;
    std::vector<bool> met(m_tasks.size());
    m_scoreboard.eachBooking({0, m_scoreboard.size()}, [&](Scoreboard::Cell cell, const SlotRange &range) {
        if (record.firstSlot < 0)
            record.firstSlot = int(range.first);
        record.lastSlot = int(range.last);
        const size_t task = cell - Scoreboard::FirstBooking;
        // A task booked in several runs is listed once, in the place of its first.
        if (!met[task])
            record.allocatedTasks.append(m_tasks[task]);
        met[task] = true;
        return true;
    });
}

// Needs the marks from updateSlotMarks(). A scenario without bookings passes, but a group fails as
// soon as it has a scoreboard, even an unbooked one.
bool Resource::bookingsOk(int sc)
{
    const ScenarioRecord &record = m_scenarios[size_t(sc)];
    if (record.scoreboard.isNull())
        return true;
    if (isGroup()) {
        getProject()->messageHandler().reportDebug(QStringLiteral("Group resource may not have bookings"), this);
        return false;
    }
    if (record.firstSlot < 0)
        return true;
    const SlotRange booked{uint(record.firstSlot), uint(record.lastSlot)};
    return record.scoreboard.eachBooking(booked, [&](Scoreboard::Cell cell, const SlotRange &range) {
        // A slot may reach over the start or the end of its task, which need not lie on the grid.
        const Task *task = taskOf(cell);
        const Time start = task->getStart(sc), end = task->getEnd(sc);
        if (start == 0 || end == 0)
            return true; // it was given up, which has been reported
        // Finds the slot to report. With hourly slots, a run from 10:00 to 14:00 and a task ending
        // at 12:30, the last slot begins at 13:00, which is too late; sbIndex(end) + 1 is that
        // slot. qMax covers a run that begins later still.
        uint outside = range.first;
        if (index2end(range.first) >= start) {
            if (index2start(range.last) <= end)
                return true;
            outside = qMax(range.first, sbIndex(end) + 1);
        }
        getProject()->messageHandler().reportError(
            i18nc("@info/plain, 1=task name, 2, 3, 4=datetime",
                  "Booking on task '%1' at %2 is outside of task interval (%3 - %4)", task->getName(),
                  formatLocaleTime(index2start(outside)), formatLocaleTime(start), formatLocaleTime(end)),
            this);
        return false;
    });
}
}
