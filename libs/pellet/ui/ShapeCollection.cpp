// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShapeCollection.h"

#include <QFile>
#include <VyOdfLoadingContext.h>
#include <VyOdfReadStore.h>
#include <VyOdfStylesReader.h>
#include <VyShapeLoadingContext.h>
#include <VyShapeRegistry.h>
#include <VyStore.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

namespace
{
// Turns a drawing into a list of new shapes that belong to the caller. A flat XML file is parsed
// here directly, while a package goes through its store; both ways end in readShapes(), which
// needs the content, the styles and, for a package, the store. The shapes of all pages come in one
// list, without a sign of where a page ends.
std::vector<ShapeCollection::Item> readShapes(const VyXmlDocument &content, VyOdfStylesReader &styles, VyStore *store,
                                              VyDocumentResourceManager *resources)
{
    VyOdfLoadingContext odfContext(styles, store);
    VyShapeLoadingContext context(odfContext, resources);
    const VyXmlElement body = VyXml::namedItemNS(content.documentElement(), VyXmlNS::office, "body");
    const VyXmlElement drawing = VyXml::namedItemNS(body, VyXmlNS::office, "drawing");
    std::vector<ShapeCollection::Item> items;
    for (VyXmlElement page = drawing.firstChildElement(); !page.isNull(); page = page.nextSiblingElement()) {
        for (VyXmlElement child = page.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            // Elements that yield no shape are skipped, so the list may be shorter than the page.
            if (VyShape *shape = VyShapeRegistry::instance()->createShapeFromOdf(child, context))
                items.push_back({child.attributeNS(VyXmlNS::draw, "name"), std::unique_ptr<VyShape>(shape)});
        }
    }
    return items;
}
}

std::vector<ShapeCollection::Item> ShapeCollection::load(const QString &path, VyDocumentResourceManager *resources)
{
    if (path.endsWith(".fodg")) {
        QFile file(path);
        VyXmlDocument document;
        if (!file.open(QIODevice::ReadOnly) || !document.setContent(&file))
            return {};
        // In a flat file the styles stand in the same XML text as the content, and there is no
        // store to fetch other parts from.
        VyOdfStylesReader styles;
        styles.createStyleMap(document, false);
        return readShapes(document, styles, nullptr, resources);
    }
    // The temporary store lives until the inner load() has returned, thus as long as it is read.
    return load(std::unique_ptr<VyStore>(VyStore::createStore(path, VyStore::Read)).get(), resources);
}

std::vector<ShapeCollection::Item> ShapeCollection::load(VyStore *store, VyDocumentResourceManager *resources)
{
    VyOdfReadStore odfStore(store);
    QString message;
    if (store->bad() || !odfStore.loadAndParse(message))
        return {};
    return readShapes(odfStore.contentDoc(), odfStore.styles(), store, resources);
}
