// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ToolRegistry.h"

#include "CellToolFactory.h"

#include <VyPluginLoader.h>
#include <VyToolRegistry.h>

#include <KSharedConfig>

#include <QDebug>

namespace Orvanta::Abacon
{
constexpr const char *cellToolId = "TabrixCellToolId";

ToolRegistry *ToolRegistry::instance()
{
    static ToolRegistry registry;
    return &registry;
}

ToolRegistry::ToolRegistry()
{
    VyToolRegistry::instance()->add(new CellToolFactory(cellToolId));
}

void ToolRegistry::loadTools()
{
    const KConfigGroup states = KSharedConfig::openConfig()->group("Plugins");
    const auto isTool = [](const KPluginMetaData &plugin) {
        return plugin.category() == "Tool" && plugin.value("X-OrvantaAbacon-InterfaceVersion", -1) == 0;
    };
    VyToolRegistry *registry = VyToolRegistry::instance();
    for (const KPluginMetaData &plugin : VyPluginLoader::instance()->find("OrvantaAbacon/Plugin", isTool)) {
        QString error;
        std::unique_ptr<VyToolFactoryBase> factory(VyPluginLoader::instance()->create<VyToolFactoryBase>(plugin, nullptr, &error));
        if (!factory) {
            qWarning() << "Unable to create tool factory for" << plugin.name() << error;
            continue;
        }
        if (factory->id() == cellToolId)
            continue;
        VyToolFactoryBase *known = registry->value(factory->id());
        const bool isEnabled = plugin.isEnabled(states);
        if (isEnabled && !known) {
            factory->setIconName(plugin.iconName());
            factory->setPriority(10);
            factory->setToolTip(plugin.description());
            registry->add(factory.release());
        } else if (!isEnabled && known) {
            registry->remove(factory->id());
            delete known;
        }
    }
}
}
