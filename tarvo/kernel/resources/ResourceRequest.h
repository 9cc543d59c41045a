// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QList>

#include <memory>
#include <vector>

namespace Mondrel
{
class Resource;
class Task;

/// What a task asks of a resource; the task owns it.
class MONDRELKERNEL_EXPORT ResourceRequest
{
public:
    explicit ResourceRequest(Resource *resource = nullptr, int units = 100);
    ~ResourceRequest();
    ResourceRequest(const ResourceRequest &) = delete;
    ResourceRequest &operator=(const ResourceRequest &) = delete;

    Task *task() const { return m_task; }
    Resource *resource() const { return m_resource; }
    void setResource(Resource *resource);
    int units() const { return m_units; }
    void setUnits(int units);
    QList<Resource *> requiredResources() const { return m_requiredResources; } ///< Needed at the same time.
    void setRequiredResources(const QList<Resource *> &resources);

    /// This request, or for a team one for each of its members; those live as long as this one.
    QList<ResourceRequest *> resolved();

private:
    friend class Task;
    void changed();

    Task *m_task = nullptr;
    Resource *m_resource;
    int m_units;
    QList<Resource *> m_requiredResources;
    std::vector<std::unique_ptr<ResourceRequest>> m_memberRequests;
};
}
