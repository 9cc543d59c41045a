// SPDX-License-Identifier: LGPL-2.0-or-later
// People, material and what others have booked of them
#pragma once

#include "ObjectCmd.h"
#include "Resource.h"
#include "ResourceGroup.h"

namespace Mondrel
{
class MONDRELKERNEL_EXPORT AddResourceGroupCmd : public ObjectCmd<ResourceGroup>
{
public:
    AddResourceGroupCmd(Project *project, ResourceGroup *group, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    Project *m_project;
};

/// With its resources and all that refers to them.
class MONDRELKERNEL_EXPORT RemoveResourceGroupCmd : public ObjectCmd<ResourceGroup>
{
public:
    RemoveResourceGroupCmd(Project *project, ResourceGroup *group, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;
    void collectUses(MacroCommand &uses) override;

private:
    Project *m_project;
    int m_index = -1;
};

class MONDRELKERNEL_EXPORT AddResourceCmd : public ObjectCmd<Resource>
{
public:
    AddResourceCmd(ResourceGroup *group, Resource *resource, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;

private:
    ResourceGroup *m_group;
};

/// With its requests and memberships. Its appointments are hidden while it is away.
class MONDRELKERNEL_EXPORT RemoveResourceCmd : public ObjectCmd<Resource>
{
public:
    RemoveResourceCmd(ResourceGroup *group, Resource *resource, const QString &text = QString());

protected:
    bool insert() override;
    bool take() override;
    void collectUses(MacroCommand &uses) override;

private:
    ResourceGroup *m_group;
    int m_index = -1;
};

/// Does nothing where the member is a team itself.
class MONDRELKERNEL_EXPORT AddResourceTeamCmd : public NamedCommand
{
public:
    AddResourceTeamCmd(Resource *team, const QString &memberId, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Resource *m_team;
    QString m_memberId;
    QStringList m_former;
};

class MONDRELKERNEL_EXPORT RemoveResourceTeamCmd : public NamedCommand
{
public:
    RemoveResourceTeamCmd(Resource *team, const QString &memberId, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Resource *m_team;
    QString m_memberId;
    QStringList m_former;
};

class MONDRELKERNEL_EXPORT ModifyResourceCalendarCmd : public NamedCommand
{
public:
    ModifyResourceCalendarCmd(Resource *resource, Calendar *calendar, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Resource *m_resource;
    Calendar *m_calendar; ///< The one that isn't set at the moment.
};

/// Another project needs the resource.
class MONDRELKERNEL_EXPORT AddExternalAppointmentCmd : public NamedCommand
{
public:
    AddExternalAppointmentCmd(Resource *resource, const QString &projectId, const QString &projectName,
                              const DateTime &start, const DateTime &end, double load, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Resource *m_resource;
    QString m_projectId, m_projectName;
    AppointmentInterval m_interval;
    ExternalBooking m_former;
};

class MONDRELKERNEL_EXPORT ClearExternalAppointmentCmd : public NamedCommand
{
public:
    ClearExternalAppointmentCmd(Resource *resource, const QString &projectId, const QString &text = QString());

    void execute() override;
    void unexecute() override;

private:
    Resource *m_resource;
    QString m_projectId;
    ExternalBooking m_former;
};

/// Of all resources and all other projects.
class MONDRELKERNEL_EXPORT ClearAllExternalAppointmentsCmd : public MacroCommand
{
public:
    explicit ClearAllExternalAppointmentsCmd(Project *project, const QString &text = QString());

    void execute() override;

private:
    Project *m_project;
};
}
