// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QMap>
#include <QSizeF>
#include <QString>

class QImage;
class VyStore;
class VyXmlWriter;

namespace MSO
{
struct OfficeArtBlip;
struct OfficeArtBStoreContainerFileBlock;
struct OfficeArtDggContainer;
}

/// A picture of a drawing as a file of the package.
struct StoredPicture {
    QString name; ///< In the pictures' folder; empty when nothing was stored.
    QString mimetype;
    QByteArray uid;
    QSizeF size; ///< Its natural size in points; empty when the file doesn't tell.
};

/// Pictures by the identifier that pictureIdOfPib() gives.
using StoredPictures = QMap<QByteArray, StoredPicture>;

/// Stores all pictures of a drawing group. The store's current folder is the pictures'; a manifest may be null.
StoredPictures storeBlipPictures(VyStore *store, VyXmlWriter *manifest,
                                 const QVector<MSO::OfficeArtBStoreContainerFileBlock> *entries);
StoredPicture writePicture(const MSO::OfficeArtBStoreContainerFileBlock &entry, VyStore *store);
StoredPicture writePicture(const MSO::OfficeArtBlip &blip, VyStore *store);

/// Some programs leave all identifiers zero: gives such an entry, also where it is shared, one made from its bytes.
void identifyPicture(const MSO::OfficeArtBStoreContainerFileBlock &entry);

/// The identifier of the picture that shapes call `pib`, counted from 1; empty when there is none.
QByteArray pictureIdOfPib(const MSO::OfficeArtDggContainer &drawingGroup, quint32 pib, quint32 *delayOffset = nullptr);

/// The picture that shapes call `pib`; null when there is none, or no bitmap.
QImage bitmapOfPib(const MSO::OfficeArtDggContainer &drawingGroup, quint32 pib);

/// Stores a picture among those of the package, whose root is the store's current folder, and returns its path. A manifest may be null.
QString storePicture(const QImage &picture, VyStore &store, VyXmlWriter *manifest);

/// A bitmap without its file header, as the format keeps it.
bool dibToBmp(QImage &image, const char *dib, int length);
