// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CanvasBase.h"

#include <QWidget>

namespace Orvanta::Abacon
{
// Declares the canvas that is a widget inside a view. It has two bases with many functions of the
// same name: QWidget brings the window and Qt's events, CanvasBase the work on the sheet, and the
// overrides here connect the two. Offset and size of the document come in through the slots, and
// the signals pass the changes on, for instance to scroll bars and headers.
class Cell;
class View;

/// The canvas in a view's window, which has all that changes: sheet, selection, zoom, headers and scroll bars.
class ABACONCOMMON_EXPORT Canvas : public QWidget, public CanvasBase
{
    Q_OBJECT
public:
    explicit Canvas(View *view);
    ~Canvas() override;

    View *view() const;
    /// The cell that has the cursor; none while references are picked.
    Cell cellWithCursor() const;
    /// Where a cell is seen, with all that is merged into it.
    QRect placeOf(const Cell &cell) const;

    void setCursor(const QCursor &cursor) override;
    const QWidget *canvasWidget() const override;
    QWidget *canvasWidget() override;

    Selection *selection() const override;
    Sheet *activeSheet() const override;
    SheetView *sheetView(const Sheet *sheet) const override;
    VyZoomHandler *zoomHandler() const override;
    bool isViewLoading() const override;

    // Overrides the base canvas's function and hides QWidget's of the same name, so the widget's
    // own must be called as QWidget::update.
    void update(const QRectF &viewRect) override;
    void update() override;
    Qt::LayoutDirection layoutDirection() const override;
    QRectF rect() const override;
    QSizeF size() const override;
    QPoint mapToGlobal(const QPointF &viewPoint) const override;
    void updateMicroFocus() override;

    void enableAutoScroll() override;
    void disableAutoScroll() override;
    void showContextMenu(const QPoint &globalPosition) override;
    void setVertScrollBarPos(double position) override;
    void setHorizScrollBarPos(double position) override;

public Q_SLOTS:
    // Hides the function of CanvasBase, which isn't virtual: a call through a CanvasBase pointer
    // would set the offset without scrolling the pixels or emitting documentOffsetChanged.
    void setDocumentOffset(const QPoint &viewOffset);
    void setDocumentSize(const QSizeF &size);

Q_SIGNALS:
    // A signal that implements a pure virtual function. This lets CanvasBase, which has no signals
    // of its own, emit it from setDocumentSize.
    void documentSizeChanged(const QSize &viewSize) override;
    void documentOffsetChanged();

protected:
    bool event(QEvent *event) override;
    bool eventFilter(QObject *object, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void focusInEvent(QFocusEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void tabletEvent(QTabletEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;

private:
    // The parent widget too, set once by the constructor and not owned.
    View *const m_view;
};
}
