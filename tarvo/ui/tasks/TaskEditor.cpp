// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskEditor.h"

#include "Project.h"
#include "Relation.h"
#include "Task.h"
#include "TaskModule.h"

#include <KLocalizedString>
#include <QAction>
#include <QFileInfo>
#include <QMenu>
#include <VyAsk.h>

namespace Mondrel
{
// Offers the actions for typing in a plan, but leaves the changes to others: the actions emit
// signals, and the slots connected to them do the work. updateActions() decides what is enabled
// from the project, the write access, the current node and the selected rows. Modules come in
// through setTaskModules(), which fills a menu, and go out through saveModule(), which emits a
// copy of the current task as a project.
TaskEditor::TaskEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : TaskTreePage(part, document, parent)
{
    using Nodes = NodeModel;
    showDoubleTree(&m_nodes, {Nodes::NodeName},
                   {Nodes::NodeAllocation, Nodes::NodeEstimateType, Nodes::NodeEstimate, Nodes::NodeConstraint, Nodes::NodeConstraintStart,
                    Nodes::NodeConstraintEnd, Nodes::NodeResponsible});

    // The two lists sort actions by what they need, and updateActions() goes through them.
    m_alwaysPossible << addViewAction(i18n("Add Task"), QStringLiteral("view-task-add"), [this] { Q_EMIT addTask(); });
    m_needOneTask << addViewAction(i18n("Add Sub-Task"), QStringLiteral("view-task-child-add"), [this] { Q_EMIT addSubtask(); });
    m_alwaysPossible << addViewAction(i18n("Add Milestone"), QStringLiteral("milestone"), [this] { Q_EMIT addMilestone(); });
    m_needOneTask << addViewAction(i18n("Add Sub-Milestone"), QStringLiteral("milestone"), [this] { Q_EMIT addSubMilestone(); });
    m_delete = addViewAction(i18n("Delete Task"), QStringLiteral("edit-delete"), [this] { Q_EMIT deleteTaskList(selectedNodes()); });
    m_indent = addViewAction(i18n("Indent Task"), QStringLiteral("format-indent-more"), [this] { Q_EMIT indentTask(); });
    m_unindent = addViewAction(i18n("Unindent Task"), QStringLiteral("format-indent-less"), [this] { Q_EMIT unindentTask(); });
    m_moveUp = addViewAction(i18n("Move Task Up"), QStringLiteral("arrow-up"), [this] { Q_EMIT moveTaskUp(); });
    m_moveDown = addViewAction(i18n("Move Task Down"), QStringLiteral("arrow-down"), [this] { Q_EMIT moveTaskDown(); });

    // The handler is empty because the entries of its menu do the work.
    m_insertModule = addViewAction(i18n("Insert Task Module"), QStringLiteral("document-import"), [] { });
    m_modules = new QMenu(this);
    m_insertModule->setMenu(m_modules);
    m_needOneTask << addViewAction(i18n("Save Task Module..."), QStringLiteral("document-save-as"), [this] { saveModule(); });
    // Last, since it touches all the actions and the menu.
    updateActions();
}

void TaskEditor::updateActions()
{
    const Project *project = this->project();
    const Node *node = currentNode();
    // Guards the calls through project below, which may be null.
    const bool canWrite = project && isReadWrite();
    for (QAction *action : qAsConst(m_alwaysPossible))
        action->setEnabled(canWrite);
    for (QAction *action : qAsConst(m_needOneTask))
        action->setEnabled(canWrite && node);
    m_insertModule->setEnabled(canWrite && !m_modules->isEmpty());
    // Goes by rows, as several can be deleted at once.
    m_delete->setEnabled(canWrite && !selectedRows().isEmpty());
    m_indent->setEnabled(canWrite && project->canIndentTask(node));
    m_unindent->setEnabled(canWrite && project->canUnindentTask(node));
    m_moveUp->setEnabled(canWrite && project->canMoveTaskUp(node));
    m_moveDown->setEnabled(canWrite && project->canMoveTaskDown(node));
}

void TaskEditor::setTaskModules(const QStringList &files)
{
    // Deletes the old entries too, and their connections with them.
    m_modules->clear();
    for (const QString &file : files) {
        QAction *action = m_modules->addAction(QFileInfo(file).completeBaseName());
        // The file is copied into the lambda, but the place is looked up at the click: after the
        // current node, beneath the same parent, or null for both without one.
        connect(action, &QAction::triggered, this, [this, file] {
            Node *const after = currentNode();
            Q_EMIT insertTaskModule(QUrl::fromLocalFile(file), after ? after->parentNode() : nullptr, after);
        });
    }
    updateActions();
}

void TaskEditor::saveModule()
{
    const Node *node = currentNode();
    if (!node)
        return;
    VyAsk::Question question{VyAsk::Text};
    question.text = i18n("Name of the task module:");
    question.caption = i18n("Save Task Module");
    question.preset = node->name();
    question.parent = this;
    const VyAsk::Answer answer = VyAsk::ask(question);
    // The name becomes a file name, so "Design/Build" turns into "Design-Build"; only blanks count
    // as no name.
    const QString name = answer.text.trimmed().replace(QLatin1Char('/'), QLatin1Char('-'));
    if (answer.button != VyAsk::Ok || name.isEmpty())
        return;
    Project *const module = copyForModule(*project(), *node);
    Q_EMIT saveTaskModule(QUrl::fromLocalFile(name + QStringLiteral(".tarvo")), module);
    // Gives up this method's hold on the copy, so slots have to use it during the signal.
    module->deref();
}
}
