// SPDX-License-Identifier: LGPL-2.0-or-later
#include "HtmlWriter.h"

#include <KPluginFactory>

// Makes HtmlWriter loadable as a plugin, described by htmlwriter.json.
K_PLUGIN_FACTORY_WITH_JSON(HtmlWriterFactory, "htmlwriter.json", registerPlugin<HtmlWriter>();)

#include "HtmlWriterPlugin.moc"
