// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Pictures.h"
#include "TestRecords.h"
#include "VyStore.h"

#include <QImage>
#include <QtTest>

using namespace MSO;
using namespace TestRecords;

// Builds small drawing groups from bytes, runs them through the functions of Pictures.h and checks
// what ends up in the package. The static helpers make image data in the form that the records
// keep it, and the data function pairs each kind of blip with the extension, mimetype, bytes and
// size expected of it. The other tests cover refused metafiles, pictures without identifiers and
// the numbering from 1.
class PicturesTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void storesPictures_data();
    void storesPictures();
    void refusesMetafilesThatClaimTooMuch();
    void tellsPicturesWithoutIdentifiersApart();
    void findsPicturesByNumber();
};

static QByteArray png(const QImage &image)
{
    QBuffer buffer;
    image.save(&buffer, "PNG");
    return buffer.data();
}

// The sides differ so that swapped width and height show. With 2835 dots per metre, which is 72
// per inch, the size in points equals that in pixels.
static QImage square(int dotsPerMetre)
{
    QImage image(20, 10, QImage::Format_RGB32);
    image.fill(Qt::red);
    image.setDotsPerMeterX(dotsPerMetre);
    image.setDotsPerMeterY(dotsPerMetre);
    return image;
}

static QByteArray dib()
{
    QBuffer buffer;
    square(2835).save(&buffer, "BMP");
    // Drops the 14 bytes of file header that dibToBmp() puts back.
    return buffer.data().mid(14);
}

static QByteArray deflated(const QByteArray &data)
{
    // qCompress() puts a four-byte size in front, but inflated() adds its own from the record's
    // header.
    return qCompress(data).mid(4);
}

void PicturesTest::storesPictures_data()
{
    QTest::addColumn<QByteArray>("blip");
    QTest::addColumn<QString>("extension");
    QTest::addColumn<QString>("mimetype");
    QTest::addColumn<QByteArray>("content"); // empty: any PNG
    QTest::addColumn<QSizeF>("size");

    const QByteArray picture = png(square(2835));
    QTest::newRow("PNG at 72 dots per inch") << blip(0xF01E, 0x6E0, picture) << ".png" << "image/png" << picture << QSizeF(20, 10);
    QTest::newRow("DIB becomes PNG") << blip(0xF01F, 0x7A8, dib()) << ".png" << "image/png" << QByteArray() << QSizeF(20, 10);
    // These four letters are no readable image, so no size is found, yet the bytes must be stored
    // unchanged.
    QTest::newRow("JPEG of the second kind") << blip(0xF02A, 0x46A, "jpeg") << ".jpg" << "image/jpeg" << QByteArray("jpeg") << QSizeF();
    QTest::newRow("stored EMF") << metafile(0xF01A, 0x3D4, "emf", 3, false) << ".emf" << "image/x-emf" << QByteArray("emf") << QSizeF(100, 50);
    // The frame is in hundredths of a millimetre: 2540 by 1270 are one inch by a half, thus 72 by
    // 36 points. This must win over the record's size, which gives 100 by 50 in the row above.
    const QByteArray inch = le(1) + le(88) + QByteArray(16, 0) + le(0) + le(0) + le(2540) + le(1270) + " EMF" + QByteArray(44, 0);
    QTest::newRow("EMF that says itself how large it is") << metafile(0xF01A, 0x3D4, inch, 3, false) << ".emf" << "image/x-emf" << inch << QSizeF(72, 36);
    // The lengths count words of two bytes: 9 for the header, 5 and 3 for the records, 17 in all.
    // The height of 48 stands before the width of 96; at 96 pixels per inch they make 72 by 36
    // points.
    const QByteArray window = le(1, 2) + le(9, 2) + le(0x300, 2) + le(17) + QByteArray(8, 0) + le(5) + le(0x020C, 2) + le(48, 2) + le(96, 2) + le(3) + le(0, 2);
    QTest::newRow("WMF of a width in pixels") << metafile(0xF01B, 0x216, window, 8, false) << ".wmf" << "image/x-wmf" << window << QSizeF(72, 36);
    QTest::newRow("deflated WMF") << metafile(0xF01B, 0x216, deflated("metafile"), 8, true) << ".wmf" << "image/x-wmf" << QByteArray("metafile") << QSizeF(100, 50);
}

void PicturesTest::storesPictures()
{
    QFETCH(QByteArray, blip);
    QFETCH(QString, extension);
    QFETCH(QByteArray, content);
    QFETCH(QSizeF, size);
    QBuffer package;
    StoredPictures pictures;
    {
        // The scope ends the writing store before the same buffer is opened for reading.
        const std::unique_ptr<VyStore> store(VyStore::createStore(&package, VyStore::Write));
        const auto group = parsed<OfficeArtDggContainer>(drawingGroup(storeEntry(blip)));
        pictures = storeBlipPictures(store.get(), nullptr, &group.blipStore->rgfb);
        QVERIFY(store->finalize());
    }
    // storeBlipPictures() files a picture under the identifier of its entry, here sixteen times
    // 'e'.
    const StoredPicture picture = pictures.value(QByteArray(16, 'e'));
    QVERIFY2(picture.name.endsWith(extension), qPrintable(picture.name));
    QTEST(picture.mimetype, "mimetype");
    // A whole number of dots per metre can't express 72 per inch exactly, so the sizes are
    // slightly off.
    QVERIFY(qAbs(picture.size.width() - size.width()) < 0.1 && qAbs(picture.size.height() - size.height()) < 0.1);

    package.close();
    const std::unique_ptr<VyStore> store(VyStore::createStore(&package, VyStore::Read));
    QByteArray stored;
    QVERIFY(store->extractFile(picture.name, stored));
    if (content.isEmpty())
        QCOMPARE(QImage::fromData(stored, "PNG").size(), QSize(20, 10));
    else
        QCOMPARE(stored, content);
}

void PicturesTest::refusesMetafilesThatClaimTooMuch()
{
    QBuffer package;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&package, VyStore::Write));
    // The first claims more than the 512 MiB that inflated() allows. The second passes the limits,
    // as 12 bytes may claim 12384, but fails in qUncompress(). Neither may leave a picture.
    const QByteArray entries = storeEntry(metafile(0xF01A, 0x3D4, deflated("metafile"), 0x7FFFFFF0, true))
        + storeEntry(metafile(0xF01A, 0x3D4, "not deflated", 100, true));
    const auto group = parsed<OfficeArtDggContainer>(drawingGroup(entries));
    QVERIFY(storeBlipPictures(store.get(), nullptr, &group.blipStore->rgfb).isEmpty());
}

void PicturesTest::tellsPicturesWithoutIdentifiersApart()
{
    QBuffer package;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&package, VyStore::Write));
    const auto group = parsed<OfficeArtDggContainer>(
        drawingGroup(storeEntry(blip(0xF01D, 0x46A, "one", 0), 0) + storeEntry(blip(0xF01D, 0x46A, "two", 0), 0)));
    const StoredPictures pictures = storeBlipPictures(store.get(), nullptr, &group.blipStore->rgfb);
    QCOMPARE(pictures.size(), 2);
    // Works only after storing, which wrote the new identifiers into the records of this very
    // group.
    const QString first = pictures.value(pictureIdOfPib(group, 1)).name;
    const QString second = pictures.value(pictureIdOfPib(group, 2)).name;
    QVERIFY(!first.isEmpty() && !second.isEmpty() && first != second);
}

void PicturesTest::findsPicturesByNumber()
{
    const auto group = parsed<OfficeArtDggContainer>(drawingGroup(storeEntry(blip(0xF01D, 0x46A, "jpeg"), 'a')));
    QCOMPARE(pictureIdOfPib(group, 1), QByteArray(16, 'a'));
    QVERIFY(pictureIdOfPib(group, 0).isEmpty());
    QVERIFY(pictureIdOfPib(group, 2).isEmpty());
    // A default container has no blipStore, which must be checked before its entries are counted.
    QVERIFY(pictureIdOfPib(OfficeArtDggContainer(), 1).isEmpty());
}

QTEST_GUILESS_MAIN(PicturesTest)
#include "PicturesTest.moc"
