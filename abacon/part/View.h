// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <VyView.h>
#include <VyZoomMode.h>

class ChartShape;
class QScrollBar;
class VyCanvasController;
class VyZoomHandler;

namespace Orvanta::Abacon
{
class Canvas;
class CellDamage;
class ColumnHeader;
class Damage;
class Doc;
class Region;
class RowHeader;
class Selection;
class Sheet;
class SheetDamage;
class SheetView;
class TabBar;

/**
 * A workbook in a window: one sheet at a time, with headers, tabs and scroll bars around it.
 *
 * For each sheet it keeps the selected cells and how far it is scrolled. Whatever changes the workbook, here or
 * elsewhere, the view learns of it from the workbook's damages.
 */
class ABACONCOMMON_EXPORT View : public VyView
{
    Q_OBJECT
public:
    View(VyPart *part, QWidget *parent, Doc *doc);
    ~View() override;

    Doc *doc() const;
    Canvas *canvasWidget() const;
    VyCanvasController *canvasController() const;
    VyZoomHandler *zoomHandler() const;
    ColumnHeader *columnHeader() const;
    RowHeader *rowHeader() const;
    QScrollBar *horzScrollBar() const;
    QScrollBar *vertScrollBar() const;
    TabBar *tabBar() const;
    Selection *selection() const;
    Sheet *activeSheet() const; ///< null before the first activation, and in a workbook without sheets
    SheetView *sheetView(const Sheet *sheet) const;
    bool isLoading() const;
    bool editChartAt(const QPointF &point); ///< False if there is none that can be changed.

    // Where the user was on a sheet that isn't shown
    QPoint markerFromSheet(Sheet *sheet) const;
    QPointF offsetFromSheet(Sheet *sheet) const; ///< in points

    QWidget *canvas() const override;
    VyZoomController *zoomController() const override;
    VyPrintJob *createPrintJob() override;
    void updateReadWrite(bool readWrite) override;
    void guiActivateEvent(KParts::GUIActivateEvent *event) override;
    int leftBorder() const override;
    int rightBorder() const override;
    int topBorder() const override;
    int bottomBorder() const override;

    /// Reads how the user likes to see workbooks.
    void initConfig();
    void changeNbOfRecentFiles(int count);
    QColor borderColor() const;

public Q_SLOTS:
    void setActiveSheet(Orvanta::Abacon::Sheet *sheet, bool updateTabBar = true);

    // Sheets
    void insertSheet();
    void duplicateSheet();
    void deleteSheet();
    void slotRename();
    void hideSheet();
    void showSheet();
    void moveSheet(unsigned sheet, unsigned target);
    void sheetProperties();
    void toggleProtectSheet(bool protect);
    void toggleProtectDoc(bool protect);
    void changeSheet(const QString &name);
    void nextSheet();
    void previousSheet();
    void firstSheet();
    void lastSheet();

    // The document and its printing
    void createTemplate();
    void paperLayoutDlg();
    void resetPrintRange();
    void togglePageBorders(bool show);
    void recalcWorkSheet();
    void recalcWorkBook();
    void preference();

    // Shapes
    void insertChart();
    void editChart();

    void copyAsText();
    void editDeleteSelection();
    void setShapeAnchoring(const QString &mode);
    void calcStatusBarOp();

    // What is shown around the cells
    void showColumnHeader(bool show);
    void showRowHeader(bool show);
    void showHorizontalScrollBar(bool show);
    void showVerticalScrollBar(bool show);
    void showStatusBar(bool show);
    void showTabBar(bool show);

Q_SIGNALS:
    void documentReadWriteToggled(bool readWrite);
    void sheetProtectionToggled(bool protectedNow);

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    SheetView *createSheetView(const Sheet *sheet);
    // Construction
    void createCanvas();
    void createSelection();
    void createZoom();
    void createHeaders();
    void createScrollBars();
    void createTabBar();
    void layOut();
    void createActions();
    void createEditActions();
    void createShapeActions();
    void createCalculationActions();

    // Beginning
    void initialPosition();
    void finishLoading();
    void setHeaderMinima();
    void viewZoom();
    void followCursor();

    // Following the workbook
    void addSheet(Sheet *sheet);
    void removeSheet(Sheet *sheet);
    void updateTabs();
    void updateActions();
    void updateShapeActions();
    void handleDamages(const QList<Damage *> &damages);
    void handleCellDamages(Sheet *sheet, const QVector<const CellDamage *> &damages);
    void handleSheetDamage(const SheetDamage &damage);
    void repaintRows(const Region &region);

    // Following the selection
    void selectionChanged(const Region &region);
    void shapeSelectionChanged();
    void saveCurrentSheetSelection();
    void restoreSheetSelection();
    void scrollTo(const QPointF &offset);
    void adoptLayoutDirection();

    ChartShape *selectedChart() const; ///< Null unless it is the only one.
    QPointF placeForChart(const QRect &cells, const QSizeF &size) const;
    Sheet *firstVisibleSheet() const;
    void goToSheet(Sheet *sheet);
    bool refuseProtectedWorkbook();
    void popupTabBarMenu(const QPoint &globalPosition);
    void showCalculationMenu();
    void chooseCalculation(QAction *action);

    struct Private;
    const std::unique_ptr<Private> d;
};
}
