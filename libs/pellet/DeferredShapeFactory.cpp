// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DeferredShapeFactory.h"

#include "VyDeferredShapeFactoryBase.h"

#include <VyPluginLoader.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

namespace
{
/// "table:table" as the registry wants it.
QPair<QString, QStringList> elementFromName(const QString &qualifiedName)
{
    const QByteArray prefix = qualifiedName.section(':', 0, 0).toLatin1();
    // Only these namespaces can be named in the metadata; an element with another prefix yields an
    // empty pair.
    for (const QString &ns : {VyXmlNS::draw, VyXmlNS::dr3d, VyXmlNS::table, VyXmlNS::text, VyXmlNS::chart, VyXmlNS::office}) {
        if (VyXmlNS::prefix(ns) == prefix)
            return {ns, {qualifiedName.section(':', 1)}};
    }
    return {};
}
}

// Name, icon, tooltip and the elements to recognise come from the plug-in's metadata, so the shape
// can be offered without loading its library.
DeferredShapeFactory::DeferredShapeFactory(const KPluginMetaData &plugin)
    : VyShapeFactoryBase(plugin.value("X-Pellet-ShapeId"), plugin.name())
    , m_plugin(plugin)
{
    setToolTip(plugin.description());
    setIconName(plugin.iconName());
    QList<QPair<QString, QStringList>> elements;
    const QStringList names = plugin.value("X-Pellet-Elements", QStringList());
    for (const QString &name : names)
        elements.append(elementFromName(name));
    setXmlElements(elements);
}

/// Of the elements in which drawings hold all sorts of things it takes only those that its own shape has written.
bool DeferredShapeFactory::supports(const VyXmlElement &element, VyShapeLoadingContext &) const
{
    return element.namespaceURI() != VyXmlNS::draw || element.attributeNS(VyXmlNS::orvanta, "shape") == id();
}

VyShape *DeferredShapeFactory::createDefaultShape(VyDocumentResourceManager *documentResources) const
{
    // The real factory is loaded on the first call and kept for later ones, hence the mutable
    // member in a const method.
    if (!m_factory) {
        QString error;
        // The loaded factory needs a non-const parent, although this method is const.
        auto *parent = const_cast<DeferredShapeFactory *>(this);
        m_factory = VyPluginLoader::instance()->create<VyDeferredShapeFactoryBase>(m_plugin, parent, &error);
        // The loaded factory must report the type id that the metadata announces. Otherwise a
        // warning is logged and the caller gets null, which it has to expect.
        if (!m_factory || m_factory->deferredTypeId() != m_plugin.value("X-Pellet-DeferredTypeId")) {
            qWarning("The plug-in %s makes no shapes: %s", qUtf8Printable(m_plugin.fileName()), qUtf8Printable(error));
            return nullptr;
        }
    }
    return m_factory->createShape(documentResources);
}
