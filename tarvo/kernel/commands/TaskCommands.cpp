// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskCommands.h"

#include "NodeSchedule.h"
#include "Project.h"
#include "RelationCommands.h"

#include <QSet>

namespace Mondrel
{
namespace
{
// Commands that add, delete and move tasks in the tree or set their times, and can take that back.
// Adding and deleting supply the insert() and take() steps of ObjectCmd. Moving goes through
// NodeMoveCmd::execute(), which asks the virtual target() for a place, takes out the relations
// that the new place rules out and remembers the old place for undo. Places are looked up while a
// command runs, so undo has to go in reverse order. The helper here lists a node and then those
// below it: its loop reads the count anew while the list grows.
QList<Node *> withAllBelow(Node *node)
{
    QList<Node *> nodes{node};
    for (int i = 0; i < nodes.count(); ++i)
        nodes += nodes.at(i)->childNodes();
    return nodes;
}
}

// In and out

TaskAddCmd::TaskAddCmd(Project *project, Node *task, Node *after, const QString &text)
    : TaskAddCmd(project, task, nullptr, after == project ? nullptr : after, text)
{
}

TaskAddCmd::TaskAddCmd(Project *project, Node *task, Node *parent, Node *after, const QString &text)
    : ObjectCmd(task, Adds, text)
    , m_project(project)
    , m_parent(parent)
    , m_after(after)
{
}

bool TaskAddCmd::insert()
{
    Node *const parent = m_after ? m_after->parentNode() : (m_parent ? m_parent : m_project);
    // Looked up at each insert, so a redo lands behind `after` wherever that is by then. With
    // `after` at index 2 the task gets index 3; without it, -1 puts the task last.
    m_project->addTask(m_object, parent, m_after ? parent->indexOf(m_after) + 1 : -1);
    return true;
}

bool TaskAddCmd::take()
{
    m_project->takeTask(m_object);
    return true;
}

SubtaskAddCmd::SubtaskAddCmd(Project *project, Node *task, Node *parent, const QString &text)
    : TaskAddCmd(project, task, parent, nullptr, text)
{
}

NodeDeleteCmd::NodeDeleteCmd(Node *node, const QString &text)
    : ObjectCmd(node, Removes, text)
{
}

bool NodeDeleteCmd::insert()
{
    m_project->addTask(m_object, m_parent, m_index);
    return true;
}

bool NodeDeleteCmd::take()
{
    if (!m_object->isInProject() || !m_object->parentNode())
        return false;
    // Noted before the node leaves the tree: insert() needs project, parent and index to put it
    // back.
    m_project = m_object->projectNode();
    m_parent = m_object->parentNode();
    m_index = m_parent->indexOf(m_object);
    m_project->takeTask(m_object);
    return true;
}

void NodeDeleteCmd::collectUses(MacroCommand &uses)
{
    if (!m_object->isInProject())
        return;
    QSet<Relation *> relations;
    const auto nodes = withAllBelow(m_object);
    for (const Node *node : nodes) {
        const auto own = node->dependParentNodes() + node->dependChildNodes();
        for (Relation *relation : own) {
            // A relation between two nodes of the branch turns up twice, once from either end, but
            // may get just one delete command.
            if (relations.contains(relation))
                continue;
            relations.insert(relation);
            uses.addCommand(new DeleteRelationCmd(m_object->projectNode(), relation));
        }
    }
}

// From place to place

NodeMoveCmd::NodeMoveCmd(Node *node, Node *newParent, int index, const QString &text)
    : NamedCommand(text)
    , m_node(node)
    , m_target{newParent, index}
{
}

NodeMoveCmd::Place NodeMoveCmd::target() const
{
    // Below itself or one of its own subtasks, the node would cut its branch off from the tree. An
    // empty Place makes execute() do nothing.
    const bool possible = m_node->isInProject() && m_target.parent != m_node && !m_target.parent->isChildOf(m_node);
    return possible ? m_target : Place();
}

void NodeMoveCmd::execute()
{
    const Place target = this->target();
    if (!target.parent)
        return;
    m_former = {m_node->parentNode(), m_node->parentNode()->indexOf(m_node)};

    Project *const project = m_node->projectNode();
    // Collected before the first move and kept, so that a redo runs the same commands instead of
    // adding them again.
    if (m_relations.isEmpty()) {
        // True for the new parent and the summary tasks above it. If X moves into B, which lies in
        // A, relations of X's branch with A and B go, but those with other tasks in B stay.
        const auto isAround = [&target](const Node *node) { return node == target.parent || target.parent->isChildOf(node); };
        const auto nodes = withAllBelow(m_node);
        for (const Node *node : nodes) {
            const auto predecessors = node->dependParentNodes();
            for (Relation *relation : predecessors) {
                if (isAround(relation->parent()))
                    m_relations.addCommand(new DeleteRelationCmd(project, relation));
            }
            const auto successors = node->dependChildNodes();
            for (Relation *relation : successors) {
                if (isAround(relation->child()))
                    m_relations.addCommand(new DeleteRelationCmd(project, relation));
            }
        }
    }
    // Relations go before the node moves in, and undo brings them back after it has moved out, so
    // at no time does a task depend on a summary task around it.
    m_relations.redo();
    project->moveTask(m_node, target.parent, target.index);
}

void NodeMoveCmd::unexecute()
{
    if (!m_former.parent)
        return;
    m_node->projectNode()->moveTask(m_node, m_former.parent, m_former.index);
    m_relations.undo();
    // Marks the node as not moved, so a second unexecute() does nothing.
    m_former = Place();
}

NodeIndentCmd::NodeIndentCmd(Node *node, const QString &text)
    : NodeMoveCmd(node, nullptr, -1, text)
{
}

NodeMoveCmd::Place NodeIndentCmd::target() const
{
    const Project *project = m_node->projectNode();
    if (!project || !project->canIndentTask(m_node))
        return {};
    const Node *parent = m_node->parentNode();
    // The sibling just before becomes the parent. canIndentTask() has to have ruled out a first
    // child, as index 0 would ask for child -1.
    return {parent->childNode(parent->indexOf(m_node) - 1), -1};
}

NodeUnindentCmd::NodeUnindentCmd(Node *node, const QString &text)
    : NodeMoveCmd(node, nullptr, -1, text)
{
}

NodeMoveCmd::Place NodeUnindentCmd::target() const
{
    const Project *project = m_node->projectNode();
    if (!project || !project->canUnindentTask(m_node))
        return {};
    Node *const parent = m_node->parentNode()->parentNode();
    // With the summary task at index 1 among its siblings, the node gets index 2.
    return {parent, parent->indexOf(m_node->parentNode()) + 1};
}

NodeMoveUpCmd::NodeMoveUpCmd(Node *node, const QString &text)
    : NodeMoveCmd(node, nullptr, -1, text)
{
}

NodeMoveCmd::Place NodeMoveUpCmd::target() const
{
    const Project *project = m_node->projectNode();
    if (!project || !project->canMoveTaskUp(m_node))
        return {};
    return {m_node->parentNode(), m_node->parentNode()->indexOf(m_node) - 1};
}

NodeMoveDownCmd::NodeMoveDownCmd(Node *node, const QString &text)
    : NodeMoveCmd(node, nullptr, -1, text)
{
}

NodeMoveCmd::Place NodeMoveDownCmd::target() const
{
    const Project *project = m_node->projectNode();
    if (!project || !project->canMoveTaskDown(m_node))
        return {};
    // The index is the one after the move: in A, B, C, moving B from 1 to 2 gives A, C, B.
    return {m_node->parentNode(), m_node->parentNode()->indexOf(m_node) + 1};
}

// Times of the current schedule

NodeModifyTimeCmd::NodeModifyTimeCmd(Node *node, Getter getter, Setter setter, const DateTime &time, const QString &text)
    : NamedCommand(text)
    , m_node(node)
    , m_getter(getter)
    , m_setter(setter)
    , m_time(time)
{
}

void NodeModifyTimeCmd::execute()
{
    // Chosen once and kept, so undo and redo reach the same schedule even if another has become
    // current since.
    if (m_schedule == ScheduleId::None && m_node->currentSchedule())
        m_schedule = m_node->currentSchedule()->id();
    if (m_schedule == ScheduleId::None)
        return;
    // Swaps the two times, so the next run puts the former one back.
    const DateTime former = (m_node->*m_getter)(m_schedule);
    (m_node->*m_setter)(m_time, m_schedule);
    m_time = former;
}

void NodeModifyTimeCmd::unexecute()
{
    // Undo is the same swap. Without this check, execute() could pick a schedule that became
    // current later and set the time there.
    if (m_schedule != ScheduleId::None)
        execute();
}
}
