// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Canvas.h"

#include "Selection.h"
#include "View.h"

#include <Cell.h>
#include <Sheet.h>

#include <VyPointerEvent.h>
#include <VyToolProxy.h>
#include <VyZoomHandler.h>

#include <KXMLGUIFactory>

#include <QDropEvent>
#include <QMenu>
#include <QPainter>
#include <QPaintEvent>
#include <QScrollBar>

namespace Orvanta::Abacon
{
// Joins a Qt widget to CanvasBase. Qt's events come in here, mouse events are wrapped as
// VyPointerEvent, and the base class turns their places into document points and hands them to the
// tools. Questions about the sheet, selection, zoom and scroll bars go to the view, so the canvas
// keeps no copy that could grow stale. When the document's offset changes, the pixels already
// painted are moved, and Qt asks paintEvent for the strip that this uncovers.
Canvas::Canvas(View *view)
    : QWidget(view)
    , CanvasBase(view->doc())
    , m_view(view)
{
    // Qt no longer clears the widget before paintEvent, which is why the cells' painting fills the
    // background itself.
    setAttribute(Qt::WA_OpaquePaintEvent);
    // When the widget grows, Qt repaints just the new strip and keeps the rest at the top left;
    // resizeEvent makes up for this on right-to-left sheets.
    setAttribute(Qt::WA_StaticContents);
    setAttribute(Qt::WA_InputMethodEnabled);
    setBackgroundRole(QPalette::Base);
    setFocusPolicy(Qt::StrongFocus);
    // Without this, moves would arrive only while a button is held down, and the tools could not
    // follow the pointer.
    setMouseTracking(true);
    setAcceptDrops(true);
    // The canvas filters its own events, so Tab is caught before QWidget::event() can move the
    // focus with it.
    installEventFilter(this);
}

Canvas::~Canvas()
{
    // The loop runs over a copy of the list, since removeAction changes the widget's own.
    const QList<QAction *> plugged = actions();
    for (QAction *action : plugged)
        removeAction(action);
}

View *Canvas::view() const
{
    return m_view;
}

Cell Canvas::cellWithCursor() const
{
    // Without a sheet, or while references are picked, the answer is a default Cell, so callers
    // must be ready for one.
    return activeSheet() && !selection()->referenceSelectionMode() ? selection()->cursorCell() : Cell();
}

QRect Canvas::placeOf(const Cell &cell) const
{
    // The merged counts leave out the cell itself: one that has taken in 2 columns to its right
    // gives 2 + 1 = 3 columns.
    const QRect area(cell.cellPosition(), QSize(cell.mergedXCells() + 1, cell.mergedYCells() + 1));
    return cellCoordinatesToView(area).toRect();
}

void Canvas::setCursor(const QCursor &cursor)
{
    QWidget::setCursor(cursor);
}

const QWidget *Canvas::canvasWidget() const
{
    return this;
}

QWidget *Canvas::canvasWidget()
{
    return this;
}

Selection *Canvas::selection() const
{
    return m_view->selection();
}

Sheet *Canvas::activeSheet() const
{
    return m_view->activeSheet();
}

SheetView *Canvas::sheetView(const Sheet *sheet) const
{
    return m_view->sheetView(sheet);
}

VyZoomHandler *Canvas::zoomHandler() const
{
    return m_view->zoomHandler();
}

bool Canvas::isViewLoading() const
{
    return m_view->isLoading();
}

void Canvas::update(const QRectF &viewRect)
{
    // Rounds outwards to whole pixels; rounding to the nearest could leave a partly covered edge
    // unpainted.
    QWidget::update(viewRect.toAlignedRect());
}

void Canvas::update()
{
    QWidget::update();
}

Qt::LayoutDirection Canvas::layoutDirection() const
{
    return QWidget::layoutDirection();
}

QRectF Canvas::rect() const
{
    return QWidget::rect();
}

QSizeF Canvas::size() const
{
    return QWidget::size();
}

QPoint Canvas::mapToGlobal(const QPointF &viewPoint) const
{
    return QWidget::mapToGlobal(viewPoint.toPoint());
}

void Canvas::updateMicroFocus()
{
    QWidget::updateMicroFocus();
}

// ---- Scrolling

void Canvas::setDocumentOffset(const QPoint &viewOffset)
{
    // Must be read before the base class stores the new offset, or the way to scroll would come
    // out as zero.
    const QPoint before = zoomHandler()->documentToView(offset()).toPoint();
    CanvasBase::setDocumentOffset(viewOffset);
    // From 100 to 130 pixels this gives -30, so the painted content moves 30 pixels to the left.
    const QPoint way = before - viewOffset;
    // Mirrored sheets count x from the right edge, so the same change of offset moves their
    // content the other way.
    const bool isMirrored = activeSheet() && activeSheet()->layoutDirection() == Qt::RightToLeft;
    scroll(isMirrored ? -way.x() : way.x(), way.y());
    emit documentOffsetChanged();
}

void Canvas::setDocumentSize(const QSizeF &size)
{
    CanvasBase::setDocumentSize(size);
}

void Canvas::enableAutoScroll()
{
    m_view->enableAutoScroll();
}

void Canvas::disableAutoScroll()
{
    m_view->disableAutoScroll();
}

static void scrollTo(QScrollBar *bar, double position)
{
    bar->setValue(int(position < 0 ? bar->maximum() - position : position));
}

void Canvas::setVertScrollBarPos(double position)
{
    scrollTo(m_view->vertScrollBar(), position);
}

void Canvas::setHorizScrollBarPos(double position)
{
    scrollTo(m_view->horzScrollBar(), position);
}

// ---- Events

bool Canvas::event(QEvent *event)
{
    // The tools see the event first; the widget handles it afterwards in any case, whatever they
    // did with it.
    if (toolProxy())
        toolProxy()->processEvent(event);
    return QWidget::event(event);
}

bool Canvas::eventFilter(QObject *object, QEvent *event)
{
    // True keeps the event from reaching event(), and so from the handlers below.
    return filterEvent(object, event);
}

void Canvas::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    paint(painter, event->region());
}

/// A right-to-left sheet begins at the edge that has moved.
void Canvas::resizeEvent(QResizeEvent *event)
{
    // Every column keeps its distance from the right edge, so the pixels that Qt has kept are now
    // in the wrong place.
    if (activeSheet() && activeSheet()->layoutDirection() == Qt::RightToLeft)
        update();
    QWidget::resizeEvent(event);
}

void Canvas::focusInEvent(QFocusEvent *event)
{
    focusIn(event);
    QWidget::focusInEvent(event);
}

void Canvas::keyPressEvent(QKeyEvent *event)
{
    keyPressed(event);
}

void Canvas::mousePressEvent(QMouseEvent *event)
{
    // The empty point is a filler: passOn works out the place in the document from the event's
    // position in the view.
    VyPointerEvent pointer(event, QPointF());
    mousePressed(&pointer);
}

void Canvas::mouseReleaseEvent(QMouseEvent *event)
{
    VyPointerEvent pointer(event, QPointF());
    mouseReleased(&pointer);
}

void Canvas::mouseMoveEvent(QMouseEvent *event)
{
    VyPointerEvent pointer(event, QPointF());
    mouseMoved(&pointer);
}

void Canvas::mouseDoubleClickEvent(QMouseEvent *event)
{
    // A left double click that opens a chart for editing ends here and never reaches the tools.
    if (event->button() == Qt::LeftButton && m_view->editChartAt(viewToDocument(event->localPos())))
        return;
    VyPointerEvent pointer(event, QPointF());
    mouseDoubleClicked(&pointer);
}

void Canvas::tabletEvent(QTabletEvent *event)
{
    CanvasBase::tabletEvent(event);
}

void Canvas::inputMethodEvent(QInputMethodEvent *event)
{
    CanvasBase::inputMethodEvent(event);
}

QVariant Canvas::inputMethodQuery(Qt::InputMethodQuery query) const
{
    const QVariant answer = CanvasBase::inputMethodQuery(query);
    // An invalid answer, as when there is no tool proxy, leaves the question to the widget.
    return answer.isValid() ? answer : QWidget::inputMethodQuery(query);
}

void Canvas::dragEnterEvent(QDragEnterEvent *event)
{
    if (dragEnter(event->mimeData()))
        event->acceptProposedAction();
}

void Canvas::dragMoveEvent(QDragMoveEvent *event)
{
    if (dragMove(event->mimeData(), event->posF()))
        event->acceptProposedAction();
    else
        event->ignore();
}

void Canvas::dropEvent(QDropEvent *event)
{
    if (drop(event->mimeData(), event->posF()))
        event->accept();
    else
        event->ignore();
}

void Canvas::showContextMenu(const QPoint &globalPosition)
{
    // The former tool's entries must go before the new ones are plugged in, or the popup would
    // gather them from call to call. They go even when there is no tool proxy.
    m_view->unplugActionList("toolproxy_action_list");
    if (toolProxy())
        m_view->plugActionList("toolproxy_action_list", toolProxy()->popupActionList());
    // The popup is looked up in the view's GUI factory, so without one there is no menu to show.
    if (!m_view->factory())
        return;
    auto *menu = qobject_cast<QMenu *>(m_view->factory()->container("default_canvas_popup", m_view));
    // A popup with a single entry or none isn't shown. exec() returns once the menu has closed.
    if (menu && menu->actions().count() > 1)
        menu->exec(globalPosition);
}
}
