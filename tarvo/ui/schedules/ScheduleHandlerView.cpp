// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScheduleHandlerView.h"

#include "Project.h"
#include "Resource.h"
#include "ScheduleEditor.h"
#include "ScheduleManager.h"
#include "TreePrintingDialog.h"
#include "TreeViewBase.h"

#include <KLocalizedString>
#include <QAction>
#include <QCheckBox>
#include <QSplitter>
#include <QTabWidget>
#include <QVBoxLayout>

namespace Mondrel
{
// Combines a schedule editor with two tabs that show the log and the tasks of the schedule
// selected in it. The editor's scheduleSelected signal drives showSchedule, which passes the
// schedule to both models. The project and the write permission have to be handed to the editor
// explicitly, and its actions are offered as this view's own. Loading and saving settings is left
// to the editor alone.
ScheduleHandlerView::ScheduleHandlerView(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
    , m_editor(new ScheduleEditor(part, document, nullptr))
{
    m_shownLog.setSourceModel(&m_log);
    m_shownLog.setFilterKeyColumn(ScheduleLogItemModel::Severity);
    // The filter has to see the severity as a number, because the pattern below is built from one.
    m_shownLog.setFilterRole(Qt::EditRole);
    auto *details = new QCheckBox(i18n("Show debug messages"));
    // The pattern accepts a value with some character other than the digit for debug. If that were
    // 0, [^0] would match 1 and 2 but not 0. This needs a single-digit number. An empty pattern
    // lets everything through.
    const auto filter = [this](bool all) { m_shownLog.setFilterRegularExpression(all ? QString() : QStringLiteral("[^%1]").arg(int(Schedule::Log::Type_Debug))); };
    connect(details, &QCheckBox::toggled, this, filter);
    // The box starts unchecked and emits nothing until it is toggled, so the filter is set once by
    // hand.
    filter(false);

    auto *tabs = new QTabWidget;
    tabs->setDocumentMode(true);
    auto *log = new QWidget;
    auto *logLayout = new QVBoxLayout(log);
    logLayout->setContentsMargins(0, 0, 0, 0);
    logLayout->addWidget(createLog());
    logLayout->addWidget(details); // beside the tabs it would cover them on a small screen
    tabs->addTab(log, i18n("Scheduling Log"));
    tabs->addTab(createTasks(), i18n("Scheduled Tasks"));
    auto *splitter = new QSplitter(Qt::Vertical, this);
    splitter->addWidget(m_editor);
    splitter->addWidget(tabs);
    splitter->setSizes({300, 500});
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(splitter);

    const auto actions = m_editor->actionList(QStringLiteral("view_actions"));
    for (QAction *action : actions)
        addAction(QStringLiteral("view_actions"), action);
    const auto viewlistActions = m_editor->viewlistActionList();
    for (QAction *action : viewlistActions)
        addViewlistAction(action);
    connect(m_editor, &ViewBase::optionsModified, this, &ViewBase::optionsModified);
    // The editor already emitted this signal in its own constructor, before anyone listened, so
    // updateModels asks it for the selected schedule. showSchedule needs m_tasks, which
    // createTasks has made by now.
    connect(m_editor, &ScheduleEditor::scheduleSelected, this, &ScheduleHandlerView::showSchedule);
}

QWidget *ScheduleHandlerView::createLog()
{
    m_logView = new TreeViewBase;
    m_logView->setModel(&m_shownLog);
    m_logView->setRootIsDecorated(false);
    m_logView->setColumnWidth(ScheduleLogItemModel::Name, 200);
    connect(m_logView, &QTreeView::activated, this, [this](const QModelIndex &index) {
        const QString id = index.data(Role::Object).toString();
        // A log entry may concern a task or a resource, and the id alone doesn't tell which. Tasks
        // are tried first, and an id found in neither does nothing.
        if (Node *node = project()->findNode(id))
            Q_EMIT editNode(node);
        else if (Resource *resource = project()->findResource(id))
            Q_EMIT editResource(resource);
    });
    return m_logView;
}

QWidget *ScheduleHandlerView::createTasks()
{
    using Nodes = NodeModel;
    setWidePaper();
    m_tasks = new TreeViewBase;
    m_tasks->setModel(&m_nodes);
    m_tasks->setDefaultColumns({Nodes::NodeName, Nodes::NodeStartTime, Nodes::NodeEndTime, Nodes::NodeDuration, Nodes::NodeAssignments,
                                Nodes::NodePositiveFloat, Nodes::NodeCritical, Nodes::NodeErrors});
    m_tasks->setColumnWidth(Nodes::NodeName, 240);
    return m_tasks;
}

void ScheduleHandlerView::setProject(Project *project)
{
    ViewBase::setProject(project);
    m_editor->setProject(project);
}

void ScheduleHandlerView::showSchedule(ScheduleManager *manager)
{
    // Null is passed on as well when no schedule is selected, so both models let go of the former
    // one.
    m_log.setManager(manager);
    m_nodes.setScheduleManager(manager);
    m_tasks->fitColumns(); // dates are longer than nothing
}

void ScheduleHandlerView::updateModels()
{
    m_log.setProject(project());
    m_nodes.setProject(project());
    // The models get their project before the schedule that belongs to it. Without a project the
    // editor isn't asked, and the schedule is null.
    showSchedule(project() ? m_editor->selectedManager() : nullptr);
    m_tasks->expandToDepth(0);
    m_tasks->fitColumns();
}

void ScheduleHandlerView::updateReadWrite(bool readWrite)
{
    ViewBase::updateReadWrite(readWrite);
    m_editor->updateReadWrite(readWrite);
}

VyPrintJob *ScheduleHandlerView::createPrintJob()
{
    // Prints the task table, whatever tab is in front. The wide paper set in createTasks is meant
    // for its columns.
    return new TreePrintingDialog(this, {m_tasks});
}

bool ScheduleHandlerView::loadContext(const VyXmlElement &settings)
{
    return m_editor->loadContext(settings);
}

void ScheduleHandlerView::saveContext(QDomElement &settings) const
{
    m_editor->saveContext(settings);
}
}
