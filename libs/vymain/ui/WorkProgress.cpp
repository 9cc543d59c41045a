// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkProgress.h"

#include <KLocalizedString>

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QBackingStore>
#include <QMainWindow>
#include <QPainter>
#include <QPaintEvent>
#include <QProgressBar>
#include <QScopedValueRollback>
#include <QStatusBar>
#include <QToolButton>

#include <algorithm>

// Lets long work on the main thread show its progress and be stopped, without anything else
// happening in between. The work calls mayGoOn() again and again; after a second this shows the
// bar and from then on handles events now and then, with the object as event filter of the
// application. The filter answers paint events from pictures taken before, and keeps input in
// `m_later`. When the event loop wakes again, or the object is destroyed, end() hides the bar, has
// the widgets paint themselves and queues the kept input to be repeated in its order.
QT_BEGIN_NAMESPACE
// Qt's own way to repeat what people did, which its tests use. No header of the library has them.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow *window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers, const QString &text, bool isRepeated, ushort count);
Q_GUI_EXPORT void qt_handleMouseEvent(QWindow *window, const QPointF &local, const QPointF &global, Qt::MouseButtons state, Qt::MouseButton button,
                                      QEvent::Type type, Qt::KeyboardModifiers modifiers, int timestamp);
QT_END_NAMESPACE

/// The one in which somebody works, also if that is in a dialog.
static QMainWindow *currentWindow()
{
    // From a dialog the way leads through its parents to the main window. If no window is active,
    // any visible main window will do.
    for (QWidget *widget = QApplication::activeWindow(); widget; widget = widget->parentWidget()) {
        if (auto *const window = qobject_cast<QMainWindow *>(widget))
            return window;
    }
    for (QWidget *widget : QApplication::topLevelWidgets()) {
        if (auto *const window = qobject_cast<QMainWindow *>(widget); window && window->isVisible())
            return window;
    }
    return nullptr;
}

/// What the window shows, without asking its widgets.
static QImage pictureOf(const QWidget &window)
{
    QBackingStore *const store = window.backingStore();
    if (!store)
        return QImage();
    // An empty region: nothing is to be painted, so nothing of the content may be cleared. The
    // device is only asked for between beginPaint() and endPaint().
    store->beginPaint(QRegion());
    const QPaintDevice *const device = store->paintDevice();
    // A store that doesn't paint into an image gives a null picture. The copy is needed since the
    // window goes on painting into the original.
    const QImage picture = device && device->devType() == QInternal::Image ? static_cast<const QImage *>(device)->copy() : QImage();
    store->endPaint();
    return picture;
}

WorkProgress::WorkProgress(const std::function<bool()> &isWhole)
    : m_isWhole(isWhole)
{
    // A timer that was never started has no valid elapsed time, and mayGoOn() may be called before
    // the loop has been idle.
    m_sinceBegin.start();
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, [this] { m_wasIdle = true; });
    // The events handled in mayGoOn() wake the dispatcher too. Without the check the first round
    // would already end the work.
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, this, [this] {
        if (!m_isAsking)
            end();
    });
}

WorkProgress::~WorkProgress()
{
    // Work may be over before the loop is reached again; what people did meanwhile must not be
    // lost with the object.
    end();
}

bool WorkProgress::mayGoOn(qint64 done, qint64 total)
{
    constexpr int patience = 1000, interval = 100; // ms
    // Time spent waiting for events isn't work. After five idle seconds the first call counts from
    // 0, and the flag is used up, so the calls that follow don't start again.
    if (std::exchange(m_wasIdle, false) && !m_isShown)
        m_sinceBegin.start();
    // Most calls end here, which keeps them cheap within a tight loop. The 100 ms run from the end
    // of the last round, so that slow painting still leaves time for the work.
    if (m_isShown ? m_sinceShown.elapsed() < interval : m_sinceBegin.elapsed() < patience)
        return !m_isStopped;
    if (!m_isShown)
        show();
    // Without a total the bar stays in the busy state that show() gave it. Multiplied first, as
    // whole numbers would lose the fraction: 30 of 120 gives 3000 / 120 = 25.
    if (m_bar && total > 0) {
        m_bar->setRange(0, 100);
        m_bar->setValue(int(done * 100 / total));
    }
    const QScopedValueRollback<bool> asking(m_isAsking, true);
    qApp->installEventFilter(this); // only now: the work itself may ask something
    QCoreApplication::processEvents(QEventLoop::X11ExcludeTimers); // they would save, or calculate, what is half done
    qApp->removeEventFilter(this);
    m_sinceShown.start();
    return !m_isStopped;
}

bool WorkProgress::closesWindow() const
{
    return std::any_of(m_later.begin(), m_later.end(), [](const Later &later) { return later.event->type() == QEvent::Close; });
}

void WorkProgress::show()
{
    m_isShown = true;
    // Asked once for each time the bar appears. If all is whole there are no pictures, and
    // paintFormer() leaves the widgets to paint themselves. The pictures are taken before the bar
    // gets into the window.
    if (!m_isWhole()) {
        for (const QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible())
                m_pictures[window] = pictureOf(*window);
        }
    }
    QMainWindow *const window = currentWindow();
    if (!window)
        return;
    // The bar is used again as long as work goes on in the same window. If its window was deleted,
    // both pointers are null and new ones are made.
    if (!m_bar || m_bar->window() != window) {
        delete m_bar;
        delete m_stop;
        m_bar = new QProgressBar;
        m_bar->setMaximumWidth(200);
        m_stop = new QToolButton;
        m_stop->setText(i18n("Stop"));
        m_stop->setToolTip(i18n("Stop (Escape)"));
        window->statusBar()->addPermanentWidget(m_bar);
        window->statusBar()->addPermanentWidget(m_stop);
    }
    m_bar->setRange(0, 0);
    m_bar->show();
    m_stop->show();
}

void WorkProgress::end()
{
    m_sinceBegin.start();
    if (!m_isShown)
        return;
    m_isShown = m_isStopped = false;
    if (m_bar) { // taken away, they would bring the status bar's labels back, over a message
        m_bar->hide();
        m_stop->hide();
    }
    m_pictures.clear();
    // Parts that got an old picture have to be painted anew, even if the work changed nothing
    // there. Widgets may have been deleted since.
    for (const auto &[widget, region] : std::exchange(m_paintedFormer, {})) {
        if (widget)
            widget->update(region);
    }
    // Must come before the list is emptied below, since it changes the events in it.
    separateFromCounted();
    // Queued for the application and not for this object, which may be in its destructor. Shared,
    // because the function may be copied but a `Later` can't be.
    for (Later &later : std::exchange(m_later, {}))
        QMetaObject::invokeMethod(qApp, [later = std::make_shared<Later>(std::move(later))] { repeat(*later); }, Qt::QueuedConnection);
}

/// The window system has counted these clicks already, and would take each for the second half of a double click. Those that belong
/// together stay so: all are put off by the same time.
void WorkProgress::separateFromCounted()
{
    std::vector<QMouseEvent *> clicks;
    for (const Later &later : m_later) {
        if (auto *const mouse = dynamic_cast<QMouseEvent *>(later.event.get()))
            clicks.push_back(mouse);
    }
    // With an interval of 400 ms, clicks at 1000 and 1300 are put off by 300 + 400 = 700, to 1700
    // and 2000. The first then comes 400 after the last one counted, and the two are still 300
    // apart.
    const ulong delay = clicks.empty() ? 0 : clicks.back()->timestamp() - clicks.front()->timestamp() + ulong(QApplication::doubleClickInterval());
    for (QMouseEvent *click : clicks)
        click->setTimestamp(click->timestamp() + delay);
}

template<typename Event>
void WorkProgress::keep(QObject *receiver, const Event &event)
{
    // Copied, as Qt's event ends with its delivery. `Event` must be the real class, or the copy
    // would lose what that class adds.
    m_later.push_back({receiver, std::make_unique<Event>(event)});
}

/// As if it happened now: only then a shortcut is one, and a click moves the focus.
void WorkProgress::repeat(const Later &later)
{
    auto *const window = qobject_cast<QWindow *>(later.receiver);
    // Whoever should have got it was deleted meanwhile, so the event is dropped.
    if (!later.receiver)
        return;
    if (const auto *const key = dynamic_cast<const QKeyEvent *>(later.event.get()); key && window)
        qt_handleKeyEvent(window, key->type(), key->key(), key->modifiers(), key->text(), key->isAutoRepeat(), ushort(key->count()));
    else if (const auto *const mouse = dynamic_cast<const QMouseEvent *>(later.event.get()); mouse && window)
        qt_handleMouseEvent(window, mouse->localPos(), mouse->screenPos(), mouse->buttons(), mouse->button(), mouse->type(), mouse->modifiers(), int(mouse->timestamp()));
    else
        QCoreApplication::sendEvent(later.receiver, later.event.get());
}

bool WorkProgress::paintFormer(QWidget *widget, const QPaintEvent &event)
{
    const auto picture = m_pictures.find(widget->window());
    // The status bar, with all that is in it, paints itself; otherwise the progress would be
    // hidden under the old picture.
    const QWidget *const ours = m_bar && m_bar->window() == widget->window() ? m_bar->parentWidget() : nullptr;
    if (picture == m_pictures.end() || (ours && (widget == ours || ours->isAncestorOf(widget))))
        return false;
    QPainter painter(widget);
    // The status bar in coordinates of the widget: at (0, 580) in the window it is at (0, 480) for
    // a widget that starts at (0, 100).
    const QRect bar = ours ? QRect(ours->mapTo(widget->window(), QPoint()) - widget->mapTo(widget->window(), QPoint()), ours->size()) : QRect();
    painter.setClipRegion(event.region().subtracted(bar)); // one can see through it
    // The picture shows the whole window, so it is moved back by the place of the widget: one at
    // (30, 40) draws it at (-30, -40) and gets its own part.
    painter.drawImage(-widget->mapTo(widget->window(), QPoint()), picture->second);
    m_paintedFormer.push_back({widget, event.region()}); // it may have changed before the work, and wasn't shown yet
    return true;
}

bool WorkProgress::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Paint:
        // True keeps the widget's own paint code from running on data that is half changed.
        return watched->isWidgetType() && paintFormer(static_cast<QWidget *>(watched), static_cast<const QPaintEvent &>(*event));
    case QEvent::ShortcutOverride: // comes as a key then
        event->accept();
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
        // Escape is used up here and not repeated, or it might also cancel something after the
        // work.
        if (static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape)
            m_isStopped = true;
        else
            keep(watched, *static_cast<QKeyEvent *>(event));
        return true;
    case QEvent::InputMethod:
        keep(watched, *static_cast<QInputMethodEvent *>(event));
        return true;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove: {
        const auto *const mouse = static_cast<QMouseEvent *>(event);
        // The button never gets the event itself; its place decides. Only a press stops, while
        // moves and releases over it are swallowed.
        if (m_stop && m_stop->isVisible() && m_stop->rect().contains(m_stop->mapFromGlobal(mouse->globalPos())))
            m_isStopped |= event->type() == QEvent::MouseButtonPress;
        else
            keep(watched, *mouse);
        return true;
    }
    case QEvent::Wheel:
        keep(watched, *static_cast<QWheelEvent *>(event));
        return true;
    case QEvent::Close:
        // The window stays open for now. One close at most is kept, and as a new event, because
        // this one is marked as ignored.
        event->ignore();
        if (!closesWindow())
            keep(watched, QCloseEvent());
        return true;
    case QEvent::MouseButtonDblClick: // these two are made of clicks
    case QEvent::ContextMenu:
    case QEvent::ToolTip:
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
        return true;
    // Anything else, such as a change of size, takes its normal way even during the work.
    default:
        return false;
    }
}
