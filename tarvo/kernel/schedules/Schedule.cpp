// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Schedule.h"

#include "Node.h"
#include "Resource.h"

namespace Mondrel
{
Schedule::Log::Log(const Node *node, const Resource *resource, int severity, const QString &message, int phase)
    : severity(severity)
    , phase(phase)
    , nodeId(node ? node->id() : QString())
    , resourceId(resource ? resource->id() : QString())
    , message(message)
    , time(QDateTime::currentDateTime())
{
}

Schedule::Schedule(long id)
    : m_id(id)
{
}

Schedule::~Schedule() = default;

void Schedule::setId(long id)
{
    m_id = id;
}

QList<Appointment *> Schedule::appointments() const
{
    return {};
}
}
