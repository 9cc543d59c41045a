// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ParseErrors.h"
#include "Pictures.h"
#include "TestClient.h"
#include "TestRecords.h"
#include "VyStore.h"
#include "records/PowerPoint.h"
#include "records/PropertySet.h"
#include "records/WordFile.h"

#include <QElapsedTimer>
#include <QRandomGenerator>
#include <QtTest>

#include <malloc.h>

using namespace MSO;
using namespace TestRecords;

/**
 * Damaged files may lose their content, but never the program: whatever the bytes, reading ends in records or in
 * an IOException, and what was read can be copied and converted.
 *
 * Build with -DORVANTA_SANITIZE=ON. DAMAGE_SECONDS=300 goes on with random damage, for each kind so many seconds.
 */
class DamageTest : public QObject
{
    Q_OBJECT

private Q_SLOTS:
    // A slot whose name ends in _data fills the table for the slot of the same name, which then
    // runs once for each row. Most rows pair bytes with the function that reads them.
    void survives_data();
    void survives();
    void groupsWithoutEnd();
    void lengthsBeyondTheData_data();
    void lengthsBeyondTheData();
    void memory_data();
    void memory();
};

using Reader = void (*)(const QByteArray &);
// A plain function pointer, so that the readers for drawings and summaries and the instances of
// readRecord fit in one column. The cast to Reader in the rows picks the instance of the template.
Q_DECLARE_METATYPE(Reader)

namespace
{
// Walks down nested groups and converts each shape on the way; a block that holds neither is
// passed over. The recursion goes as deep as the groups do, which is why groupsWithoutEnd() checks
// that the parser limits their depth.
void convert(const OfficeArtSpgrContainerFileBlock &block, Writer &out, ODrawToOdf &converter)
{
    if (const auto *shape = as<OfficeArtSpContainer>(block.anon)) {
        converter.processDrawingObject(*shape, out);
    } else if (const auto *group = as<OfficeArtSpgrContainer>(block.anon)) {
        for (const OfficeArtSpgrContainerFileBlock &member : group->rgfb)
            convert(member, out, converter);
    }
}

// Returns the record as far as it was filled when the data ended or proved wrong. Only IOException
// is accepted; any other exception gets through and fails the test.
template<class Record> Record readWhatIsThere(const QByteArray &data)
{
    LittleEndianInputStream in(data);
    Record record;
    try {
        parse(in, record);
    } catch (const IOException &) {
    }
    return record;
}

// Copying, overwriting and destroying must also work with a record that was filled only in part.
// The assignment drops what the copy holds while the original still exists.
template<class Record> void readRecord(const QByteArray &data)
{
    const Record record = readWhatIsThere<Record>(data);
    Record copy(record);
    copy = Record();
}

void readDrawing(const QByteArray &data)
{
    const OfficeArtDgContainer drawing = readWhatIsThere<OfficeArtDgContainer>(data);
    // Reading may have ended before the group, and then there is nothing to convert.
    if (!drawing.groupShape)
        return;
    QBuffer buffer;
    VyXmlWriter xml(&buffer);
    VyGenStyles styles;
    Writer out(xml, styles, false);
    TestClient client;
    ODrawToOdf converter(&client);
    // The converter writes elements without a root of its own, so one is opened around them. The
    // output itself is not looked at; only getting through counts.
    xml.startElement("shapes");
    for (const OfficeArtSpgrContainerFileBlock &block : drawing.groupShape->rgfb)
        convert(block, out, converter);
    xml.endElement();
}

void readDrawingGroup(const QByteArray &data)
{
    const OfficeArtDggContainer group = readWhatIsThere<OfficeArtDggContainer>(data);
    if (!group.blipStore)
        return;
    QBuffer package;
    const std::unique_ptr<VyStore> store(VyStore::createStore(&package, VyStore::Write));
    storeBlipPictures(store.get(), nullptr, &group.blipStore->rgfb);
    store->finalize();
}

/// As a caller walks the properties of a document.
void readSummary(const QByteArray &data)
{
    const auto stream = readWhatIsThere<SummaryInformationPropertySetStream>(data);
    const PropertySet &set = stream.propertySet.propertySet0;
    // If reading broke off, there may be fewer properties than entries in the table that announces
    // them, so the shorter list sets the limit.
    const int count = qMin(set.property.size(), set.propertyIdentifierAndOffset.size());
    for (int i = 0; i < count; ++i) {
        if (set.property[i].vtLpstr)
            QString::fromLatin1(set.property[i].vtLpstr->characters.constData());
    }
}

// A freeform, a shape in a group of its own and a picture frame, so that damage meets nested
// groups as well as long properties. The arrays are consistent: the points are announced as 3 of 8
// bytes, and the 20 filler bytes plus the last 4 make 24.
QByteArray sampleDrawing()
{
    const QByteArray points = le(3, 2) + le(3, 2) + le(8, 2) + QByteArray(20, 1) + le(0x80000001);
    const QByteArray guides = le(2, 2) + le(2, 2) + le(8, 2) + le(0x2001, 2) + le(0x0147, 2) + le(7, 2) + le(2, 2) + le(0x2008, 2)
        + le(0x0400, 2) + le(5, 2) + le(0, 2);
    const QByteArray segments = le(3, 2) + le(3, 2) + le(2, 2) + le(0x4000, 2) + le(2, 2) + le(0x8000, 2);
    const QByteArray stops = le(1, 2) + le(1, 2) + le(8, 2) + QByteArray(8, 1);
    const QByteArray freeform = properties({{0x0004, 0x1E0000}, {0x0145, 0, points}, {0x0146, 0, segments}, {0x0156, 0, guides}});
    const QByteArray gradient = properties({{0x0180, 4}, {0x0197, 0, stops}, {0x01CE, 3}, {0x01D0, 1}});
    return drawing(group(shape(shapeRecord(0) + freeform + childAnchor(0, 0, 9, 9))
                         + group(shape(shapeRecord(13) + gradient + childAnchor(0, 0, 9, 9)))
                         + shape(shapeRecord(75) + properties({{0x4104, 1}}) + record(0, 0, 0xF010, le(0)))));
}

QByteArray samplePictures()
{
    return drawingGroup(storeEntry(blip(0xF01E, 0x6E1, "png"))
                            + storeEntry(metafile(0xF01A, 0x3D4, qCompress("metafile").mid(4), 8, true))
                            + storeEntry(blip(0xF01F, 0x7A8, le(40) + le(2) + le(2) + le(0x180001) + QByteArray(40, 0))),
                        properties({{0x0181, 5}}) + record(0, 1, 0xF11A, le(1)));
}

// The offsets in the table fit the data. The set starts at byte 48, behind the header. In it,
// size, count and three table entries of 8 bytes take 32, so the first value is at 32, the second
// 8 bytes later at 40, and the third 16 bytes later at 56.
QByteArray sampleSummary()
{
    const QByteArray values = le(2) + le(1252) + le(0x1E) + le(8) + QByteArray("Title\0\0\0", 8) + le(0x40) + le(1) + le(2);
    const QByteArray table = le(1) + le(32) + le(2) + le(40) + le(12) + le(56);
    return le(0xFFFE, 2) + le(0, 6) + QByteArray(16, 0) + le(1) + QByteArray(16, 0) + le(48) + le(32 + values.size()) + le(3)
        + table + values;
}

// Has text inside a shape inside a group, and tags nested in containers of their own, so that a
// damaged length can strike at many levels.
QByteArray sampleSlide()
{
    const QByteArray text = record(0, 0, 0x0F9F, le(0)) + record(0, 0, 0x0FA8, "Title")
        + record(0, 0, 0x0FA1, le(6) + le(0, 2) + le(0x100F) + le(0, 2) + le(1, 2) + le(1, 2) + le(6) + le(0x30001) + le(1, 2) + le(0, 2) + le(9, 2))
        + record(0, 0, 0x0FA6, le(7, 2) + le(0, 2) + le(1, 2) + le(2, 2) + le(1, 2) + le(3, 2) + le(0, 2));
    const QByteArray tag = record(0, 0, 0x0FBA, QByteArray(14, 'T')) + record(0, 0, 0x138B, "data");
    const QByteArray tags = container(0x1388, container(0x138A, tag) + container(0x1389, record(0, 0, 0x0FBA, "ab")));
    // clang-format off
    return container(0x03EE, record(2, 0, 0x03EF, QByteArray(24, 0))
                                 + container(0x040C, drawing(group(shape(shapeRecord(202) + container(0xF00D, text)))))
                                 + record(0, 1, 0x07F0, QByteArray(32, 0)) + tags);
    // clang-format on
}

// Each array is led by its count: 14 numbers of 2 bytes are 28 bytes, 22 of 4 bytes are the 900
// and 84 zeros, and 0x5D (93) of 8 bytes are 744. A changed count therefore shifts everything
// behind it.
QByteArray sampleWordFile()
{
    return le(0xA5EC, 2) + le(0xC1, 2) + QByteArray(28, 0) + le(14, 2) + QByteArray(28, 0) + le(22, 2) + le(900)
        + QByteArray(84, 0) + le(0x5D, 2) + QByteArray(744, 0) + le(0, 2) + QByteArray(20, 0);
}
}

void DamageTest::survives_data()
{
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<Reader>("read");

    QTest::newRow("drawing") << sampleDrawing() << Reader(readDrawing);
    QTest::newRow("pictures") << samplePictures() << Reader(readDrawingGroup);
    QTest::newRow("picture in a text") << shape(shapeRecord(75)) + storeEntry(blip(0xF01E, 0x6E0, "png"))
                                       << Reader(readRecord<OfficeArtInlineSpContainer>);
    QTest::newRow("summary") << sampleSummary() << Reader(readSummary);
    QTest::newRow("slide") << sampleSlide() << Reader(readRecord<PowerPointStructs>);
    QTest::newRow("Word file") << sampleWordFile() << Reader(readRecord<Fib>);
    // Two parts, each with a type and a length: 2 bytes of content with a short length, then 16
    // bytes with a long one.
    QTest::newRow("pieces") << QByteArray("\1\2\0\0\0", 5) + '\2' + le(16) + QByteArray(16, 0) << Reader(readRecord<Clx>);
}

// Reads the sample intact, then cut off at every length, then with each byte changed in three
// ways: the lowest bit, the highest bit and all bits. There is nothing to compare; a crash, a
// foreign exception or a report of the sanitizer is the failure.
void DamageTest::survives()
{
    QFETCH(QByteArray, data);
    QFETCH(Reader, read);
    qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &) { }); // one for each fault
    read(data);
    for (int i = 0; i < data.size(); ++i) {
        read(data.left(i));
        for (const char change : {'\x01', '\x80', '\xFF'}) {
            QByteArray changed = data;
            changed[i] = char(changed[i] ^ change);
            read(changed);
        }
    }

    QElapsedTimer timer;
    timer.start();
    // The fixed seed gives the same sequence of damage in each run, so a failure can be met again.
    QRandomGenerator random(1);
    // Without the variable this is 0, and the loop below does not run at all.
    const qint64 time = 1000 * qEnvironmentVariableIntValue("DAMAGE_SECONDS");
    while (timer.elapsed() < time) {
        QByteArray changed = data;
        for (int n = random.bounded(1, 12); n > 0; --n) {
            const int at = random.bounded(changed.size());
            switch (random.bounded(5)) {
            case 0:
                changed[at] = char(random.generate());
                break;
            case 1:
                // The shift binds more tightly than ^, so this flips exactly one bit.
                changed[at] = char(changed[at] ^ 1 << random.bounded(8));
                break;
            case 2:
                // At least one byte has to stay, since the next round draws a position below the
                // size.
                changed.remove(at, qMin(random.bounded(1, 16), changed.size() - 1));
                break;
            case 3:
                changed.insert(at, changed.mid(random.bounded(changed.size()), random.bounded(1, 200)));
                break;
            case 4:
                // Overwrites four bytes with a value at a limit, such as 0, -1 or the largest
                // signed number, as these are the lengths and counts most likely to overflow.
                changed.replace(at, 4, le(QList<qint64>{0, -1, 0x7FFFFFFF, 0x80000000, 0xFFFF}[random.bounded(5)]));
                break;
            }
        }
        read(changed);
    }
    qInstallMessageHandler(nullptr);
}

// Each of the 200000 headers claims more content than there is, so each group lies inside the one
// before it. A parser that followed them all by recursion would run out of stack; it has to stop
// after at most 300.
void DamageTest::groupsWithoutEnd()
{
    QByteArray groups;
    for (int i = 0; i < 200000; ++i)
        groups += le(0xF, 2) + le(0xF003, 2) + le(0x7FFFFFFF);
    const auto result = parsed<OfficeArtDgContainer>(container(0xF002, groups));
    int depth = 0;
    // Follows the first member of each group in a loop and ends at an empty group or at a member
    // that is no group.
    for (const auto *group = result.groupShape.data(); group; ++depth)
        group = group->rgfb.isEmpty() ? nullptr : as<OfficeArtSpgrContainer>(group->rgfb.first().anon);
    QVERIFY(depth <= 300);
}

void DamageTest::lengthsBeyondTheData_data()
{
    QTest::addColumn<QByteArray>("data");
    QTest::addColumn<Reader>("read");

    // Claims almost 2 GiB but has 40 bytes. The other rows do the same with a count in place of a
    // length.
    const QByteArray picture = le(0x6E00, 2) + le(0xF01E, 2) + le(0x7FFFFFF0) + QByteArray(40, 0);
    QTest::newRow("picture") << picture << Reader(readRecord<OfficeArtBlip>);
    QTest::newRow("clusters") << record(0, 0, 0xF006, le(1) + le(0x0FFFFFF0) + le(1) + le(1)) << Reader(readRecord<OfficeArtFDGGBlock>);
    QTest::newRow("tags of a text") << le(0x200) + le(0x7FFFFFFF) << Reader(readRecord<TextSIException>);
    QTest::newRow("properties") << le(100) + le(0x7FFFFFFF) << Reader(readRecord<PropertySet>);
}

void DamageTest::lengthsBeyondTheData()
{
    QFETCH(QByteArray, data);
    QFETCH(Reader, read);
    read(data); // must not try to allocate what they claim
}

void DamageTest::memory_data()
{
    QTest::addColumn<QByteArray>("shape");
    QTest::addColumn<int>("timesTheFile");

    const QByteArray anchor = record(0, 0, 0xF010, QByteArray(18, 1));
    const QByteArray client = record(0, 0, 0xF011, QByteArray()) + record(0, 0, 0xF00D, QByteArray());
    QList<Property> few, many;
    for (int i = 0; i < 4095; ++i)
        (i < 12 ? few : many).append({0x01CB, 5});
    QTest::newRow("nothing but properties") << shape(shapeRecord(1) + properties(many)) << 2;
    QTest::newRow("as sheets have them") << shape(shapeRecord(1) + properties(few) + anchor + client) << 5;
    // The hardest case for its size: a header of 8 bytes without content still costs a whole
    // record in memory.
    QTest::newRow("empty groups") << container(0xF003, QByteArray()) << 8;
}

// Repeats the shape until the file has about a megabyte, 125000 times for the empty group of 8
// bytes, and limits what the parsed records may occupy to a multiple of the size of the file.
void DamageTest::memory()
{
    QFETCH(QByteArray, shape);
    QFETCH(int, timesTheFile);
    const auto inUse = [] {
        const auto info = mallinfo2();
        // glibc counts large blocks that are mapped on their own separately, so both numbers are
        // needed.
        return qint64(info.uordblks + info.hblkhd);
    };
    const QByteArray data = drawing(group(shape.repeated(1000000 / shape.size())));
    // Measured after the data was built, so that only the records count. They have to be still
    // alive at the second measurement.
    const qint64 before = inUse();
    const auto drawing = parsed<OfficeArtDgContainer>(data);
    QVERIFY(drawing.groupShape);
    QVERIFY2(inUse() - before < timesTheFile * data.size(), QByteArray::number(double(inUse() - before) / data.size()));
}

QTEST_GUILESS_MAIN(DamageTest)
#include "DamageTest.moc"
