// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Chart.h"
#include "SheetRanges.h"

#include <memory>
#include <VyChart.h>
#include <VyMarkupShape.h>

class VyDocumentResourceManager;

/**
 * A frame with a chart document, which shows the cells of the workbook around it.
 *
 * The document stays as it was read until somebody wants other cells, or the cells
 * have moved when it is saved. What can't be painted from it shows its picture.
 */
class ChartShape : public QObject, public VyMarkupShape, public VyChart::ChartInterface
{
    Q_OBJECT
    Q_INTERFACES(VyChart::ChartInterface)

public:
    static const QString Id;

    explicit ChartShape(VyDocumentResourceManager *documentResources);

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;

    void useSheetModel(QAbstractItemModel *sheets) override;
    /// One step that can be undone.
    void setDataArea(const QString &area, bool firstRowIsLabel, bool firstColumnIsLabel, Qt::Orientation dataDirection) override;

    /// The chart with the data of now.
    const Chart &chart();
    QByteArray content() const; ///< Its document, with the addresses of now.
    void setContent(const QByteArray &content);
    /// Puts another document among the files to be saved, and gives back the one that was there.
    QByteArray exchangeContent(const QByteArray &content) const;
    /// False if it can't be painted from its document.
    bool paintChart(QPainter &painter, const QSizeF &size);

private:
    void readAgain();

    QPointer<VyDocumentResourceManager> m_documentResources;
    SheetRanges m_ranges;
    std::unique_ptr<Chart> m_chart; // null when it has to be read again
};
