// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfFonts.h"

#include "Dom.h"
#include "VyStore.h"
#include "VyXml.h"
#include "VyXmlWriter.h"

// Carries embedded fonts from a loaded document to a saved one. load() drops earlier results, then
// keeps the declarations that have a font source: their markup goes to faces under a marked name,
// and the font data they link to goes to files by its path. saveFiles() later writes that data
// under the same paths, so the links in the markup stay valid.
void VyOdfFonts::load(const VyXmlElement &content, VyStore &store)
{
    *this = VyOdfFonts();
    const QString mark = QStringLiteral(" inside"); // styles may declare the same font for themselves
    const VyXmlElement declared = VyXml::namedItemNS(content, VyXmlNS::office, "font-face-decls");
    for (VyXmlElement face = declared.firstChildElement(); !face.isNull(); face = face.nextSiblingElement()) {
        if (VyXml::namedItemNS(face, VyXmlNS::svg, "font-face-src").isNull())
            continue;
        const QDomDocument markup = VyXml::toDom(face);
        Dom::forEachAttribute(markup.documentElement(), [&](const QDomElement &, QDomAttr attribute) {
            // The check for the mark keeps names stable: a font that was saved as "Sans inside"
            // and loaded again does not become "Sans inside inside".
            if (Dom::name(attribute) == "style:name" && !attribute.value().endsWith(mark))
                attribute.setValue(attribute.value() + mark);
            else if (Dom::name(attribute) == "xlink:href" && attribute.value().startsWith("Fonts/") && store.hasFile(attribute.value()))
                store.extractFile(attribute.value(), files[attribute.value()]);
        });
        // Must follow the loop over the attributes, as the text has to contain the new names.
        faces += VyXml::toXml(markup.documentElement());
    }
}

bool VyOdfFonts::saveFiles(VyStore &store, VyXmlWriter &manifest) const
{
    for (auto file = files.cbegin(); file != files.cend(); ++file) {
        // Skipping also avoids a second manifest entry for the same path.
        if (store.hasFile(file.key()))
            continue; // a drawing links to it, too
        // The first failure ends the saving; fonts added before it stay in the store.
        if (!store.addDataToFile(*file, file.key()))
            return false;
        manifest.addManifestEntry(file.key(), "application/x-font-ttf");
    }
    return true;
}
