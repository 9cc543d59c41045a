// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ScriptObjects.h"

#include "Accounts.h"
#include "MacroCommand.h"
#include "MainSchedule.h"
#include "Project.h"
#include "ResourceCommands.h"
#include "ScriptProject.h"

#include <KLocalizedString>

namespace Scripting
{
namespace
{
// Wraps nodes, resources, groups, accounts, calendars and schedules for scripts, and turns their
// figures into plain maps and lists. The getters ask kernel() for the wrapped object and give an
// empty value, 0 or null when there is none. Planned figures of nodes and accounts also require
// that the object still belongs to the project, which isInProject() of the owner decides. Related
// objects are fetched through the owner, and changes are handed to it too.
QVariant toScript(const Mondrel::EffortCostMap &days)
{
    QVariantMap result;
    // The ISO date is the key and the value a pair of hours and cost: 8 hours that cost 400 become
    // [8, 400].
    for (auto day = days.begin(); day != days.end(); ++day)
        result.insert(day.key().toString(Qt::ISODate), QVariantList{day->effort.toDouble(Mondrel::Duration::Unit_Hour), day->cost});
    return result;
}

QVariantList toScript(const Mondrel::AppointmentIntervals &intervals)
{
    QVariantList result;
    for (const Mondrel::AppointmentInterval &interval : intervals.list()) {
        const QVariantList entry{interval.startTime().toEnglish(), interval.endTime().toEnglish(), interval.load()};
        // Wrapped in a QVariant, because appending the list itself would add its three elements
        // one by one instead of a nested entry.
        result.append(QVariant(entry));
    }
    return result;
}

// Scripts may leave out a date or pass something that isn't one; both count as today.
QDate dateOrToday(const QVariant &value)
{
    const QDate date = value.toDate();
    return date.isValid() ? date : QDate::currentDate();
}
}

// ---- Node

const Mondrel::Node *Node::planned() const
{
    // Stricter than kernel(): the object may still exist and have a name, yet no longer be part of
    // the project. The callers test the result for null before they use it.
    return owner()->isInProject(kernel()) ? kernel() : nullptr;
}

QObject *Node::project()
{
    return owner();
}

QString Node::name()
{
    return kernel() ? kernel()->name() : QString();
}

QDate Node::startDate()
{
    return planned() ? planned()->startTime().date() : QDate();
}

QDate Node::endDate()
{
    return planned() ? planned()->endTime().date() : QDate();
}

QString Node::id()
{
    return kernel() ? kernel()->id() : QString();
}

QVariant Node::type()
{
    return kernel() ? kernel()->typeToString(false) : QString();
}

int Node::childCount()
{
    return kernel() ? kernel()->numChildren() : 0;
}

QObject *Node::childAt(int index)
{
    return kernel() ? owner()->nodeObject(kernel()->childNode(index)) : nullptr;
}

QObject *Node::parentNode()
{
    // Goes through planned(), as a node outside the project has no parent to show.
    return planned() ? owner()->nodeObject(planned()->parentNode()) : nullptr;
}

QVariant Node::plannedEffortCostPrDay(const QVariant &start, const QVariant &end, const QVariant &schedule)
{
    // A schedule that can't be read as a number becomes 0 in toLongLong().
    return planned() ? toScript(planned()->plannedEffortCostPrDay(dateOrToday(start), dateOrToday(end), schedule.toLongLong())) : QVariantMap();
}

QVariant Node::bcwsPrDay(const QVariant &schedule)
{
    return planned() ? toScript(planned()->bcwsPrDay(schedule.toLongLong())) : QVariantMap();
}

QVariant Node::bcwpPrDay(const QVariant &schedule)
{
    return planned() ? toScript(planned()->bcwpPrDay(schedule.toLongLong())) : QVariantMap();
}

QVariant Node::acwpPrDay(const QVariant &schedule)
{
    return planned() ? toScript(planned()->acwp(schedule.toLongLong())) : QVariantMap();
}

// ---- Resource

QObject *Resource::project()
{
    return owner();
}

QVariant Resource::type()
{
    return kernel() ? kernel()->typeToString(false) : QString();
}

QString Resource::id()
{
    return kernel() ? kernel()->id() : QString();
}

QVariantList Resource::appointmentIntervals(qlonglong schedule)
{
    // Appointments of a schedule need a resource in the project, while the external ones below
    // need only the resource itself.
    return owner()->isInProject(kernel()) ? toScript(kernel()->appointmentIntervals(schedule)) : QVariantList();
}

QVariantList Resource::externalAppointments()
{
    return kernel() ? toScript(kernel()->externalAppointments()) : QVariantList();
}

void Resource::addExternalAppointment(const QVariant &id, const QString &name, const QVariantList &lst)
{
    owner()->addExternalAppointment(this, id, name, lst);
}

void Resource::clearExternalAppointments(const QString &id)
{
    owner()->clearExternalAppointments(this, id);
}

int Resource::childCount()
{
    // isInProject() has to be false for null, since kernel() is dereferenced right after it.
    // Resources that are not teams have no children.
    const bool team = owner()->isInProject(kernel()) && kernel()->type() == Mondrel::Resource::Type_Team;
    return team ? kernel()->teamMembers().count() : 0;
}

QObject *Resource::childAt(int index)
{
    // The range check also covers a missing kernel and a resource that is no team: childCount() is
    // then 0, so no index passes.
    return index >= 0 && index < childCount() ? owner()->resourceObject(kernel()->teamMembers().at(index)) : nullptr;
}

// Replaces the whole team in one undoable step. The commands are only collected here and take
// effect once the owner receives them.
void Resource::setChildren(const QVariantList &members)
{
    Mondrel::Resource *const team = kernel();
    if (!owner()->isInProject(team) || team->type() != Mondrel::Resource::Type_Team)
        return;
    auto command = std::make_unique<Mondrel::MacroCommand>(i18nc("(qtundo_format)", "Set resource team members"));
    const QStringList former = team->teamMemberIds();
    // Removals come first, so that a member in both lists stays: from A, B to B, C means remove A
    // and B, then add B and C. The other way round, B would be lost.
    for (const QString &id : former)
        command->addCommand(new Mondrel::RemoveResourceTeamCmd(team, id));
    for (const QVariant &member : members) {
        const auto *resource = qobject_cast<Resource *>(member.value<QObject *>());
        // Entries that are no resources, or whose resource is gone, are skipped.
        if (resource && resource->kernel())
            command->addCommand(new Mondrel::AddResourceTeamCmd(team, resource->kernel()->id()));
    }
    // With no former and no new members there is nothing to undo, so no step is added.
    if (!command->isEmpty())
        owner()->addCommand(command.release());
}

// ---- ResourceGroup

QObject *ResourceGroup::project()
{
    return owner();
}

QString ResourceGroup::id()
{
    return kernel() ? kernel()->id() : QString();
}

QString ResourceGroup::type()
{
    return kernel() ? kernel()->typeToString(false) : QString();
}

int ResourceGroup::resourceCount()
{
    return kernel() ? kernel()->numResources() : 0;
}

QObject *ResourceGroup::resourceAt(int index)
{
    return kernel() ? owner()->resourceObject(kernel()->resourceAt(index)) : nullptr;
}

// ---- Account

QObject *Account::project()
{
    return owner();
}

QString Account::name()
{
    return kernel() ? kernel()->name() : QString();
}

int Account::childCount()
{
    return kernel() ? kernel()->childCount() : 0;
}

QObject *Account::childAt(int index)
{
    return kernel() ? owner()->accountObject(kernel()->childAt(index)) : nullptr;
}

QVariant Account::plannedEffortCostPrDay(const QVariant &start, const QVariant &end, const QVariant &schedule)
{
    // Here the result is an invalid QVariant, while the overloads that take only a schedule return
    // an empty map.
    if (!owner()->isInProject(kernel()))
        return QVariant();
    // The period is evaluated by the account list that holds this account, so the account itself
    // is passed along.
    return toScript(kernel()->list()->plannedCost(*kernel(), dateOrToday(start), dateOrToday(end), schedule.toLongLong()));
}

QVariant Account::actualEffortCostPrDay(const QVariant &start, const QVariant &end, const QVariant &schedule)
{
    if (!owner()->isInProject(kernel()))
        return QVariant();
    return toScript(kernel()->list()->actualCost(*kernel(), dateOrToday(start), dateOrToday(end), schedule.toLongLong()));
}

QVariant Account::plannedEffortCostPrDay(const QVariant &schedule)
{
    return owner()->isInProject(kernel()) ? toScript(kernel()->plannedCost(schedule.toLongLong())) : QVariantMap();
}

QVariant Account::actualEffortCostPrDay(const QVariant &schedule)
{
    return owner()->isInProject(kernel()) ? toScript(kernel()->actualCost(schedule.toLongLong())) : QVariantMap();
}

// ---- Calendar

QObject *Calendar::project()
{
    return owner();
}

QString Calendar::id()
{
    return kernel() ? kernel()->id() : QString();
}

QString Calendar::name()
{
    return kernel() ? kernel()->name() : QString();
}

int Calendar::childCount()
{
    return kernel() ? kernel()->childCount() : 0;
}

QObject *Calendar::childAt(int index)
{
    return kernel() ? owner()->calendarObject(kernel()->childAt(index)) : nullptr;
}

// ---- Schedule

qlonglong Schedule::id()
{
    return shownSchedule(kernel());
}

QString Schedule::name()
{
    return kernel() ? kernel()->name() : QString();
}

bool Schedule::isScheduled()
{
    // A manager may have no expected schedule yet, or one without results; neither counts as
    // scheduled.
    return kernel() && kernel()->expected() && !kernel()->expected()->notScheduled();
}

QDate Schedule::startDate()
{
    // isScheduled() also guards the pointers: when it is true, kernel() and expected() are both
    // set.
    return isScheduled() ? kernel()->expected()->startTime().date() : QDate();
}

QDate Schedule::endDate()
{
    return isScheduled() ? kernel()->expected()->endTime().date() : QDate();
}

int Schedule::childCount()
{
    return kernel() ? kernel()->childCount() : 0;
}

QObject *Schedule::childAt(int index)
{
    return kernel() ? owner()->scheduleObject(kernel()->childAt(index)) : nullptr;
}
}
