// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Allocation.h"

#include "Project.h"
#include "RelationCommands.h"
#include "ResourceCommands.h"
#include "Task.h"

#include <KLocalizedString>
#include <QRegularExpression>

namespace Mondrel
{
namespace
{
struct Share {
    QString name;
    int units;
    Resource *resource = nullptr; ///< Null for somebody new.
};

/// The known name that the text begins with, if it ends there; else all up to the next comma.
QString firstName(const QString &text, const QStringList &knownNames)
{
    static const QRegularExpression end(QStringLiteral("^\\s*(,|\\[|$)"));
    QString longest;
    for (const QString &name : knownNames) {
        if (name.length() > longest.length() && text.startsWith(name, Qt::CaseInsensitive) && end.match(text.mid(name.length())).hasMatch())
            longest = name;
    }
    static const QRegularExpression nameEnd(QStringLiteral("\\s*(,|\\[\\s*\\d+\\s*%?\\s*\\]|$)"));
    return longest.isEmpty() ? text.left(text.indexOf(nameEnd)) : longest;
}

QList<Share> readShares(const QString &text, const QStringList &knownNames)
{
    static const QRegularExpression separators(QStringLiteral("^[\\s,]+"));
    static const QRegularExpression percent(QStringLiteral("^\\s*\\[\\s*(\\d+)\\s*%?\\s*\\]"));
    QList<Share> shares;
    QString rest = QString(text).remove(separators);
    while (!rest.isEmpty()) {
        const QString name = firstName(rest, knownNames);
        rest.remove(0, name.length());
        const QRegularExpressionMatch units = percent.match(rest);
        rest.remove(0, units.capturedLength());
        if (!name.isEmpty())
            shares << Share{name, units.hasMatch() ? qMax(1, units.captured(1).toInt()) : 100};
        else if (!units.hasMatch())
            break;
        rest.remove(separators);
    }
    return shares;
}

Resource *resourceOf(const QString &name, const Task &task)
{
    const auto asked = task.requestedResources();
    const auto resources = task.projectNode()->resourceList();
    Resource *found = nullptr;
    for (Resource *resource : resources) {
        if (nameAmongAll(*resource) == name)
            return resource;
        if (resource->name() == name && (!found || (asked.contains(resource) && !asked.contains(found))))
            found = resource;
    }
    return found;
}

ResourceGroup *groupForNewResources(Project &project, MacroCommand &macro)
{
    const QString name = i18n("Resources");
    for (int i = 0; i < project.resourceGroupCount(); ++i) {
        if (project.resourceGroupAt(i)->name() == name)
            return project.resourceGroupAt(i);
    }
    auto *group = new ResourceGroup;
    group->setName(name);
    macro.addCommand(new AddResourceGroupCmd(&project, group));
    return group;
}
}

QString nameAmongAll(const Resource &resource)
{
    if (!resource.project() || !resource.project()->isNameOfSeveral(resource.name()))
        return resource.name();
    const auto groupOf = [](const Resource &one) { return one.parentGroup() ? one.parentGroup()->name() : QString(); };
    const auto resources = resource.project()->resourceList();
    int before = 0;
    for (const Resource *other : resources) {
        if (other == &resource)
            break;
        before += other->name() == resource.name() && groupOf(*other) == groupOf(resource);
    }
    const QString group = before ? QStringLiteral("%1 %2").arg(groupOf(resource)).arg(before + 1) : groupOf(resource);
    return QStringLiteral("%1 (%2)").arg(resource.name(), group);
}

QString allocationText(const Task &task)
{
    QStringList names;
    const auto requests = task.resourceRequests(false);
    for (const ResourceRequest *request : requests) {
        if (request->resource())
            names << nameAmongAll(*request->resource()) + (request->units() == 100 ? QString() : QStringLiteral(" [%1%]").arg(request->units()));
    }
    return names.join(QStringLiteral(", "));
}

VyUndoCommand *allocationCommand(Task &task, const QString &text, const QString &undoText)
{
    Project *const project = task.projectNode();
    if (!project)
        return nullptr;
    const auto resources = project->resourceList();
    QStringList names;
    for (const Resource *resource : resources)
        names << resource->name() << nameAmongAll(*resource);
    QList<Share> shares = readShares(text, names);
    for (Share &share : shares)
        share.resource = resourceOf(share.name, task);

    auto macro = std::make_unique<MacroCommand>(undoText);
    const auto requests = task.resourceRequests(false);
    for (ResourceRequest *request : requests) {
        const auto share = std::find_if(shares.begin(), shares.end(), [request](const Share &share) {
            return share.resource && share.resource == request->resource();
        });
        if (share == shares.end()) {
            macro->addCommand(new RemoveResourceRequestCmd(&task, request));
            continue;
        }
        if (share->units != request->units())
            macro->addCommand(new SetValueCmd(request, &ResourceRequest::units, &ResourceRequest::setUnits, share->units));
        shares.erase(share);
    }

    ResourceGroup *group = nullptr;
    QSet<QString> asked;
    for (const Share &share : qAsConst(shares)) {
        if (asked.contains(share.name))
            continue;
        Resource *resource = share.resource;
        if (!resource) {
            if (!group)
                group = groupForNewResources(*project, *macro);
            resource = new Resource;
            resource->setName(share.name);
            macro->addCommand(new AddResourceCmd(group, resource));
        }
        asked.insert(share.name);
        macro->addCommand(new AddResourceRequestCmd(&task, new ResourceRequest(resource, share.units)));
    }
    return macro->isEmpty() ? nullptr : macro.release();
}
}
