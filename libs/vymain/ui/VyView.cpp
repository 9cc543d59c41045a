// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyView.h"

#include "VyMainWindow.h"
#include "VyPart.h"
#include "VyPrintDialog.h"

#include <KParts/GUIActivateEvent>
#include <QDomElement>
#include <QPointer>
#include <QStatusBar>
#include <QTimer>
#include <VyDocument.h>

namespace
{
constexpr int scrollInterval = 50; // ms

/// How far a point lies outside of a span; 0 within.
int distance(int position, int first, int last)
{
    // Both ends belong to the span. From 10 to 199, position 4 gives -6, 100 gives 0 and 250 gives
    // 51.
    return position < first ? position - first : qMax(0, position - last);
}
}

struct VyView::Private {
    // What is needed to put a widget back into the bar just as it was first added. The bar becomes
    // the widget's parent and may delete it before the view goes, hence the guarded pointer.
    struct StatusBarItem {
        QPointer<QWidget> widget;
        int stretch;
        bool permanent;
    };

    QPointer<VyPart> part;
    QPointer<VyDocument> document;
    QPointer<VyMainWindow> window;
    QList<StatusBarItem> statusBarItems;
    QTimer scrollTimer;
};

VyView::VyView(VyPart *part, VyDocument *document, QWidget *parent)
    : QWidget(parent)
    , d(new Private)
{
    setPartObject(this);
    d->part = part;
    d->document = document;
    // Asked for through the parent: derived views need the window while they are being made, long before it shows them.
    d->window = parent ? qobject_cast<VyMainWindow *>(parent->window()) : nullptr;

    d->scrollTimer.setInterval(scrollInterval);
    connect(&d->scrollTimer, &QTimer::timeout, this, &VyView::scrollTowardsPointer);
}

VyView::~VyView()
{
    // The parts of derived classes are gone by now, so a slot that calls a virtual method of the
    // view gets the one from here. `d` still exists, and document() and part() still answer.
    Q_EMIT invalidated();
    // Without a status bar a widget may never have got a parent that would delete it. One that is
    // gone already is null here, which delete allows.
    for (const Private::StatusBarItem &item : qAsConst(d->statusBarItems))
        delete item.widget;
}

int VyView::leftBorder() const
{
    return 0;
}

int VyView::rightBorder() const
{
    return 0;
}

int VyView::topBorder() const
{
    return 0;
}

int VyView::bottomBorder() const
{
    return 0;
}

QWidget *VyView::canvas() const
{
    return nullptr;
}

VyPrintJob *VyView::createPrintJob()
{
    return nullptr;
}

VyPageLayout VyView::pageLayout() const
{
    return VyPageLayout();
}

QDialog *VyView::createPrintDialog(VyPrintJob *job, QWidget *parent)
{
    return new VyPrintDialog(job, parent);
}

VyZoomController *VyView::zoomController() const
{
    return nullptr;
}

bool VyView::loadContext()
{
    return true;
}

void VyView::saveContext(QDomElement &) const
{
}

VyDocument *VyView::document() const
{
    return d->document;
}

VyPart *VyView::part() const
{
    return d->part;
}

VyMainWindow *VyView::mainWindow() const
{
    return d->window;
}

QStatusBar *VyView::statusBar() const
{
    return d->window ? d->window->statusBar() : nullptr;
}

// ---- Activation

void VyView::customEvent(QEvent *event)
{
    if (KParts::GUIActivateEvent::test(event))
        guiActivateEvent(static_cast<KParts::GUIActivateEvent *>(event));
    else
        QWidget::customEvent(event);
}

void VyView::guiActivateEvent(KParts::GUIActivateEvent *event)
{
    // Adding again in the order of the list keeps the widgets in their order. Being activated
    // twice in a row does no harm, since each is taken out first.
    for (const Private::StatusBarItem &item : qAsConst(d->statusBarItems))
        showStatusBarItem(item.widget, item.stretch, item.permanent, event->activated());
}

void VyView::addStatusBarItem(QWidget *widget, int stretch, bool permanent)
{
    // Remembered even without a status bar, because the destructor deletes what is in this list.
    d->statusBarItems.append({widget, stretch, permanent});
    showStatusBarItem(widget, stretch, permanent, true);
}

void VyView::showStatusBarItem(QWidget *widget, int stretch, bool permanent, bool shown)
{
    QStatusBar *bar = statusBar();
    if (!bar || !widget)
        return;
    bar->removeWidget(widget); // otherwise it would stand there twice
    if (!shown)
        return;
    if (permanent)
        bar->addPermanentWidget(widget, stretch);
    else
        bar->addWidget(widget, stretch);
    // Needed each time: removeWidget() has hidden it, and adding doesn't show it again.
    widget->show();
}

// ---- Scrolling while something is dragged out of the canvas

void VyView::enableAutoScroll()
{
    d->scrollTimer.start();
}

void VyView::disableAutoScroll()
{
    d->scrollTimer.stop();
}

// Runs on a timer and asks for the pointer itself, because a pointer that rests outside sends no
// mouse events while scrolling has to go on.
void VyView::scrollTowardsPointer()
{
    const QWidget *area = canvas();
    if (!area)
        return;
    // The borders make the area smaller, so a pointer on a border scrolls already. right() and
    // bottom() are the last pixels inside: a canvas 200 wide with a left border of 10 reaches from
    // 10 to 199.
    const QRect inside = area->rect().adjusted(leftBorder(), topBorder(), -rightBorder(), -bottomBorder());
    const QPoint pointer = area->mapFromGlobal(QCursor::pos());
    const QPoint away(distance(pointer.x(), inside.left(), inside.right()),
                      distance(pointer.y(), inside.top(), inside.bottom()));
    // Within the area both distances are 0, and nothing is emitted until the pointer leaves it.
    if (!away.isNull())
        Q_EMIT autoScroll(away);
}
