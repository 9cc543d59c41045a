// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <memory>
#include <QApplication>
#include <QList>
#include <QPointer>
#include <QUrl>

class KAboutData;
class VyMainWindow;

/**
 * A program of the suite: its windows show the documents of one part.
 *
 * The part is the plug-in that names the component of the about data. A `main`
 * calls `setup`, makes the application, and returns 1 if it does not start.
 */
class VYMAINUI_EXPORT VyApplication : public QApplication
{
    Q_OBJECT
public:
    /// The first call of a `main`: keeps what the constructor needs.
    static void setup(int &argc, char **argv, const KAboutData &about);
    VyApplication();
    ~VyApplication() override;

    /// Opens the files of the command line, or the start-up screen. False after a message, if there is nothing to show.
    bool start();

    /// The documents that a command line names, as seen from `folder`.
    static QList<QUrl> files(const QStringList &arguments, const QString &folder);

private:
    void openLostDocuments(const QPointer<VyMainWindow> &window);
};
