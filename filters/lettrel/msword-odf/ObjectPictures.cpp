// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ObjectPictures.h"

#include <LittleEndian.h>
#include <Ole2.h>
#include <QDataStream>
#include <QRegularExpression>

using namespace Brantel;

namespace
{
// Collects the pictures of embedded objects from their storages in an old Word document. For each
// object readObjectPictures() reads the META stream and its neighbour PIC, pictureOf() works out
// the size, and placeableMetafile() makes a metafile that stands alone.
constexpr int unitsPerInch = 2540;

/// Puts the head before it that tells other programs how large the picture is.
QByteArray placeableMetafile(const QByteArray &records, const QSize &extent)
{
    constexpr quint32 key = 0x9AC6CDD7;
    constexpr quint16 halves[] = {key & 0xFFFF, key >> 16};
    QByteArray file;
    QDataStream out(&file, QIODevice::WriteOnly);
    // QDataStream writes big-endian unless told otherwise, and metafiles are little-endian.
    out.setByteOrder(QDataStream::LittleEndian);
    const quint16 width = quint16(extent.width()), height = quint16(extent.height());
    // The exclusive or of the sixteen-bit words before it. Those that are zero wouldn't change it
    // and are left out.
    const quint16 checksum = halves[0] ^ halves[1] ^ width ^ height ^ unitsPerInch;
    out << key << quint16(0) << quint16(0) << quint16(0) << width << height << quint16(unitsPerInch) << quint32(0) << checksum;
    return file + records;
}

ObjectPicture pictureOf(const QByteArray &stored, const QByteArray &place)
{
    constexpr int headSize = 8, goalAt = 20, twipsPerInch = 1440;
    // With no records behind the head there is no picture, and the result is empty.
    if (stored.size() <= headSize)
        return {};
    const char *head = stored.constData();
    const QSize extent(readU16(head + 2), readU16(head + 4));
    // An extent of 2540 units is one inch, or 1440 twips. This is the size if PIC is too short to
    // give a better one.
    QSizeF size = QSizeF(extent) * twipsPerInch / unitsPerInch;
    if (place.size() >= goalAt + 8)
        size = QSizeF(readU32(place.constData() + goalAt), readU32(place.constData() + goalAt + 4));
    return {placeableMetafile(stored.mid(headSize), extent), size};
}
}

QHash<quint32, ObjectPicture> readObjectPictures(Ole2::Storage &storage)
{
    // The first group is the object's folder, in which PIC is found too; the second is the number
    // that becomes the key.
    static const QRegularExpression picture(QStringLiteral("^(/ObjectPool/_(\\d+)/)META$"));
    QHash<quint32, ObjectPicture> found;
    for (const std::string &path : storage.streams()) {
        // An object whose META stream is too short still gets an entry, with an empty metafile.
        const QRegularExpressionMatch match = picture.match(QString::fromStdString(path));
        if (match.hasMatch())
            found.insert(match.captured(2).toUInt(), pictureOf(Ole2::Stream(&storage, path).readAll(), Ole2::Stream(&storage, match.captured(1).toStdString() + "PIC").readAll()));
    }
    return found;
}
