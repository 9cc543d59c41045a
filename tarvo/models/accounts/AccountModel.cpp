// SPDX-License-Identifier: LGPL-2.0-or-later
#include "AccountModel.h"

#include "Account.h"
#include "Accounts.h"
#include "Cell.h"

namespace Mondrel
{
namespace
{
// Defines the account columns in one table, with header, kind of cell, getter and setter for each.
// Names have a setter of their own, which refuses an empty name, or one that findAccount() already
// finds, by returning null instead of a command.
VyUndoCommand *setName(Account &account, const QVariant &value, const QString &undoText, long)
{
    const QString name = value.toString();
    if (name.isEmpty() || account.list()->findAccount(name))
        return nullptr;
    return new SetValueCmd(&account, &Account::name, &Account::setName, name, undoText);
}
}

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
    return columnHeader(columns(), property, role);
}

const QVector<ColumnOf<Account>> &AccountModel::columns()
{
    // Lines must stand in the order of Properties, since columns are looked up by position.
    // ki18n() puts off the translation until a header is asked for.
    static const QVector<ColumnOf<Account>> columns{
        {ki18n("Name"), CellKind::Text, get<&Account::name>, setName},
        {ki18n("Description"), CellKind::Text, get<&Account::description>, set<&Account::description, &Account::setDescription>},
    };
    return columns;
}
}
