// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PageCanvas.h"

#include <QWidget>

/// Shows a page in a window and hands everything that happens on it to the tools.
class VYPAGEAPP_EXPORT VyPACanvas : public QWidget, public PageCanvas
{
    Q_OBJECT
public:
    VyPACanvas(VyPADocument *document, const VyViewConverter *converter);
    ~VyPACanvas() override;

    void setCursor(const QCursor &cursor) override;
    void updateCanvas(const QRectF &documentRect) override;
    QPointF viewToDocument(const QPointF &viewPoint) const override;
    const QWidget *canvasWidget() const override;
    QWidget *canvasWidget() override;

    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void tabletEvent(QTabletEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragMoveEvent(QDragMoveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
    bool focusNextPrevChild(bool next) override; ///< Never: Tab belongs to the tools.

private:
    QPoint origin() const; ///< Where in the canvas the page begins.
};
