// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceRequest.h"

#include "Resource.h"
#include "Task.h"
#include "assign.h"

namespace Mondrel
{
ResourceRequest::ResourceRequest(Resource *resource, int units)
    : m_resource(resource)
    , m_units(units)
{
}

ResourceRequest::~ResourceRequest()
{
    if (m_task)
        m_task->takeRequest(this);
}

void ResourceRequest::changed()
{
    if (m_task)
        m_task->changed();
}

void ResourceRequest::setResource(Resource *resource)
{
    if (assign(m_resource, resource))
        changed();
}

void ResourceRequest::setUnits(int units)
{
    if (units > 0 && assign(m_units, units))
        changed();
}

void ResourceRequest::setRequiredResources(const QList<Resource *> &resources)
{
    if (assign(m_requiredResources, resources))
        changed();
}

QList<ResourceRequest *> ResourceRequest::resolved()
{
    if (!m_resource || m_resource->type() != Resource::Type_Team)
        return {this};

    QList<ResourceRequest *> requests;
    const auto members = m_resource->teamMembers();
    for (Resource *member : members) {
        if (member->type() == Resource::Type_Team)
            continue;
        auto request = std::find_if(m_memberRequests.begin(), m_memberRequests.end(), [member](const auto &there) {
            return there->m_resource == member;
        });
        if (request == m_memberRequests.end())
            request = m_memberRequests.insert(request, std::make_unique<ResourceRequest>(member));
        (*request)->m_units = m_units;
        (*request)->m_requiredResources = m_requiredResources;
        requests << request->get();
    }
    return requests;
}
}
