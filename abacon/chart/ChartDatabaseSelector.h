// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <ChartCells.h>
#include <VyShapeConfigFactoryBase.h>
#include <VyShapeConfigWidgetBase.h>

#include <QPointer>

class QCheckBox;
class QLineEdit;
class QRadioButton;
class ChartShape;

namespace VyChart
{
class ChartInterface;
}

namespace Orvanta::Abacon
{
class Region;
class Selection;

/// The page of a chart's options that says from which cells it takes its data. It begins with those that the chart shows.
class ABACONCOMMON_EXPORT ChartDatabaseSelector : public VyShapeConfigWidgetBase
{
    Q_OBJECT
public:
    ChartDatabaseSelector();

    void loadFromShape(VyShape *shape) override;
    void applyToShape() override;
    bool shownOnShapeCreation() override { return true; }
    ChartCells cells() const; ///< As chosen; no area if there are no such cells.
    bool namesCells() const; ///< Whether the area is one, or empty.

Q_SIGNALS:
    void edited();

protected:
    void showEvent(QShowEvent *event) override;

private:
    void show(const ChartCells &cells);
    Region region() const;

    QPointer<Selection> m_selection; // of the view
    VyChart::ChartInterface *m_chart = nullptr;
    bool m_isForNewCells = true;
    QLineEdit *m_cellRegion;
    QCheckBox *m_firstRowAsLabel;
    QCheckBox *m_firstColumnAsLabel;
    QRadioButton *m_dataInRows;
    QRadioButton *m_dataInColumns;
};

/// Its pages find their workbook through the selection, so one serves all documents.
class ABACONCOMMON_EXPORT ChartDatabaseSelectorFactory : public QObject, public VyShapeConfigFactoryBase
{
    Q_OBJECT
public:
    using QObject::QObject;

    VyShapeConfigWidgetBase *createPage(VyShape *shape) override;
    QString pageName() const override;
    int pageOrder() const override { return 1; }
    bool showForShapeType(const QString &shapeId) const override;
};

/// Adds the page to the options of charts, once.
ABACONCOMMON_EXPORT void offerChartDataArea();
}
