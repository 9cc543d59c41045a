// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CompletionEntryItemModel.h"
#include "tarvoworkfactory_export.h"

namespace Mondrel
{
class Resource;
}

namespace MondrelWork
{
/// Progress day by day, beside what was planned for the owner of the package.
class TARVOWORKFACTORY_EXPORT OwnEntriesModel : public Mondrel::CompletionEntryItemModel
{
    Q_OBJECT
public:
    enum {
        ActualEffort = PlannedEffort + 1,
    };

    OwnEntriesModel(const Mondrel::Resource *owner, QObject *parent); ///< Without an owner, what was planned for all.

    int columnCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

private:
    const Mondrel::Resource *m_owner;
};
}
