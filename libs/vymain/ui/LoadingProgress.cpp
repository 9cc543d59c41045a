// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LoadingProgress.h"

#include <KLocalizedString>
#include <QElapsedTimer>
#include <QGuiApplication>
#include <QMainWindow>
#include <QStatusBar>
#include <QWindow>
#include <VyDocument.h>

namespace
{
/// Reading leaves no time for events, and a window that never got to paint itself is black.
void letAppear(const QPointer<QMainWindow> &window)
{
    constexpr int longest = 500; // ms; a window on another desktop may never be seen
    QElapsedTimer waiting;
    waiting.start();
    while (window && window->isVisible() && !window->windowHandle()->isExposed() && waiting.elapsed() < longest)
        QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents, 10);
    QCoreApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
}

LoadingProgress::LoadingProgress(QMainWindow *window, VyDocument *document, const QString &name)
    : m_document(document)
    , m_window(window)
{
    QGuiApplication::setOverrideCursor(Qt::WaitCursor);
    document->setProgressUpdater(&m_updater);
    window->statusBar()->showMessage(i18n("Opening %1...", name));
    letAppear(window);
    m_updater.setWatch([this](int percent) { return m_window && m_work.mayGoOn(percent, 100) && !m_work.closesWindow(); });
}

LoadingProgress::~LoadingProgress()
{
    if (m_document)
        m_document->setProgressUpdater(nullptr);
    if (m_window)
        m_window->statusBar()->clearMessage();
    QGuiApplication::restoreOverrideCursor();
}
