// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <memory>
#include <QPointer>
#include <VyProgressUpdater.h>

class QMainWindow;
class QProgressBar;
class VyDocument;

/// Shows in a window's status bar how much of a document has been read, as long as it lives.
class LoadingProgress
{
public:
    LoadingProgress(QMainWindow *window, VyDocument *document, const QString &name);
    ~LoadingProgress();

private:
    QPointer<VyDocument> m_document;
    QMainWindow *m_window;
    VyProgressUpdater m_updater;
    std::unique_ptr<QProgressBar> m_bar;
};
