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

    Account *defaultAccount() const { return m_default; } ///< Takes what has no account of its own.
    void setDefaultAccount(Account *account);

    /// An invalid date is no limit.
    EffortCostMap plannedCost(const Account &account, const QDate &start, const QDate &end, long id = -1) const;
    EffortCostMap actualCost(const Account &account, const QDate &start, const QDate &end, long id = -1) const;
    double plannedTotal(const Account &account, long id = -1) const;
    double actualTotal(const Account &account, long id = -1) const;

private:
    friend class Project;

    Project &m_project;
    QList<Account *> m_accounts;
    Account *m_default = nullptr;

    /// What is booked on all accounts, kept until something changes in the project.
    struct Sums {
        quint64 revision = 0;
        long id = 0;
        std::map<const Account *, EffortCostMap> accounts;
        std::map<const Account *, double> totals; ///< Of those that were asked for.
    };
    double total(Sums &sums, Node::CostKind kind, const Account &account, long id) const;
    const std::map<const Account *, EffortCostMap> &sums(Sums &sums, Node::CostKind kind, long id) const;
    mutable Sums m_planned, m_actual;
};
}
