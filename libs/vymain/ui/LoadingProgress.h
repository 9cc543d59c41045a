// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkProgress.h"

#include <QMainWindow>
#include <QPointer>
#include <VyProgressUpdater.h>

class VyDocument;

/// Shows in a window's status bar how much of a document has been read, as long as it lives, and lets people stop it.
class LoadingProgress
{
public:
    LoadingProgress(QMainWindow *window, VyDocument *document, const QString &name);
    ~LoadingProgress();

    bool isStopped() { return !m_window || !m_updater.mayGoOn(); } ///< Also by a script that closes the window.

private:
    QPointer<VyDocument> m_document;
    QPointer<QMainWindow> m_window;
    VyProgressUpdater m_updater;
    WorkProgress m_work;
};
