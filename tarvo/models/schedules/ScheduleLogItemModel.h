// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ItemModelBase.h"

namespace Mondrel
{
/// What the calculation of a schedule has to say. Role::Object is the id of the task or resource it speaks of.
class MONDRELMODELS_EXPORT ScheduleLogItemModel : public ItemModelBase
{
    Q_OBJECT
public:
    enum Properties {
        Name = 0,
        Phase,
        Severity,
        Message,
    };
    Q_ENUM(Properties)

    using ItemModelBase::ItemModelBase;

    ScheduleManager *manager() const;
    void setManager(ScheduleManager *manager);

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex &) const override { return QModelIndex(); }
    using QObject::parent;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

protected:
    void connectProject(Project &project) override;
    void resetRows() override;
    void refresh() override;

private:
    void addNewEntries();
    void clear();

    QPointer<ScheduleManager> m_shown;
    int m_count = 0; ///< Entries that have been announced.
};
}
