// SPDX-License-Identifier: LGPL-2.0-or-later
// Tasks, their dependencies, and the people who do them
#include "MacroCommand.h"
#include "NodeDialogs.h"
#include "ProgressDialogs.h"
#include "Project.h"
#include "RelationCommands.h"
#include "RelationDialogs.h"
#include "Resource.h"
#include "ResourceCommands.h"
#include "ResourceDialog.h"
#include "ResourceGroup.h"
#include "Task.h"
#include "TaskCommands.h"
#include "TaskDialog.h"
#include "TaskTreePage.h"
#include "ViewBase.h"
#include "mndpart.h"
#include "mndview.h"
#include "mndviewlist.h"
#include "tarvoDbg.h"

#include <KActionCollection>
#include <KLocalizedString>
#include <VyAsk.h>
#include <kdebug.h>

namespace Mondrel
{
// ---- What is selected

Node *View::currentNode() const
{
    const ViewBase *view = currentView();
    if (!view)
        return nullptr;
    // Null only if there is no view. With nothing selected the project stands in, so that a new
    // task still has a place to go; callers that need a real task must check the type or
    // parentNode().
    return view->selectedNodes().isEmpty() ? &getProject() : view->currentNode();
}

Task *View::currentTask() const
{
    const ViewBase *view = currentView();
    // Unlike currentNode(), this doesn't fall back to the project when nothing is selected, and a
    // current node that isn't a Task gives null.
    return view ? qobject_cast<Task *>(view->currentNode()) : nullptr;
}

Resource *View::currentResource() const
{
    const ViewBase *view = currentView();
    return view ? view->currentResource() : nullptr;
}

ResourceGroup *View::currentResourceGroup() const
{
    const ViewBase *view = currentView();
    return view ? view->currentResourceGroup() : nullptr;
}

Calendar *View::currentCalendar() const
{
    const ViewBase *view = currentView();
    return view ? view->currentCalendar() : nullptr;
}

// ---- New tasks

namespace
{
// Wraps a command in a macro just to give it another text in the undo history.
VyUndoCommand *named(const QString &text, VyUndoCommand *command)
{
    auto *macro = new MacroCommand(text);
    macro->addCommand(command);
    return macro;
}

Task *createMilestone(const Project &project)
{
    Task *task = project.createTask(Task()); // the defaults are those of work
    // A milestone is made as a task whose estimate is cleared. slotAddTask() starts from the
    // configured task defaults instead, which would bring an estimate and more with them.
    task->estimate()->clear();
    return task;
}
}

// Opens a dialog that adds this task and selects the task once the command has been handed over;
// after a cancel neither happens. Pages that aren't a TaskTreePage keep their selection. An empty
// build means the dialog's own command, as in openDialog().
void View::openAddDialog(EditingDialog *dialog, const Task *task, const std::function<VyUndoCommand *()> &build)
{
    openDialog(dialog, build, [this, task] {
        if (auto *page = qobject_cast<TaskTreePage *>(currentView()))
            page->selectNode(task); // the next one is added behind it
    });
}

void View::slotAddTask()
{
    Task *task = getProject().createTask(getPart()->config().taskDefaults());
    // currentNode() is read when the dialog is made, so a selection that changes while it is open
    // has no effect on the node passed here.
    openAddDialog(new TaskAddDialog(getProject(), *task, currentNode(), getProject().accounts(), this), task);
}

void View::slotAddSubTask()
{
    Task *task = getProject().createTask(getPart()->config().taskDefaults());
    openAddDialog(new SubTaskAddDialog(getProject(), *task, currentNode(), getProject().accounts(), this), task);
}

void View::slotAddMilestone()
{
    Task *task = createMilestone(getProject());
    auto *dialog = new TaskAddDialog(getProject(), *task, currentNode(), getProject().accounts(), this);
    // The dialog's own command would carry the text for adding a task, so it is wrapped under the
    // milestone's text. The lambda runs on acceptance, while the dialog still exists.
    openAddDialog(dialog, task, [dialog] { return named(i18nc("(qtundo-format)", "Add milestone"), dialog->buildCommand()); });
}

void View::slotAddSubMilestone()
{
    Task *task = createMilestone(getProject());
    auto *dialog = new SubTaskAddDialog(getProject(), *task, currentNode(), getProject().accounts(), this);
    openAddDialog(dialog, task, [dialog] { return named(i18nc("(qtundo-format)", "Add sub-milestone"), dialog->buildCommand()); });
}

// ---- Tasks

void View::slotRenameNode(Node *node, const QString &name)
{
    if (!node)
        return;
    // Stays in use for node types that the switch doesn't list.
    QString text = i18n("Modify name");
    switch (node->type()) {
    case Node::Type_Project:
        text = i18n("Modify project name");
        break;
    case Node::Type_Task:
        text = i18n("Modify task name");
        break;
    case Node::Type_Milestone:
        text = i18n("Modify milestone name");
        break;
    case Node::Type_Summarytask:
        text = i18n("Modify summarytask name");
        break;
    }
    getPart()->addCommand(new NodeModifyNameCmd(node, name, text));
}

void View::slotOpenNode()
{
    slotOpenNode(currentNode());
}

void View::slotOpenNode(Node *node)
{
    // Null for the project, whose case below doesn't use it. The cases that dereference it rely on
    // nodes of those types being Task objects.
    auto *task = qobject_cast<Task *>(node);
    // A null node becomes 0 and so opens nothing; this relies on none of the listed types having
    // that value.
    switch (node ? node->type() : 0) {
    case Node::Type_Project:
        openDialog(new MainProjectDialog(getProject(), this));
        break;
    case Node::Type_Task:
    case Node::Type_Milestone:
        openDialog(new TaskDialog(getProject(), *task, getProject().accounts(), this));
        break;
    case Node::Type_Summarytask:
        openDialog(new SummaryTaskDialog(*task, this));
        break;
    }
}

void View::slotTaskProgress()
{
    Node *node = currentNode();
    auto *task = qobject_cast<Task *>(node);
    // The project and summary tasks have no progress dialog and fall through both branches.
    // updateTaskActions() enables the action for the same two types, so a change here belongs
    // there, too.
    if (node && node->type() == Node::Type_Task) {
        auto *dialog = new TaskProgressDialog(*task, currentScheduleManager(), getProject().standardWorktime(), this);
        dialog->showPeople();
        openDialog(dialog);
    } else if (node && node->type() == Node::Type_Milestone)
        openDialog(new MilestoneProgressDialog(*task, this));
}

void View::slotTaskDescription()
{
    if (Task *task = currentTask())
        openDialog(new TaskDescriptionDialog(*task, false, this));
}

// Asks before a deletion and returns true only for Continue; cancelling leaves the plan as it is.
// The caller composes the text, which may speak of reported work as well as of the schedule.
bool View::mayInvalidateSchedule(const QString &text)
{
    VyAsk::Question question{VyAsk::ContinueCancel};
    question.text = text;
    question.parent = this;
    return VyAsk::ask(question).button == VyAsk::Continue;
}

namespace
{
/// Of these tasks and all below them, as a sentence behind the one about the schedule; empty if nobody has reported any.
QString hoursGoingWith(const QList<Node *> &nodes)
{
    Duration hours;
    // value(0) gives null for an empty list, and then there is no project to search. Otherwise the
    // first node leads to the project, and its nodes are gone through rather than the subtrees of
    // the selection.
    const QList<Node *> all = nodes.value(0) ? nodes.first()->projectNode()->allNodes() : QList<Node *>();
    for (Node *node : all) {
        // A node without a parent is the main project, which the delete slots leave alone; without
        // that check, selecting it would count the hours of the whole plan.
        const auto goesWith = [node](const Node *gone) { return gone && gone->parentNode() && (gone == node || node->isChildOf(gone)); };
        // Asked once per node of the project, so nothing is counted twice. If a summary task and
        // its child with 8 reported hours are both selected, the child matches both but adds 8
        // hours, not 16.
        if (std::any_of(nodes.cbegin(), nodes.cend(), goesWith))
            hours += static_cast<Task *>(node)->completion().actualEffort();
    }
    return hours > Duration() ? i18n("The work that has been reported will be deleted, too: %1", hours.format()) : QString();
}
}

void View::slotDeleteTask()
{
    const QList<Node *> nodes = currentView() ? currentView()->selectedNodes() : QList<Node *>();
    // One task gets the question in the singular. An empty selection goes to the list version,
    // which then finds nothing to ask and nothing to delete.
    if (nodes.count() == 1)
        slotDeleteTask(nodes.first());
    else
        slotDeleteTask(nodes);
}

void View::slotDeleteTask(Node *node)
{
    // Must come first: the lines below use the node, and the main project can't be deleted.
    if (!node || !node->parentNode()) {
        kDebug(tarvoDbg()) << (node ? "Task is main project" : "No current task");
        return;
    }
    const QString scheduled = node->isScheduled() ? i18n("This task has been scheduled. This will invalidate the schedule.") : QString();
    // Either part may be empty. trimmed() takes away the line break that is then left over, and
    // with both empty the question is empty as well, so nobody is asked.
    const QString question = (scheduled + QLatin1Char('\n') + hoursGoingWith({node})).trimmed();
    if (!question.isEmpty() && !mayInvalidateSchedule(question))
        return;
    getPart()->addCommand(new NodeDeleteCmd(node, i18nc("(qtundo-format)", "Delete task")));
}

void View::slotDeleteTask(QList<Node *> nodes)
{
    const bool isScheduled = std::any_of(nodes.cbegin(), nodes.cend(), [](const Node *node) { return node && node->isScheduled(); });
    const QString scheduled = isScheduled ? i18n("A task that has been scheduled will be deleted. This will invalidate the schedule.") : QString();
    const QString question = (scheduled + QLatin1Char('\n') + hoursGoingWith(nodes)).trimmed();
    if (!question.isEmpty() && !mayInvalidateSchedule(question))
        return;

    // One macro, so that a single undo brings back the whole selection. It is held by a unique_ptr
    // until the part gets it, and is freed here if no command was added.
    auto macro = std::make_unique<MacroCommand>(i18ncp("(qtundo-format)", "Delete task", "Delete tasks", nodes.count()));
    for (Node *node : qAsConst(nodes)) {
        // Called only after the null check below. With a summary task, its child and another task
        // selected, the child is skipped and two commands result; a third would delete a node that
        // has already gone with its parent.
        const auto isBelow = [node](const Node *other) { return node->isChildOf(other); }; // it goes with that one
        if (!node || !node->parentNode())
            kDebug(tarvoDbg()) << (node ? "Task is main project" : "No current task");
        else if (std::none_of(nodes.cbegin(), nodes.cend(), isBelow))
            macro->addCommand(new NodeDeleteCmd(node, i18nc("(qtundo-format)", "Delete task")));
    }
    if (!macro->isEmpty())
        getPart()->addCommand(macro.release());
}

/// What the menus of tasks offer, as far as it is possible.
void View::updateTaskActions()
{
    // Pairs the name of each action with the project's test for it. moveCurrentTask() is given the
    // same tests, so that menu and command agree.
    const struct
    {
        const char *name;
        bool (Project::*isPossible)(const Node *) const;
    } moves[] = {
        {"indent_task", &Project::canIndentTask},
        {"unindent_task", &Project::canUnindentTask},
        {"move_task_up", &Project::canMoveTaskUp},
        {"move_task_down", &Project::canMoveTaskDown},
    };
    // With nothing selected this is the project, so the first two actions stay enabled for it,
    // while the moves are ruled out by its missing parent.
    const Node *node = currentNode();
    for (const char *name : {"node_properties", "task_description"})
        actionCollection()->action(QLatin1String(name))->setEnabled(node);
    const bool hasProgress = node && (node->type() == Node::Type_Task || node->type() == Node::Type_Milestone);
    actionCollection()->action(QStringLiteral("task_progress"))->setEnabled(hasProgress);
    actionCollection()->action(QStringLiteral("edit_resource"))->setEnabled(currentResource());
    // The order matters: the node and its parent are checked before the project's test is called
    // through the member pointer.
    for (const auto &move : moves)
        actionCollection()->action(QLatin1String(move.name))->setEnabled(node && node->parentNode() && (getProject().*move.isPossible)(node));
}

template<class Command>
void View::moveCurrentTask(bool (Project::*isPossible)(const Node *) const, const QString &text)
{
    Node *node = currentNode();
    // Tested again although the actions are disabled when a move is impossible: signals of the
    // task editor are connected straight to these slots and don't pass through
    // updateTaskActions().
    if (!node || !node->parentNode() || !(getProject().*isPossible)(node))
        return;
    // Command is one of the four move commands; each is constructed from the node and the undo
    // text.
    getPart()->addCommand(new Command(node, text));
    if (auto *page = qobject_cast<TaskTreePage *>(currentView()))
        page->selectNode(node); // also below a task that had none
}

void View::slotIndentTask()
{
    moveCurrentTask<NodeIndentCmd>(&Project::canIndentTask, i18nc("(qtundo-format)", "Indent task"));
}

void View::slotUnindentTask()
{
    moveCurrentTask<NodeUnindentCmd>(&Project::canUnindentTask, i18nc("(qtundo-format)", "Unindent task"));
}

void View::slotMoveTaskUp()
{
    moveCurrentTask<NodeMoveUpCmd>(&Project::canMoveTaskUp, i18nc("(qtundo-format)", "Move task up"));
}

void View::slotMoveTaskDown()
{
    moveCurrentTask<NodeMoveDownCmd>(&Project::canMoveTaskDown, i18nc("(qtundo-format)", "Move task down"));
}

// ---- Dependencies

namespace
{
bool isRelationType(int type)
{
    // Relies on the enum values from FinishStart to StartStart lying next to each other. A type
    // added outside this range would count as unknown and lead to a dialog.
    return type >= Relation::FinishStart && type <= Relation::StartStart;
}
}

void View::slotAddRelation(Node *predecessor, Node *successor)
{
    // The relation is created without a type here, and the dialog gets it to complete. Nothing
    // reaches the undo history unless the dialog is accepted.
    openDialog(new AddRelationDialog(getProject(), new Relation(predecessor, successor), this));
}

void View::slotAddRelation(Node *predecessor, Node *successor, int type)
{
    // A known type is applied at once, without a dialog. With another value the user is asked,
    // through the overload without a type.
    if (isRelationType(type))
        getPart()->addCommand(new AddRelationCmd(&getProject(), new Relation(predecessor, successor, type), i18nc("(qtundo-format)", "Add task dependency")));
    else
        slotAddRelation(predecessor, successor);
}

void View::slotModifyRelation(Relation *relation)
{
    openDialog(new ModifyRelationDialog(getProject(), relation, this));
}

void View::slotModifyRelation(Relation *relation, int type)
{
    // As when adding: a known type becomes a command directly, others open the dialog.
    if (isRelationType(type))
        getPart()->addCommand(new ModifyRelationTypeCmd(relation, type));
    else
        slotModifyRelation(relation);
}

void View::slotModifyRelation()
{
    const ViewBase *view = currentView();
    if (Relation *relation = view ? view->currentRelation() : nullptr)
        slotModifyRelation(relation);
}

void View::slotDeleteRelation()
{
    const ViewBase *view = currentView();
    if (Relation *relation = view ? view->currentRelation() : nullptr)
        getPart()->addCommand(new DeleteRelationCmd(&getProject(), relation, i18nc("(qtundo-format)", "Delete task dependency")));
}

// ---- People

void View::slotEditResource()
{
    slotEditResource(currentResource());
}

void View::slotEditResource(Resource *resource)
{
    // currentResource() is null without a view or a chosen resource, and the overload without
    // arguments passes that on.
    if (!resource)
        return;
    openDialog(new ResourceDialog(getProject(), resource, this));
}

void View::slotDeleteResource(Resource *resource)
{
    // The command needs the group as well as the resource. No question is asked here;
    // slotDeleteResourceObjects() does that before it calls this.
    getPart()->addCommand(new RemoveResourceCmd(resource->parentGroup(), resource, i18nc("(qtundo-format)", "Delete resource")));
}

void View::slotDeleteResourceGroup(ResourceGroup *group)
{
    getPart()->addCommand(new RemoveResourceGroupCmd(group->project(), group, i18nc("(qtundo-format)", "Delete resourcegroup")));
}

void View::slotDeleteResourceObjects(QObjectList objects)
{
    // The list mixes resources and groups, and qobject_cast tells them apart: the one that doesn't
    // fit is null and skipped.
    const auto isScheduled = [](QObject *object) {
        const auto *resource = qobject_cast<Resource *>(object);
        const auto *group = qobject_cast<ResourceGroup *>(object);
        return (resource && resource->isScheduled()) || (group && group->isScheduled());
    };
    // Asked once for the whole list, before a command exists, so a cancel leaves nothing to undo.
    if (std::any_of(objects.cbegin(), objects.cend(), isScheduled)
        && !mayInvalidateSchedule(i18n("A resource that has been scheduled will be deleted. This will invalidate the schedule.")))
        return;
    // A single object gets its plain command, without a macro around it. An object of another
    // class is ignored.
    if (objects.count() == 1) {
        if (auto *resource = qobject_cast<Resource *>(objects.first()))
            slotDeleteResource(resource);
        else if (auto *group = qobject_cast<ResourceGroup *>(objects.first()))
            slotDeleteResourceGroup(group);
        return;
    }

    // Resources go before groups, so that they return into them.
    auto resources = std::make_unique<MacroCommand>();
    // Sorted into two macros, as the selection may have them in a different order. For a group
    // followed by a resource, the resource's command still runs first.
    auto groups = std::make_unique<MacroCommand>();
    for (QObject *object : qAsConst(objects)) {
        if (auto *resource = qobject_cast<Resource *>(object))
            resources->addCommand(new RemoveResourceCmd(resource->parentGroup(), resource));
        else if (auto *group = qobject_cast<ResourceGroup *>(object))
            groups->addCommand(new RemoveResourceGroupCmd(group->project(), group));
    }
    // Without this, a list with neither kind in it would leave an empty step in the undo history.
    if (resources->isEmpty() && groups->isEmpty())
        return;
    // The mixed text is the default; it is replaced when one kind is missing. Three resources and
    // no group give "Delete resources".
    QString text = i18nc("(qtundo-format)", "Delete resourcegroups and resources");
    if (resources->isEmpty())
        text = i18ncp("(qtundo-format)", "Delete resourcegroup", "Delete resourcegroups", objects.count());
    else if (groups->isEmpty())
        text = i18ncp("(qtundo-format)", "Delete resource", "Delete resources", objects.count());
    // The outer macro makes both one step and fixes their order. One of the two may be empty.
    // release() gives up ownership as each is handed over.
    auto *macro = new MacroCommand(text);
    macro->addCommand(resources.release());
    macro->addCommand(groups.release());
    getPart()->addCommand(macro);
}
}
