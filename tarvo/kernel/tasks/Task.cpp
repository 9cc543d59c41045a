// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Task.h"

#include "Account.h"
#include "Document.h"
#include "NodeSchedule.h"
#include "Resource.h"
#include "ResourceRequest.h"
#include "assign.h"

namespace Mondrel
{
Task::Task(Node *parent)
    : Node(parent)
    , m_estimate(this)
    , m_workPackage(this)
{
}

Task::Task(const Task &other)
    : Task()
{
    copyData(other);
    m_estimate = other.m_estimate;
    const auto documents = other.documents().documents();
    for (const Document *document : documents)
        this->documents().addDocument(new Document(*document));
    m_costAccount = other.m_costAccount;
    m_startCostAccount = other.m_startCostAccount;
    m_endCostAccount = other.m_endCostAccount;
    m_startCost = other.m_startCost;
    m_endCost = other.m_endCost;
}

Task::~Task()
{
    for (ResourceRequest *request : qAsConst(m_requests))
        request->m_task = nullptr;
    qDeleteAll(m_requests);
    qDeleteAll(m_workPackageLog);
}

int Task::type() const
{
    if (numChildren())
        return Type_Summarytask;
    return m_estimate.expectedEstimate() > 0 ? Type_Task : Type_Milestone;
}

void Task::addWorkPackageLog(WorkPackage *package, int index)
{
    m_workPackageLog.insert(index < 0 ? m_workPackageLog.count() : index, package);
    changed();
}

WorkPackage *Task::takeWorkPackageLog(WorkPackage *package)
{
    if (!m_workPackageLog.removeOne(package))
        return nullptr;
    changed();
    return package;
}

QList<ResourceRequest *> Task::resourceRequests(bool resolveTeams) const
{
    if (!resolveTeams)
        return m_requests;
    QList<ResourceRequest *> requests;
    for (ResourceRequest *request : m_requests)
        requests += request->resolved();
    return requests;
}

QList<Resource *> Task::requestedResources() const
{
    QList<Resource *> resources;
    const auto requests = resourceRequests();
    for (const ResourceRequest *request : requests) {
        if (request->resource() && !resources.contains(request->resource()))
            resources << request->resource();
    }
    return resources;
}

void Task::addRequest(ResourceRequest *request, int index)
{
    request->m_task = this;
    m_requests.insert(index < 0 ? m_requests.count() : index, request);
    changed();
}

ResourceRequest *Task::takeRequest(ResourceRequest *request)
{
    if (!m_requests.removeOne(request))
        return nullptr;
    request->m_task = nullptr;
    changed();
    return request;
}

void Task::setCostAccount(Account *account)
{
    if (assign(m_costAccount, account))
        changed();
}

void Task::setStartCostAccount(Account *account)
{
    if (assign(m_startCostAccount, account))
        changed();
}

void Task::setStartCost(double cost)
{
    if (assign(m_startCost, cost))
        changed();
}

void Task::setEndCostAccount(Account *account)
{
    if (assign(m_endCostAccount, account))
        changed();
}

void Task::setEndCost(double cost)
{
    if (assign(m_endCost, cost))
        changed();
}
}
