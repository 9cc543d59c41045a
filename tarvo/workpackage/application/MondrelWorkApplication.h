// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "tarvoworkfactory_export.h"

#include <QPointer>
#include <VyApplication.h>

class MondrelWork_MainWindow;

/// Runs once for each user: later starts hand their files to the window that is there.
class TARVOWORKFACTORY_EXPORT MondrelWork_Application : public VyApplication
{
    Q_OBJECT
public:
    void start(); ///< Ends the program if another one has taken over its files.
    int newInstance(const QStringList &arguments, const QString &folder);

private:
    QPointer<MondrelWork_MainWindow> m_window;
};
