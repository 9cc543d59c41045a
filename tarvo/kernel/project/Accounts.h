// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Node.h"

#include <QStringList>

#include <map>

namespace Mondrel
{
class Account;
class Project;

/// The accounts of a project, and what is booked on them.
class MONDRELKERNEL_EXPORT Accounts
{
public:
    explicit Accounts(Project &project);
    ~Accounts();
    Accounts(const Accounts &) = delete;
    Accounts &operator=(const Accounts &) = delete;

    Project &project() const { return m_project; }
    int accountCount() const { return m_accounts.count(); } ///< At the top level.
    Account *accountAt(int index) const { return m_accounts.value(index); }
    int indexOf(const Account *account) const { return m_accounts.indexOf(const_cast<Account *>(account)); }
    Account *findAccount(const QString &name) const;
    QList<Account *> allAccounts() const; ///< Depth first.
    QStringList accountNames() const;
    const Account *accountOfFormer(const QString &resource) const;

    Account *defaultAccount() const { return m_default; } ///< Takes what has no account of its own.
    void setDefaultAccount(Account *account);

    /// An invalid date is no limit.
    EffortCostMap plannedCost(const Account &account, const QDate &start, const QDate &end, long id = ScheduleId::Current) const;
    EffortCostMap actualCost(const Account &account, const QDate &start, const QDate &end, long id = ScheduleId::Current) const;
    double plannedTotal(const Account &account, long id = ScheduleId::Current) const;
    double actualTotal(const Account &account, long id = ScheduleId::Current) const;

private:
    friend class Project;

    Project &m_project;
    QList<Account *> m_accounts;
    Account *m_default = nullptr;

    /// What is booked on all accounts, kept until something changes in the project.
    template<class Sum>
    struct Sums {
        quint64 revision = 0;
        long id = 0;
        std::map<const Account *, Sum> accounts;
    };
    template<class Sum, class Add>
    const Sum &sum(Sums<Sum> &sums, Node::CostKind kind, const Account &account, long id, const Add &add) const;
    EffortCostMap days(Sums<EffortCostMap> &sums, Node::CostKind kind, const Account &account, long id) const;
    double total(Sums<double> &sums, Node::CostKind kind, const Account &account, long id) const;
    mutable Sums<EffortCostMap> m_planned, m_actual;
    mutable Sums<double> m_plannedTotals, m_actualTotals; ///< Plans of centuries have millions of days, and few accounts.
};
}
