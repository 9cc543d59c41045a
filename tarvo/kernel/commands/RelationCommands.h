// SPDX-License-Identifier: LGPL-2.0-or-later
// What waits for what, and who is asked to do it
#pragma once

#include "ObjectCmd.h"
#include "Relation.h"
#include "ResourceRequest.h"
#include "SetValueCmd.h"

namespace Mondrel
{
class Project;

/// Does nothing where the two can't be linked.
class MONDRELKERNEL_EXPORT AddRelationCmd : public ObjectCmd<Relation>
{
public:
    AddRelationCmd(Project *project, Relation *relation, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
};

class MONDRELKERNEL_EXPORT DeleteRelationCmd : public ObjectCmd<Relation>
{
public:
    DeleteRelationCmd(Project *project, Relation *relation, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
};

class ModifyRelationTypeCmd : public SetValueCmd<Relation, int, int>
{
public:
    ModifyRelationTypeCmd(Relation *relation, int type, const QString &text = QString())
        : SetValueCmd(relation, &Relation::type, &Relation::setType, type, text) { }
};

class MONDRELKERNEL_EXPORT AddResourceRequestCmd : public ObjectCmd<ResourceRequest>
{
public:
    AddResourceRequestCmd(Task *task, ResourceRequest *request, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Task *m_task;
};

class MONDRELKERNEL_EXPORT RemoveResourceRequestCmd : public ObjectCmd<ResourceRequest>
{
public:
    RemoveResourceRequestCmd(Task *task, ResourceRequest *request, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Task *m_task;
    int m_index = -1;
};
}
