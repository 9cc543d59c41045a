// SPDX-License-Identifier: LGPL-2.0-or-later
// Schedules: which one the views show, and what is done with them
#include "MainSchedule.h"
#include "Project.h"
#include "ScheduleCommands.h"
#include "ScheduleManager.h"
#include "Task.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "tarvoDbg.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <KToggleAction>
#include <QActionGroup>
#include <QApplication>
#include <QLabel>
#include <QTimer>
#include <VyAsk.h>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
// Keeps the menu of schedules, the views and the label in step, and turns requests to change
// schedules into commands. The checked action of m_scheduleActionGroup decides which schedule is
// current, and m_scheduleActions leads from that action to its manager. Signals of the project
// rebuild the actions; a rebuild and a selection both end in slotViewSchedule, which tells the
// views in two steps, the second from the event loop. This name must be the same for unplugging
// and plugging the list.
const QString scheduleList = QStringLiteral("view_schedule_list");
}

// ---- The current schedule

ScheduleManager *View::currentScheduleManager() const
{
    // With nothing checked, a null action is looked up, which isn't in the map, and the result is
    // null. A deleted manager gives null as well, since the map holds QPointers.
    return m_scheduleActions.value(m_scheduleActionGroup->checkedAction());
}

long View::activeScheduleId() const
{
    const ScheduleManager *manager = currentScheduleManager();
    // -1 means that there is no current schedule, or that it has no expected one yet.
    return manager && manager->expected() ? manager->expected()->id() : -1;
}

void View::setActiveSchedule(long id)
{
    const QList<QPointer<ScheduleManager>> managers = m_scheduleActions.values();
    for (ScheduleManager *manager : managers) {
        if (manager && manager->expected() && manager->expected()->id() == id)
            slotSelectionChanged(manager);
    }
}

void View::slotSelectionChanged(ScheduleManager *manager)
{
    // Null isn't looked up: the entry of a deleted manager has become null too, and key() could
    // return its action.
    QAction *action = manager ? m_scheduleActions.key(manager) : nullptr;
    if (!action) {
        kDebug(tarvoDbg()) << "could not find schedule" << manager;
        return;
    }
    action->setChecked(true);
    slotViewSchedule(manager);
}

/// Views first let go of the former schedule, which may be gone; the new one follows when the event loop runs.
void View::slotViewSchedule(ScheduleManager *manager)
{
    // Calls that come before the timer fires just replace the target. If A and then B are chosen
    // in one go, the views get null once and then B, but not A.
    m_nextScheduleManager = manager;
    if (m_viewlist) // it goes with the window
        m_viewlist->setSelectedSchedule(manager);
    if (m_scheduleChangePending)
        return;
    // Set before the signal goes out, so a receiver that calls slotViewSchedule again starts no
    // second timer.
    m_scheduleChangePending = true;
    setLabel(nullptr);
    Q_EMIT currentScheduleManagerChanged(nullptr);
    QTimer::singleShot(0, this, &View::slotViewScheduleManager);
}

void View::slotViewScheduleManager()
{
    QApplication::setOverrideCursor(Qt::WaitCursor);
    setLabel(m_nextScheduleManager);
    Q_EMIT currentScheduleManagerChanged(m_nextScheduleManager);
    m_nextScheduleManager = nullptr;
    m_scheduleChangePending = false;
    QApplication::restoreOverrideCursor();
}

void View::setLabel(const ScheduleManager *manager)
{
    // expected() is followed only after isScheduled() holds; hasNoResult in updateScheduleActions
    // needs the same order.
    const bool isShown = manager && manager->isScheduled() && !manager->expected()->isDeleted();
    m_scheduleLabel->setText(isShown ? manager->name() : i18nc("@info:status", "Not scheduled"));
}

// ---- The list of schedules in the menu

void View::connectProject()
{
    // The connections are to the project of this moment: another project needs a new call, and a
    // second call for the same one would make each slot run twice.
    Project *project = &getProject();
    connect(project, &Project::scheduleAdded, this, &View::updateScheduleActions);
    connect(project, &Project::scheduleRemoved, this, &View::updateScheduleActions);
    connect(project, &Project::scheduleChanged, this, &View::updateScheduleActions);
    connect(project, &Project::projectCalculated, this, &View::slotProjectCalculated);
}

/// One action for each schedule that has a result, in the order of their list: the newest is mostly the last. The chosen one stays, else the first is.
void View::updateScheduleActions()
{
    // Read before the actions are deleted, since it is found through the checked one.
    ScheduleManager *const current = currentScheduleManager();
    unplugActionList(scheduleList);
    const QList<QAction *> former = m_scheduleActions.keys();
    m_scheduleActions.clear();
    qDeleteAll(former);

    QList<ScheduleManager *> managers = getProject().allScheduleManagers();
    // With A, B and C in the project and no result for B, A and C get actions. If B was current, A
    // takes its place; if C was, it stays.
    const auto hasNoResult = [](const ScheduleManager *manager) { return !manager->isScheduled() || manager->expected()->isDeleted(); };
    managers.erase(std::remove_if(managers.begin(), managers.end(), hasNoResult), managers.end());
    if (m_viewlist)
        m_viewlist->setSchedules(managers);

    QList<QAction *> actions;
    for (ScheduleManager *manager : qAsConst(managers)) {
        auto *action = new KToggleAction(manager->name(), this);
        m_scheduleActionGroup->addAction(action);
        m_scheduleActions.insert(action, manager);
        actions.append(action);
    }
    // Plugged from the list and not from the map, which doesn't keep the order of insertion.
    plugActionList(scheduleList, actions);

    QAction *chosen = current ? m_scheduleActions.key(current) : nullptr;
    if (!chosen && !actions.isEmpty())
        chosen = actions.first();
    if (chosen)
        chosen->setChecked(true);
    // Also done when the choice is the same, as its result may be new. Without any action this
    // passes null, and the views end up with no schedule.
    slotViewSchedule(m_scheduleActions.value(chosen));
}

// ---- Commands

void View::slotAddScheduleManager(Project *project)
{
    if (!project)
        return;
    ScheduleManager *manager = project->createScheduleManager();
    manager->setRecalculate(hasBegun(*project)); // what is done won't be done again
    getPart()->addCommand(new AddScheduleManagerCmd(project, manager, -1, i18nc("(qtundo-format)", "Add schedule %1", manager->name())));
}

void View::slotDeleteScheduleManager(Project *project, ScheduleManager *manager)
{
    if (project && manager)
        getPart()->addCommand(new DeleteScheduleManagerCmd(project, manager, i18nc("(qtundo-format)", "Delete schedule %1", manager->name())));
}

void View::slotMoveScheduleManager(ScheduleManager *manager, ScheduleManager *newParent, int index)
{
    if (manager)
        getPart()->addCommand(new MoveScheduleManagerCmd(manager, newParent, index, i18nc("(qtundo-format)", "Move schedule %1", manager->name())));
}

void View::slotBaselineSchedule(Project *project, ScheduleManager *manager)
{
    if (!project || !manager)
        return;
    // The schedule's own baseline is tested before that of the project: if A holds the baseline, A
    // offers to reset it while B is refused. A schedule without a result, or in calculation, is
    // passed over silently.
    if (manager->baselined()) {
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.text = i18n("This schedule is baselined. Do you want to remove the baseline?");
        question.parent = this;
        if (VyAsk::ask(question).button == VyAsk::Continue)
            getPart()->addCommand(new ResetBaselineScheduleCmd(manager, i18nc("(qtundo-format)", "Reset baseline %1", manager->name())));
    } else if (project->isBaselined()) {
        VyAsk::tell(VyAsk::Sorry, i18n("Cannot baseline. The project is already baselined."), this);
    } else if (manager->isScheduled() && !manager->scheduling()) {
        getPart()->addCommand(new BaselineScheduleCmd(manager, i18nc("(qtundo-format)", "Baseline %1", manager->name())));
    }
}

void View::slotCalculateSchedule(Project *project, ScheduleManager *manager)
{
    if (!project || !manager || manager->scheduling() || manager->baselined())
        return;
    if (manager->parentManager() && !manager->parentManager()->isScheduled())
        return; // there is nothing to start from
    // Noted before the command is added, since the result may be reported while that call still
    // runs. If the schedule loses its old result meanwhile, updateScheduleActions drops its action
    // and chooses the first; slotProjectCalculated then returns to this one.
    if (manager == currentScheduleManager())
        m_calculatedManager = manager;
    getPart()->addCommand(new CalculateScheduleCmd(project, manager, i18nc("(qtundo-format) @info:status 1=schedule name", "Calculate %1", manager->name())));
}

/// A new result of the schedule that was shown is shown again.
void View::slotProjectCalculated(ScheduleManager *manager)
{
    if (manager != m_calculatedManager)
        return;
    // Forgotten even when the calculation gave no result, so a later one switches the views only
    // if the schedule is current again by then.
    m_calculatedManager = nullptr;
    // The selection works through the action, so updateScheduleActions must have made one for the
    // new result by now.
    if (manager->isScheduled())
        slotSelectionChanged(manager);
}
}
