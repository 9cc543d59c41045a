// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WPDReader.h"

#include <KPluginFactory>

// Builds the plugin factory that creates WPDReader, described by wpdreader.json.
K_PLUGIN_FACTORY_WITH_JSON(WPDReaderFactory, "wpdreader.json", registerPlugin<WPDReader>();)

#include "WPDReaderPlugin.moc"
