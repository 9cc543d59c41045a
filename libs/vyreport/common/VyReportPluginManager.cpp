// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportPluginManager.h"

#include "BuiltInPlugins.h"
#include "ReportLog.h"
#include "VyPluginLoader.h"
#include "VyReportPluginInterface.h"

#include <KIconLoader>
#include <KToggleAction>

// Collects the item plug-ins once, at the first call, and keeps them by the class name in their
// info. The built-in ones are added first, then those that the plug-in loader finds. Look-ups and
// the tool bar actions work from that one map, so a plug-in needs its info before it is added.
VyReportPluginManager *VyReportPluginManager::instance()
{
    static const auto manager = new VyReportPluginManager; // never deleted: icons must not outlive the application
    return manager;
}

VyReportPluginManager::VyReportPluginManager()
{
    KIconLoader::global()->addAppDir("orvanta"); // where plug-ins have their icons
    for (VyReportPluginInterface *plugin : createBuiltInPlugins(this))
        add(plugin);

    // Added to the priority of each loaded plug-in: one that keeps the default of 100 ends at 110,
    // and even one with 0 gets 10, behind the built-in ones with 1 to 5.
    constexpr int behindBuiltIns = 10;
    const VyPluginLoader *const loader = VyPluginLoader::instance();
    for (const KPluginMetaData &metaData : loader->find("VyReport/ItemPlugin")) {
        QString error;
        const auto plugin = loader->create<VyReportPluginInterface>(metaData, this, &error);
        // `add` reads the class name from the info, so a plug-in without one cannot be kept. When
        // loading failed, the pointer is null and the delete below does nothing.
        if (!plugin || !plugin->info()) {
            qCDebug(reportLog) << "KPluginFactory could not load the plugin:" << metaData.fileName() << error;
            delete plugin;
            continue;
        }
        plugin->info()->setPriority(plugin->info()->priority() + behindBuiltIns);
        add(plugin);
    }
}

void VyReportPluginManager::add(VyReportPluginInterface *plugin)
{
    // A class name that is already there gets the later plug-in.
    m_plugins.insert(plugin->info()->className(), plugin);
}

VyReportPluginInterface *VyReportPluginManager::plugin(const QString &className) const
{
    return m_plugins.value(className);
}

QList<QAction *> VyReportPluginManager::actions()
{
    QList<QAction *> actions;
    // The map goes by class name, so "report:check" comes before "report:label" whatever their
    // priorities; to order by priority, sort by the data of the actions.
    for (const VyReportPluginInterface *plugin : qAsConst(m_plugins)) {
        const VyReportPluginInfo *const info = plugin->info();
        const auto action = new KToggleAction(info->icon(), info->name(), this);
        action->setObjectName(info->className());
        action->setData(info->priority());
        actions << action;
    }
    return actions;
}
