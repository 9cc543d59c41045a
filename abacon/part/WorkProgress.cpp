// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WorkProgress.h"

#include <KLocalizedString>

#include <QApplication>
#include <QMainWindow>
#include <QProgressBar>
#include <QStatusBar>
#include <QToolButton>

using namespace Orvanta::Abacon;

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

WorkProgress::~WorkProgress()
{
    hide();
}

// An unfinished call returns at once within the first second, or within 100 ms of the last look at
// events. Otherwise it shows or moves the bar and lets waiting events run through eventFilter().
bool WorkProgress::mayGoOn(qint64 done, qint64 total)
{
    constexpr int patience = 1000, interval = 100; // ms
    // Zero starts the clock and forgets an earlier stop, so one object can serve several pieces of
    // work, and each has to begin with it.
    if (done == 0) {
        m_sinceBegin.start();
        m_isStopped = false;
    }
    // An empty piece of work, 0 of 0, ends here too, before the division by total.
    if (done >= total) {
        hide();
        return true;
    }
    if (m_sinceBegin.elapsed() < patience || (m_bar && m_sinceShown.elapsed() < interval))
        return true;
    if (!m_bar)
        show();
    if (m_bar)
        m_bar->setValue(int(done * 100 / total));
    qApp->installEventFilter(this); // only now: the work itself may ask something
    QCoreApplication::processEvents(QEventLoop::X11ExcludeTimers); // they would save, or calculate, what is half done
    qApp->removeEventFilter(this);
    // Counted from the end of the painting, so slow painting can't use up the interval and leave
    // the work no time.
    m_sinceShown.start();
    if (m_isStopped)
        hide();
    return !m_isStopped;
}

void WorkProgress::show()
{
    QMainWindow *const window = currentWindow();
    if (!window)
        return;
    m_prepare();
    m_bar = new QProgressBar;
    m_bar->setMaximumWidth(200);
    m_stop = new QToolButton;
    m_stop->setText(i18n("Stop"));
    m_stop->setToolTip(i18n("Stop (Escape)"));
    window->statusBar()->addPermanentWidget(m_bar);
    window->statusBar()->addPermanentWidget(m_stop);
}

void WorkProgress::hide()
{
    // Both are QPointers and null after this, so show() makes new widgets next time. They are null
    // already if the status bar went first.
    delete m_bar;
    delete m_stop;
    for (Typed &typed : m_typed) {
        // Posted keys arrive in the order of typing once events run again. The queue owns them
        // from here, hence release(); clear() frees those whose window is gone.
        if (typed.window)
            QCoreApplication::postEvent(typed.window, typed.key.release());
    }
    m_typed.clear();
}

bool WorkProgress::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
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
            m_typed.push_back({watched, std::make_unique<QKeyEvent>(*key)});
        return true;
    }
    case QEvent::MouseButtonPress:
        // The press is seen before the button gets it, so its place on the screen decides.
        m_isStopped |= m_stop && m_stop->rect().contains(m_stop->mapFromGlobal(static_cast<QMouseEvent *>(event)->globalPos()));
        return true;
    case QEvent::Close:
        event->ignore();
        return true;
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
    case QEvent::Wheel:
    case QEvent::ContextMenu:
    case QEvent::Drop:
        return true;
    default:
        return false;
    }
}
