// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TestRecords.h"

#include "ParseErrors.h"
#include "PropertyLookup.h"

#include <QtTest>

using namespace MSO;
using namespace TestRecords;

class OfficeArtTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    void keepsEveryPicture();
    void damagedPictureKeepsItsPlace();
    void readsGroupsInGroups();
    void readsProperties();
    void refuses_data();
    void refuses();
    void damagedRecordCostsOnlyItself();
    void unreadableShapeKeepsItsPlace();
    void sheetDrawingGoesOnInTheNextRecord();
    void wordDrawingsFollowEachOther();
    void pictureInTextLeavesTheNextAlone();
    void copiesShareWhatTheyHold();
};

void OfficeArtTest::keepsEveryPicture()
{
    struct Picture {
        int type, instance;
        QByteArray file;
    };
    // clang-format off
    const Picture pictures[] = {{0xF01E, 0x6E1, "png"}, {0xF01D, 0x46A, "jpeg"}, {0xF02A, 0x6E2, "cmyk"},
                                {0xF01F, 0x7A8, "dib"}, {0xF029, 0x6E4, "tiff"}};
    // clang-format on
    QByteArray entries = storeEntry(metafile(0xF01A, 0x3D4, "emf", 3, false));
    for (const Picture &picture : pictures)
        entries += storeEntry(blip(picture.type, picture.instance, picture.file));

    const auto group = parsed<OfficeArtDggContainer>(drawingGroup(entries, properties({{0x01CB, 12700}})));
    QCOMPARE(group.blipStore->rgfb.size(), 6);
    const auto blipAt = [&group](int i) { return as<OfficeArtFBSE>(group.blipStore->rgfb[i].anon)->embeddedBlip->anon; };
    QCOMPARE(as<OfficeArtBlipEMF>(blipAt(0))->BLIPFileData, QByteArray("emf"));
    QCOMPARE(as<OfficeArtBlipPNG>(blipAt(1))->BLIPFileData, QByteArray("png"));
    QCOMPARE(as<OfficeArtBlipPNG>(blipAt(1))->rgbUid2.size(), 16);
    QCOMPARE(as<OfficeArtBlipJPEG>(blipAt(2))->BLIPFileData, QByteArray("jpeg"));
    QCOMPARE(as<OfficeArtBlipJPEG>(blipAt(3))->BLIPFileData, QByteArray("cmyk"));
    QCOMPARE(as<OfficeArtBlipDIB>(blipAt(4))->BLIPFileData, QByteArray("dib"));
    QCOMPARE(as<OfficeArtBlipTIFF>(blipAt(5))->BLIPFileData, QByteArray("tiff"));
    QCOMPARE(findProperty<LineWidth>(group)->lineWidth, 12700);
}

void OfficeArtTest::damagedPictureKeepsItsPlace()
{
    const QByteArray entries = storeEntry(blip(0xF0FF, 0x123, "unknown")) + storeEntry(blip(0xF01E, 0x6E0, "png"));
    const auto group = parsed<OfficeArtDggContainer>(drawingGroup(entries));
    QCOMPARE(group.blipStore->rgfb.size(), 2);
    QVERIFY(!as<OfficeArtFBSE>(group.blipStore->rgfb[0].anon)->embeddedBlip);
    QVERIFY(as<OfficeArtFBSE>(group.blipStore->rgfb[1].anon)->embeddedBlip);
}

void OfficeArtTest::readsGroupsInGroups()
{
    const QByteArray inner = group(shape(shapeRecord(1, 11)) + shape(shapeRecord(2, 12)) + shape(shapeRecord(3, 13)));
    const QByteArray rule = record(1, 0, 0xF012, le(1) + le(11) + le(12) + le(13) + le(0) + le(0));
    const auto result = parsed<OfficeArtDgContainer>(
        container(0xF002, group(inner) + shape(shapeRecord(1, 99)) + container(0xF005, rule)));

    QCOMPARE(result.groupShape->rgfb.size(), 2);
    QVERIFY(as<OfficeArtSpContainer>(result.groupShape->rgfb[0].anon)->shapeGroup);
    const auto *nested = as<OfficeArtSpgrContainer>(result.groupShape->rgfb[1].anon);
    QVERIFY(nested);
    QCOMPARE(nested->rgfb.size(), 4);
    QCOMPARE(as<OfficeArtSpContainer>(nested->rgfb[3].anon)->shapeProp.spid, 13u);
    QCOMPARE(result.shape->shapeProp.spid, 99u);
    QCOMPARE(as<OfficeArtFConnectorRule>(result.solvers->rgfb[0].anon)->spidC, 13u);
}

void OfficeArtTest::readsProperties()
{
    const QByteArray vertices = le(1, 2) + le(1, 2) + le(4, 2) + le(7, 2) + le(8, 2);
    const auto table = parsed<OfficeArtFOPT>(properties({{0x0181, 0x08030201},
                                                         {0x0004, -0x8000},
                                                         {0x01BF, 0x00100010},
                                                         {0x0145, 0, vertices},
                                                         {0x0300, 5},
                                                         {0x0085, 0, "wrap"}}));
    QCOMPARE(findProperty<FillColor>(table)->fillColor.blue, quint8(3));
    QVERIFY(findProperty<FillColor>(table)->fillColor.fSchemeIndex);
    QCOMPARE(toDouble(findProperty<Rotation>(table)->rotation), -0.5);
    QVERIFY(findProperty<FillStyleBooleanProperties>(table)->fFilled);
    QVERIFY(findProperty<FillStyleBooleanProperties>(table)->fUsefFilled);
    QCOMPARE(findProperty<PVertices>(table)->pVertices, quint32(vertices.size()));
    QVERIFY2(!findProperty<WrapText>(table), "a long value is not the plain property of its number");
    QCOMPARE(table.complexData, vertices + "wrap");
}

void OfficeArtTest::refuses_data()
{
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<QString>("message");

    QTest::newRow("shape of an unknown type") << shapeRecord(203) << "_s.rh.recInstance<= 202";
    QTest::newRow("shape of another length") << record(2, 1, 0xF00A, le(1)) << "_s.rh.recLen == 8";
    QTest::newRow("another record") << record(2, 1, 0xF00B, le(1) + le(1)) << "_s.rh.recType == 0x0F00A";
    QTest::newRow("only a part") << shapeRecord(1).left(14) << "Stream claims to be at the end at position: 14.";
}

void OfficeArtTest::refuses()
{
    QFETCH(QByteArray, data);
    QFETCH(QString, message);
    try {
        parsed<OfficeArtFSP>(data);
        QFAIL("was read");
    } catch (const IOException &e) {
        QCOMPARE(e.msg, message);
    }
}

void OfficeArtTest::damagedRecordCostsOnlyItself()
{
    const QByteArray badTable = properties({{0x0085, 77}}); // no such way to wrap text
    const QByteArray unknown = record(0, 5, 0xF1FF, "what is this?");
    const QByteArray first = shape(shapeRecord(1, 11) + badTable + unknown + properties({{0x01CB, 5}}, 0xF122)
                                   + childAnchor(1, 2, 3, 4));
    const auto result = parsed<OfficeArtDgContainer>(drawing(group(first + shape(shapeRecord(1, 12)))));

    QVERIFY(result.groupShape);
    QCOMPARE(result.groupShape->rgfb.size(), 3);
    const auto *damaged = as<OfficeArtSpContainer>(result.groupShape->rgfb[1].anon);
    QVERIFY(!damaged->shapePrimaryOptions);
    QCOMPARE(findProperty<LineWidth>(*damaged)->lineWidth, 5);
    QCOMPARE(damaged->childAnchor->xRight, 3);
}

void OfficeArtTest::unreadableShapeKeepsItsPlace()
{
    const QByteArray unreadable = shape(shapeRecord(999, 11));
    const auto result = parsed<OfficeArtDgContainer>(drawing(group(unreadable + shape(shapeRecord(1, 12)))));
    QVERIFY(result.groupShape);
    QCOMPARE(result.groupShape->rgfb.size(), 3);
    QVERIFY(!result.groupShape->rgfb[1].anon);
    QCOMPARE(as<OfficeArtSpContainer>(result.groupShape->rgfb[2].anon)->shapeProp.spid, 12u);
}

void OfficeArtTest::sheetDrawingGoesOnInTheNextRecord()
{
    const QByteArray anchor = record(0, 0, 0xF010, le(2, 2) + le(3, 2) + QByteArray(14, 1));
    const QByteArray first = shape(shapeRecord(1, 11) + anchor + record(0, 0, 0xF011, QByteArray()));
    const QByteArray second = shape(shapeRecord(1, 12) + anchor + record(0, 0, 0xF011, QByteArray()));
    QByteArray whole = drawing(group(first + second));
    whole.chop(second.size()); // the lengths still count what comes later

    const auto result = parsed<OfficeArtDgContainer>(whole);
    QCOMPARE(result.groupShape->rgfb.size(), 2);
    const auto *shape = as<OfficeArtSpContainer>(result.groupShape->rgfb[1].anon);
    QCOMPARE(as<XlsOfficeArtClientAnchor>(shape->clientAnchor->anon)->colL, quint16(3));
    QVERIFY(as<XlsOfficeArtClientData>(shape->clientData->anon));

    QVERIFY_EXCEPTION_THROWN(parsed<OfficeArtDgContainer>(second), IncorrectValueException);
    const auto block = parsed<OfficeArtSpgrContainerFileBlock>(second);
    QCOMPARE(as<OfficeArtSpContainer>(block.anon)->shapeProp.spid, 12u);
}

void OfficeArtTest::wordDrawingsFollowEachOther()
{
    const QByteArray unknown = record(0, 0, 0xF1FF, "unknown");
    LittleEndianInputStream in(drawingGroup(QByteArray(), unknown) + '\0' + container(0xF002, group(QByteArray()) + unknown)
                               + '\1' + drawing(group(QByteArray())));
    OfficeArtDggContainer shared;
    OfficeArtDgContainer body, headers;

    parse(in, shared);
    QCOMPARE(in.readUInt8(), quint8(0));
    parse(in, body);
    QCOMPARE(in.readUInt8(), quint8(1));
    parse(in, headers);
    QVERIFY(body.groupShape && headers.groupShape);
    QCOMPARE(in.bytesLeft(), 0);
}

void OfficeArtTest::pictureInTextLeavesTheNextAlone()
{
    const QByteArray picture = shape(shapeRecord(75)) + storeEntry(blip(0xF01E, 0x6E0, "png"));
    qint64 left = 0;
    const auto result = parsed<OfficeArtInlineSpContainer>(picture + "the next picture's header", &left);
    QCOMPARE(result.rgfb.size(), 1);
    QCOMPARE(left, 25);
}

void OfficeArtTest::copiesShareWhatTheyHold()
{
    OfficeArtSpContainer copy;
    {
        const auto original = parsed<OfficeArtSpContainer>(shape(shapeRecord(1) + childAnchor(1, 2, 3, 4)));
        copy = original;
        original.childAnchor->xLeft = 9;
    }
    QCOMPARE(copy.childAnchor->xLeft, 9);
}

QTEST_GUILESS_MAIN(OfficeArtTest)
#include "OfficeArtTest.moc"
