// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Chart.h"
#include "ChartCells.h"
#include "ChartEdit.h"
#include "SheetRanges.h"

#include <memory>
#include <VyChart.h>
#include <VyMarkupShape.h>

#include <QImage>
#include <QTransform>

class LocalTable;
class VyDocumentResourceManager;
class VyUndoCommand;

/**
 * A frame with a chart document, which shows the cells of the workbook around it.
 *
 * The document stays as it was read until somebody wants other cells, or the cells
 * have moved when it is saved. What can't be painted from it shows its picture.
 */
class ABACONCHARTS_EXPORT ChartShape : public QObject, public VyMarkupShape, public VyChart::ChartInterface
{
    Q_OBJECT
    Q_INTERFACES(VyChart::ChartInterface)

public:
    static const QString Id;

    explicit ChartShape(VyDocumentResourceManager *documentResources);
    ~ChartShape() override;
    /// A new one without data.
    static std::unique_ptr<ChartShape> create(VyDocumentResourceManager *documentResources);

    /// A copy to try things on, which belongs to no document but shows the same cells.
    std::unique_ptr<ChartShape> draft() const;
    /// The step that makes it look like its draft; null if it does already.
    VyUndoCommand *changeTo(const ChartShape &draft);

    // For drafts and new charts, at once.
    bool setCells(const ChartCells &cells); ///< False, and nothing changed, if there is nothing to show.
    ChartCells cells() const; ///< Without an area if they lie scattered.
    void setDesign(const ChartDesign &design);
    ChartDesign design() const;

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &element, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;

    void useSheetModel(QAbstractItemModel *sheets) override;
    QAbstractItemModel *sheetModel() const { return m_ranges->sheets(); }
    /// One step that can be undone.
    void setDataArea(const QString &area, bool firstRowIsLabel, bool firstColumnIsLabel, Qt::Orientation dataDirection) override;

    /// The chart with the data of now.
    const Chart &chart();
    QByteArray content() const; ///< Its document, with the addresses of now.
    QByteArray contentFor(const VyShapeSavingContext &context) const; ///< Where these are not known, with the cells themselves.
    void setContent(const QByteArray &content);
    /// A document, and the cells that it names, wherever they are by now.
    struct Document {
        QByteArray content;
        std::unique_ptr<SheetRanges> cells; ///< Null if they have still to be looked for.
    };
    void exchange(Document &other);
    bool showsCellsOf(const Orvanta::Abacon::Sheet *sheet) const;
    /// From now on it shows the cells of one sheet instead of the same cells of the other.
    void changeSheet(const Orvanta::Abacon::Sheet *from, Orvanta::Abacon::Sheet *to);
    /// Puts another document among the files to be saved, and gives back the one that was there.
    QByteArray exchangeContent(const QByteArray &content) const;
    /// False if it can't be painted from its document.
    bool paintChart(QPainter &painter, const QSizeF &size);

private:
    void readAgain();
    void findCells();
    void forgetCellsOutOfSight();
    bool paintPicture(QPainter &painter);
    QVector<QVariant> cells(const QString &address, Qt::ItemDataRole role) const;

    QPointer<VyDocumentResourceManager> m_documentResources;
    std::unique_ptr<SheetRanges> m_ranges;
    std::unique_ptr<Chart> m_chart; // null when it has to be read again
    std::unique_ptr<LocalTable> m_table;

    /// Of many points, which take long to paint.
    struct Picture {
        QImage image;
        QSizeF size;
        QTransform scale;
        QStringList numbers; ///< in the formats of the cells, which change without telling the chart
    };
    Picture m_picture;
};
