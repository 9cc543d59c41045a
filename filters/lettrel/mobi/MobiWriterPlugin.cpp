// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiWriter.h"

#include <KPluginFactory>

// Makes MobiWriter loadable as a plugin, described by mobiwriter.json.
K_PLUGIN_FACTORY_WITH_JSON(MobiWriterFactory, "mobiwriter.json", registerPlugin<MobiWriter>();)

#include "MobiWriterPlugin.moc"
