// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Accounts.h"

#include "Account.h"
#include "Project.h"

namespace Mondrel
{
namespace
{
// Finds accounts in the tree and adds up what is booked on them. A question about costs goes
// through days() or total() to sum(), which walks the project's nodes once, files the postings
// under their accounts and keeps the result until the project's revision or the requested schedule
// id changes. A change that affects costs therefore has to reach Project::touch(). The helper here
// cuts its own copy of the days down to the period, so the kept sums stay whole.
EffortCostMap within(EffortCostMap days, const QDate &start, const QDate &end)
{
    while (start.isValid() && !days.isEmpty() && days.firstKey() < start)
        days.erase(days.begin());
    while (end.isValid() && !days.isEmpty() && days.lastKey() > end)
        days.erase(std::prev(days.end()));
    return days;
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
    // Deletes the top level; the accounts below go with their parents.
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

const Account *Accounts::accountOfFormer(const QString &resource) const
{
    const auto all = allAccounts();
    const auto account = std::find_if(all.cbegin(), all.cend(), [&resource](const Account *each) { return each->formerPeople().contains(resource); });
    return account == all.cend() ? nullptr : *account;
}

void Accounts::setDefaultAccount(Account *account)
{
    Account *const former = m_default;
    if (former == account)
        return;
    m_default = account;
    // Postings without an account pass from the former default to the new one, so the sums of both
    // change. Either may be null.
    for (Account *changed : {former, account}) {
        if (changed)
            Q_EMIT m_project.accountChanged(changed);
    }
    m_project.touch();
}

template<class Sum, class Add>
const Sum &Accounts::sum(Sums<Sum> &sums, Node::CostKind kind, const Account &account, long id, const Add &add) const
{
    // Each Sums serves one kind of cost, so revision and id are enough to tell whether it still
    // holds. Asking for two schedules in turn adds everything up anew each time.
    if (sums.revision != m_project.revision() || sums.id != id) {
        sums = {m_project.revision(), id, {}};
        const auto nodes = m_project.allNodes();
        for (const Node *node : nodes) {
            const QVector<Node::Posting> postings = node->postings(kind, id);
            // Without a default account, postings that name none gather under the null key and
            // show up on no account.
            for (const Node::Posting &posting : postings)
                add(sums.accounts[posting.account ? posting.account : m_default], posting);
        }
    }
    // Makes an empty sum for an account without postings. The reference holds until the next
    // rebuild, so days() and total() hand out copies.
    return sums.accounts[&account];
}

EffortCostMap Accounts::days(Sums<EffortCostMap> &sums, Node::CostKind kind, const Account &account, long id) const
{
    return sum(sums, kind, account, id, [](EffortCostMap &days, const Node::Posting &posting) { days.add(posting.date, posting.effort, posting.cost); });
}

double Accounts::total(Sums<double> &sums, Node::CostKind kind, const Account &account, long id) const
{
    return sum(sums, kind, account, id, [](double &total, const Node::Posting &posting) { total += posting.cost; });
}

EffortCostMap Accounts::plannedCost(const Account &account, const QDate &start, const QDate &end, long id) const
{
    return within(days(m_planned, Node::Planned, account, id), start, end);
}

EffortCostMap Accounts::actualCost(const Account &account, const QDate &start, const QDate &end, long id) const
{
    return within(days(m_actual, Node::Actual, account, id), start, end);
}

double Accounts::plannedTotal(const Account &account, long id) const
{
    return total(m_plannedTotals, Node::Planned, account, id);
}

double Accounts::actualTotal(const Account &account, long id) const
{
    return total(m_actualTotals, Node::Actual, account, id);
}
}
