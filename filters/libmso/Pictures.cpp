// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Pictures.h"

#include "LittleEndian.h"
#include "VyStore.h"
#include "VyXmlWriter.h"
#include "records/OfficeArt.h"

#include <Metafile.h>
#include <QBuffer>
#include <QCryptographicHash>
#include <QDebug>
#include <QImage>
#include <QImageReader>
#include <QtEndian>
#include <SvgPicture.h>

using namespace MSO;

namespace
{
// Turns the pictures embedded in drawing records into ordinary image files in a package, named
// after their identifiers. An entry passes through blipOf() and visitBlip() to the fileData() and
// sizeOf() overloads, which inflate metafiles, convert bare bitmaps and work out a size in points.
// Shapes refer to pictures by number; pictureIdOfPib() turns such a number into the key of the map
// from storeBlipPictures(). Entries without an identifier need identifyPicture() first, because it
// writes a new one into the records, from which both name and key are read.
enum RecordType {
    Emf = 0xF01A,
    Wmf = 0xF01B,
    Pict = 0xF01C,
    Dib = 0xF01F,
    Png = 0xF01E,
};

struct PictureKind {
    int recordType;
    const char *mimetype, *extension;
};

// An unknown type gets the last entry with its empty strings, so the reference is valid for any
// number. Dib has no entry: writePicture() asks for Png instead, as the bitmap has been converted
// by then.
const PictureKind &pictureKind(int recordType)
{
    // clang-format off
    static const PictureKind kinds[] = {
        {Emf, "image/x-emf", ".emf"},     {Wmf, "image/x-wmf", ".wmf"},  {Pict, "image/pict", ".pict"},
        {0xF01D, "image/jpeg", ".jpg"},   {0xF02A, "image/jpeg", ".jpg"}, {Png, "image/png", ".png"},
        {0xF029, "image/tiff", ".tiff"},  {0xF020, "image/tiff", ".tiff"}, {0, "", ""},
    };
    // clang-format on
    const PictureKind *kind = kinds;
    while (kind->recordType && kind->recordType != recordType)
        ++kind;
    return *kind;
}

/// Calls visit(blip) with the blip as the kind that it is.
template<class Visitor> bool visitBlip(const OfficeArtBlip &blip, Visitor visit)
{
    const auto visitAs = [&](auto *kind) {
        if (kind)
            visit(*kind);
        return kind != nullptr;
    };
    // The chain stops at the first kind that fits, so visit runs at most once. The result is
    // false, and visit isn't called, when the blip is none of these.
    return visitAs(as<OfficeArtBlipPNG>(blip.anon)) || visitAs(as<OfficeArtBlipJPEG>(blip.anon))
        || visitAs(as<OfficeArtBlipDIB>(blip.anon)) || visitAs(as<OfficeArtBlipTIFF>(blip.anon))
        || visitAs(as<OfficeArtBlipEMF>(blip.anon)) || visitAs(as<OfficeArtBlipWMF>(blip.anon))
        || visitAs(as<OfficeArtBlipPICT>(blip.anon));
}

const OfficeArtBlip *blipOf(const OfficeArtBStoreContainerFileBlock &entry)
{
    // An OfficeArtFBSE may come without an embedded blip, so the result can be null here as well
    // as for other entries.
    if (const auto *fbse = as<OfficeArtFBSE>(entry.anon))
        return fbse->embeddedBlip.data();
    return as<OfficeArtBlip>(entry.anon);
}

QByteArray inflated(const QByteArray &data, quint32 size)
{
    // A byte can't stand for more than about a thousand: whoever claims so only wants our memory.
    constexpr qint64 mostPerByte = 1032;
    constexpr qint64 largest = 512 << 20;
    // This has to come before qUncompress(), which allocates by the claimed size. Twelve bytes may
    // claim up to 12 * 1032 = 12384. The upper limit also keeps the size within an int for the
    // comparison below.
    if (size > largest || size > data.size() * mostPerByte)
        return QByteArray();
    // qUncompress() expects the size as four big-endian bytes in front of the zlib stream; the
    // record keeps it in its header instead.
    QByteArray compressed(4, Qt::Uninitialized);
    qToBigEndian(size, compressed.data());
    const QByteArray result = qUncompress(compressed + data);
    if (!result.isEmpty() && result.size() != int(size))
        qWarning() << "Warning: uncompressed size of the metafile differs";
    return result;
}

/// Dots per metre as the file says; 0 when it doesn't. Pictures are looked at, not decoded.
QSize resolution(const QByteArray &data, const QByteArray &format)
{
    // Stops at the end of the data, so a truncated header can't cause a read beyond it. Four bytes
    // from 0x80000000 up come out negative, which naturalSize() takes as not given.
    const auto big = [&data](int at, int bytes) {
        quint32 number = 0;
        for (int i = 0; i < bytes && at + i < data.size(); ++i)
            number = number << 8 | quint8(data[at + i]);
        return int(number);
    };
    if (format == "png") {
        // Behind the four letters stand x and y with four bytes each, then the unit, where 1 means
        // the metre.
        const int chunk = data.left(4096).indexOf("pHYs");
        if (chunk > 0 && big(chunk + 12, 1) == 1)
            return QSize(big(chunk + 4, 4), big(chunk + 8, 4));
    } else if (format == "jpeg") {
        const int header = data.left(64).indexOf(QByteArray("JFIF\0", 5));
        // Unit 1 is dots per inch, 2 dots per centimetre: 300 per inch become 300 / 0.0254 = 11811
        // per metre. Without a header the offsets mean nothing, but then the result isn't used.
        const double unitsPerMetre = big(header + 7, 1) == 1 ? 1 / 0.0254 : (big(header + 7, 1) == 2 ? 100 : 0);
        if (header > 0)
            return QSize(qRound(big(header + 8, 2) * unitsPerMetre), qRound(big(header + 10, 2) * unitsPerMetre));
    }
    return QSize(0, 0);
}

QSizeF naturalSize(const QByteArray &data)
{
    QBuffer buffer;
    buffer.setData(selfContained(data));
    QImageReader reader(&buffer);
    const QSize pixels = reader.size();
    if (pixels.isEmpty())
        return QSizeF();
    constexpr double pointsPerMetre = 72 / 0.0254;
    constexpr double screen = 96 / 0.0254;
    const QSize dots = resolution(data, reader.format());
    // Each direction falls back to 96 dots per inch on its own. Twenty pixels at 2835 dots per
    // metre are about 20 points; without a resolution they are 20 * 72 / 96 = 15.
    return QSizeF(pixels.width() * pointsPerMetre / (dots.width() > 0 ? dots.width() : screen),
                  pixels.height() * pointsPerMetre / (dots.height() > 0 ? dots.height() : screen));
}

// Serves the kinds whose bytes already are a file. Overload resolution prefers the plain functions
// below for metafiles and DIBs.
template<class Blip> QByteArray fileData(const Blip &blip)
{
    return blip.BLIPFileData;
}
template<class Blip> QSizeF sizeOf(const Blip &, const QByteArray &data)
{
    return naturalSize(data);
}

template<class Blip> QByteArray metafileData(const Blip &blip)
{
    constexpr int deflated = 0;
    const OfficeArtMetafileHeader &header = blip.metafileHeader;
    // With any other compression value the bytes are passed on as they are and cbSize isn't looked
    // at.
    return header.compression == deflated ? inflated(blip.BLIPFileData, header.cbSize) : blip.BLIPFileData;
}
/// The document may have noted another size than the file has, which readers go by.
template<class Blip> QSizeF metafileSize(const Blip &blip, const QByteArray &data)
{
    constexpr double emuPerPoint = 12700;
    if (const QSizeF own = Metafile::sizeOf(data); !own.isEmpty())
        return own;
    // Reached only when the metafile tells no size: 1270000 by 635000 in the record give 100 by 50
    // points.
    return QSizeF(blip.metafileHeader.ptSize.x, blip.metafileHeader.ptSize.y) / emuPerPoint;
}
QByteArray fileData(const OfficeArtBlipEMF &blip) { return metafileData(blip); }
QByteArray fileData(const OfficeArtBlipWMF &blip) { return metafileData(blip); }
QByteArray fileData(const OfficeArtBlipPICT &blip) { return metafileData(blip); }
QSizeF sizeOf(const OfficeArtBlipEMF &blip, const QByteArray &data) { return metafileSize(blip, data); }
QSizeF sizeOf(const OfficeArtBlipWMF &blip, const QByteArray &data) { return metafileSize(blip, data); }
QSizeF sizeOf(const OfficeArtBlipPICT &blip, const QByteArray &data) { return metafileSize(blip, data); }

/// Bitmaps without a file of their own become PNG.
QByteArray fileData(const OfficeArtBlipDIB &blip)
{
    QImage image;
    QBuffer png;
    if (!dibToBmp(image, blip.BLIPFileData.constData(), blip.BLIPFileData.size()) || !image.save(&png, "PNG"))
        return QByteArray();
    return png.data();
}
}

StoredPictures storeBlipPictures(VyStore *store, VyXmlWriter *manifest,
                                 const QVector<OfficeArtBStoreContainerFileBlock> *entries)
{
    StoredPictures pictures;
    if (!entries)
        return pictures;
    for (const OfficeArtBStoreContainerFileBlock &entry : *entries) {
        // Must precede writePicture(), which makes the file name from the blip's identifier.
        identifyPicture(entry);
        StoredPicture picture = writePicture(entry, store);
        if (picture.name.isEmpty())
            continue;
        // The key has to be the entry's identifier, since pictureIdOfPib() returns that one; the
        // file name keeps the blip's.
        if (const auto *fbse = as<OfficeArtFBSE>(entry.anon))
            picture.uid = fbse->rgbUid;
        if (manifest)
            manifest->addManifestEntry(QLatin1String("Pictures/") + picture.name, picture.mimetype);
        pictures.insert(picture.uid, picture);
    }
    return pictures;
}

StoredPicture writePicture(const OfficeArtBStoreContainerFileBlock &entry, VyStore *store)
{
    const OfficeArtBlip *blip = blipOf(entry);
    return blip ? writePicture(*blip, store) : StoredPicture();
}

StoredPicture writePicture(const OfficeArtBlip &blip, VyStore *store)
{
    StoredPicture picture;
    visitBlip(blip, [&](const auto &kind) {
        const QByteArray data = fileData(kind);
        if (data.isEmpty())
            return;
        const int type = kind.rh.recType;
        const PictureKind &file = pictureKind(type == Dib ? Png : type);
        const QByteArray uid = kind.rgbUid1 + kind.rgbUid2;
        const QString name = QString::fromLatin1(uid.toHex() + file.extension);
        // The name stands for the content: what is there already is this picture.
        if (!store->hasFile(name) && !store->addDataToFile(data, name))
            return;
        // Set only once the file is in the store, so each earlier return leaves the name empty,
        // which callers take as failure.
        picture = {name, QString::fromLatin1(file.mimetype), uid, sizeOf(kind, data)};
    });
    return picture;
}

void identifyPicture(const OfficeArtBStoreContainerFileBlock &entry)
{
    auto *fbse = as<OfficeArtFBSE>(entry.anon);
    // One byte other than zero is enough to keep an identifier. That makes a second call harmless:
    // after the first the identifier is no longer all zeros.
    if (!fbse || !fbse->embeddedBlip || fbse->rgbUid.count('\0') != fbse->rgbUid.size())
        return;
    visitBlip(*fbse->embeddedBlip, [fbse](auto &blip) {
        // Hashes the bytes as the record has them, before any inflating or converting, so equal
        // records get equal identifiers.
        fbse->rgbUid = QCryptographicHash::hash(blip.BLIPFileData, QCryptographicHash::Md5);
        blip.rgbUid1 = fbse->rgbUid;
    });
}

QByteArray pictureIdOfPib(const OfficeArtDggContainer &drawingGroup, quint32 pib, quint32 *delayOffset)
{
    if (!drawingGroup.blipStore || pib < 1 || pib > quint32(drawingGroup.blipStore->rgfb.size()))
        return QByteArray();
    const auto *fbse = as<OfficeArtFBSE>(drawingGroup.blipStore->rgfb[int(pib - 1)].anon);
    if (!fbse)
        return QByteArray();
    // Written only when the entry is found; otherwise the caller's variable keeps its value.
    if (delayOffset)
        *delayOffset = fbse->foDelay;
    return fbse->rgbUid;
}

QImage bitmapOfPib(const OfficeArtDggContainer &drawingGroup, quint32 pib)
{
    if (!drawingGroup.blipStore || pib < 1 || pib > quint32(drawingGroup.blipStore->rgfb.size()))
        return QImage();
    QImage picture;
    if (const OfficeArtBlip *blip = blipOf(drawingGroup.blipStore->rgfb[int(pib - 1)]))
        visitBlip(*blip, [&picture](const auto &kind) { picture.loadFromData(fileData(kind)); });
    return picture;
}

QString storePicture(const QImage &picture, VyStore &store, VyXmlWriter *manifest)
{
    QBuffer png;
    if (!picture.save(&png, "PNG"))
        return QString();
    const QString path = "Pictures/" + QString::fromLatin1(QCryptographicHash::hash(png.data(), QCryptographicHash::Md5).toHex()) + ".png";
    // Equal pixels saved alike give the same path, and returning here avoids a second manifest
    // entry for it.
    if (store.hasFile(path))
        return path;
    if (!store.addDataToFile(png.data(), path))
        return QString();
    if (manifest)
        manifest->addManifestEntry(path, QStringLiteral("image/png"));
    return path;
}

/// Whether so many pixels can come out of so few bytes; an image is allocated before it is read.
static bool isPlausibleDib(const char *dib, int length)
{
    constexpr int coreHeaderSize = 12, infoHeaderSize = 40;
    if (length < coreHeaderSize)
        return false;
    qint64 width, height;
    int bits, compression = 0;
    if (Brantel::readU32(dib) == coreHeaderSize) {
        width = Brantel::readU16(dib + 4);
        height = Brantel::readU16(dib + 6);
        bits = Brantel::readU16(dib + 10);
    } else if (length >= infoHeaderSize) {
        // The height is negative when rows run from top to bottom. Widening first keeps qAbs()
        // from overflowing at the smallest 32-bit number.
        width = qAbs(qint64(qint32(Brantel::readU32(dib + 4))));
        height = qAbs(qint64(qint32(Brantel::readU32(dib + 8))));
        bits = Brantel::readU16(dib + 14);
        compression = int(Brantel::readU32(dib + 16));
    } else {
        return false;
    }
    const bool hasRuns = compression == 1 || compression == 2; // of up to 255 pixels in two bytes
    // A bitmap of 20 by 10 pixels with 24 bits needs 600 bytes. The length includes header and
    // palette, so the check is lenient. Limiting both sides first keeps the product within 64
    // bits.
    return width < 0x10000 && height < 0x10000 && width * height * bits / 8 <= length * qint64(hasRuns ? 128 : 1);
}

bool dibToBmp(QImage &image, const char *dib, int length)
{
    constexpr int fileHeaderSize = 14;
    QByteArray bmp(fileHeaderSize, '\0');
    bmp[0] = 'B';
    bmp[1] = 'M';
    qToLittleEndian(quint32(length + fileHeaderSize), bmp.data() + 2);
    bmp.append(dib, length);
    // The check goes first because loading allocates the whole image from the sizes in the header.
    if (isPlausibleDib(dib, length) && image.loadFromData(bmp, "BMP"))
        return true;
    qWarning() << "dibToBmp: invalid bitmap";
    return false;
}
