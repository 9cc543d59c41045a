// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskStatusView.h"

#include "Project.h"
#include "Resource.h"
#include "Task.h"

#include <KLocalizedString>
#include <QAction>

namespace Mondrel
{
using Nodes = NodeModel;

namespace
{
/// Those who can be sent the task.
QList<Resource *> peopleOf(const Node *node)
{
    QList<Resource *> people = node->type() == Node::Type_Task ? static_cast<const Task *>(node)->requestedResources() : QList<Resource *>();
    people.erase(std::remove_if(people.begin(), people.end(), [](const Resource *resource) { return resource->type() == Resource::Type_Material; }), people.end());
    return people;
}
}

TaskStatusView::TaskStatusView(VyPart *part, VyDocument *document, QWidget *parent)
    : TaskStatusView(part, document, parent, {})
{
}

TaskStatusView::TaskStatusView(VyPart *part, VyDocument *document, QWidget *parent, const QList<int> &moreColumns)
    : TaskTreePage(part, document, parent)
{
    QList<int> columns{Nodes::NodeStatus, Nodes::NodeCompleted, Nodes::NodeStartTime, Nodes::NodeEndTime};
    const auto reported = Nodes::properties(Nodes::Report);
    for (int column : reported) {
        m_nodes.setReadOnly(column, false);
        if (column != Nodes::NodeCompleted)
            columns << column;
    }
    showDoubleTree(&m_nodes, {Nodes::NodeName}, columns + moreColumns);
}

QString TaskStatusView::popupMenuFor(const QModelIndex &index) const
{
    return index.isValid() ? QStringLiteral("taskstatus_popup") : QString();
}

TaskWorkPackageView::TaskWorkPackageView(VyPart *part, VyDocument *document, QWidget *parent)
    : TaskStatusView(part, document, parent, {Nodes::NodeOwner, Nodes::NodePackageStatus, Nodes::NodePackageTime})
{
    m_mail = addViewAction(i18n("Send Package..."), QStringLiteral("mail-send"), [this] { mailSelected(); });
    m_check = addViewAction(i18n("Check for Packages"), QStringLiteral("mail-receive"), [this] { Q_EMIT checkForWorkPackages(); });
    updateActions();
}

namespace
{
/// A task that nobody is booked for is sent to whoever answers for it.
bool goesToLeader(const Node *node)
{
    return node->type() != Node::Type_Project && !node->numChildren() && peopleOf(node).isEmpty() && !node->leader().isEmpty();
}
}

void TaskWorkPackageView::updateActions()
{
    const auto nodes = selectedNodes();
    const bool hasPeople = std::any_of(nodes.cbegin(), nodes.cend(), [](const Node *node) { return !peopleOf(node).isEmpty() || goesToLeader(node); });
    m_mail->setEnabled(project() && isReadWrite() && hasPeople);
    m_check->setEnabled(project() && isReadWrite());
}

void TaskWorkPackageView::mailSelected()
{
    QList<Resource *> people;
    QHash<Resource *, QList<Node *>> tasks;
    const auto nodes = selectedNodes();
    for (Node *node : nodes) {
        if (goesToLeader(node))
            Q_EMIT mailWorkpackage(node, nullptr);
        const auto doers = peopleOf(node);
        for (Resource *resource : doers) {
            if (!people.contains(resource))
                people << resource;
            tasks[resource] << node;
        }
    }
    for (Resource *resource : qAsConst(people)) {
        QList<Node *> &own = tasks[resource];
        if (own.count() == 1)
            Q_EMIT mailWorkpackage(own.first(), resource);
        else
            Q_EMIT mailWorkpackages(own, resource);
    }
}

TaskView::TaskView(VyPart *part, VyDocument *document, QWidget *parent)
    : TaskTreePage(part, document, parent)
{
    showTree(&m_nodes, {Nodes::NodeName, Nodes::NodeCompleted, Nodes::NodeStatus, Nodes::NodeStartTime, Nodes::NodeEndTime, Nodes::NodeAssignments});
}
}
