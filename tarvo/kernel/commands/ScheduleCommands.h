// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ObjectCmd.h"
#include "ScheduleManager.h"
#include "SetValueCmd.h"

namespace Mondrel
{
class MONDRELKERNEL_EXPORT AddScheduleManagerCmd : public ObjectCmd<ScheduleManager>
{
public:
    AddScheduleManagerCmd(Project *project, ScheduleManager *manager, int index, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
    int m_index;
};

/// With those below it. What still calculates one of them is halted.
class MONDRELKERNEL_EXPORT DeleteScheduleManagerCmd : public ObjectCmd<ScheduleManager>
{
public:
    DeleteScheduleManagerCmd(Project *project, ScheduleManager *manager, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
    ScheduleManager *m_parent = nullptr;
    int m_index = -1;
    MainSchedule *m_outdated = nullptr; ///< By this.
};

class MONDRELKERNEL_EXPORT MoveScheduleManagerCmd : public NamedCommand
{
public:
    /// Without a parent it comes to the top level; the index is the one it has afterwards.
    MoveScheduleManagerCmd(ScheduleManager *manager, ScheduleManager *newParent, int index, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    ScheduleManager *m_manager, *m_newParent, *m_formerParent = nullptr;
    int m_newIndex, m_formerIndex = -1;
    bool m_moved = false;
};

class BaselineScheduleCmd : public SetValueCmd<ScheduleManager, bool, bool>
{
public:
    explicit BaselineScheduleCmd(ScheduleManager *manager, const QString &text = QString())
        : SetValueCmd(manager, &ScheduleManager::baselined, &ScheduleManager::setBaselined, true, text) { }
};

class ResetBaselineScheduleCmd : public SetValueCmd<ScheduleManager, bool, bool>
{
public:
    explicit ResetBaselineScheduleCmd(ScheduleManager *manager, const QString &text = QString())
        : SetValueCmd(manager, &ScheduleManager::baselined, &ScheduleManager::setBaselined, false, text) { }
};

/**
 * Starts a calculation; its result comes later, from the scheduler's thread.
 *
 * Undo ends a calculation that still runs, else gives the manager its former
 * schedule back. All schedules belong to the manager, also those out of use.
 */
class MONDRELKERNEL_EXPORT CalculateScheduleCmd : public NamedCommand
{
public:
    CalculateScheduleCmd(Project *project, ScheduleManager *manager, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    struct Outcome {
        MainSchedule *schedule = nullptr;
        int result = ScheduleManager::Result_None;
        QList<Schedule::Log> log;
    };
    Outcome outcome() const;
    void show(const Outcome &outcome);
    void calculate();

    Project *m_project;
    ScheduleManager *m_manager;
    bool m_ran = false;
    Outcome m_former, m_calculated;
};

/// Somebody has reported that work is under way: what is done won't be done again.
MONDRELKERNEL_EXPORT bool hasBegun(const Project &project);
}
