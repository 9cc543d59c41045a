// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyShapeSavingContext.h"

#include <QCryptographicHash>
#include <QHash>
#include <QMap>
#include <VyGenStyles.h>
#include <VyStore.h>
#include <VyXmlWriter.h>

namespace
{
/// What the document itself writes; a drawing that links to such a name gets a copy under another one.
bool isReserved(const QString &path)
{
    static const QStringList names{"mimetype", "content.xml", "styles.xml", "meta.xml", "settings.xml", "META-INF"};
    // Only the first part of the path counts, in any case: "META-INF/x.png" and "Content.xml" are
    // both reserved, "Pictures/content.xml" is not.
    return names.contains(path.section('/', 0, 0), Qt::CaseInsensitive);
}

/// The same name with a number in front of its suffix: "Pictures/1-2.png".
QString numbered(const QString &path, int number)
{
    // A dot counts as the start of a suffix only behind the last slash. "Object 1.x/data"
    // therefore becomes "Object 1.x/data-2" and its folder name stays whole.
    const int dot = path.lastIndexOf('.');
    const int stem = dot > path.lastIndexOf('/') ? dot : path.size();
    return path.left(stem) + '-' + QString::number(number) + path.mid(stem);
}

/// The files that shapes want in the package
struct Package {
    struct File {
        QByteArray data;
        QByteArray mediaType;
    };

    // Has to be a sorted map, since isFree() relies on the order of its keys.
    QMap<QString, File> files;
    QMap<QString, QByteArray> folders; // with their media types
    // Keyed by hash and media type; addFile() enters only files wanted below "Pictures/".
    QHash<QByteArray, QString> pathsByContent;

    bool isInFolder(const QString &path) const
    {
        // Tries every parent in turn: for "Object 3/Pictures/a.png" first "Object 3", then "Object
        // 3/Pictures". The path itself is not looked up.
        for (int end = path.indexOf('/'); end > 0; end = path.indexOf('/', end + 1)) {
            if (folders.contains(path.left(end)))
                return true;
        }
        return false;
    }

    bool isFree(const QString &path) const
    {
        if (path.isEmpty() || isReserved(path) || files.contains(path) || folders.contains(path))
            return false;
        // A name can't be a file and a folder at once. With "Object 1/content.xml" stored, "Object
        // 1" is not free: the first key not below "Object 1/" starts with it. Any key with that
        // prefix would sort to this place, so one look is enough.
        const auto below = files.lowerBound(path + '/');
        return below == files.cend() || !below.key().startsWith(path + '/');
    }
};

// Starts at 1, so a caller can use 0 for "not written yet".
quint64 nextNumber()
{
    static quint64 count = 0;
    return ++count;
}
}

struct VyShapeSavingContext::Private {
    VyXmlWriter &xmlWriter;
    VyGenStyles &mainStyles;
    VyEmbeddedDocumentSaver &embeddedSaver;
    int automaticStylesPlace;
    // Shared by the contexts of one document, so that paths are unique across content.xml and
    // styles.xml.
    std::shared_ptr<Package> package;
    // The constructors leave out this and the following members, so these initialisers apply and
    // every context draws its own number.
    quint64 number = nextNumber();
    QHash<const VyShape *, QTransform> offsets = {};
    bool isForElsewhere = false;
};

VyShapeSavingContext::VyShapeSavingContext(VyXmlWriter &xmlWriter, VyGenStyles &mainStyles,
                                           VyEmbeddedDocumentSaver &embeddedSaver)
    : d(new Private{xmlWriter, mainStyles, embeddedSaver, VyGenStyles::ContentAutomaticStyles, std::make_shared<Package>()})
{
}

// Uses the styles, the saver and the package of the other context, but its own number. Offsets and
// the setting for another document start afresh and have to be set here again if needed. As the
// package is shared, saveDataCenter() on either context writes the files of both.
VyShapeSavingContext::VyShapeSavingContext(VyXmlWriter &stylesWriter, VyShapeSavingContext &document)
    : d(new Private{stylesWriter, document.mainStyles(), document.embeddedSaver(), VyGenStyles::StylesAutomaticStyles, document.d->package})
{
}

VyShapeSavingContext::~VyShapeSavingContext() = default;

VyXmlWriter &VyShapeSavingContext::xmlWriter()
{
    return d->xmlWriter;
}

VyGenStyles &VyShapeSavingContext::mainStyles()
{
    return d->mainStyles;
}

VyEmbeddedDocumentSaver &VyShapeSavingContext::embeddedSaver()
{
    return d->embeddedSaver;
}

int VyShapeSavingContext::automaticStylesPlace() const
{
    return d->automaticStylesPlace;
}

quint64 VyShapeSavingContext::number() const
{
    return d->number;
}

void VyShapeSavingContext::setForElsewhere(bool forElsewhere)
{
    d->isForElsewhere = forElsewhere;
}

bool VyShapeSavingContext::isForElsewhere() const
{
    return d->isForElsewhere;
}

void VyShapeSavingContext::addShapeOffset(const VyShape *shape, const QTransform &offset)
{
    // Replaces an earlier offset of the same shape; the two are not combined.
    d->offsets.insert(shape, offset);
}

void VyShapeSavingContext::removeShapeOffset(const VyShape *shape)
{
    d->offsets.remove(shape);
}

QTransform VyShapeSavingContext::shapeOffset(const VyShape *shape) const
{
    // The identity for a shape without an offset, so callers can apply the result without asking
    // first.
    return d->offsets.value(shape);
}

QString VyShapeSavingContext::addFile(const QString &wantedPath, const QByteArray &data, const QByteArray &mediaType)
{
    // Names below an added folder belong to whoever added it. They are kept as they are, and a
    // second file with the same path replaces the first.
    if (d->package->isInFolder(wantedPath)) {
        d->package->files.insert(wantedPath, {data, mediaType});
        return wantedPath;
    }
    // Of embedded objects programs show only the first that links to a file.
    const bool isShared = wantedPath.startsWith("Pictures/");
    // Comparing with the file under the same name comes first because it spares the hash.
    const auto known = d->package->files.constFind(wantedPath);
    if (isShared && known != d->package->files.cend() && known->data == data && known->mediaType == mediaType)
        return wantedPath; // such as a logo on many pages, at once
    // The media type is part of the key: the same bytes with another type need an entry of their
    // own in the manifest. The hash has a fixed length, so the two parts can't run into each
    // other.
    const QByteArray content = isShared ? QCryptographicHash::hash(data, QCryptographicHash::Sha256) + mediaType : QByteArray();
    const QString present = isShared ? d->package->pathsByContent.value(content) : QString();
    if (!present.isEmpty())
        return present;

    QString path = wantedPath;
    // Each try starts from the wanted path, so numbers don't pile up: if "Pictures/1.png" is taken
    // by other data, "Pictures/1-2.png" is tried, then "Pictures/1-3.png".
    for (int number = 2; !d->package->isFree(path); ++number)
        path = numbered(wantedPath, number);
    d->package->files.insert(path, {data, mediaType});
    if (isShared)
        d->package->pathsByContent.insert(content, path);
    return path;
}

QString VyShapeSavingContext::addFolder(const QString &wantedName, const QByteArray &mediaType)
{
    // Digits at the end are cut off to count anew. If "Object 3" is wanted but it and "Object 1"
    // are taken, the stem "Object " leads to "Object 2".
    QString stem = wantedName;
    while (!stem.isEmpty() && stem.back().isDigit())
        stem.chop(1);
    QString name = wantedName;
    for (int number = 1; !d->package->isFree(name); ++number)
        name = stem + QString::number(number);
    // Has to happen before files are added below the folder, or addFile() would treat them as
    // ordinary files and might rename them.
    d->package->folders.insert(name, mediaType);
    return name;
}

bool VyShapeSavingContext::saveDataCenter(VyStore *store, VyXmlWriter *manifest)
{
    for (auto folder = d->package->folders.cbegin(); folder != d->package->folders.cend(); ++folder)
        manifest->addManifestEntry(folder.key() + '/', folder.value());
    for (auto file = d->package->files.cbegin(); file != d->package->files.cend(); ++file) {
        // Stops at the first file that can't be stored. The manifest names a file only after its
        // data has been written, but entries made before the failure remain.
        if (!store->addDataToFile(file->data, file.key()))
            return false;
        manifest->addManifestEntry(file.key(), file->mediaType);
    }
    return true;
}
