// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountModel.h"

#include "Account.h"
#include "Accounts.h"

#include <KLocalizedString>

namespace Mondrel
{
AccountModel::AccountModel(QObject *parent)
    : QObject(parent)
{
}

const QMetaEnum AccountModel::columnMap()
{
    return QMetaEnum::fromType<Properties>();
}

QVariant AccountModel::headerData(int property, int role)
{
    if (role != Qt::DisplayRole && role != Qt::ToolTipRole)
        return QVariant();
    return property == Name ? i18n("Name") : (property == Description ? i18n("Description") : QVariant());
}

QVariant AccountModel::data(const Account *account, int property, int role)
{
    if (!account)
        return QVariant();
    if (role == Qt::CheckStateRole && property == Name)
        return account->list() && account->list()->defaultAccount() == account ? Qt::Checked : Qt::Unchecked;
    if (role != Qt::DisplayRole && role != Qt::EditRole && role != Qt::ToolTipRole)
        return QVariant();
    return property == Name ? account->name() : (property == Description ? account->description() : QVariant());
}
}
