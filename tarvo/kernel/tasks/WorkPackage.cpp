// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkPackage.h"

#include "Task.h"
#include "assign.h"

namespace Mondrel
{
WorkPackage::WorkPackage(Task *task)
    : m_task(task)
    , m_completion(task)
{
}

WorkPackage::WorkPackage(const WorkPackage &other)
    : m_task(other.m_task)
    , m_ownerName(other.m_ownerName)
    , m_ownerId(other.m_ownerId)
    , m_transmissionTime(other.m_transmissionTime)
    , m_answeredTime(other.m_answeredTime)
    , m_transmissionStatus(other.m_transmissionStatus)
    , m_documents(other.m_documents)
    , m_completion(other.m_completion)
{
}

void WorkPackage::changed()
{
    if (m_completion.m_node)
        m_completion.m_node->changed();
}

void WorkPackage::setParentTask(Task *task)
{
    m_task = task;
}

void WorkPackage::setOwnerName(const QString &name)
{
    if (assign(m_ownerName, name))
        changed();
}

void WorkPackage::setOwnerId(const QString &id)
{
    if (assign(m_ownerId, id))
        changed();
}

void WorkPackage::setTransmissionTime(const DateTime &time)
{
    if (assign(m_transmissionTime, time))
        changed();
}

void WorkPackage::setAnsweredTime(const DateTime &time)
{
    if (assign(m_answeredTime, time))
        changed();
}

void WorkPackage::setDocuments(const QMap<QUrl, QString> &documents)
{
    if (assign(m_documents, documents))
        changed();
}

void WorkPackage::setTransmissionStatus(int status)
{
    if (status >= Status_None && status <= Status_Received && assign(m_transmissionStatus, status))
        changed();
}
}
