// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyShapeConfigFactoryBase.h>
#include <VyShapeConfigWidgetBase.h>

#include <QPointer>

class QCheckBox;
class QLineEdit;
class QRadioButton;

namespace VyChart
{
class ChartInterface;
}

namespace Orvanta::Abacon
{
class Map;
class Selection;

/// The page of a chart's options that says from which cells it takes its data.
class ABACONCOMMON_EXPORT ChartDatabaseSelector : public VyShapeConfigWidgetBase
{
    Q_OBJECT
public:
    ChartDatabaseSelector();

    void loadFromShape(VyShape *shape) override;
    void applyToShape() override;
    bool shownOnShapeCreation() override { return true; }

protected:
    void showEvent(QShowEvent *event) override;

private:
    QPointer<Selection> m_selection; // of the view
    VyChart::ChartInterface *m_chart = nullptr;
    QLineEdit *m_cellRegion;
    QCheckBox *m_firstRowAsLabel;
    QCheckBox *m_firstColumnAsLabel;
    QRadioButton *m_dataInRows;
};

/// Belongs to the workbook.
class ABACONCOMMON_EXPORT ChartDatabaseSelectorFactory : public QObject, public VyShapeConfigFactoryBase
{
    Q_OBJECT
public:
    explicit ChartDatabaseSelectorFactory(Map *map);

    VyShapeConfigWidgetBase *createPage(VyShape *shape) override;
    QString pageName() const override;
    int pageOrder() const override { return 1; }
    bool showForShapeType(const QString &shapeId) const override;
};

/// What each document hands to the factory of charts.
ABACONCOMMON_EXPORT QList<VyShapeConfigFactoryBase *> chartConfigFactories(Map *map);
}
