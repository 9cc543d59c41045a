// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeRegistry.h"

#include "DeferredShapeFactory.h"
#include "VyMarkupShape.h"

#include <algorithm>
#include <VyPluginLoader.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

namespace
{
// Compares the namespace URI and the local name, both exactly; the prefix used in the document
// doesn't matter.
bool takesElement(const VyShapeFactoryBase *factory, const VyXmlElement &element)
{
    const auto elements = factory->xmlElements();
    return std::any_of(elements.begin(), elements.end(), [&](const QPair<QString, QStringList> &names) {
        return names.first == element.namespaceURI() && names.second.contains(element.localName());
    });
}
}

VyShapeRegistry *VyShapeRegistry::instance()
{
    static VyShapeRegistry registry;
    // Only now, since the plug-ins ask for the instance to add themselves.
    static bool isLoaded = false;
    // The flag is set before loading starts. A plug-in that calls instance() while it is loaded
    // then gets the registry back instead of starting to load everything again.
    if (!isLoaded) {
        isLoaded = true;
        registry.loadPlugins();
    }
    return &registry;
}

VyShapeRegistry::VyShapeRegistry() = default;

VyShapeRegistry::~VyShapeRegistry()
{
    // The registry owns its factories, including those that the base class keeps apart as double
    // entries.
    qDeleteAll(values());
    qDeleteAll(doubleEntries());
}

void VyShapeRegistry::loadPlugins()
{
    VyPluginLoader::instance()->load("Pellet/Shape", {}, this);
    // These plug-ins are only looked up by their metadata; a DeferredShapeFactory stands in for
    // each.
    const auto plugins = VyPluginLoader::instance()->find("Pellet/DeferredShape");
    for (const KPluginMetaData &plugin : plugins)
        add(new DeferredShapeFactory(plugin));
}

void VyShapeRegistry::add(VyShapeFactoryBase *factory)
{
    VyGenericRegistry::add(factory->id(), factory);
}

VyShape *VyShapeRegistry::createShapeFromOdf(const VyXmlElement &element, VyShapeLoadingContext &context) const
{
    QList<VyShapeFactoryBase *> factories;
    const auto all = values();
    // The names are compared first, so supports() is asked only of factories that list the
    // element.
    std::copy_if(all.begin(), all.end(), std::back_inserter(factories), [&](const VyShapeFactoryBase *factory) {
        return takesElement(factory, element) && factory->supports(element, context);
    });
    // The highest priority comes first, and equal ones keep their order from values(): priorities
    // 1, 5, 5 become 5, 5, 1 with both fives in their former order.
    std::stable_sort(factories.begin(), factories.end(), [](const VyShapeFactoryBase *a, const VyShapeFactoryBase *b) {
        return a->loadingPriority() > b->loadingPriority();
    });
    // A factory that supports the element can still fail to read it; then the next one gets its
    // turn.
    for (VyShapeFactoryBase *factory : qAsConst(factories)) {
        if (VyShape *shape = factory->createShapeFromOdf(element, context))
            return shape;
    }

    if (element.namespaceURI() != VyXmlNS::draw && element.namespaceURI() != VyXmlNS::dr3d)
        return nullptr;
    auto shape = std::make_unique<VyMarkupShape>();
    return shape->loadOdf(element, context) ? shape.release() : nullptr;
}
