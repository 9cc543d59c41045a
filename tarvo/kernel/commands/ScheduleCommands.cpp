// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleCommands.h"

#include "MainSchedule.h"
#include "Project.h"
#include "SchedulerPlugin.h"
#include "Task.h"

#include <KLocalizedString>

namespace Mondrel
{
namespace
{
void halt(ScheduleManager *manager)
{
    if (SchedulerPlugin *plugin = manager->scheduling() ? manager->schedulerPlugin() : nullptr)
        plugin->haltCalculation(plugin->job(manager));
    for (int i = 0; i < manager->childCount(); ++i)
        halt(manager->childAt(i));
}

int placeOf(const Project &project, const ScheduleManager *manager)
{
    return manager->parentManager() ? manager->parentManager()->indexOf(manager) : project.indexOf(manager);
}
}

AddScheduleManagerCmd::AddScheduleManagerCmd(Project *project, ScheduleManager *manager, int index, const QString &text)
    : ObjectCmd(manager, Adds, text)
    , m_project(project)
    , m_index(index)
{
}

bool AddScheduleManagerCmd::insert()
{
    m_project->addScheduleManager(m_object, nullptr, m_index);
    return true;
}

bool AddScheduleManagerCmd::take()
{
    halt(m_object);
    m_project->takeScheduleManager(m_object);
    return true;
}

DeleteScheduleManagerCmd::DeleteScheduleManagerCmd(Project *project, ScheduleManager *manager, const QString &text)
    : ObjectCmd(manager, Removes, text)
    , m_project(project)
{
}

bool DeleteScheduleManagerCmd::insert()
{
    m_project->addScheduleManager(m_object, m_parent, m_index);
    if (m_outdated)
        m_outdated->setOutdated(false);
    return true;
}

bool DeleteScheduleManagerCmd::take()
{
    if (!m_object->isInProject())
        return false;
    halt(m_object);
    m_parent = m_object->parentManager();
    m_index = placeOf(*m_project, m_object);
    const MainSchedule *const newest = m_project->newestSchedule();
    m_project->takeScheduleManager(m_object);
    MainSchedule *const left = m_project->newestSchedule();
    m_outdated = left && left != newest && !left->isOutdated() ? left : nullptr;
    if (m_outdated)
        m_outdated->setOutdated(true);
    return true;
}

MoveScheduleManagerCmd::MoveScheduleManagerCmd(ScheduleManager *manager, ScheduleManager *newParent, int index, const QString &text)
    : NamedCommand(text)
    , m_manager(manager)
    , m_newParent(newParent)
    , m_newIndex(index)
{
}

void MoveScheduleManagerCmd::execute()
{
    for (const ScheduleManager *parent = m_newParent; parent; parent = parent->parentManager()) {
        if (parent == m_manager)
            return;
    }
    m_formerParent = m_manager->parentManager();
    m_formerIndex = placeOf(m_manager->project(), m_manager);
    m_manager->project().moveScheduleManager(m_manager, m_newParent, m_newIndex);
    m_moved = true;
}

void MoveScheduleManagerCmd::unexecute()
{
    if (m_moved)
        m_manager->project().moveScheduleManager(m_manager, m_formerParent, m_formerIndex);
    m_moved = false;
}

CalculateScheduleCmd::CalculateScheduleCmd(Project *project, ScheduleManager *manager, const QString &text)
    : NamedCommand(text)
    , m_project(project)
    , m_manager(manager)
{
}

CalculateScheduleCmd::Outcome CalculateScheduleCmd::outcome() const
{
    return {m_manager->expected(), m_manager->calculationResult(), m_manager->logs()};
}

void CalculateScheduleCmd::show(const Outcome &outcome)
{
    m_manager->clearLogs();
    m_manager->addLogs(outcome.log);
    m_manager->setCalculationResult(outcome.result);
    m_manager->setExpected(outcome.schedule);
}

void CalculateScheduleCmd::execute()
{
    if (m_manager->scheduling() || m_manager->baselined())
        return;
    m_ran = true;
    m_former = outcome();
    if (m_calculated.schedule)
        show(m_calculated);
    else
        calculate();
}

void CalculateScheduleCmd::calculate()
{
    SchedulerPlugin *const plugin = m_manager->schedulerPlugin();
    m_manager->clearLogs();
    if (!plugin) {
        m_manager->addLog({m_project, nullptr, Schedule::Log::Type_Error, i18n("There is no scheduler \"%1\".", m_manager->schedulerPluginId())});
        m_manager->setCalculationResult(ScheduleManager::Result_Failed);
        return;
    }
    if (!m_manager->recalculate() && hasBegun(*m_project)) {
        m_manager->addLog({m_project, nullptr, Schedule::Log::Type_Warning,
                           i18n("All work is planned from the start. Set \"Recalculate\" to plan what is left.")});
    }
    // The signals are declared by the schedulers themselves. Two calculations may share one.
    QObject::connect(plugin, SIGNAL(sigCalculationStarted(Project *, ScheduleManager *)),
                     m_project, SIGNAL(sigCalculationStarted(Project *, ScheduleManager *)), Qt::UniqueConnection);
    QObject::connect(plugin, SIGNAL(sigCalculationFinished(Project *, ScheduleManager *)),
                     m_project, SIGNAL(sigCalculationFinished(Project *, ScheduleManager *)), Qt::UniqueConnection);
    plugin->setGranularity(m_manager->granularity());
    plugin->calculate(*m_project, m_manager, false);
}

void CalculateScheduleCmd::unexecute()
{
    if (!m_ran)
        return;
    m_ran = false;
    halt(m_manager);
    const Outcome calculated = outcome();
    m_calculated = calculated.schedule != m_former.schedule ? calculated : Outcome();
    show(m_former);
}

bool hasBegun(const Project &project)
{
    const auto nodes = project.allNodes();
    return std::any_of(nodes.cbegin(), nodes.cend(), [](const Node *node) { return static_cast<const Task *>(node)->completion().started(); });
}
}
