// SPDX-License-Identifier: LGPL-2.0-or-later
// What scripts find and create in a project.
#include "ScriptProject.h"

#include "AccountCommands.h"
#include "Project.h"
#include "ResourceCommands.h"
#include "Task.h"
#include "TaskCommands.h"

#include <KLocalizedString>

namespace Scripting
{
// Finds, counts and creates the things in a project and hands them to scripts as wrapper objects.
// Results pass through objectFor(), which keeps one wrapper for each kernel object in m_objects;
// arguments go the other way through kernelOf(), or through groupFor() and calendarFor(), which
// match by id. A new thing is first put into the project, by a command or through the calendar
// model, and then wrapped. The kernel project may be gone while a script still holds this object,
// so kernel() is tested first, directly or in a helper, and the answer is then null, 0 or empty.
bool Project::isInProject(const Mondrel::Node *node) const
{
    return node && (node == kernel() || (node->isInProject() && node->projectNode() == kernel()));
}

// The separate test of project() matters when both sides are null: a resource without a project
// would otherwise equal a deleted kernel project and count as being in it. Groups and calendars
// need the same test.
bool Project::isInProject(const Mondrel::Resource *resource) const
{
    return resource && resource->project() && resource->project() == kernel();
}

bool Project::isInProject(const Mondrel::ResourceGroup *group) const
{
    return group && group->project() && group->project() == kernel();
}

bool Project::isInProject(const Mondrel::Calendar *calendar) const
{
    return calendar && calendar->project() && calendar->project() == kernel();
}

// An account knows its project only through its list. The address of a reference is not null, so a
// deleted kernel project cannot match here.
bool Project::isInProject(const Mondrel::Account *account) const
{
    return account && account->list() && &account->list()->project() == kernel();
}

template<class Object, class Kernel>
QObject *Project::objectFor(Kernel *kernel)
{
    if (!kernel)
        return nullptr;
    QPointer<QObject> &object = m_objects[kernel];
    // The pointer is null on the first request and also after a script has deleted the wrapper;
    // both times a new one is made, as a child of this project.
    if (!object) {
        object = new Object(this, kernel, this);
        // The key is an address, which a later object may get again. If the entry stayed, that
        // object would receive the old wrapper, whose kernel() is null. Removing the entry does
        // not delete the wrapper, which a script may still hold.
        connect(kernel, &QObject::destroyed, this, [this](QObject *gone) { m_objects.remove(gone); });
    }
    return object;
}

/// Null unless the object is one of this project, and still in it.
template<class Object>
auto Project::kernelOf(QObject *object) const
{
    // The project object passes as a Node too: it is its own owner, and isInProject() accepts the
    // kernel project.
    const auto *known = qobject_cast<Object *>(object);
    return known && known->owner() == this && isInProject(known->kernel()) ? known->kernel() : nullptr;
}

// The project is its own wrapper, so scripts do not get a second object for it. The test for null
// keeps a null node from matching a deleted kernel project.
QObject *Project::nodeObject(Mondrel::Node *node)
{
    return node && node == kernel() ? this : objectFor<Node>(node);
}

QObject *Project::resourceGroupObject(Mondrel::ResourceGroup *group)
{
    return objectFor<ResourceGroup>(group);
}

QObject *Project::resourceObject(Mondrel::Resource *resource)
{
    return objectFor<Resource>(resource);
}

QObject *Project::calendarObject(Mondrel::Calendar *calendar)
{
    return objectFor<Calendar>(calendar);
}

QObject *Project::scheduleObject(Mondrel::ScheduleManager *manager)
{
    return objectFor<Schedule>(manager);
}

QObject *Project::accountObject(Mondrel::Account *account)
{
    return objectFor<Account>(account);
}

// ---- Schedules

int Project::scheduleCount()
{
    return kernel() ? kernelProject()->scheduleManagers().count() : 0;
}

QObject *Project::scheduleAt(int index)
{
    // An index out of range, such as 3 among three schedules, gives a null manager and so a null
    // object.
    return kernel() ? scheduleObject(kernelProject()->scheduleManagers().value(index)) : nullptr;
}

// ---- Tasks

QObject *Project::findTask(const QString &id)
{
    return kernel() ? nodeObject(kernelProject()->findNode(id)) : nullptr;
}

/// The original may be of any project; parent and neighbour must be in this one.
QObject *Project::createTask(QObject *copy, QObject *parent, QObject *after)
{
    Mondrel::Node *const parentNode = kernelOf<Node>(parent);
    Mondrel::Node *const afterNode = kernelOf<Node>(after);
    // No parent and no neighbour is fine, but one that was given and is not accepted stops the
    // call before a task is created.
    if (!kernel() || (parent && !parentNode) || (after && !afterNode))
        return nullptr;
    const auto *const original = qobject_cast<Node *>(copy);
    // Only tasks can be copied; a project object or a wrapper whose task is gone leaves this null.
    const auto *const originalTask = original ? qobject_cast<Mondrel::Task *>(original->kernel()) : nullptr;
    if (copy && !originalTask)
        return nullptr;

    Mondrel::Project *const project = kernelProject();
    Mondrel::Task *const task = originalTask ? project->createTask(*originalTask) : project->createTask();
    const QString text = i18nc("(qtundo_format)", "Add task");
    // The parent decides the place when both are given.
    if (parentNode)
        addCommand(new Mondrel::SubtaskAddCmd(project, task, parentNode, text));
    else
        addCommand(new Mondrel::TaskAddCmd(project, task, afterNode, text));
    return nodeObject(task);
}

QObject *Project::createTask(QObject *parent, QObject *after)
{
    return createTask(nullptr, parent, after);
}

// ---- Resources

int Project::resourceGroupCount()
{
    return kernel() ? kernelProject()->resourceGroupCount() : 0;
}

QObject *Project::resourceGroupAt(int index)
{
    return kernel() ? resourceGroupObject(kernelProject()->resourceGroupAt(index)) : nullptr;
}

QObject *Project::findResourceGroup(const QString &id)
{
    return kernel() ? resourceGroupObject(kernelProject()->findResourceGroup(id)) : nullptr;
}

QObject *Project::createResourceGroup(QObject *group)
{
    const auto *const original = qobject_cast<ResourceGroup *>(group);
    // Null or an object of another type asks for an empty group.
    if (!original)
        return createResourceGroup();
    // A copy keeps its id, so a group whose id is already here is refused.
    if (!kernel() || !original->kernel() || kernelProject()->findResourceGroup(original->kernel()->id()))
        return nullptr;
    auto *const copy = new Mondrel::ResourceGroup(original->kernel());
    addCommand(new Mondrel::AddResourceGroupCmd(kernelProject(), copy, i18nc("(qtundo_format)", "Add resource group")));
    return resourceGroupObject(copy);
}

QObject *Project::createResourceGroup()
{
    if (!kernel())
        return nullptr;
    auto *const group = new Mondrel::ResourceGroup;
    addCommand(new Mondrel::AddResourceGroupCmd(kernelProject(), group, i18nc("(qtundo_format)", "Add resource group")));
    return resourceGroupObject(group);
}

QObject *Project::findResource(const QString &id)
{
    return kernel() ? resourceObject(kernelProject()->findResource(id)) : nullptr;
}

/// Ours with the same id: scripts hand in groups and calendars of the project they copy from.
Mondrel::ResourceGroup *Project::groupFor(QObject *object) const
{
    // Unlike kernelOf(), this does not compare owners: a group "g1" of another project stands for
    // the group "g1" here.
    const auto *const group = qobject_cast<ResourceGroup *>(object);
    return kernel() && group && group->kernel() ? kernelProject()->findResourceGroup(group->kernel()->id()) : nullptr;
}

Mondrel::Calendar *Project::calendarFor(QObject *object) const
{
    const auto *const calendar = qobject_cast<Calendar *>(object);
    return kernel() && calendar && calendar->kernel() ? kernelProject()->calendar(calendar->kernel()->id()) : nullptr;
}

QObject *Project::createResource(QObject *group, QObject *resource)
{
    const auto *const original = qobject_cast<Resource *>(resource);
    if (!original)
        return createResource(group);
    Mondrel::ResourceGroup *const target = groupFor(group);
    // The group has to be here before its resources, so a script that copies a project creates the
    // groups first. Without a match, or if the resource's id is taken, nothing is created.
    if (!target || !original->kernel() || kernelProject()->findResource(original->kernel()->id()))
        return nullptr;
    auto *const copy = kernelProject()->createResource(*original->kernel());
    addCommand(new Mondrel::AddResourceCmd(target, copy, i18nc("(qtundo_format)", "Add resource")));
    return resourceObject(copy);
}

QObject *Project::createResource(QObject *group)
{
    Mondrel::ResourceGroup *const target = groupFor(group);
    if (!target)
        return nullptr;
    auto *const resource = new Mondrel::Resource;
    addCommand(new Mondrel::AddResourceCmd(target, resource, i18nc("(qtundo_format)", "Add resource")));
    return resourceObject(resource);
}

// ---- Bookings by other projects

void Project::addExternalAppointment(QObject *resource, const QVariant &id, const QString &name, const QVariantList &lst)
{
    Mondrel::Resource *const booked = kernelOf<Resource>(resource);
    const auto start = Mondrel::DateTime::fromString(lst.value(0).toString());
    const auto end = Mondrel::DateTime::fromString(lst.value(1).toString());
    // value() gives an invalid QVariant for a missing entry, so short lists get this far without
    // harm. at(2) needs the count tested first; a list of only start and end is ignored.
    if (booked && lst.count() >= 3 && start.isValid() && end.isValid())
        addCommand(new Mondrel::AddExternalAppointmentCmd(booked, id.toString(), name, start, end, lst.at(2).toDouble(),
                                                          i18nc("(qtundofrmat)", "Add external appointment")));
}

void Project::clearExternalAppointments(QObject *resource, const QString &id)
{
    if (Mondrel::Resource *const booked = kernelOf<Resource>(resource))
        addCommand(new Mondrel::ClearExternalAppointmentCmd(booked, id, i18nc("(qtundofrmat)", "Clear external appointments")));
}

void Project::clearExternalAppointments(const QString &id)
{
    const QList<Mondrel::Resource *> resources = kernel() ? kernelProject()->resourceList() : QList<Mondrel::Resource *>();
    // Adds one command for each resource, whether or not it has bookings under this id.
    for (Mondrel::Resource *resource : resources)
        addCommand(new Mondrel::ClearExternalAppointmentCmd(resource, id, i18nc("(qtundo_format)", "Clear external appointments")));
}

void Project::clearExternalAppointments()
{
    if (kernel())
        addCommand(new Mondrel::ClearAllExternalAppointmentsCmd(kernelProject(), i18nc("(qtundo_format)", "Clear all external appointments")));
}

QVariantList Project::externalProjects()
{
    QVariantList result;
    const QMap<QString, QString> projects = kernel() ? kernelProject()->externalProjects() : QMap<QString, QString>();
    for (auto project = projects.begin(); project != projects.end(); ++project)
        result.append(QVariant(QVariantList{project.key(), project.value()}));
    return result;
}

// ---- Calendars

QObject *Project::defaultCalendar()
{
    return kernel() ? calendarObject(kernelProject()->defaultCalendar()) : nullptr;
}

void Project::setDefaultCalendar(QObject *calendar)
{
    // The default calendar is set by checking its name cell. setData() would take a task or an
    // account too, hence the test of the type; it also turns away calendars of other projects.
    if (qobject_cast<Calendar *>(calendar))
        setData(calendar, QStringLiteral("Name"), Qt::Checked, QStringLiteral("CheckStateRole"));
}

int Project::calendarCount()
{
    return kernel() ? kernelProject()->calendarCount() : 0;
}

QObject *Project::calendarAt(int index)
{
    return kernel() ? calendarObject(kernelProject()->calendarAt(index)) : nullptr;
}

QObject *Project::findCalendar(const QString &id)
{
    return kernel() ? calendarObject(kernelProject()->calendar(id)) : nullptr;
}

QObject *Project::createCalendar(QObject *calendar, QObject *parent)
{
    if (!calendar)
        return createCalendar(parent);
    const auto *const original = qobject_cast<Calendar *>(calendar);
    // An object of the wrong type gives null here, whereas groups and resources are then created
    // empty. calendarFor() finds a calendar with the same id, which rules out a second copy.
    if (!kernel() || !original || !original->kernel() || calendarFor(calendar))
        return nullptr;
    auto *const copy = new Mondrel::Calendar;
    copy->copy(*original->kernel());
    // Later calls recognise the copy by this id, both to refuse another one and to find it as a
    // parent.
    copy->setId(original->kernel()->id());
    // The parent is matched by id as well, so parents have to be copied before their children; one
    // that is not found counts as none.
    m_calendars.insertCalendar(copy, -1, calendarFor(parent));
    return calendarObject(copy);
}

QObject *Project::createCalendar(QObject *parent)
{
    if (!kernel())
        return nullptr;
    auto *const calendar = new Mondrel::Calendar;
    m_calendars.insertCalendar(calendar, -1, calendarFor(parent));
    return calendarObject(calendar);
}

// ---- Accounts

int Project::accountCount()
{
    return kernel() ? kernelProject()->accounts().accountCount() : 0;
}

QObject *Project::accountAt(int index)
{
    return kernel() ? accountObject(kernelProject()->accounts().accountAt(index)) : nullptr;
}

QObject *Project::findAccount(const QString &id)
{
    return kernel() ? accountObject(kernelProject()->accounts().findAccount(id)) : nullptr;
}

QObject *Project::createAccount(QObject *parent)
{
    if (!kernel())
        return nullptr;
    auto *const account = new Mondrel::Account;
    // A parent that is not an account in this project is passed on as null, just as if none had
    // been given.
    addCommand(new Mondrel::AddAccountCmd(kernelProject(), account, kernelOf<Account>(parent), -1));
    return accountObject(account);
}
}
