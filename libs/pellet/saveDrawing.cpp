// SPDX-License-Identifier: LGPL-2.0-or-later
#include "saveDrawing.h"

#include "VyShapeSavingContext.h"

#include <VyGenStyles.h>
#include <VyOdfWriteStore.h>
#include <VyXmlWriter.h>

// Writes a drawing through the store's separate writers for body and content. The body comes
// first, since only writing it tells which styles and files are needed. Fonts and automatic styles
// then go to the content writer, and closing that has to succeed before styles.xml and the
// collected files are stored. The first step that fails ends the chain and gives false.
bool saveDrawing(VyOdfWriteStore &odfStore, VyEmbeddedDocumentSaver &embeddedSaver, const std::function<void(VyShapeSavingContext &)> &writeBody)
{
    VyXmlWriter *const content = odfStore.contentWriter();
    VyXmlWriter *const body = odfStore.bodyWriter();
    VyXmlWriter *const manifest = odfStore.manifestWriter();
    if (!content || !body || !manifest)
        return false;
    VyGenStyles styles;
    VyShapeSavingContext context(*body, styles, embeddedSaver);
    writeBody(context);
    styles.saveOdfStyles(VyGenStyles::FontFaceDecls, content);
    styles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, content);
    manifest->addManifestEntry("content.xml", "text/xml");
    return odfStore.closeContentWriter() && styles.saveOdfStylesDotXml(odfStore.store(), manifest) && context.saveDataCenter(odfStore.store(), manifest);
}
