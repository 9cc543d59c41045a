// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCanvasController.h"

#include "VyCanvasBasePrivate.h"

#include <QPointer>
#include <QScrollBar>
#include <QtMath>

namespace
{
// Turns scroll bar values, viewport size and document size into one offset and announces it when
// it changes. Scrolling, resizing and changes of mode or document size all end in
// `updateOffset()`, which compares the result with the last offset sent. Canvas and controller
// point at each other without owning, so `setCanvas()` and both destructors have to keep the two
// pointers in step.
constexpr int singleStep = 20; // pixels; a turn of the wheel makes three
}

struct VyCanvasController::Private {
    VyCanvasBase *canvas = nullptr;
    QPointer<QWidget> canvasWidget;
    CanvasMode mode = Centered;
    QSize documentSize;
    QPoint offset; // that the canvas knows

    int begin(int documentExtent, int viewportExtent, const QScrollBar *bar) const
    {
        const int room = viewportExtent - documentExtent;
        // A document of 500 pixels in a viewport of 800 begins at 150; one of 2000 with the bar at
        // 300 begins at -300.
        return mode == Centered && room > 0 ? room / 2 : -bar->value();
    }
};

VyCanvasController::VyCanvasController(QWidget *parent)
    : QAbstractScrollArea(parent)
    , d(new Private)
{
    setFrameShape(NoFrame);
    setFocusPolicy(Qt::NoFocus); // the canvas has it
    setLayoutDirection(Qt::LeftToRight); // that of documents; a sheet may give its canvas another one
    horizontalScrollBar()->setSingleStep(singleStep);
    verticalScrollBar()->setSingleStep(singleStep);
}

VyCanvasController::~VyCanvasController()
{
    if (d->canvas)
        d->canvas->d->controller = nullptr;
}

VyCanvasBase *VyCanvasController::canvas() const
{
    return d->canvas;
}

void VyCanvasController::setCanvas(VyCanvasBase *canvas)
{
    if (canvas == d->canvas)
        return;
    if (d->canvas) {
        d->canvas->d->controller = nullptr;
        if (d->canvasWidget)
            d->canvasWidget->hide();
    }
    d->canvas = canvas;
    d->canvasWidget = canvas ? canvas->canvasWidget() : nullptr;
    if (!canvas)
        return;

    // The other controller hides the widget and clears `controller`, so this has to come before
    // both are set up here.
    if (canvas->d->controller)
        canvas->d->controller->setCanvas(nullptr);
    canvas->d->controller = this;
    if (d->canvasWidget) {
        // `setParent()` hides a widget, hence the `show()` at the end.
        d->canvasWidget->setParent(viewport());
        d->canvasWidget->setGeometry(viewport()->rect());
        d->canvasWidget->show();
    }
    // A new canvas counts as unscrolled, so the signal comes at once if the bars already stand
    // elsewhere.
    d->offset = QPoint();
    updateOffset();
}

/// The canvas is dying: its widget has lost what it needs to take events.
void VyCanvasController::forgetCanvas()
{
    d->canvas = nullptr;
    d->canvasWidget = nullptr;
}

void VyCanvasController::setCanvasMode(CanvasMode mode)
{
    d->mode = mode;
    updateOffset();
}

int VyCanvasController::canvasOffsetX() const
{
    return d->begin(d->documentSize.width(), viewport()->width(), horizontalScrollBar());
}

int VyCanvasController::canvasOffsetY() const
{
    return d->begin(d->documentSize.height(), viewport()->height(), verticalScrollBar());
}

// ---- Scrolling

/// Moves the bar until it shows what lies between the two pixels, their beginning in any case.
static void scrollTo(QScrollBar *bar, int viewportExtent, qreal begin, qreal end, bool shortestWay)
{
    const int first = qFloor(begin);
    const int last = qCeil(end);
    if (first >= bar->value() && last <= bar->value() + viewportExtent)
        return;
    // In a viewport of 400, pixels 1000 to 1100 set the bar to 850, which centres them. For 1000
    // to 1600 the middle would be 1100, so the minimum keeps the beginning in view at 1000.
    if (!shortestWay)
        bar->setValue(qMin(first, (first + last - viewportExtent) / 2));
    else if (first < bar->value() || last - first > viewportExtent)
        bar->setValue(first);
    else
        bar->setValue(last - viewportExtent);
}

void VyCanvasController::ensureVisible(const QRectF &viewRect, bool smooth)
{
    scrollTo(horizontalScrollBar(), viewport()->width(), viewRect.left(), viewRect.right(), smooth);
    scrollTo(verticalScrollBar(), viewport()->height(), viewRect.top(), viewRect.bottom(), smooth);
}

void VyCanvasController::updateCanvasOffsetX()
{
    updateOffset();
}

void VyCanvasController::updateCanvasOffsetY()
{
    updateOffset();
}

void VyCanvasController::scrollContentsBy(int, int)
{
    // The bars already have their new values, so the distances are not needed.
    updateOffset();
}

void VyCanvasController::updateDocumentSize(const QSize &viewSize)
{
    d->documentSize = viewSize;
    updateScrollBars();
}

void VyCanvasController::resizeEvent(QResizeEvent *)
{
    // Comes first, so that the canvas has its new size when the new offset is announced.
    if (d->canvasWidget)
        d->canvasWidget->setGeometry(viewport()->rect());
    updateScrollBars();
}

void VyCanvasController::updateScrollBars()
{
    const auto update = [](QScrollBar *bar, int documentExtent, int viewportExtent) {
        bar->setPageStep(viewportExtent);
        // 1000 pixels in a viewport of 400 give a range of 0 to 600; a document that fits gives 0
        // to 0.
        bar->setRange(0, qMax(0, documentExtent - viewportExtent));
    };
    update(horizontalScrollBar(), d->documentSize.width(), viewport()->width());
    update(verticalScrollBar(), d->documentSize.height(), viewport()->height());
    // Needed even if no bar moved: a centred document shifts when the viewport grows.
    updateOffset();
}

void VyCanvasController::updateOffset()
{
    // The sign turns: a document that begins at -300 gives 300, one centred at 150 gives -150.
    const QPoint offset(-canvasOffsetX(), -canvasOffsetY());
    if (!d->canvas || offset == d->offset)
        return;
    // Stored before the signal, so that a slot which leads back here with the same offset stops at
    // the check above.
    d->offset = offset;
    emit moveDocumentOffset(offset);
    if (d->canvasWidget && d->mode != Spreadsheet) // which moves what it has painted
        d->canvasWidget->update();
}
