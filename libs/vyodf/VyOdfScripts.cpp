// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfScripts.h"

#include "VyStore.h"
#include "VyXml.h"
#include "VyXmlNS.h"
#include "VyXmlWriter.h"

namespace
{
/// Its tool bars, menus and shortcuts, which call macros. Other programs look for them only below an entry of this type.
constexpr char toolBars[] = "Configurations2";
constexpr char typeOfToolBars[] = "application/vnd.sun.xml.ui.configuration";
}

void VyOdfScripts::load(const VyXmlElement &content, VyStore &store)
{
    *this = VyOdfScripts();
    const VyXmlElement element = VyXml::namedItemNS(content, VyXmlNS::office, "scripts");
    if (!element.firstChildElement().isNull())
        bindings = VyXml::toXml(element);
    for (const char *folder : {"Basic", "Dialogs", "Scripts", toolBars}) {
        const QStringList names = store.fileNames(folder);
        for (const QString &name : names)
            store.extractFile(name, files[name]);
    }
}

bool VyOdfScripts::saveFiles(VyStore &store, VyXmlWriter &manifest) const
{
    const auto firstToolBar = files.lowerBound(toolBars);
    if (firstToolBar != files.cend() && firstToolBar.key().startsWith(toolBars))
        manifest.addManifestEntry(QString(toolBars) + '/', typeOfToolBars);
    for (auto file = files.cbegin(); file != files.cend(); ++file) {
        if (store.hasFile(file.key()))
            continue; // a picture that a sheet shows, too
        if (!store.addDataToFile(*file, file.key()))
            return false;
        manifest.addManifestEntry(file.key(), file.key().endsWith(".xml") ? "text/xml" : "");
    }
    return true;
}
