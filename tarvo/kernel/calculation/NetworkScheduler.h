// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Placement.h"

namespace Mondrel
{
class MainSchedule;
class Project;
class ScheduleManager;

/**
 * The built-in calculation: places one task after the other, in the order of their dependencies.
 *
 * Tasks with fixed dates come first. Of those whose turn it is, the one with
 * the longest way still before it is placed next, into the first free time
 * that is long enough. Some other orders are tried, too; the shortest plan stays.
 */
class NetworkScheduler
{
public:
    NetworkScheduler(Project &project, ScheduleManager &manager);
    ~NetworkScheduler();

    bool run(); ///< False when it was stopped.

private:
    struct State {
        Placement placement;
        bool isPlaced = false;
        bool isOver = false; ///< Finished before a re-calculation began; it keeps its times.
        int constraint = 0; ///< The one that counts
        qint64 constraintStart = 0, constraintEnd = 0;
        qint64 earlyStart = 0, earlyFinish = 0;
        qint64 way = 0; ///< To the end of the project, or backward to its start, with its own time
        int errors = 0;
        int turn = 0; ///< In the schedule that a re-calculation keeps, then in this one
        qint64 next = 0; ///< How far from its first moment it could lie, as far as that is known
        qint64 begun = 0; ///< When work on it started, if it has
        qint64 keptEnd = std::numeric_limits<qint64>::min(); ///< Of a date that was fixed: what follows waits for it, however early the rest is done.
    };

    /// Who is the next of those that can be placed.
    enum class Order {
        LongestWay,
        FirstStart, ///< Whoever can begin first, then the one with the longest way
    };

    /// Of a plan, the worst first: how many latest ends it misses, how long it is, and how long all its hours take to be done.
    typedef std::tuple<int, qint64, double> Lateness;

    static Horizon horizonOf(const Project &project);
    void readConstraints();
    void keepThePast();
    void keepBegun(int task);
    void planRest(int task);
    Placement withPast(int task, Placement placement) const;
    void keepTurns();
    void placeFreely();
    void measureWays();
    bool placeFixed();
    bool placeInBestOrder();
    bool placeOthers(Order order);
    Lateness lateness() const;
    bool placeLate();
    bool meetsConstraint(int task);
    void checkTask(int task);
    void checkResults();
    void writeResults();

    bool isStopped() const;
    void advance();
    void put(int task, const Placement &placement);
    bool isFixed(int task) const;
    Placement placeAtItsDate(int task);
    Placement placeWithin(int task, Direction direction);
    Placement placeReaching(const NetworkTask &task, qint64 time, qint64 goal, Direction direction);
    bool keepsPredecessors(int task, const Placement &placement);
    void warn(int task, const QString &message);

    Project &m_project;
    ScheduleManager &m_manager;
    MainSchedule &m_schedule;
    const MainSchedule *const m_former; ///< Whose past is kept
    const bool m_backward;
    const Horizon m_horizon;
    qint64 m_start, m_end; ///< What the project asks for
    TaskNetwork m_network;
    TaskPlacer m_placer;
    QVector<State> m_states;
    const int m_attempts; ///< At an order. Large plans have so many tasks to fill gaps with that another one hardly makes them shorter.
    QVector<int> m_order; ///< In which tasks got their places
    int m_progress = 0;
};
}
