// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EncryptedPackage.h"

#include "VyStore.h"
#include "VyXml.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"

bool isEncryptedPackage(VyStore &store)
{
    QByteArray manifest;
    VyXmlDocument document;
    if (!store.hasFile("META-INF/manifest.xml") || !store.extractFile("META-INF/manifest.xml", manifest)
        || !document.setContent(manifest))
        return false;
    for (VyXmlElement entry = document.documentElement().firstChildElement(); !entry.isNull();
         entry = entry.nextSiblingElement()) {
        // The macros of a document may have a password of their own.
        const QString path = entry.attributeNS(VyXmlNS::manifest, "full-path");
        const bool holdsDocument = path == "content.xml" || path == "encrypted-package";
        if (holdsDocument && !VyXml::namedItemNS(entry, VyXmlNS::manifest, "encryption-data").isNull())
            return true;
    }
    return false;
}
