// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ExcelImport.h"

#include <KPluginFactory>

K_PLUGIN_FACTORY_WITH_JSON(ExcelImportFactory, "xlsdocimport.json", registerPlugin<ExcelImport>();)

#include "ExcelImportPlugin.moc"
