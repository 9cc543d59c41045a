// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EmbeddedObjects.h"

#include <LittleEndian.h>
#include <Ole2.h>
#include <QDataStream>
#include <QRegularExpression>

using namespace Brantel;

namespace
{
// An extent counts hundredths of a millimetre, and an inch has 25.4 * 100 of them.
constexpr int unitsPerInch = 2540;

/// Puts the head before it that tells other programs how large the picture is.
QByteArray placeableMetafile(const QByteArray &records, const QSize &extent)
{
    constexpr quint32 key = 0x9AC6CDD7;
    constexpr quint16 halves[] = {key & 0xFFFF, key >> 16};
    QByteArray file;
    QDataStream out(&file, QIODevice::WriteOnly);
    out.setByteOrder(QDataStream::LittleEndian);
    const quint16 width = quint16(extent.width()), height = quint16(extent.height());
    // This joins the 16-bit words before it by XOR. Those that are zero change nothing and are
    // left out, but a new value in the head would have to come in here too.
    const quint16 checksum = halves[0] ^ halves[1] ^ width ^ height ^ unitsPerInch;
    out << key << quint16(0) << quint16(0) << quint16(0) << width << height << quint16(unitsPerInch) << quint32(0) << checksum;
    return file + records;
}

void readPicture(EmbeddedObject &object, const QByteArray &stored, const QByteArray &place)
{
    constexpr int headSize = 8, goalAt = 20, twipsPerInch = 1440;
    // Without records behind the head the metafile stays empty, and the object counts as one
    // without a picture of its own.
    if (stored.size() <= headSize)
        return;
    const char *head = stored.constData();
    const QSize extent(readU16(head + 2), readU16(head + 4));
    object.metafile = placeableMetafile(stored.mid(headSize), extent);
    // An extent of 2540 gives 2540 * 1440 / 2540 = 1440 twips. It stands unless the place is long
    // enough to give a size, which is taken as twips unchanged.
    object.size = QSizeF(extent) * twipsPerInch / unitsPerInch;
    if (place.size() >= goalAt + 8)
        object.size = QSizeF(readU32(place.constData() + goalAt), readU32(place.constData() + goalAt + 4));
}
}

QHash<quint32, EmbeddedObject> readEmbeddedObjects(Ole2::Storage &storage)
{
    static const QRegularExpression folder(QStringLiteral("^/ObjectPool/_(\\d+)/"));
    QHash<quint32, EmbeddedObject> objects;
    quint64 room = storage.size(); // all of them lie in it
    for (const std::string &path : storage.streams()) {
        const QRegularExpressionMatch match = folder.match(QString::fromStdString(path));
        const quint32 number = match.captured(1).toUInt();
        // A folder can hold several streams: the first makes the entry, the later ones find it and
        // are passed over.
        if (!match.hasMatch() || objects.contains(number))
            continue;
        // The last slash goes because the stream names bring their own: "/ObjectPool/_12/" becomes
        // "/ObjectPool/_12".
        const std::string name = match.captured().chopped(1).toStdString();
        const auto read = [&](const char *stream) { return Ole2::Stream(&storage, name + stream).readAll(); };
        EmbeddedObject &object = objects[number];
        object.file = storage.folder(name, room);
        readPicture(object, read("/META"), read("/PIC"));
    }
    return objects;
}
