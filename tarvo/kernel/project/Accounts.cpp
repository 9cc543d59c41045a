// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Accounts.h"

#include "Account.h"
#include "Appointment.h"
#include "NodeSchedule.h"
#include "Project.h"
#include "Resource.h"
#include "Task.h"

namespace Mondrel
{
namespace
{
EffortCostMap within(EffortCostMap days, const QDate &start, const QDate &end)
{
    while (start.isValid() && !days.isEmpty() && days.firstKey() < start)
        days.erase(days.begin());
    while (end.isValid() && !days.isEmpty() && days.lastKey() > end)
        days.erase(std::prev(days.end()));
    return days;
}

EffortCostMap booked(const std::map<const Account *, EffortCostMap> &accounts, const Account &account)
{
    const auto found = accounts.find(&account);
    return found == accounts.end() ? EffortCostMap() : found->second;
}

void collect(const QList<Account *> &accounts, QList<Account *> *all)
{
    for (Account *account : accounts) {
        *all << account;
        for (int i = 0; i < account->childCount(); ++i)
            collect({account->childAt(i)}, all);
    }
}

/// What tasks book, each on the account it belongs to.
class Ledger
{
public:
    Ledger(const Account *defaultAccount, std::map<const Account *, EffortCostMap> *accounts)
        : m_default(defaultAccount)
        , m_accounts(accounts)
    {
    }

    void addPlanned(const Task &task, long id)
    {
        const NodeSchedule *plan = task.isScheduled(id) ? task.nodeSchedule(id) : nullptr;
        if (!plan)
            return;
        const auto appointments = plan->appointments();
        for (const Appointment *appointment : appointments) {
            const Resource *resource = appointment->bookedResource();
            EffortCostMap &days = runningCost(task, resource);
            const AppointmentIntervals intervals = appointment->intervals();
            for (const AppointmentInterval &interval : intervals.list()) {
                const Duration effort = interval.effort();
                const bool works = resource->type() != Resource::Type_Material;
                days.add(interval.date(), works ? effort : Duration(), effort.toDouble() * resource->normalRate());
            }
        }
        const Resource *first = appointments.isEmpty() ? nullptr : appointments.first()->bookedResource();
        addFixed(task, runningCost(task, first), plan->startTime().date(), plan->endTime().date());
    }

    void addActual(const Task &task)
    {
        const Completion &done = task.completion();
        EffortCostMap &running = runningCost(task, task.requestedResources().value(0));
        running += done.actualEffortCost(Node::CalcAll);
        addFixed(task, running, done.started() ? done.startTime().date() : QDate(), done.finished() ? done.finishTime().date() : QDate());
    }

private:
    EffortCostMap &runningCost(const Task &task, const Resource *resource)
    {
        return (*m_accounts)[task.costAccount() ? task.costAccount() : (resource && resource->account() ? resource->account() : m_default)];
    }

    /// Without an account of their own these go where the running cost goes.
    void addFixed(const Task &task, EffortCostMap &running, const QDate &start, const QDate &end)
    {
        if (start.isValid() && task.startCost() != 0)
            (task.startCostAccount() ? (*m_accounts)[task.startCostAccount()] : running).add(start, Duration(), task.startCost());
        if (end.isValid() && task.endCost() != 0)
            (task.endCostAccount() ? (*m_accounts)[task.endCostAccount()] : running).add(end, Duration(), task.endCost());
    }

    const Account *m_default;
    std::map<const Account *, EffortCostMap> *m_accounts;
};
}

Accounts::Accounts(Project &project)
    : m_project(project)
{
}

Accounts::~Accounts()
{
    qDeleteAll(m_accounts);
}

QList<Account *> Accounts::allAccounts() const
{
    QList<Account *> all;
    collect(m_accounts, &all);
    return all;
}

Account *Accounts::findAccount(const QString &name) const
{
    const auto all = allAccounts();
    for (Account *account : all) {
        if (account->name() == name)
            return account;
    }
    return nullptr;
}

QStringList Accounts::accountNames() const
{
    QStringList names;
    const auto all = allAccounts();
    for (const Account *account : all)
        names << account->name();
    return names;
}

void Accounts::setDefaultAccount(Account *account)
{
    Account *const former = m_default;
    if (former == account)
        return;
    m_default = account;
    for (Account *changed : {former, account}) {
        if (changed)
            Q_EMIT m_project.accountChanged(changed);
    }
    m_project.touch();
}

const std::map<const Account *, EffortCostMap> &Accounts::sums(Sums &sums, bool planned, long id) const
{
    if (sums.revision != m_project.revision() || sums.id != id) {
        sums = {m_project.revision(), id, {}};
        Ledger ledger(m_default, &sums.accounts);
        const auto nodes = m_project.allNodes();
        for (const Node *node : nodes) {
            const auto *task = qobject_cast<const Task *>(node);
            if (!task || task->numChildren())
                continue;
            if (planned)
                ledger.addPlanned(*task, id);
            else
                ledger.addActual(*task);
        }
    }
    return sums.accounts;
}

EffortCostMap Accounts::plannedCost(const Account &account, const QDate &start, const QDate &end, long id) const
{
    return within(booked(sums(m_planned, true, id), account), start, end);
}

EffortCostMap Accounts::actualCost(const Account &account, const QDate &start, const QDate &end, long id) const
{
    return within(booked(sums(m_actual, false, id), account), start, end);
}
}
