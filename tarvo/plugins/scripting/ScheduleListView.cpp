// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleListView.h"

#include "MainSchedule.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "ScriptModule.h"

#include <KLocalizedString>
#include <QStandardItemModel>
#include <QTreeView>
#include <QVBoxLayout>

namespace
{
// Lists the project's schedules that have been calculated, and hands a script the id of the one
// selected. The constructor fills the model once from the managers, so schedules calculated later
// don't appear in an existing widget. Each row keeps its id under this role, where
// currentSchedule() finds it.
constexpr int scheduleId = Qt::UserRole + 1;
}

ScriptingScheduleListView::ScriptingScheduleListView(Scripting::Module *module, QWidget *parent)
    : QWidget(parent)
    , m_schedules(new QTreeView(this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(m_schedules);
    m_schedules->setAlternatingRowColors(true);
    m_schedules->setRootIsDecorated(false);
    m_schedules->setItemsExpandable(false);
    m_schedules->setEditTriggers(QAbstractItemView::NoEditTriggers);

    // The tree view doesn't take over a model it is given, so the model gets the view as its
    // parent to be deleted with it.
    auto *model = new QStandardItemModel(m_schedules);
    model->setHorizontalHeaderLabels({i18n("Schedule Name")});
    const QList<Mondrel::ScheduleManager *> managers = module->part()->getProject().allScheduleManagers();
    for (const Mondrel::ScheduleManager *manager : managers) {
        const Mondrel::MainSchedule *const schedule = manager->expected();
        if (!schedule || schedule->notScheduled())
            continue;
        auto *item = new QStandardItem(manager->name());
        // This is the id of the expected schedule, not one of the manager.
        item->setData(qlonglong(schedule->id()), scheduleId);
        model->appendRow(item);
    }
    m_schedules->setModel(model);
}

QVariant ScriptingScheduleListView::currentSchedule()
{
    const QModelIndex current = m_schedules->currentIndex();
    return current.isValid() ? current.data(scheduleId) : QVariant(-1);
}
