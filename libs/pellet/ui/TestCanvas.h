// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyCanvasBase.h"
#include "VyCanvasController.h"
#include "VyShapeManager.h"
#include "VyToolManager.h"
#include "VyToolProxy.h"

#include <memory>
#include <QCursor>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QWidget>
#include <VyShapeBasedDocumentBase.h>
#include <VyShapeContainer.h>
#include <VyUndoStack.h>
#include <VyUnit.h>
#include <VyViewConverter.h>

// A document with one page, and a canvas that shows it, as small as they can be.

struct TestBox : VyShape {
    explicit TestBox(const QRectF &box)
    {
        setPosition(box.topLeft());
        setSize(box.size());
    }
    QRectF box() const { return QRectF(position(), size()); }

    void paint(QPainter &painter, const VyViewConverter &converter, VyShapePaintingContext &) override
    {
        applyConversion(painter, converter);
        painter.fillRect(outlineRect(), Qt::red);
    }
    bool loadOdf(const VyXmlElement &, VyShapeLoadingContext &) override { return false; }
    void saveOdf(VyShapeSavingContext &) const override { }
};

struct TestPage : VyShapeContainer {
    void paintComponent(QPainter &, const VyViewConverter &, VyShapePaintingContext &) override { }
    bool loadOdf(const VyXmlElement &, VyShapeLoadingContext &) override { return false; }
    void saveOdf(VyShapeSavingContext &) const override { }
};

class TestDocument : public VyShapeBasedDocumentBase
{
public:
    ~TestDocument() override { stack.clear(); }

    void addShape(VyShape *shape) override
    {
        if (!shape->parentContainer())
            page.addShape(shape);
        if (manager)
            manager->addShape(shape);
    }
    void removeShape(VyShape *shape) override
    {
        if (manager)
            manager->removeShape(shape);
    }
    bool canChangeShapes() const override { return !isProtected; }
    VyDocumentResourceManager *resourceManager() const override { return nullptr; }

    TestPage page;
    VyUndoStack stack;
    QPointer<VyShapeManager> manager;
    bool isProtected = false;
};

class TestCanvas : public QWidget, public VyCanvasBase
{
public:
    explicit TestCanvas(TestDocument &document, qreal zoom = 1)
        : VyCanvasBase(&document)
        , m_document(document)
        , m_converter(zoom, zoom)
        , m_manager(new VyShapeManager(this))
        , m_proxy(new VyToolProxy(this))
    {
        setFocusPolicy(Qt::StrongFocus);
        setMouseTracking(true);
        document.manager = m_manager.get();
        m_manager->setShapes(document.page.shapes());
    }

    void gridSize(qreal *horizontal, qreal *vertical) const override { *horizontal = *vertical = 10; }
    bool snapToGrid() const override { return snaps; }
    void setCursor(const QCursor &cursor) override { QWidget::setCursor(cursor); }
    void addCommand(VyUndoCommand *command) override { m_document.stack.push(command); }
    VyShapeManager *shapeManager() const override { return m_manager.get(); }
    void updateCanvas(const QRectF &) override { update(); }
    VyToolProxy *toolProxy() const override { return m_proxy.get(); }
    const VyViewConverter *viewConverter() const override { return &m_converter; }
    const QWidget *canvasWidget() const override { return this; }
    QWidget *canvasWidget() override { return this; }
    VyUnit unit() const override { return VyUnit(); }
    void updateInputMethodInfo() override { }

    void setDocumentOffset(const QPoint &offset) { m_offset = offset; }
    QPoint documentOffset() const { return m_offset; }
    bool snaps = false;

protected:
    bool event(QEvent *event) override
    {
        m_proxy->processEvent(event);
        return QWidget::event(event);
    }
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.translate(-m_offset);
        m_manager->paint(painter, m_converter, false);
        m_proxy->paint(painter, m_converter);
    }
    void mousePressEvent(QMouseEvent *event) override { m_proxy->mousePressEvent(event, point(event)); }
    void mouseMoveEvent(QMouseEvent *event) override { m_proxy->mouseMoveEvent(event, point(event)); }
    void mouseReleaseEvent(QMouseEvent *event) override { m_proxy->mouseReleaseEvent(event, point(event)); }
    void mouseDoubleClickEvent(QMouseEvent *event) override { m_proxy->mouseDoubleClickEvent(event, point(event)); }
    void keyPressEvent(QKeyEvent *event) override { m_proxy->keyPressEvent(event); }

private:
    QPointF point(const QMouseEvent *event) const { return m_converter.viewToDocument(QPointF(event->pos() + m_offset)); }

    TestDocument &m_document;
    VyViewConverter m_converter;
    std::unique_ptr<VyShapeManager> m_manager;
    std::unique_ptr<VyToolProxy> m_proxy;
    QPoint m_offset;
};

/// A canvas in its scroll area, known to the tool manager.
struct TestWindow {
    explicit TestWindow(TestDocument &document, qreal zoom = 1, VyCanvasController::CanvasMode mode = VyCanvasController::Spreadsheet)
        : canvas(new TestCanvas(document, zoom))
    {
        controller.resize(400, 300);
        controller.setCanvasMode(mode);
        controller.setCanvas(canvas);
        QObject::connect(&controller, &VyCanvasController::moveDocumentOffset, canvas, &TestCanvas::setDocumentOffset);
        controller.show();
        VyToolManager::instance()->addController(&controller);
    }
    ~TestWindow() { VyToolManager::instance()->removeCanvasController(&controller); }

    VyCanvasController controller;
    TestCanvas *canvas; // owned by the controller, as a widget
};
