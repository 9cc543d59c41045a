// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Binding.h"
#include "Region.h"

#include <VyChart.h>

#include <QAbstractTableModel>

namespace Orvanta::Abacon
{
/**
 * A binding as a chart sees it: the cells of the region's first range as a table.
 *
 * The first column and the first row are its headers as well.
 */
class ABACONODF_EXPORT BindingModel : public QAbstractTableModel, public VyChart::ChartModel
{
    Q_OBJECT
    Q_INTERFACES(VyChart::ChartModel)

public:
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    int columnCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

    QHash<QString, QVector<QRect>> cellRegion() const override;
    bool setCellRegion(const QString &regionName) override;
    bool isCellRegionValid(const QString &regionName) const override;

    Binding binding() const { return Binding(m_binding); }
    const Region &region() const { return m_region; }
    void setRegion(const Region &region);

Q_SIGNALS:
    void changed(const Region &region);

private:
    friend struct Binding::Private;
    explicit BindingModel(Binding::Private *binding)
        : m_binding(binding) { }
    Sheet *sheet() const { return m_region.firstSheet(); }

    Region m_region;
    Binding::Private *const m_binding; // owns the model
};
}
