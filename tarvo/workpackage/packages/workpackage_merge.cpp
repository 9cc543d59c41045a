// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Calendar.h"
#include "CalendarCommands.h"
#include "CopySchedulesCmd.h"
#include "DocumentCommands.h"
#include "MainSchedule.h"
#include "Project.h"
#include "Resource.h"
#include "ResourceCommands.h"
#include "ResourceGroup.h"
#include "ScheduleManager.h"
#include "SetValueCmd.h"
#include "Task.h"
#include "TaskCommands.h"
#include "part.h"
#include "workpackage.h"

#include <KLocalizedString>

using namespace Mondrel;

namespace MondrelWork
{
namespace
{
Calendar *calendarOf(MacroCommand &macro, Project *to, const Calendar *calendar)
{
    Calendar *there = calendar ? to->calendar(calendar->id()) : nullptr;
    if (there || !calendar)
        return there;
    Calendar *const parent = calendarOf(macro, to, calendar->parentCalendar());
    there = new Calendar;
    there->copy(*calendar);
    there->setId(calendar->id());
    macro.addCommand(new AddCalendarCmd(to, there, -1, parent));
    return there;
}

/// A schedule speaks of people by their ids; those who are new to the task come first.
void addMissingResources(MacroCommand &macro, Project *to, const Project *from)
{
    for (int i = 0; i < from->resourceGroupCount(); ++i) {
        const ResourceGroup *group = from->resourceGroupAt(i);
        ResourceGroup *target = to->findResourceGroup(group->id());
        if (!target) {
            target = new ResourceGroup(group);
            macro.addCommand(new AddResourceGroupCmd(to, target));
        }
        const QList<Resource *> resources = group->resources();
        for (const Resource *resource : resources) {
            if (!to->findResource(resource->id()))
                macro.addCommand(new AddResourceCmd(target, to->createResource(*resource)));
        }
    }
}

/// By whom and when the rest can be done, or a percentage would be the work of people who are away.
void updateHours(MacroCommand &macro, const Project *to, const Project *from)
{
    const auto calendars = to->allCalendars();
    for (Calendar *calendar : calendars) {
        const Calendar *newer = from->calendar(calendar->id());
        if (!newer)
            continue;
        for (int day = 1; day <= 7; ++day) {
            if (calendar->weekday(day) != newer->weekday(day))
                macro.addCommand(new ModifyCalendarWeekdayCmd(calendar, day, newer->weekday(day)));
        }
        const QList<CalendarDay> former = calendar->days(), days = newer->days();
        for (const CalendarDay &day : former) {
            if (!days.contains(day)) // or it follows with other hours
                macro.addCommand(new ModifyCalendarDayCmd(calendar, CalendarDay(day.date(), CalendarDay::Undefined)));
        }
        for (const CalendarDay &day : days) {
            if (!former.contains(day))
                macro.addCommand(new ModifyCalendarDayCmd(calendar, day));
        }
    }
    const QList<Resource *> people = to->resourceList();
    for (Resource *person : people) {
        const Resource *newer = from->findResource(person->id());
        const auto update = [&](auto getter, auto setter) {
            if (newer && (newer->*getter)() != (person->*getter)())
                macro.addCommand(new SetValueCmd(person, getter, setter, (newer->*getter)()));
        };
        update(&Resource::units, &Resource::setUnits);
        update(&Resource::availableFrom, &Resource::setAvailableFrom);
        update(&Resource::availableUntil, &Resource::setAvailableUntil);
    }
}

QMap<QUrl, QString> checksumsAsSent(const Task *task)
{
    const auto log = task->workPackageLog();
    return log.isEmpty() ? QMap<QUrl, QString>() : log.first()->documents();
}

/// What is still like that when the package goes back is nobody's work.
void noteAsSent(MacroCommand &macro, const Task &task, const QMap<QUrl, QString> &received)
{
    const auto log = task.workPackageLog();
    for (Mondrel::WorkPackage *exchanged : log) {
        QMap<QUrl, QString> documents = exchanged->documents();
        for (auto document = received.cbegin(); document != received.cend(); ++document) {
            if (!document->isEmpty())
                documents.insert(document.key(), *document);
        }
        if (documents != exchanged->documents())
            macro.addCommand(new SetValueCmd(exchanged, &Mondrel::WorkPackage::documents, &Mondrel::WorkPackage::setDocuments, documents));
    }
}
}

void WorkPackage::merge(Part &part, const WorkPackage &newer, VyStore *store)
{
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Merge data"));
    if (m_project->name() != newer.project()->name())
        macro->addCommand(new NodeModifyNameCmd(m_project, newer.project()->name()));
    if (m_project->leader() != newer.project()->leader())
        macro->addCommand(new NodeModifyLeaderCmd(m_project, newer.project()->leader()));
    Mondrel::WorkPackage *own = &task()->workPackage();
    const Mondrel::WorkPackage &other = newer.task()->workPackage();
    if (own->ownerId().isEmpty() && !other.ownerId().isEmpty()) {
        macro->addCommand(new SetValueCmd(own, &Mondrel::WorkPackage::ownerId, &Mondrel::WorkPackage::setOwnerId, other.ownerId()));
        macro->addCommand(new SetValueCmd(own, &Mondrel::WorkPackage::ownerName, &Mondrel::WorkPackage::setOwnerName, other.ownerName()));
    }

    QMap<QUrl, QString> received;
    const QList<Document *> documents = newer.node()->documents().documents();
    for (const Document *document : documents) {
        Document *held = node()->documents().findDocument(document->url());
        const bool isNew = !held;
        if (isNew) {
            held = new Document(*document);
            macro->addCommand(new DocumentAddCmd(node()->documents(), held));
        } else if (held->name() != document->name()) {
            macro->addCommand(new DocumentModifyNameCmd(held, document->name()));
        }
        if (!isNew && held->isPackaged() && document->type() == Document::Type_Product)
            continue; // that is the work of whoever has the package
        if (held->sendAs() != document->sendAs())
            macro->addCommand(new DocumentModifySendAsCmd(held, document->sendAs()));
        if (document->isPackaged()) {
            receiveDocument(held, store);
            received.insert(document->url(), checksumsAsSent(newer.task()).value(document->url()));
        }
    }
    noteAsSent(*macro, *task(), received);

    updateHours(*macro, m_project, newer.project());
    auto plan = std::make_unique<CopySchedulesCmd>(*newer.project(), *m_project);
    if (plan->changesSomething()) {
        calendarOf(*macro, m_project, newer.node()->estimate()->calendar());
        addMissingResources(*macro, m_project, newer.project());
        macro->addCommand(plan.release());
    }
    if (!macro->isEmpty())
        part.addCommand(macro.release());
    else if (!m_newDocuments.isEmpty())
        saveToProjects(part); // nothing but a file is new
}
}
