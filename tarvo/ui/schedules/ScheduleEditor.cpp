// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleEditor.h"

#include "DoubleTreeViewBase.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "SchedulerPlugin.h"

#include <KLocalizedString>
#include <QAction>

namespace Mondrel
{
namespace
{
// Shows a project's schedules as a tree and turns the user's actions into signals, leaving it to
// the receivers to add, delete, move, calculate or baseline. Actions work on the one selected
// schedule and use it unchecked, so updateActions must disable whatever the selection doesn't
// allow. It also emits scheduleSelected, through which other views follow the selection. Places
// are counted among schedules with the same parent, or among the project's own if there is none.
int placeOf(const ScheduleManager &manager)
{
    return manager.parentManager() ? manager.parentManager()->indexOf(&manager) : manager.project().indexOf(&manager);
}

/// The one so many places behind it, below the same parent.
ScheduleManager *sibling(const ScheduleManager &manager, int distance)
{
    // The place may lie outside the list, and updateActions takes a null result to mean that there
    // is no such neighbour. For the first top-level schedule, 0 - 1 gives -1, and value(-1) is
    // null, so it can move neither up nor in.
    const int place = placeOf(manager) + distance;
    return manager.parentManager() ? manager.parentManager()->childAt(place) : manager.project().scheduleManagers().value(place);
}

// Searches the schedule and everything below it, at any depth, because a baseline further down
// must prevent deletion as well.
bool holdsBaseline(const ScheduleManager &manager)
{
    bool holds = manager.baselined();
    for (int i = 0; i < manager.childCount(); ++i)
        holds |= holdsBaseline(*manager.childAt(i));
    return holds;
}
}

ScheduleEditor::ScheduleEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : TreePage(part, document, parent)
{
    using S = ScheduleItemModel;
    // Whoever compares schedules sees their names beside the last column, too.
    showDoubleTree(&m_schedules, {S::ScheduleName},
                   {S::ScheduleState, S::ScheduleDirection, S::ScheduleOverbooking, S::ScheduleEstimate, S::ScheduleRecalculate,
                    S::ScheduleScheduler, S::ScheduleGranularity, S::ScheduleStart, S::ScheduleFinish, S::ScheduleProgress});
    // The actions deal with a single schedule, so no more than one can be selected.
    doubleTree()->setSelectionMode(QAbstractItemView::SingleSelection);

    m_add = addViewAction(i18n("Add Schedule"), QStringLiteral("view-time-schedule-insert"), [this] {
        // A persistent index follows its row when others are inserted before it. A difference
        // after the signal therefore means that the new schedule was selected by the
        // scheduleManagerAdded handler below. If nobody added one, the index is the same and no
        // editor opens.
        const QPersistentModelIndex former = currentRow();
        Q_EMIT addScheduleManager(project());
        if (former != currentRow())
            edit(currentRow());
    });
    m_delete = addViewAction(i18n("Delete Schedule"), QStringLiteral("edit-delete"), [this] { Q_EMIT deleteScheduleManager(project(), selectedManager()); });
    m_moveUp = addViewAction(i18n("Move Schedule Up"), QStringLiteral("arrow-up"), [this] { moveBy(-1); });
    m_moveDown = addViewAction(i18n("Move Schedule Down"), QStringLiteral("arrow-down"), [this] { moveBy(1); });
    m_moveIn = addViewAction(i18n("Move Below Previous"), QStringLiteral("format-indent-more"), [this] {
        moveManager(selectedManager(), sibling(*selectedManager(), -1), -1);
    });
    m_moveOut = addViewAction(i18n("Move Out"), QStringLiteral("format-indent-less"), [this] {
        // The schedule lands right behind its former parent: if that is at place 2, the new place
        // is 3. A parent without a parent of its own gives null here, which stands for the top
        // level.
        ScheduleManager *const parent = selectedManager()->parentManager();
        moveManager(selectedManager(), parent->parentManager(), placeOf(*parent) + 1);
    });
    m_calculate = addViewAction(i18n("Calculate"), QStringLiteral("view-time-schedule-calculus"), [this] { calculateOrStop(); });
    m_baseline = addViewAction(i18n("Baseline"), QStringLiteral("view-time-schedule-baselined-add"), [this] { Q_EMIT baselineSchedule(project(), selectedManager()); });
    connect(&m_schedules, &ScheduleItemModel::scheduleManagerAdded, this, [this](ScheduleManager *manager) {
        fitColumns(); // "Not scheduled" is longer than what the others are
        select(m_schedules.index(manager));
    });
    updateActions();
}

ScheduleManager *ScheduleEditor::selectedManager() const
{
    return m_schedules.manager(currentRow());
}

void ScheduleEditor::updateModels()
{
    TreePage::updateModels();
    // A selection that still exists is kept. Otherwise the first schedule is chosen, unless the
    // model is empty.
    if (!selectedManager() && m_schedules.rowCount())
        select(m_schedules.index(0, 0));
}

void ScheduleEditor::updateActions()
{
    const ScheduleManager *manager = project() ? selectedManager() : nullptr;
    const bool canWrite = project() && isReadWrite();
    // Being true implies that there is a manager, so the conditions below may dereference it after
    // testing canChange. A schedule under calculation can't be changed.
    const bool canChange = canWrite && manager && !manager->scheduling();
    m_add->setEnabled(canWrite);
    m_delete->setEnabled(canChange && !holdsBaseline(*manager)); // those below go along
    m_moveUp->setEnabled(canChange && sibling(*manager, -1));
    m_moveDown->setEnabled(canChange && sibling(*manager, 1));
    m_moveIn->setEnabled(canChange && sibling(*manager, -1));
    m_moveOut->setEnabled(canChange && manager->parentManager());
    m_baseline->setEnabled(canChange && manager->isScheduled());

    const bool runs = manager && manager->scheduling();
    m_calculate->setText(runs ? i18n("Stop") : i18n("Calculate"));
    m_calculate->setIcon(QIcon::fromTheme(runs ? QStringLiteral("process-stop") : QStringLiteral("view-time-schedule-calculus")));
    // A schedule below another builds on its parent, so it can't be calculated until that one is
    // scheduled. A top-level schedule has no such condition.
    const bool hasBeginning = manager && (!manager->parentManager() || manager->parentManager()->isScheduled());
    // Stays enabled during a calculation so that it can be stopped, but goes off once a stop was
    // asked for, so that isn't asked twice.
    m_calculate->setEnabled(canWrite && hasBeginning && !manager->baselined() && manager->calculationResult() != ScheduleManager::Result_StopAsked);
    // Sent on each update of the actions, even if the selection is the same, so receivers must
    // cope with repeats and with null.
    Q_EMIT scheduleSelected(const_cast<ScheduleManager *>(manager));
}

void ScheduleEditor::moveManager(ScheduleManager *manager, ScheduleManager *parent, int place)
{
    Q_EMIT moveScheduleManager(manager, parent, place);
    select(m_schedules.index(manager)); // also below one that was closed
}

void ScheduleEditor::moveBy(int places)
{
    ScheduleManager *const manager = selectedManager();
    // From place 2, moving up asks for place 1 and moving down for place 3. The ends of the list
    // are excluded by updateActions, not here.
    moveManager(manager, manager->parentManager(), placeOf(*manager) + places);
}

void ScheduleEditor::calculateOrStop()
{
    ScheduleManager *const manager = selectedManager();
    if (!manager->scheduling())
        Q_EMIT calculateSchedule(project(), manager);
    else if (SchedulerPlugin *plugin = manager->schedulerPlugin())
        plugin->stopCalculation(plugin->job(manager));
}
}
