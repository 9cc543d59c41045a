// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountItemModel.h"

#include "Account.h"
#include "Cell.h"
#include "Project.h"

namespace Mondrel
{
QVariant AccountItemModel::data(const QModelIndex &index, int role) const
{
    return AccountModel::data(account(index), index.column(), role);
}

bool AccountItemModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!(flags(index) & Qt::ItemIsEditable))
        return false;
    Account *const account = this->account(index);
    Accounts &accounts = project()->accounts();
    if (role == Qt::CheckStateRole && index.column() == AccountModel::Name) {
        Account *const standard = value.toInt() == Qt::Checked ? account : nullptr;
        if (standard == accounts.defaultAccount() || (!standard && account != accounts.defaultAccount()))
            return false;
        return execute(new SetValueCmd(&accounts, &Accounts::defaultAccount, &Accounts::setDefaultAccount, standard,
                                       i18nc("(qtundo-format)", "Modify default account")));
    }
    const QString text = value.toString();
    if (role != Qt::EditRole || text == data(index, role).toString())
        return false;
    if (index.column() == AccountModel::Description)
        return execute(new SetValueCmd(account, &Account::description, &Account::setDescription, text, undoTextFor(ki18n("Description"))));
    if (text.isEmpty() || accounts.findAccount(text))
        return false;
    return execute(new SetValueCmd(account, &Account::name, &Account::setName, text, undoTextFor(ki18n("Name"))));
}

QVariant AccountItemModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Vertical)
        return AccountTreeModel::headerData(section, orientation, role);
    return AccountModel::headerData(section, role);
}

Qt::ItemFlags AccountItemModel::flags(const QModelIndex &index) const
{
    Qt::ItemFlags flags = AccountTreeModel::flags(index);
    if (index.column() == AccountModel::Name && flags & Qt::ItemIsEditable)
        flags |= Qt::ItemIsUserCheckable;
    return flags;
}
}
