// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPACanvas.h"

#include <QDropEvent>
#include <QMenu>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <VyCanvasController.h>
#include <VyShapeManager.h>
#include <VyToolProxy.h>
#include <VyViewConverter.h>

VyPACanvas::VyPACanvas(VyPADocument *document, const VyViewConverter *converter)
    : PageCanvas(document, converter)
{
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
    setAcceptDrops(true);
    setAttribute(Qt::WA_InputMethodEnabled);
}

VyPACanvas::~VyPACanvas() = default;

void VyPACanvas::setCursor(const QCursor &cursor)
{
    QWidget::setCursor(cursor);
}

void VyPACanvas::updateCanvas(const QRectF &documentRect)
{
    const QRectF changed = viewConverter()->documentToView(documentRect).translated(origin()).adjusted(-2, -2, 2, 2);
    update(changed.intersected(rect()).toAlignedRect()); // whole numbers end before what lies far outside
}

QPointF VyPACanvas::viewToDocument(const QPointF &viewPoint) const
{
    return viewConverter()->viewToDocument(viewPoint - origin());
}

const QWidget *VyPACanvas::canvasWidget() const
{
    return this;
}

QWidget *VyPACanvas::canvasWidget()
{
    return this;
}

QPoint VyPACanvas::origin() const
{
    const VyCanvasController *controller = canvasController();
    return controller ? QPoint(controller->canvasOffsetX(), controller->canvasOffsetY()) : QPoint();
}

// ---- Events

bool VyPACanvas::event(QEvent *event)
{
    toolProxy()->processEvent(event);
    return QWidget::event(event);
}

void VyPACanvas::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.fillRect(event->rect(), palette().mid());
    painter.translate(origin());
    paintPage(painter);
    toolProxy()->paint(painter, *viewConverter());
}

void VyPACanvas::mousePressEvent(QMouseEvent *event)
{
    toolProxy()->mousePressEvent(event, viewToDocument(event->pos()));
    if (event->isAccepted() || event->button() != Qt::RightButton)
        return;
    event->accept();
    QMenu menu;
    menu.addActions(toolProxy()->popupActionList());
    if (!menu.isEmpty())
        menu.exec(event->globalPos());
}

void VyPACanvas::mouseMoveEvent(QMouseEvent *event)
{
    toolProxy()->mouseMoveEvent(event, viewToDocument(event->pos()));
}

void VyPACanvas::mouseReleaseEvent(QMouseEvent *event)
{
    toolProxy()->mouseReleaseEvent(event, viewToDocument(event->pos()));
}

void VyPACanvas::mouseDoubleClickEvent(QMouseEvent *event)
{
    toolProxy()->mouseDoubleClickEvent(event, viewToDocument(event->pos()));
}

void VyPACanvas::tabletEvent(QTabletEvent *event)
{
    toolProxy()->tabletEvent(event, viewToDocument(event->posF()));
}

void VyPACanvas::keyPressEvent(QKeyEvent *event)
{
    toolProxy()->keyPressEvent(event);
}

void VyPACanvas::inputMethodEvent(QInputMethodEvent *event)
{
    toolProxy()->inputMethodEvent(event);
}

QVariant VyPACanvas::inputMethodQuery(Qt::InputMethodQuery query) const
{
    return toolProxy()->inputMethodQuery(query, *viewConverter());
}

void VyPACanvas::dragEnterEvent(QDragEnterEvent *event)
{
    event->acceptProposedAction(); // what can be dropped where, the moves tell
}

void VyPACanvas::dragMoveEvent(QDragMoveEvent *event)
{
    event->setAccepted(toolProxy()->takesDrop(*event->mimeData(), viewToDocument(event->posF())));
}

void VyPACanvas::dropEvent(QDropEvent *event)
{
    event->setAccepted(toolProxy()->drop(*event->mimeData(), viewToDocument(event->posF())));
}

bool VyPACanvas::focusNextPrevChild(bool)
{
    return false;
}
