// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocBinImport.h"

#include <KPluginFactory>

// Makes DocBinImport a plugin that can be loaded, described by docbinimport.json.
K_PLUGIN_FACTORY_WITH_JSON(DocBinImportFactory, "docbinimport.json", registerPlugin<DocBinImport>();)

#include "DocBinImportPlugin.moc"
