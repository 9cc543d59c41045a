// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EpubWriter.h"

#include <KPluginFactory>

// Makes EpubWriter loadable as a plugin, described by epubwriter.json.
K_PLUGIN_FACTORY_WITH_JSON(EpubWriterFactory, "epubwriter.json", registerPlugin<EpubWriter>();)

#include "EpubWriterPlugin.moc"
