// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfLoadingContext.h"

#include "VyOdfReadStore.h"
#include "VyOdfStylesReader.h"
#include "VyStore.h"
#include "VyStyleStack.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"

#include <QMimeDatabase>

#include <optional>

namespace
{
using MimeTypes = QHash<QString, QString>;

// Brings paths to one spelling, so that "./Object 1/" and "Object 1" meet in the table. The root
// "/" becomes empty.
QString plainPath(QString path)
{
    if (path.startsWith("./"))
        path.remove(0, 2);
    if (path.endsWith('/'))
        path.chop(1);
    return path;
}

// Without a store or a readable manifest the table is empty, and each type is then told by the
// file's name. If a path is listed twice, the later entry wins.
MimeTypes readManifest(VyStore *store)
{
    MimeTypes types;
    VyXmlDocument manifest;
    QString message;
    if (!store || !VyOdfReadStore::loadAndParse(store, "/META-INF/manifest.xml", manifest, message))
        return types;
    for (VyXmlElement entry = manifest.documentElement().firstChildElement(); !entry.isNull(); entry = entry.nextSiblingElement())
        types.insert(plainPath(entry.attributeNS(VyXmlNS::manifest, "full-path")), entry.attributeNS(VyXmlNS::manifest, "media-type"));
    return types;
}
}

class VyOdfLoadingContext::Private
{
public:
    // Reader and store are borrowed, so both must outlive the context.
    VyOdfStylesReader &reader;
    VyStore *store;
    VyStyleStack stack;
    // Unset until the first question. An empty table is a result too, so a missing manifest isn't
    // searched for again.
    std::optional<MimeTypes> mimeTypes;
};

VyOdfLoadingContext::VyOdfLoadingContext(VyOdfStylesReader &reader, VyStore *store)
    : d(new Private{reader, store, VyStyleStack(), std::nullopt})
{
}

VyOdfLoadingContext::~VyOdfLoadingContext() = default;

VyOdfStylesReader &VyOdfLoadingContext::stylesReader()
{
    return d->reader;
}

VyStore *VyOdfLoadingContext::store() const
{
    return d->store;
}

VyStyleStack &VyOdfLoadingContext::styleStack()
{
    return d->stack;
}

void VyOdfLoadingContext::fillStyleStack(const VyXmlElement &object, const QString &ns, const char *attribute, const QString &family)
{
    QList<const VyXmlElement *> styles;
    QString name = object.attributeNS(ns, attribute);
    while (const VyXmlElement *style = name.isEmpty() ? nullptr : d->reader.findStyle(name, family)) {
        // With A the parent of B and B the parent of A, the climb would not end. The styles found
        // so far are still used.
        if (styles.contains(style)) // parents in a ring
            break;
        // Prepending puts the farthest ancestor first, so the named style is pushed last.
        styles.prepend(style);
        name = style->attributeNS(VyXmlNS::style, "parent-style-name");
    }
    if (const VyXmlElement *defaultStyle = d->reader.defaultStyle(family))
        styles.prepend(defaultStyle);
    for (const VyXmlElement *style : qAsConst(styles))
        d->stack.push(*style);
}

void VyOdfLoadingContext::fillStyleStack(const VyXmlElement &object, const QString &ns, const QString &attribute, const QString &family)
{
    // The temporary bytes live until the call returns, which is long enough for the pointer.
    fillStyleStack(object, ns, attribute.toUtf8().constData(), family);
}

QString VyOdfLoadingContext::mimeTypeForPath(const QString &path) const
{
    if (!d->mimeTypes)
        d->mimeTypes = readManifest(d->store);
    const QString type = d->mimeTypes->value(plainPath(path));
    // MatchExtension looks at the name alone, so the file need not exist on disk.
    return type.isEmpty() ? QMimeDatabase().mimeTypeForFile(path, QMimeDatabase::MatchExtension).name() : type;
}
