// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QWidget>
#include <VyCanvasBase.h>

// Makes one object both the widget that Qt sends events to and the canvas that tools work with.
// Tools reach the document, its shapes and the conversion of coordinates through the overrides of
// VyCanvasBase, and the protected handlers pass them the events.
class DrawingDocument;

/// Shows the page and hands everything that happens on it to the tools.
class DrawingCanvas : public QWidget, public VyCanvasBase
{
    Q_OBJECT
public:
    DrawingCanvas(DrawingDocument *document, const VyViewConverter *converter);
    ~DrawingCanvas() override;

    void gridSize(qreal *horizontal, qreal *vertical) const override;
    bool snapToGrid() const override;
    // Implements the method of VyCanvasBase by calling the one of the same name in QWidget.
    void setCursor(const QCursor &cursor) override;
    void addCommand(VyUndoCommand *command) override;
    VyShapeManager *shapeManager() const override;
    void updateCanvas(const QRectF &documentRect) override;
    VyToolProxy *toolProxy() const override;
    const VyViewConverter *viewConverter() const override;
    QPointF viewToDocument(const QPointF &viewPoint) const override;
    const QWidget *canvasWidget() const override;
    QWidget *canvasWidget() override;
    VyUnit unit() const override;
    void updateInputMethodInfo() override;

protected:
    bool event(QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;

private:
    QPoint origin() const; ///< Where in the canvas the page begins.

    // Not owned, like the converter, which is a member of DrawingView.
    DrawingDocument *m_document;
    const VyViewConverter *m_converter;
    // Owned, as is the proxy. Both got a pointer to this canvas and are destroyed before its base
    // classes.
    std::unique_ptr<VyShapeManager> m_shapeManager;
    std::unique_ptr<VyToolProxy> m_toolProxy;
};
