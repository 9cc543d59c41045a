// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxReader.h"

#include <KPluginFactory>

// Makes DocxReader loadable as a plugin, with docxreader.json as its metadata.
K_PLUGIN_FACTORY_WITH_JSON(DocxReaderFactory, "docxreader.json", registerPlugin<DocxReader>();)

#include "DocxReaderPlugin.moc"
