// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingCanvas.h"

#include "DrawingDocument.h"

#include <QMouseEvent>
#include <QPainter>
#include <VyCanvasController.h>
#include <VyShapeManager.h>
#include <VyToolProxy.h>
#include <VyUnit.h>
#include <VyViewConverter.h>

// Paints the page with its shapes and hands input to the tool proxy, translating between document
// coordinates and widget pixels. The converter counts from the corner of the page and origin()
// says where that corner is, so updateCanvas() converts and then adds the origin, while
// viewToDocument() subtracts it and then converts. The shape manager starts with the shapes of the
// document and follows its signals afterwards. Document and converter are plain pointers and have
// to exist as long as the canvas is used.
DrawingCanvas::DrawingCanvas(DrawingDocument *document, const VyViewConverter *converter)
    : VyCanvasBase(document)
    , m_document(document)
    , m_converter(converter)
    , m_shapeManager(new VyShapeManager(this))
    , m_toolProxy(new VyToolProxy(this))
{
    setFocusPolicy(Qt::StrongFocus);
    // Without this Qt sends mouse moves only while a button is down, and tools couldn't react to
    // hovering.
    setMouseTracking(true);
    m_shapeManager->setShapes(document->shapes());
    // The document emits this after the shape is on its page, so the list read here contains it.
    connect(document, &DrawingDocument::shapeAdded, this, [this] { m_shapeManager->setShapes(m_document->shapes()); });
    connect(document, &DrawingDocument::shapeRemoved, this, [this](VyShape *shape) { m_shapeManager->removeShape(shape); });
}

// Defined here because unique_ptr needs the complete types to delete the manager and the proxy.
DrawingCanvas::~DrawingCanvas() = default;

void DrawingCanvas::gridSize(qreal *horizontal, qreal *vertical) const
{
    *horizontal = *vertical = 10;
}

bool DrawingCanvas::snapToGrid() const
{
    return false;
}

void DrawingCanvas::setCursor(const QCursor &cursor)
{
    // The class name is needed: a plain setCursor() would call this method again without end.
    QWidget::setCursor(cursor);
}

void DrawingCanvas::addCommand(VyUndoCommand *command)
{
    m_document->addCommand(command);
}

VyShapeManager *DrawingCanvas::shapeManager() const
{
    return m_shapeManager.get();
}

void DrawingCanvas::updateCanvas(const QRectF &documentRect)
{
    // Rounded outwards, moved and widened by 2 pixels. With an origin of 30, a view range from
    // 10.4 to 20.6 becomes 10 to 21, then 40 to 51, then 38 to 53.
    update(m_converter->documentToView(documentRect).toAlignedRect().translated(origin()).adjusted(-2, -2, 2, 2));
}

VyToolProxy *DrawingCanvas::toolProxy() const
{
    return m_toolProxy.get();
}

const VyViewConverter *DrawingCanvas::viewConverter() const
{
    return m_converter;
}

QPointF DrawingCanvas::viewToDocument(const QPointF &viewPoint) const
{
    return m_converter->viewToDocument(viewPoint - origin());
}

const QWidget *DrawingCanvas::canvasWidget() const
{
    return this;
}

QWidget *DrawingCanvas::canvasWidget()
{
    return this;
}

VyUnit DrawingCanvas::unit() const
{
    return m_document->unit();
}

void DrawingCanvas::updateInputMethodInfo()
{
}

QPoint DrawingCanvas::origin() const
{
    const VyCanvasController *controller = canvasController();
    // Without a controller there is no offset, and the page begins in the corner of the canvas.
    return controller ? QPoint(controller->canvasOffsetX(), controller->canvasOffsetY()) : QPoint();
}

bool DrawingCanvas::event(QEvent *event)
{
    // The proxy sees each event first. QWidget::event() must follow, as it calls the handlers for
    // mouse, keys and painting below.
    m_toolProxy->processEvent(event);
    return QWidget::event(event);
}

void DrawingCanvas::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    // The background fills the widget and comes before translate(), which makes the page begin at
    // 0, 0. Later layers cover earlier ones: page, shapes, then what the tool draws.
    painter.fillRect(rect(), palette().dark());
    painter.translate(origin());
    painter.fillRect(QRectF(QPointF(), m_converter->documentToView(DrawingDocument::pageSize())), Qt::white);
    m_shapeManager->paint(painter, *m_converter, false);
    m_toolProxy->paint(painter, *m_converter);
}

void DrawingCanvas::mousePressEvent(QMouseEvent *event)
{
    m_toolProxy->mousePressEvent(event, viewToDocument(event->pos()));
}

void DrawingCanvas::mouseMoveEvent(QMouseEvent *event)
{
    m_toolProxy->mouseMoveEvent(event, viewToDocument(event->pos()));
}

void DrawingCanvas::mouseReleaseEvent(QMouseEvent *event)
{
    m_toolProxy->mouseReleaseEvent(event, viewToDocument(event->pos()));
}

void DrawingCanvas::mouseDoubleClickEvent(QMouseEvent *event)
{
    m_toolProxy->mouseDoubleClickEvent(event, viewToDocument(event->pos()));
}

void DrawingCanvas::keyPressEvent(QKeyEvent *event)
{
    m_toolProxy->keyPressEvent(event);
}
