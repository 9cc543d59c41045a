// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeBasedDocumentBase.h"

#include "VyShape.h"
#include "VyShapeSavingContext.h"
#include "saveDrawing.h"

#include <QBuffer>
#include <VyEmbeddedDocumentSaver.h>
#include <VyOdf.h>
#include <VyOdfWriteStore.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

// Gives a document that takes shapes its default answers, and packs shapes into a drawing of their
// own. Unless a subclass says otherwise, shapes can be changed, none is locked, and their removal
// adds nothing to the command. packageOf() lets the shapes write themselves, in the order of the
// list, into a store on a memory buffer.
VyShapeBasedDocumentBase::~VyShapeBasedDocumentBase() = default;

void VyShapeBasedDocumentBase::shapesRemoved(const QList<VyShape *> &, VyUndoCommand *)
{
}

bool VyShapeBasedDocumentBase::canChangeShapes() const
{
    return true;
}

bool VyShapeBasedDocumentBase::isLocked(const VyShape *) const
{
    return false;
}

QByteArray VyShapeBasedDocumentBase::packageOf(const QList<VyShape *> &shapes, bool isForElsewhere) const
{
    QBuffer buffer;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&buffer, VyStore::Write, VyOdf::mimeType(VyOdf::Graphics)));
    VyOdfWriteStore odfStore(store.get());
    VyEmbeddedDocumentSaver embeddedSaver;
    const auto writeBody = [&](VyShapeSavingContext &context) {
        VyXmlWriter &body = context.xmlWriter();
        context.setForElsewhere(isForElsewhere);
        for (const char *element : {"office:body", "office:drawing", "draw:page"})
            body.startElement(element);
        for (const VyShape *shape : shapes)
            shape->saveOdf(context);
        for (int i = 0; i < 3; ++i)
            body.endElement();
    };
    // The order counts: content, manifest, then the end of the store, after which the buffer is
    // read. The first failure skips the rest.
    const bool isSaved = saveDrawing(odfStore, embeddedSaver, writeBody) && odfStore.closeManifestWriter() && store->finalize();
    return isSaved ? buffer.data() : QByteArray();
}
