// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartPage.h"

#include "Calendar.h"
#include "DateTimeGrid.h"
#include "GanttPrintingDialog.h"
#include "GanttTreeView.h"
#include "GanttViewBase.h"
#include "ItemModelBase.h"
#include "ItemViewSettupDialog.h"
#include "MainSchedule.h"
#include "Project.h"
#include "ScheduleManager.h"

#include <KLocalizedString>
#include <QAction>
#include <QDomElement>
#include <QMenu>
#include <QVBoxLayout>
#include <VyXmlElement.h>

namespace Mondrel
{
// Shows one Gantt chart as a view of the document. A derived constructor hands over the chart and
// its models through showChart(); the other methods use both pointers unchecked, so that call has
// to come first. updateModels() passes on the project and the schedule manager and ends in
// showProjectTimes(), which shades days off and places the time axis. There m_fitted decides
// between fitting the whole schedule and just moving to its start.
ChartPage::ChartPage(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
{
    setWidePaper();
}

// The delegates and the saved columns go by the model, while the chart displays the rows; both may
// be the same object.
void ChartPage::showChart(GanttViewBase *chart, ItemModelBase *model, QAbstractItemModel *rows, const QList<int> &columns)
{
    m_chart = chart;
    m_model = model;
    useModel(model);
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(chart);
    chart->setTreeModel(rows);
    GanttTreeView *const tree = chart->treeView();
    tree->createItemDelegates(model);
    tree->setDefaultColumns(columns);

    // The factors undo each other, 1.25 × 0.8 = 1, so one step in and one out give the former
    // scale, unless a limit was met.
    addViewAction(i18n("Zoom In"), QStringLiteral("zoom-in"), [this] { zoom(1.25); });
    addViewAction(i18n("Zoom Out"), QStringLiteral("zoom-out"), [this] { zoom(0.8); });
    auto *shown = new QAction(QIcon::fromTheme(QStringLiteral("view-visible")), i18n("Show"), this);
    shown->setMenu(createSwitches());
    addViewlistAction(shown);
    addConfigureAction([this] {
        auto *dialog = new ItemViewSettupDialog(this, m_chart->treeView(), false, this);
        // show() returns at once, so the dialog has to delete itself when closed.
        dialog->setAttribute(Qt::WA_DeleteOnClose);
        dialog->show();
    });
    connect(tree, &TreeViewBase::columnsDragged, this, &ViewBase::optionsModified);
    connect(chart, &GanttViewBase::timeScaleChanged, this, [this] { m_fitted = true; }); // saved with the plan, but no reason to save it
    connect(tree, &TreeViewBase::contextMenuRequested, this, [this](const QModelIndex &index, const QPoint &position) {
        if (!popupMenuFor(index).isEmpty())
            Q_EMIT requestPopupMenu(popupMenuFor(index), position);
    });
}

QMenu *ChartPage::createSwitches()
{
    auto *menu = new QMenu(this);
    for (const GanttItemDelegate::Switch &each : GanttItemDelegate::switches()) {
        QAction *action = menu->addAction(each.text.toString());
        action->setCheckable(true);
        // Read each time the menu opens, so that switches changed elsewhere, such as by loaded
        // settings, are shown as they are. The reference to the switch outlives the loop because
        // switches() returns a static list.
        connect(menu, &QMenu::aboutToShow, action, [this, action, &each] { action->setChecked(m_chart->ganttDelegate()->*each.isOn); });
        // triggered comes from the user alone; toggled would also answer the setChecked() above
        // and report a change on opening the menu.
        connect(action, &QAction::triggered, this, [this, &each](bool on) {
            m_chart->setSwitch(each, on);
            // Days off are shaded by the time grid, not by the delegate, so their switch takes
            // effect only through this call.
            showProjectTimes();
            Q_EMIT optionsModified();
        });
    }
    return menu;
}

void ChartPage::zoom(double factor)
{
    m_chart->timeGrid()->zoom(factor);
    // Makes the handler in showChart() set m_fitted, so that the next schedule doesn't fit the
    // scale anew and undo the zoom.
    Q_EMIT m_chart->timeScaleChanged();
}

QString ChartPage::popupMenuFor(const QModelIndex &) const
{
    return QString();
}

void ChartPage::updateModels()
{
    // Only for another project: expanding and fitting the tree at each update would undo what the
    // user folded or resized.
    if (m_model->project() != project()) {
        m_model->setProject(project());
        m_chart->ganttDelegate()->setConfig(project() ? &project()->config() : nullptr);
        m_chart->treeView()->expandAll();
        m_chart->fitTree();
        // The connection to a former project is never cut here, so coming back to it would connect
        // twice without UniqueConnection.
        if (project())
            connect(project(), &Project::scheduleAdded, this, &ChartPage::showProjectTimes, Qt::UniqueConnection);
    }
    m_model->setScheduleManager(scheduleManager());
    showProjectTimes();
    m_chart->refresh(); // colours may be others now
}

void ChartPage::showProjectTimes()
{
    const Project *project = this->project();
    if (!project)
        return;
    const Calendar *calendar = m_chart->ganttDelegate()->showNonworking ? project->defaultCalendar() : nullptr;
    // With the switch off an empty DaysOff takes the shading away.
    m_chart->timeGrid()->setDaysOff(calendar ? DaysOff(*calendar) : DaysOff());
    const MainSchedule *schedule = scheduleManager() ? scheduleManager()->expected() : project->currentSchedule();
    // m_fitted stays as it is, so a plan that isn't scheduled yet is still fitted when its first
    // schedule comes.
    if (!schedule || schedule->notScheduled())
        return;
    if (m_fitted)
        m_chart->beginAt(schedule->startTime());
    else
        m_chart->fitTime(schedule->startTime(), schedule->endTime());
    m_fitted = true;
}

void ChartPage::updateReadWrite(bool readWrite)
{
    ViewBase::updateReadWrite(readWrite);
    m_model->setReadWrite(readWrite);
    // Here people look for tasks: what they type searches, and no click by chance renames one.
    using Tree = QAbstractItemView;
    m_chart->treeView()->setEditTriggers(readWrite ? Tree::DoubleClicked | Tree::EditKeyPressed : Tree::EditTriggers(Tree::NoEditTriggers));
}

VyPrintJob *ChartPage::createPrintJob()
{
    return new GanttPrintingDialog(this, *m_chart);
}

bool ChartPage::loadContext(const VyXmlElement &settings)
{
    // Decides whether showProjectTimes() may still fit the scale or has to keep the loaded one.
    m_fitted = m_chart->loadContext(settings);
    return m_chart->treeView()->loadContext(m_model->columnMap(), settings);
}

void ChartPage::saveContext(QDomElement &settings) const
{
    m_chart->treeView()->saveContext(m_model->columnMap(), settings);
    if (m_fitted) // else the next window finds out by itself
        m_chart->saveContext(settings);
}
}
