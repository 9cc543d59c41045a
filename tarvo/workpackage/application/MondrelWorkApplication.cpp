// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MondrelWorkApplication.h"

#include "mainwindow.h"
#include "tarvoworkDbg.h"

#include <KAboutData>
#include <KDBusService>
#include <KLocalizedString>
#include <KMainWindow>
#include <QCommandLineParser>
#include <QDir>
#include <kdebug.h>
#include <VyAsk.h>

// Reads the command line, claims the program's D-Bus name and opens the named files in one window.
// The first start's arguments and those forwarded by activateRequested both go through
// newInstance(). Parsing comes first, so --help or an unknown option ends the process before any
// running instance is disturbed.
void MondrelWork_Application::start()
{
    KAboutData about = KAboutData::applicationData();
    QCommandLineParser parser;
    about.setupCommandLine(&parser);
    parser.addPositionalArgument(QStringLiteral("file"), i18n("The work packages to open."), QStringLiteral("[file...]"));
    parser.process(*this);
    about.processCommandLine(&parser);

    // If the name is already taken, this constructor passes the arguments on and exits, so nothing
    // below runs. NoExitOnFailure keeps the program going when registration fails.
    auto *service = new KDBusService(KDBusService::Unique | KDBusService::NoExitOnFailure, this);
    connect(service, &KDBusService::activateRequested, this, &MondrelWork_Application::newInstance);
    newInstance(arguments(), QDir::currentPath());
}

int MondrelWork_Application::newInstance(const QStringList &arguments, const QString &folder)
{
    kDebug(tarvoworkDbg()) << "starting------------------------";
    const int windows = KMainWindow::memberList().size();
    if (windows > 1) { // which one is meant?
        kDebug(tarvoworkDbg()) << "windows" << windows;
        return 1;
    }
    // The QPointer turns null once the window is destroyed, so a later activation builds a new
    // one.
    if (!m_window)
        m_window = new MondrelWork_MainWindow;
    m_window->show();
    const QList<QUrl> urls = files(arguments, folder);
    for (const QUrl &url : urls)
        m_window->openDocument(url); // which tells what is wrong
    // Clears the minimized bit alone; a maximized window stays maximized.
    m_window->setWindowState(m_window->windowState() & ~Qt::WindowMinimized);
    m_window->raise();
    m_window->activateWindow();
    kDebug(tarvoworkDbg()) << "started------------------------";
    return 0;
}
