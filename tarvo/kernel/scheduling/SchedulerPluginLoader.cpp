// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SchedulerPluginLoader.h"

#include "SchedulerPlugin.h"
#include "tarvoDbg.h"

#include <KDebug>
#include <VyPluginLoader.h>

namespace Mondrel
{
SchedulerPluginLoader::SchedulerPluginLoader(QObject *parent)
    : QObject(parent)
{
}

void SchedulerPluginLoader::loadAllPlugins()
{
    kDebug(tarvoDbg()) << "Load all plugins";
    const auto plugins = VyPluginLoader::instance()->find(QStringLiteral("Tarvo/SchedulerPlugin"));
    for (const KPluginMetaData &about : plugins) {
        QString error;
        auto *plugin = VyPluginLoader::instance()->create<SchedulerPlugin>(about, this, &error);
        if (!plugin) {
            kError(tarvoDbg()) << "KPluginFactory could not load the plugin:" << about.pluginId() << error;
            continue;
        }
        kDebug(tarvoDbg()) << "Load plugin:" << about.name() << about.description();
        plugin->setName(about.name());
        plugin->setComment(about.description());
        Q_EMIT pluginLoaded(about.pluginId(), plugin);
    }
}
}
