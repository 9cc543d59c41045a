// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RelationCommands.h"

#include "Project.h"
#include "Task.h"

namespace Mondrel
{
AddRelationCmd::AddRelationCmd(Project *project, Relation *relation, const QString &text)
    : ObjectCmd(relation, Adds, text)
    , m_project(project)
{
}

bool AddRelationCmd::insert()
{
    if (!m_project->canLink(m_object->parent(), m_object->child()))
        return false;
    m_project->addRelation(m_object);
    return true;
}

bool AddRelationCmd::take()
{
    m_project->takeRelation(m_object);
    return true;
}

DeleteRelationCmd::DeleteRelationCmd(Project *project, Relation *relation, const QString &text)
    : ObjectCmd(relation, Removes, text)
    , m_project(project)
{
}

bool DeleteRelationCmd::insert()
{
    m_project->addRelation(m_object);
    return true;
}

bool DeleteRelationCmd::take()
{
    if (!m_object->child()->dependParentNodes().contains(m_object))
        return false;
    m_project->takeRelation(m_object);
    return true;
}

AddResourceRequestCmd::AddResourceRequestCmd(Task *task, ResourceRequest *request, const QString &text)
    : ObjectCmd(request, Adds, text)
    , m_task(task)
{
}

bool AddResourceRequestCmd::insert()
{
    m_task->addRequest(m_object);
    return true;
}

bool AddResourceRequestCmd::take()
{
    return m_task->takeRequest(m_object);
}

RemoveResourceRequestCmd::RemoveResourceRequestCmd(Task *task, ResourceRequest *request, const QString &text)
    : ObjectCmd(request, Removes, text)
    , m_task(task)
{
}

bool RemoveResourceRequestCmd::insert()
{
    m_task->addRequest(m_object, m_index);
    return true;
}

bool RemoveResourceRequestCmd::take()
{
    m_index = m_task->resourceRequests(false).indexOf(m_object);
    return m_task->takeRequest(m_object);
}
}
