// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Accounts.h"

#include "Account.h"
#include "Project.h"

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

const std::map<const Account *, EffortCostMap> &Accounts::sums(Sums &sums, Node::CostKind kind, long id) const
{
    if (sums.revision != m_project.revision() || sums.id != id) {
        sums = {m_project.revision(), id, {}, {}};
        const auto nodes = m_project.allNodes();
        for (const Node *node : nodes) {
            const QVector<Node::Posting> postings = node->postings(kind, id);
            for (const Node::Posting &posting : postings)
                sums.accounts[posting.account ? posting.account : m_default].add(posting.date, posting.effort, posting.cost);
        }
    }
    return sums.accounts;
}

EffortCostMap Accounts::plannedCost(const Account &account, const QDate &start, const QDate &end, long id) const
{
    return within(booked(sums(m_planned, Node::Planned, id), account), start, end);
}

EffortCostMap Accounts::actualCost(const Account &account, const QDate &start, const QDate &end, long id) const
{
    return within(booked(sums(m_actual, Node::Actual, id), account), start, end);
}

/// Plans of centuries have millions of days to add up.
double Accounts::total(Sums &sums, Node::CostKind kind, const Account &account, long id) const
{
    const auto &accounts = this->sums(sums, kind, id);
    const auto known = sums.totals.find(&account);
    if (known != sums.totals.end())
        return known->second;
    const auto days = accounts.find(&account);
    return sums.totals[&account] = days == accounts.end() ? 0 : days->second.total().cost;
}

double Accounts::plannedTotal(const Account &account, long id) const
{
    return total(m_planned, Node::Planned, account, id);
}

double Accounts::actualTotal(const Account &account, long id) const
{
    return total(m_actual, Node::Actual, account, id);
}
}
