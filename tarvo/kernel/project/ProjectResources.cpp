// SPDX-License-Identifier: LGPL-2.0-or-later
// A project's people and material
#include "Project.h"
#include "Resource.h"
#include "ResourceGroup.h"

namespace Mondrel
{
ResourceGroup *Project::findResourceGroup(const QString &id) const
{
    for (ResourceGroup *group : m_resourceGroups) {
        if (group->id() == id)
            return group;
    }
    return nullptr;
}

QList<Resource *> Project::resourceList() const
{
    QList<Resource *> resources;
    for (const ResourceGroup *group : m_resourceGroups)
        resources += group->resources();
    return resources;
}

QString Project::mailAddress(const QString &person) const
{
    const QList<Resource *> all = resourceList();
    const auto known = std::find_if(all.cbegin(), all.cend(), [&person](const Resource *each) { return each->name() == person && !each->email().isEmpty(); });
    return known == all.cend() || isNameOfSeveral(person) ? person : person + QLatin1String(" <") + (*known)->email() + QLatin1Char('>');
}

bool Project::isNameOfSeveral(const QString &name) const
{
    if (m_namesOfSeveral.revision != m_revision) {
        m_namesOfSeveral = {m_revision, {}};
        QSet<QString> names;
        for (const Resource *resource : m_resources) {
            if (names.contains(resource->name()))
                m_namesOfSeveral.names.insert(resource->name());
            names.insert(resource->name());
        }
    }
    return m_namesOfSeveral.names.contains(name);
}

Resource *Project::createResource(const Resource &original) const
{
    auto *resource = new Resource(&original);
    resource->setAccount(ownAccount(original.account()));
    resource->setCalendar(ownCalendar(original.calendar(true)));
    return resource;
}

QMap<QString, QString> Project::externalProjects() const
{
    QMap<QString, QString> projects;
    const auto resources = resourceList();
    for (const Resource *resource : resources) {
        const auto bookings = resource->externalBookings();
        for (auto booking = bookings.cbegin(); booking != bookings.cend(); ++booking)
            projects.insert(booking.key(), booking->projectName);
    }
    return projects;
}

void Project::registerResource(Resource *resource)
{
    if (resource->m_id.isEmpty() || m_resources.contains(resource->m_id)) {
        do {
            resource->m_id = uniqueNodeId();
        } while (m_resources.contains(resource->m_id));
    }
    m_resources.insert(resource->m_id, resource);
}

bool Project::renameResource(Resource *resource, const QString &id)
{
    if (id.isEmpty() || m_resources.contains(id))
        return false;
    m_resources.remove(resource->id());
    m_resources.insert(id, resource);
    bookingsChanged();
    return true;
}

void Project::addResourceGroup(ResourceGroup *group, int index)
{
    if (index < 0)
        index = m_resourceGroups.count();
    Q_EMIT resourceGroupToBeAdded(nullptr, index);
    if (group->m_id.isEmpty() || findResourceGroup(group->m_id))
        group->m_id = uniqueNodeId();
    m_resourceGroups.insert(index, group);
    group->m_project = this;
    for (Resource *resource : qAsConst(group->m_resources))
        registerResource(resource);
    bookingsChanged();
    Q_EMIT resourceGroupAdded(group);
    touch();
}

void Project::takeResourceGroup(ResourceGroup *group)
{
    Q_EMIT resourceGroupToBeRemoved(group);
    m_resourceGroups.removeOne(group);
    for (const Resource *resource : qAsConst(group->m_resources))
        m_resources.remove(resource->id());
    group->m_project = nullptr;
    bookingsChanged();
    Q_EMIT resourceGroupRemoved(group);
    touch();
}

void Project::addResource(ResourceGroup *group, Resource *resource, int index)
{
    if (index < 0)
        index = group->numResources();
    Q_EMIT resourceToBeAdded(group, index);
    registerResource(resource);
    group->m_resources.insert(index, resource);
    resource->m_group = group;
    bookingsChanged();
    Q_EMIT resourceAdded(resource);
    touch();
}

void Project::takeResource(Resource *resource)
{
    Q_EMIT resourceToBeRemoved(resource);
    resource->m_group->m_resources.removeOne(resource);
    m_resources.remove(resource->id());
    resource->m_group = nullptr;
    bookingsChanged();
    Q_EMIT resourceRemoved(resource);
    touch();
}
}
