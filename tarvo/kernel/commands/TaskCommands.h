// SPDX-License-Identifier: LGPL-2.0-or-later
// Tasks enter, leave and move within the tree
#pragma once

#include "ObjectCmd.h"
#include "SetValueCmd.h"
#include "Task.h"

namespace Mondrel
{
class Relation;

class MONDRELKERNEL_EXPORT TaskAddCmd : public ObjectCmd<Node>
{
public:
    /// Behind `after`, or at the end of the project without it.
    TaskAddCmd(Project *project, Node *task, Node *after, const QString &text = QString());

protected:
    TaskAddCmd(Project *project, Node *task, Node *parent, Node *after, const QString &text);
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
    Node *m_parent;
    Node *m_after;
};

class MONDRELKERNEL_EXPORT SubtaskAddCmd : public TaskAddCmd
{
public:
    SubtaskAddCmd(Project *project, Node *task, Node *parent, const QString &text = QString()); ///< As its last one.
};

/// With all below it, and the relations of all these.
class MONDRELKERNEL_EXPORT NodeDeleteCmd : public ObjectCmd<Node>
{
public:
    explicit NodeDeleteCmd(Node *node, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;
    void collectUses(MacroCommand &uses) override;

private:
    Project *m_project = nullptr;
    Node *m_parent = nullptr;
    int m_index = -1;
};

/**
 * To another place in the tree.
 *
 * Nothing can wait for a summary task that it is a part of: relations between
 * the node and those it comes to lie in are taken out, until undo.
 */
class MONDRELKERNEL_EXPORT NodeMoveCmd : public NamedCommand
{
public:
    NodeMoveCmd(Node *node, Node *newParent, int index, const QString &text = QString()); ///< The index it has afterwards.

    void execute() override;
    void unexecute() override;

protected:
    struct Place {
        Node *parent = nullptr;
        int index = -1;
    };
    virtual Place target() const; ///< Without a parent the node stays where it is.

    Node *const m_node;

private:
    Place m_target;
    Place m_former; ///< Without a parent while the node hasn't moved.
    MacroCommand m_relations;
};

/// Becomes the last task of the one before it.
class MONDRELKERNEL_EXPORT NodeIndentCmd : public NodeMoveCmd
{
public:
    explicit NodeIndentCmd(Node *node, const QString &text = QString());

protected:
    Place target() const override;
};

/// Becomes the next one behind its summary task.
class MONDRELKERNEL_EXPORT NodeUnindentCmd : public NodeMoveCmd
{
public:
    explicit NodeUnindentCmd(Node *node, const QString &text = QString());

protected:
    Place target() const override;
};

class MONDRELKERNEL_EXPORT NodeMoveUpCmd : public NodeMoveCmd
{
public:
    explicit NodeMoveUpCmd(Node *node, const QString &text = QString());

protected:
    Place target() const override;
};

class MONDRELKERNEL_EXPORT NodeMoveDownCmd : public NodeMoveCmd
{
public:
    explicit NodeMoveDownCmd(Node *node, const QString &text = QString());

protected:
    Place target() const override;
};

class NodeModifyNameCmd : public SetValueCmd<Node, QString, const QString &>
{
public:
    NodeModifyNameCmd(Node *node, const QString &name, const QString &text = QString())
        : SetValueCmd(node, &Node::name, &Node::setName, name, text) { }
};

class NodeModifyDescriptionCmd : public SetValueCmd<Node, QString, const QString &>
{
public:
    NodeModifyDescriptionCmd(Node *node, const QString &description, const QString &text = QString())
        : SetValueCmd(node, &Node::description, &Node::setDescription, description, text) { }
};

class NodeModifyLeaderCmd : public SetValueCmd<Node, QString, const QString &>
{
public:
    NodeModifyLeaderCmd(Node *node, const QString &leader, const QString &text = QString())
        : SetValueCmd(node, &Node::leader, &Node::setLeader, leader, text) { }
};

/// Sets a time in the schedule that is the current one when the command first runs.
class MONDRELKERNEL_EXPORT NodeModifyTimeCmd : public NamedCommand
{
public:
    void execute() override;
    void unexecute() override;

protected:
    typedef DateTime (Node::*Getter)(long schedule) const;
    typedef void (Node::*Setter)(const DateTime &time, long schedule);
    NodeModifyTimeCmd(Node *node, Getter getter, Setter setter, const DateTime &time, const QString &text);

private:
    Node *m_node;
    Getter m_getter;
    Setter m_setter;
    DateTime m_time; ///< The one that isn't set at the moment.
    long m_schedule = ScheduleId::None;
};

class NodeModifyStartTimeCmd : public NodeModifyTimeCmd
{
public:
    NodeModifyStartTimeCmd(Node *node, const DateTime &time, const QString &text = QString())
        : NodeModifyTimeCmd(node, &Node::startTime, &Node::setStartTime, time, text) { }
};

class NodeModifyEndTimeCmd : public NodeModifyTimeCmd
{
public:
    NodeModifyEndTimeCmd(Node *node, const DateTime &time, const QString &text = QString())
        : NodeModifyTimeCmd(node, &Node::endTime, &Node::setEndTime, time, text) { }
};
}
