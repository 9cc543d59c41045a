// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TarvoQuarnPlugin.h"

#include <KPluginFactory>

// Lets KDE's plugin loader create TarvoQuarnPlugin, with the JSON file as metadata.
K_PLUGIN_FACTORY_WITH_JSON(SchedulerFactory, "tarvoquarnscheduler.json", registerPlugin<TarvoQuarnPlugin>();)

#include "SchedulerFactory.moc"
