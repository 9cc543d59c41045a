// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountItemModel.h"

#include "Account.h"
#include "Project.h"

namespace Mondrel
{
// Adds a check mark for the default account to the editable account table. Reading compares the
// row's account with the project's default; setting turns the check state into an account or null
// and passes a command to execute(), so the model changes nothing itself. Other roles and columns
// go to ColumnModel.
QVariant AccountItemModel::data(const QModelIndex &index, int role) const
{
    if (index.isValid() && role == Qt::CheckStateRole && index.column() == AccountModel::Name)
        return project()->accounts().defaultAccount() == account(index) ? Qt::Checked : Qt::Unchecked;
    return ColumnModel::data(index, role);
}

bool AccountItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::CheckStateRole || index.column() != AccountModel::Name || !(flags(index) & Qt::ItemIsEditable))
        return ColumnModel::setData(index, value, role);
    Accounts &accounts = project()->accounts();
    Account *const standard = value.toInt() == Qt::Checked ? account(index) : nullptr;
    // Unchecking counts only on the row that is the default: with A as default, unchecking B would
    // otherwise clear A.
    if (standard == accounts.defaultAccount() || (!standard && account(index) != accounts.defaultAccount()))
        return false;
    return execute(new SetValueCmd(&accounts, &Accounts::defaultAccount, &Accounts::setDefaultAccount, standard,
                                   i18nc("(qtundo-format)", "Modify default account")));
}

Qt::ItemFlags AccountItemModel::flags(const QModelIndex &index) const
{
    Qt::ItemFlags flags = ColumnModel::flags(index);
    // Tied to the editable flag, so a read-only name still shows its mark but offers no toggle.
    if (index.column() == AccountModel::Name && flags & Qt::ItemIsEditable)
        flags |= Qt::ItemIsUserCheckable;
    return flags;
}
}
