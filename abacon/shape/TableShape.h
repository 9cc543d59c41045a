// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SheetView.h"

#include <Sheet.h>
#include <VyShape.h>
#include <VyViewConverter.h>

#include <QObject>
#include <QPointer>

#include <memory>

namespace Orvanta::Abacon
{
class Damage;
class Map;
class TablePageManager;

/**
 * One sheet of a workbook as a shape in another document, whose tables share the workbook.
 *
 * It shows the cells from A1 to the end of the sheet's print region, which therefore follows inserted lines and undo.
 * The workbook may die before the shape.
 */
class TableShape : public QObject, public VyShape
{
    Q_OBJECT
public:
    static const QString Id;

    TableShape(int columns, int rows);
    ~TableShape() override;

    using VyShape::setUserData; // QObject has them, too
    using VyShape::userData;

    int columnCount() const { return m_columns; }
    int rowCount() const { return m_rows; }
    SheetView *view() const { return m_view; }
    Sheet *sheet() const { return m_sheet; } ///< Null without a workbook.
    Map *map() const;
    std::unique_ptr<TablePageManager> pages() const; ///< As they are laid out now; null until the table lies in a document.

    /// Whether any table shows the sheet, if only one that undo can bring back.
    static bool isShown(const Sheet *sheet);

    /// Gives the table a new sheet of its own.
    void attachToMap(Map *map);
    void showSheet(const QString &name, const QSize &cells); ///< As many columns and rows of it.
    /// The table keeps its size; its columns or rows become narrower or wider.
    void setColumnCount(int columns);
    void setRowCount(int rows);
    void growTo(const QSize &cells); ///< These have the size that they have; the table never shows less than before.
    /// As far as they belong to the table.
    void setShownCellRange(const QRect &cells);

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &context) override;
    bool loadOdf(const VyXmlElement &frame, VyShapeLoadingContext &context) override;
    void saveOdf(VyShapeSavingContext &context) const override;
    void setSize(const QSizeF &size) override; ///< Takes as many whole columns and rows as fit.

Q_SIGNALS:
    void takenOut(); ///< of its page
    void countsChanged();
    void sheetChanged(); ///< It shows another one.

protected:
    void shapeChanged(ChangeType type, VyShape *shape) override;

private:
    void handleDamages(const QList<Damage *> &damages);
    void setSheet(Sheet *sheet);
    void showCells(int columns, int rows);
    void followPrintRegion();
    void updateView();
    void takeName();
    void paintShapes(QPainter &painter, VyShapePaintingContext &context) const;

    int m_columns;
    int m_rows;
    QPointer<Sheet> m_sheet;
    QPointer<Sheet> m_ownSheet; ///< the one that goes with the table
    QString m_name; ///< of the sheet, for as long as the table lies on no page
    QPointer<SheetView> m_view;
    VyViewConverter m_converter; ///< the last one; the canvas's may be gone when the view asks for it
};
}
