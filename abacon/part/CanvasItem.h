// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CanvasBase.h"

#include <QGraphicsWidget>

namespace Orvanta::Abacon
{
class Damage;

/// The canvas as an item of a scene. It has no view behind it and so brings selection, zoom and headers itself.
class ABACONCOMMON_EXPORT CanvasItem : public QGraphicsWidget, public CanvasBase
{
    Q_OBJECT
public:
    explicit CanvasItem(Doc *doc);
    ~CanvasItem() override;

    void setCursor(const QCursor &cursor) override;
    const QWidget *canvasWidget() const override { return nullptr; }
    QWidget *canvasWidget() override { return nullptr; }
    const QGraphicsItem *canvasItem() const override { return this; }
    QGraphicsItem *canvasItem() override { return this; }

    Selection *selection() const override;
    Sheet *activeSheet() const override;
    ColumnHeader *columnHeader() const override; ///< made by the first call
    RowHeader *rowHeader() const override;
    SheetView *sheetView(const Sheet *sheet) const override;
    VyZoomHandler *zoomHandler() const override;
    bool isViewLoading() const override { return false; }

    void update(const QRectF &viewRect) override { QGraphicsWidget::update(viewRect); }
    void update() override { QGraphicsWidget::update(); }
    Qt::LayoutDirection layoutDirection() const override { return QGraphicsWidget::layoutDirection(); }
    QRectF rect() const override { return QGraphicsWidget::rect(); }
    QSizeF size() const override { return QGraphicsWidget::size(); }
    QPoint mapToGlobal(const QPointF &viewPoint) const override { return mapToScene(viewPoint).toPoint(); }

    // What only the scene's owner can do
    void updateMicroFocus() override { }
    void enableAutoScroll() override { }
    void disableAutoScroll() override { }
    void showContextMenu(const QPoint &) override { }
    void setVertScrollBarPos(double) override { }
    void setHorizScrollBarPos(double) override { }

public Q_SLOTS:
    void setDocumentOffset(const QPoint &viewOffset);
    void setDocumentSize(const QSizeF &size);
    void setActiveSheet(Orvanta::Abacon::Sheet *sheet);

Q_SIGNALS:
    void documentSizeChanged(const QSize &viewSize) override;
    void obscuredRangeChanged(const Orvanta::Abacon::Sheet *sheet, const QSize &range);

protected:
    void paint(QPainter *painter, const QStyleOptionGraphicsItem *option, QWidget *widget) override;
    bool eventFilter(QObject *object, QEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseReleaseEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseMoveEvent(QGraphicsSceneMouseEvent *event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void dragEnterEvent(QGraphicsSceneDragDropEvent *event) override;
    void dragMoveEvent(QGraphicsSceneDragDropEvent *event) override;
    void dropEvent(QGraphicsSceneDragDropEvent *event) override;

private:
    SheetView *createSheetView(const Sheet *sheet);
    void handleDamages(const QList<Damage *> &damages);

    struct Private;
    const std::unique_ptr<Private> d;
};
}
