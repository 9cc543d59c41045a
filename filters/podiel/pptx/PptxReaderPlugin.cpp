// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PptxReader.h"

#include <KPluginFactory>

// Makes PptxReader loadable as a plugin, with pptxreader.json as its metadata.
K_PLUGIN_FACTORY_WITH_JSON(PptxReaderFactory, "pptxreader.json", registerPlugin<PptxReader>();)

#include "PptxReaderPlugin.moc"
