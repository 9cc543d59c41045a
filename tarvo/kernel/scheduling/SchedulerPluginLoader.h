// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QObject>

namespace Mondrel
{
class SchedulerPlugin;

/// Finds the scheduler plug-ins. It owns those it has made.
class MONDRELKERNEL_EXPORT SchedulerPluginLoader : public QObject
{
    Q_OBJECT
public:
    explicit SchedulerPluginLoader(QObject *parent);

    void loadAllPlugins(); ///< Each is announced before this returns.

Q_SIGNALS:
    void pluginLoaded(const QString &key, SchedulerPlugin *plugin);
};
}
