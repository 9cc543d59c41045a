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
#include <QSplitter>
#include <QTabWidget>
#include <QVBoxLayout>

namespace Mondrel
{
ScheduleHandlerView::ScheduleHandlerView(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
    , m_editor(new ScheduleEditor(part, document, nullptr))
{
    auto *tabs = new QTabWidget;
    tabs->setDocumentMode(true);
    tabs->addTab(createLog(), i18n("Scheduling Log"));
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
    connect(m_editor, &ScheduleEditor::scheduleSelected, &m_log, &ScheduleLogItemModel::setManager);
    connect(this, &ScheduleHandlerView::currentScheduleManagerChanged, &m_nodes, &NodeItemModel::setScheduleManager);
    connect(this, &ScheduleHandlerView::currentScheduleManagerChanged, m_tasks, &TreeViewBase::fitColumns); // dates are longer than nothing
}

QWidget *ScheduleHandlerView::createLog()
{
    m_logView = new TreeViewBase;
    m_logView->setModel(&m_log);
    m_logView->setRootIsDecorated(false);
    m_logView->setColumnWidth(ScheduleLogItemModel::Name, 200);
    connect(m_logView, &QTreeView::activated, this, [this](const QModelIndex &index) {
        const QString id = index.data(Role::Object).toString();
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

void ScheduleHandlerView::updateModels()
{
    m_log.setProject(project());
    m_log.setManager(project() ? m_editor->selectedManager() : nullptr);
    m_nodes.setProject(project());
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
