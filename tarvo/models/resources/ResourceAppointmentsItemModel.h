// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ItemModelBase.h"

#include <QDate>

#include <memory>

namespace Mondrel
{
struct AppointmentRow;

/**
 * Who works on what, and how many hours each day.
 *
 * Below a resource stand its tasks and the other projects that have booked it.
 * The rows are a picture of the plan, taken anew after each change.
 */
class MONDRELMODELS_EXPORT ResourceAppointmentsItemModel : public ItemModelBase
{
    Q_OBJECT
public:
    enum Properties {
        Name = 0,
        Total,
    }; ///< Then a column for each day.
    Q_ENUM(Properties)

    explicit ResourceAppointmentsItemModel(QObject *parent = nullptr);
    ~ResourceAppointmentsItemModel() override;

    QDate date(int column) const; ///< Invalid for the first two.
    void refresh() override; ///< At once; changes of the project do it by themselves when all are done.

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    using QObject::parent;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;

    const QMetaEnum columnMap() const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

protected:
    void connectProject(Project &project) override;
    void resetRows() override;
    void scheduleChanged() override { refreshLater(); }

private:
    const AppointmentRow &rowAt(const QModelIndex &index) const; ///< The root for an invalid one.
    void take(std::unique_ptr<AppointmentRow> root);

    std::unique_ptr<AppointmentRow> m_root;
    QDate m_first, m_last; ///< Days shown.
};
}
