// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "WorkProgress.h"

#include <QPointer>
#include <VyProgressUpdater.h>

class QMainWindow;
class VyDocument;

/// Shows in a window's status bar how much of a document has been read, as long as it lives, and lets people stop it.
class LoadingProgress
{
public:
    LoadingProgress(QMainWindow *window, VyDocument *document, const QString &name);
    ~LoadingProgress();

    bool isStopped() { return !m_updater.mayGoOn(); }

private:
    QPointer<VyDocument> m_document;
    QMainWindow *m_window;
    VyProgressUpdater m_updater;
    WorkProgress m_work;
};
