// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfReadStore.h"

#include "VyOdfStylesReader.h"
#include "VyStore.h"
#include "VyXmlDocument.h"

#include <KLocalizedString>

namespace
{
/// Only at its end does an entry show that it is damaged; whatever the parser says then is a consequence.
void readToTheEnd(VyStore &store)
{
    constexpr int largestDocument = 256 << 20;
    char block[16 * 1024];
    // Counts a full block even when fewer bytes arrive, so the loop ends after at most 16384
    // rounds (256 MiB in blocks of 16 KiB).
    for (int read = 0; read < largestDocument && store.read(block, sizeof block) > 0; read += sizeof block) { }
}
}

class VyOdfReadStore::Private
{
public:
    // Not deleted here, so the store has to outlive this object.
    VyStore *store;
    VyXmlDocument content;
    VyXmlDocument settings;
    VyOdfStylesReader styles;
};

VyOdfReadStore::VyOdfReadStore(VyStore *store)
    : d(new Private)
{
    d->store = store;
}

VyOdfReadStore::~VyOdfReadStore() = default;

// Only content.xml is required. Trouble with styles.xml or settings.xml is logged and the result
// is still true.
bool VyOdfReadStore::loadAndParse(QString &errorMessage)
{
    if (!loadAndParse(d->store, "content.xml", d->content, errorMessage))
        return false;
    // The local message keeps `errorMessage` untouched when an optional entry fails. An entry that
    // doesn't exist isn't even worth a warning.
    const auto readOptional = [&](const char *entry, VyXmlDocument &document) {
        QString message;
        if (d->store->hasFile(entry) && !loadAndParse(d->store, entry, document, message))
            qWarning("%s", qUtf8Printable(message));
    };
    VyXmlDocument styles;
    readOptional("styles.xml", styles);
    readOptional("settings.xml", d->settings);
    // Without a styles.xml this is an empty document.
    d->styles.createStyleMap(styles, true);
    d->styles.createStyleMap(d->content, false);
    return true;
}

bool VyOdfReadStore::loadAndParse(VyStore *store, const QString &entry, VyXmlDocument &document, QString &errorMessage)
{
    if (!store->open(entry)) {
        errorMessage = store->errorString();
        return false;
    }
    QString message;
    int line = 0;
    int column = 0;
    const bool isParsed = document.setContent(store->device(), &message, &line, &column);
    // The parser may give up halfway, and `close()` can report damage only once the rest has been
    // read.
    if (!isParsed)
        readToTheEnd(*store);
    // Checked before the parser's result, so damage takes precedence over a syntax error. Even a
    // document that parsed well is dropped then.
    if (!store->close()) {
        document = VyXmlDocument();
        errorMessage = store->errorString();
        return false;
    }
    if (!isParsed)
        errorMessage = i18n("\"%1\" can't be read. Line %2, column %3: %4", entry, line, column, message);
    return isParsed;
}

VyStore *VyOdfReadStore::store() const
{
    return d->store;
}

const VyXmlDocument &VyOdfReadStore::contentDoc() const
{
    return d->content;
}

const VyXmlDocument &VyOdfReadStore::settingsDoc() const
{
    return d->settings;
}

VyOdfStylesReader &VyOdfReadStore::styles()
{
    return d->styles;
}
