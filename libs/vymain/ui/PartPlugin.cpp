// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PartPlugin.h"

#include "VyPart.h"

#include <KLocalizedString>
#include <VyAsk.h>
#include <VyComponentData.h>
#include <VyPluginLoader.h>

namespace
{
// Takes the first plug-in whose X-Vy-Application equals the component's name. If none matches,
// value(0) gives default-constructed metadata, which is not valid; both functions below rely on
// that.
KPluginMetaData partPlugin(const VyComponentData &component)
{
    const auto belongs = [&](const KPluginMetaData &plugin) {
        return plugin.value("X-Vy-Application") == component.aboutData().componentName();
    };
    return VyPluginLoader::instance()->find("Vy/Part", belongs).value(0);
}
}

bool hasPart(const VyComponentData &component)
{
    return partPlugin(component).isValid();
}

std::unique_ptr<VyPart> createPart(const VyComponentData &component)
{
    // Stays as it is if no plug-in was found; create() gets its address to tell another reason.
    QString reason = i18n("It is not installed.");
    std::unique_ptr<VyPart> part;
    const KPluginMetaData plugin = partPlugin(component);
    if (plugin.isValid())
        part.reset(VyPluginLoader::instance()->create<VyPart>(plugin, nullptr, &reason));
    if (!part) {
        VyAsk::tell(VyAsk::Error, i18n("%1 lacks the part that shows documents. %2", component.aboutData().displayName(), reason));
    }
    return part;
}
