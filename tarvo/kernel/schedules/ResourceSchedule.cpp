// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ResourceSchedule.h"

#include "Project.h"
#include "Resource.h"

namespace Mondrel
{
ResourceSchedule::ResourceSchedule(Resource *resource, long id)
    : Schedule(id)
    , m_resource(resource)
{
}

ResourceSchedule::~ResourceSchedule()
{
    if (m_resource)
        m_resource->takeSchedule(this);
}

QList<Appointment *> ResourceSchedule::appointments() const
{
    const Project *project = m_resource ? m_resource->project() : nullptr;
    return project ? project->appointments(m_resource->id(), id()).toList() : QList<Appointment *>();
}
}
