// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QMetaEnum>
#include <QObject>
#include <QVariant>
#include <QVector>

namespace Mondrel
{
// Numbers the properties of an account and gives access to the column table that goes with them.
class Account;
template<class T>
struct ColumnOf;

/// What is shown of an account, by property.
class MONDRELMODELS_EXPORT AccountModel : public QObject
{
    Q_OBJECT
public:
    // The values are positions in columns(), and their count becomes the column count of
    // AccountItemModel, so a new one needs a line at the same place in that table.
    enum Properties {
        Name = 0,
        Description,
    };
    Q_ENUM(Properties)

    explicit AccountModel(QObject *parent = nullptr);

    static const QMetaEnum columnMap();
    static QVariant headerData(int property, int role);
    static const QVector<ColumnOf<Account>> &columns();
};
}
