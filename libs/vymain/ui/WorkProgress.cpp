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

/// The one in which somebody works, also if that is in a dialog.
static QMainWindow *currentWindow()
{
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
    store->beginPaint(QRegion());
    const QPaintDevice *const device = store->paintDevice();
    const QImage picture = device && device->devType() == QInternal::Image ? static_cast<const QImage *>(device)->copy() : QImage();
    store->endPaint();
    return picture;
}

WorkProgress::WorkProgress(const std::function<bool()> &isWhole)
    : m_isWhole(isWhole)
{
    m_sinceBegin.start();
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, this, [this] {
        if (!m_isAsking)
            end();
    });
}

WorkProgress::~WorkProgress()
{
    end();
}

bool WorkProgress::mayGoOn(qint64 done, qint64 total)
{
    constexpr int patience = 1000, interval = 100; // ms
    if (m_isShown ? m_sinceShown.elapsed() < interval : m_sinceBegin.elapsed() < patience)
        return !m_isStopped;
    if (!m_isShown)
        show();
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
    if (!m_isWhole()) {
        for (const QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible())
                m_pictures[window] = pictureOf(*window);
        }
    }
    QMainWindow *const window = currentWindow();
    if (!window)
        return;
    m_bar = new QProgressBar;
    m_bar->setMaximumWidth(200);
    m_bar->setRange(0, 0);
    m_stop = new QToolButton;
    m_stop->setText(i18n("Stop"));
    m_stop->setToolTip(i18n("Stop (Escape)"));
    window->statusBar()->addPermanentWidget(m_bar);
    window->statusBar()->addPermanentWidget(m_stop);
}

void WorkProgress::end()
{
    m_sinceBegin.start();
    if (!m_isShown)
        return;
    m_isShown = m_isStopped = false;
    delete m_bar;
    delete m_stop;
    m_pictures.clear();
    for (Later &later : m_later) {
        if (later.window)
            QCoreApplication::postEvent(later.window, later.event.release());
    }
    m_later.clear();
}

bool WorkProgress::paintFormer(QWidget *widget, const QPaintEvent &event) const
{
    const auto picture = m_pictures.find(widget->window());
    const QWidget *const ours = m_bar ? m_bar->parentWidget() : nullptr;
    if (picture == m_pictures.end() || (ours && (widget == ours || ours->isAncestorOf(widget))))
        return false;
    QPainter painter(widget);
    const QRect bar = ours ? QRect(ours->mapTo(widget->window(), QPoint()) - widget->mapTo(widget->window(), QPoint()), ours->size()) : QRect();
    painter.setClipRegion(event.region().subtracted(bar)); // one can see through it
    painter.drawImage(-widget->mapTo(widget->window(), QPoint()), picture->second);
    return true;
}

bool WorkProgress::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Paint:
        return watched->isWidgetType() && paintFormer(static_cast<QWidget *>(watched), static_cast<const QPaintEvent &>(*event));
    case QEvent::ShortcutOverride: // comes as a key then
        event->accept();
        return true;
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const auto *const key = static_cast<QKeyEvent *>(event);
        m_isStopped |= key->key() == Qt::Key_Escape;
        // What belongs to a shortcut would arrive as a letter.
        const bool isTyping = !(key->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
        if (isTyping && key->key() != Qt::Key_Escape)
            m_later.push_back({watched, std::make_unique<QKeyEvent>(*key)});
        return true;
    }
    case QEvent::InputMethod:
        m_later.push_back({watched, std::make_unique<QInputMethodEvent>(*static_cast<QInputMethodEvent *>(event))});
        return true;
    case QEvent::MouseButtonPress:
        m_isStopped |= m_stop && m_stop->rect().contains(m_stop->mapFromGlobal(static_cast<QMouseEvent *>(event)->globalPos()));
        return true;
    case QEvent::Close:
        event->ignore();
        if (!closesWindow())
            m_later.push_back({watched, std::make_unique<QCloseEvent>()});
        return true;
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::ToolTip:
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop:
        return true;
    default:
        return false;
    }
}
