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
void addNodeChanges(MacroCommand &macro, Node *to, const Node *from)
{
    if (to->name() != from->name())
        macro.addCommand(new NodeModifyNameCmd(to, from->name()));
    if (to->description() != from->description())
        macro.addCommand(new NodeModifyDescriptionCmd(to, from->description()));
    if (to->leader() != from->leader())
        macro.addCommand(new NodeModifyLeaderCmd(to, from->leader()));
}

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

/// What people report is a share of it.
void addEstimateChanges(MacroCommand &macro, Project *project, Estimate *to, const Estimate *from)
{
    const auto take = [&](auto getter, auto setter) {
        if ((to->*getter)() != (from->*getter)())
            macro.addCommand(new SetValueCmd(to, getter, setter, (from->*getter)()));
    };
    take(&Estimate::expectedEstimate, &Estimate::setExpectedEstimate);
    take(&Estimate::unit, &Estimate::setUnit);
    take(&Estimate::type, &Estimate::setType);
    take(&Estimate::optimisticRatio, &Estimate::setOptimisticRatio);
    take(&Estimate::pessimisticRatio, &Estimate::setPessimisticRatio);
    Calendar *const calendar = calendarOf(macro, project, from->calendar());
    if (to->calendar() != calendar)
        macro.addCommand(new SetValueCmd(to, &Estimate::calendar, &Estimate::setCalendar, calendar));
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

/// What tells one calculation from another; without a manager there is none.
QPair<QString, long> scheduleOf(const Project *project)
{
    const ScheduleManager *manager = project->scheduleManagers().value(0);
    return {manager ? manager->managerId() : QString(), manager && manager->expected() ? manager->expected()->id() : ScheduleId::None};
}
}

void WorkPackage::merge(Part &part, const WorkPackage &newer, VyStore *store)
{
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Merge data"));
    addNodeChanges(*macro, node(), newer.node());
    addEstimateChanges(*macro, m_project, node()->estimate(), newer.node()->estimate());
    if (m_project->name() != newer.project()->name())
        macro->addCommand(new NodeModifyNameCmd(m_project, newer.project()->name()));
    if (m_project->leader() != newer.project()->leader())
        macro->addCommand(new NodeModifyLeaderCmd(m_project, newer.project()->leader()));
    Mondrel::WorkPackage *own = &task()->workPackage();
    const Mondrel::WorkPackage &received = newer.task()->workPackage();
    if (own->ownerId().isEmpty() && !received.ownerId().isEmpty()) {
        macro->addCommand(new SetValueCmd(own, &Mondrel::WorkPackage::ownerId, &Mondrel::WorkPackage::setOwnerId, received.ownerId()));
        macro->addCommand(new SetValueCmd(own, &Mondrel::WorkPackage::ownerName, &Mondrel::WorkPackage::setOwnerName, received.ownerName()));
    }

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
        if (!isNew && document->type() == Document::Type_Product)
            continue; // that is the work of whoever has the package
        if (held->sendAs() != document->sendAs())
            macro->addCommand(new DocumentModifySendAsCmd(held, document->sendAs()));
        if (document->isPackaged())
            receiveDocument(held, store);
    }

    if (scheduleOf(m_project) != scheduleOf(newer.project())) {
        addMissingResources(*macro, m_project, newer.project());
        macro->addCommand(new CopySchedulesCmd(*newer.project(), *m_project));
    }
    if (!macro->isEmpty())
        part.addCommand(macro.release());
    else if (!m_newDocuments.isEmpty())
        saveToProjects(part); // nothing but a file is new
}
}
