// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellToolBase.h"
#include "Selection.h"
#include "TableShape.h"

#include <QComboBox>
#include <QPointer>

class QHelpEvent;
class VyUndoStack;

namespace Orvanta::Abacon
{
/// The cell tool on one table of a drawing. Its options say which sheet the table shows, and how much of it.
class TableTool : public CellToolBase
{
    Q_OBJECT
public:
    explicit TableTool(VyCanvasBase *canvas);
    ~TableTool() override;

    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    bool paste() override;
    void repaintDecorations() override;
    Selection *selection() override;
    QList<QWidget *> createOptionWidgets() override;

    QPointF offset() const override;
    QSizeF size() const override;
    QPointF canvasOffset() const override;
    int maxCol() const override;
    int maxRow() const override;
    SheetView *sheetView(const Sheet *sheet) const override;

public Q_SLOTS:
    void activate(ToolActivation activation, const QSet<VyShape *> &shapes) override;
    void deactivate() override;

private:
    void changeColumns(int count);
    void changeRows(int count);
    void sheetActivated(const QString &name);
    void sheetsBtnClicked();
    void importDocument();
    void exportDocument();
    void selectSheet();
    void stayWithin();
    void show(Sheet *sheet);
    void showCursor();
    void growTo(const QSize &cells);
    void listSheets();
    void leave();
    void showTip(const QHelpEvent &event);
    VyUndoStack *undoStack() const;

    Selection m_selection;
    bool m_isLed = false; // to the next cells, from elsewhere
    QPointer<TableShape> m_table;
    QRectF m_decorated; // what the cursor and the marks may have covered
    QPointer<QComboBox> m_sheets;
};
}
