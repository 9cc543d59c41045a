// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountTreeModel.h"

#include "Account.h"
#include "Project.h"

namespace Mondrel
{
// Maps the project's accounts onto the rows of ObjectTreeModel. A null parent stands for the top
// level, whose accounts come from the project's list; further down, each account is asked for its
// own children. Signals sent before and after a change open and close the row operation, so each
// begin needs its matching end.
QModelIndex AccountTreeModel::index(const Account *account, int column) const
{
    return indexOf(account, column);
}

Account *AccountTreeModel::account(const QModelIndex &index) const
{
    // The cast relies on childAt() putting nothing but accounts into this tree.
    return static_cast<Account *>(objectAt(index));
}

int AccountTreeModel::childCount(const QObject *parent) const
{
    return parent ? static_cast<const Account *>(parent)->childCount() : project()->accounts().accountCount();
}

QObject *AccountTreeModel::childAt(const QObject *parent, int row) const
{
    return parent ? static_cast<const Account *>(parent)->childAt(row) : project()->accounts().accountAt(row);
}

QObject *AccountTreeModel::parentOf(const QObject *object) const
{
    return static_cast<const Account *>(object)->parentAccount();
}

int AccountTreeModel::rowOf(const QObject *object) const
{
    const auto *account = static_cast<const Account *>(object);
    // Must agree with childAt(): the row is counted among the children of the same parent, or
    // among the project's top accounts if there is none.
    return account->parentAccount() ? account->parentAccount()->indexOf(account) : project()->accounts().indexOf(account);
}

void AccountTreeModel::connectProject(Project &project)
{
    // Without this call the connections of the base classes would be missing.
    ObjectTreeModel::connectProject(project);
    connect(&project, &Project::accountToBeAdded, this, [this](Account *parent, int row) { beginAdd(parent, row); });
    connect(&project, &Project::accountAdded, this, [this] { endInsertRows(); });
    connect(&project, &Project::accountToBeRemoved, this, [this](Account *account) { beginRemove(account); });
    connect(&project, &Project::accountRemoved, this, [this] { endRemoveRows(); });
    connect(&project, &Project::accountChanged, this, [this](Account *account) { rowChanged(account); });
}
}
