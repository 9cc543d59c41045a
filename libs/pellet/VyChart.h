// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

#include <QHash>
#include <QRect>
#include <QtPlugin>
#include <QVector>

class QAbstractItemModel;

/// What a spreadsheet and the charts in it know of each other.
namespace VyChart
{
/// The cells that a chart shows.
class PELLET_EXPORT ChartModel
{
public:
    virtual ~ChartModel();
    /// The rectangles by the name of their sheet.
    virtual QHash<QString, QVector<QRect>> cellRegion() const = 0;
    virtual bool setCellRegion(const QString &region) = 0;
    virtual bool isCellRegionValid(const QString &region) const = 0;
};

class PELLET_EXPORT ChartInterface
{
public:
    virtual ~ChartInterface();
    virtual void useSheetModel(QAbstractItemModel *sheetModel) = 0;
    virtual void setDataArea(const QString &area, bool firstRowIsLabel, bool firstColumnIsLabel,
                             Qt::Orientation dataDirection)
        = 0;
};
}

Q_DECLARE_INTERFACE(VyChart::ChartModel, "org.orvanta.VyChart.ChartModel:1.0")
Q_DECLARE_INTERFACE(VyChart::ChartInterface, "org.orvanta.VyChart.ChartInterface:1.0")
