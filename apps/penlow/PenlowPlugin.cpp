// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookPart.h"

#include <KPluginFactory>

// Defines the plugin factory through which a BookPart is created.
K_PLUGIN_FACTORY_WITH_JSON(PenlowFactory, "penlowpart.json", registerPlugin<BookPart>();)
#include "PenlowPlugin.moc"
