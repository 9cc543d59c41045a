// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeBasedDocumentBase.h"

#include "VyShape.h"
#include "VyShapeSavingContext.h"

#include <QBuffer>
#include <VyEmbeddedDocumentSaver.h>
#include <VyGenStyles.h>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

VyShapeBasedDocumentBase::~VyShapeBasedDocumentBase() = default;

void VyShapeBasedDocumentBase::shapesRemoved(const QList<VyShape *> &, VyUndoCommand *)
{
}

bool VyShapeBasedDocumentBase::canChangeShapes() const
{
    return true;
}

QByteArray VyShapeBasedDocumentBase::packageOf(const QList<VyShape *> &shapes, bool isForElsewhere) const
{
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write, VyOdf::mimeType(VyOdf::Graphics)));
    VyOdfWriteStore odfStore(store.get());
    VyXmlWriter *manifest = odfStore.manifestWriter();
    VyXmlWriter *content = odfStore.contentWriter();
    VyXmlWriter *body = odfStore.bodyWriter();
    if (!manifest || !content || !body)
        return QByteArray();
    VyGenStyles styles;
    VyEmbeddedDocumentSaver embeddedSaver;
    VyShapeSavingContext context(*body, styles, embeddedSaver);
    context.setForElsewhere(isForElsewhere);
    for (const char *element : {"office:body", "office:drawing", "draw:page"})
        body->startElement(element);
    for (const VyShape *shape : shapes)
        shape->saveOdf(context);
    for (int i = 0; i < 3; ++i)
        body->endElement();
    styles.saveOdfStyles(VyGenStyles::FontFaceDecls, content);
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
    manifest->addManifestEntry("content.xml", "text/xml");
    const bool isSaved = odfStore.closeContentWriter() && styles.saveOdfStylesDotXml(store.get(), manifest) && context.saveDataCenter(store.get(), manifest)
        && odfStore.closeManifestWriter() && store->finalize();
    return isSaved ? buffer.data() : QByteArray();
}
