// SPDX-License-Identifier: LGPL-2.0-or-later
#include "../RecordStream.h"
#include "../TestWorkbook.h"
#include "FieldLister.h"
#include "RecordKinds.h"

#include <QRandomGenerator>
#include <QtTest>

using namespace Brantel;
using TestWorkbook::written;

namespace
{
/// Gives each field a value that it can have.
class FieldFiller
{
public:
    // `longest` bounds the lengths that are drawn, and with them the size of texts, blocks and
    // lists.
    FieldFiller(Version version, quint32 longest)
        : m_version(version)
        , m_longest(longest)
    {
    }

    template<int count> void bits(const char *, quint32 &value, const char * = nullptr) { value = below(1ull << count); }
    // Shifts the range to both sides of zero: 16 bits give -32768 to 32767.
    template<int count> void signedBits(const char *, qint32 &value, const char * = nullptr) { value = qint32(below(1ull << count)) - qint32(1u << (count - 1)); }
    void flag(const char *, bool &value) { value = below(2); }
    void float64(const char *, double &value) { value = m_random.generateDouble() * 1e9 - 1e8; }
    void raw64(const char *, quint64 &value) { value = m_random.generate64(); }
    template<int count> void reserved(int = 0) { }
    // The length has to fit its field as well as the bound: 16 bits with a bound of 20 give 0 to
    // 19.
    template<int count> void length(quint32 &value) { value = below(std::min<quint64>(1ull << count, m_longest)); }
    void text(const char *name, StoredText &value, quint32 count)
    {
        // Only Biff8 stores a width, runs and phonetics. For other versions isWide keeps its
        // default, and the characters are drawn from the narrow range because they take one byte
        // each.
        value.isWide = m_version != Biff8 || below(2);
        characters(name, value, count, m_version == Biff8 && value.isWide);
        // A multiple of 4, as the writer stores the number of runs, not of bytes.
        if (m_version == Biff8)
            value.runs = someBytes(4 * below(3));
        if (m_version == Biff8 && below(2))
            value.phonetics = someBytes(below(20));
    }
    void characters(const char *, QString &value, quint32 count, bool isWide)
    {
        value.clear();
        // Starts at the space, so no zero can end a terminated text early. Narrow characters stay
        // within 0x20 to 0x7E.
        for (quint32 i = 0; i < count; ++i)
            value += QChar(ushort(' ' + below(isWide ? 0x3000 : 0x5F)));
    }
    void terminated(const char *name, QString &value) { characters(name, value, below(20), true); }
    void bytes(const char *, QByteArray &value, quint32 count) { value = someBytes(count); }
    void nextRecord() { }
    // Stands in for the rest of a record, which has no length of its own; a random size is as good
    // as another.
    quint32 bytesLeft(const QByteArray &) { return below(m_longest); }
    template<class Element> void list(const char *, std::vector<Element> &list, quint32 count)
    {
        // Elements may hold texts themselves. With a bound of 9000 for both, a list could reach
        // millions of characters, so the bound drops to 20 inside and is restored below.
        const quint32 longest = std::exchange(m_longest, std::min(m_longest, 20u));
        list.resize(count);
        for (Element &element : list)
            element.visit(*this);
        m_longest = longest;
    }
    template<class Element> void listToEnd(const char *name, std::vector<Element> &elements, quint32) { list(name, elements, below(m_longest)); }

private:
    quint32 below(quint64 limit) { return quint32(m_random.generate64() % limit); }
    QByteArray someBytes(quint32 count)
    {
        QByteArray bytes(int(count), 0);
        for (char &byte : bytes)
            byte = char(below(256));
        return bytes;
    }

    // The fixed seed gives the same values in each run, so a failure can be repeated.
    QRandomGenerator m_random{1};
    const Version m_version;
    quint32 m_longest;
};

template<class Kind> Kind readAgain(const QByteArray &file, Version version = Biff8)
{
    // The record must take up the whole file, including its CONTINUE records. Otherwise the result
    // is an empty record, which the comparisons of the callers then show.
    RecordStream stream(file, version);
    return stream.next(quint32(file.size())) && stream.position() == quint32(file.size()) ? read<Kind>(stream.record()) : Kind();
}
}

class RecordTableTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void whatIsWrittenIsRead_data()
    {
        QTest::addColumn<int>("version");
        QTest::addColumn<int>("longest");
        QTest::newRow("usual") << int(Biff8) << 20;
        QTest::newRow("of 1995") << int(Biff5) << 20;
        // More than the 8224 bytes that fit into one record, so texts, blocks and lists have to go
        // on in CONTINUE records.
        QTest::newRow("too long for one record") << int(Biff8) << 9000;
    }

    void whatIsWrittenIsRead()
    {
        QFETCH(int, version);
        QFETCH(int, longest);
        FieldFiller filler{Version(version), quint32(longest)};
        // Compares listings, which show the differing field when they fail but leave out runs and
        // phonetics. A failed QCOMPARE only leaves the lambda, so the remaining kinds are still
        // tested.
        forEachKind([&](auto record) {
            for (int i = 0; i < 20; ++i) {
                // Also resets the version, which therefore has to be set again before filling.
                record = {};
                record.version = Version(version);
                record.visit(filler);
                const auto again = readAgain<decltype(record)>(written(record), Version(version));
                QCOMPARE(listing(again), listing(record));
            }
        });
    }

    void layouts()
    {
        // Type 0x0208 and size 16 come first. The flags 2301 are 0x0123, with level 3 in the
        // lowest bits.
        RowRecord row;
        row.row = 2;
        row.height = 255;
        row.outlineLevel = 3;
        row.hidden = true;
        row.xfIndex = 15;
        QCOMPARE(written(row), QByteArray::fromHex("0802 1000 0200 0000 0000 ff00 00000000 2301 0f00"));

        // -1 is stored as ffff and 150 as 9600. The two flags are bits 0 and 2, hence 0500; the
        // bit between them stays clear.
        BarRecord bar;
        bar.pcOverlap = -1;
        bar.pcGap = 150;
        bar.fTranspose = bar.f100 = true;
        QCOMPARE(written(bar), QByteArray::fromHex("1710 0600 ffff 9600 0500"));

        // 03 counts characters, not bytes, and 01 says that they are wide, which is the default
        // even for plain letters. That makes 2 + 1 + 1 + 6 = 10 bytes.
        SeriesTextRecord text;
        text.text = QString("abc");
        QCOMPARE(written(text), QByteArray::fromHex("0d10 0a00 0000 03 01 6100 6200 6300"));
    }

    void shortRecordsLackFields()
    {
        // Only the first field is there: it is kept, the flags read as 0, and the size makes the
        // record invalid.
        const auto frame = readAgain<FrameRecord>(QByteArray::fromHex("3210 0200 0400"));
        QVERIFY(!frame.isValid);
        QCOMPARE(frame.frameType, 4u);
        QVERIFY(!frame.autoSize);
        // Promises two ranges but has room for only one; the incomplete second one is dropped and
        // the record is marked invalid.
        const auto merged = readAgain<MergedCellsRecord>(QByteArray::fromHex("e500 0c00 0200 0100 0200 0300 0400 0500"));
        QVERIFY(!merged.isValid);
        QCOMPARE(merged.ranges.size(), size_t(1));
    }

    void kindsAreFoundByType()
    {
        const QByteArray file = written(ZoomLevelRecord());
        RecordStream stream(file, Biff8);
        QVERIFY(stream.next(quint32(file.size())));
        // The stored functions must work without the caller naming the record's structure; an
        // unknown type gives null.
        const RecordKind *const kind = recordKind(0x00A0);
        QVERIFY(kind);
        QCOMPARE(kind->listed(stream.record()), QString("ZoomLevel\n          Numerator : 0\n        Denominator : 0\n"));
        QVERIFY(kind->isRewritten(stream.record()));
        QVERIFY(!recordKind(0xFFFF));
    }

    void valuesHaveNames()
    {
        // 9 has no name and shows up as unknown, while the untouched field is listed by the name
        // of its usual value.
        LineFormatRecord line;
        line.lns = 9;
        QVERIFY(listing(line).contains("                Lns : Unknown: 9\n                 We : Hairline\n"));
    }
};

QTEST_GUILESS_MAIN(RecordTableTest)
#include "RecordTableTest.moc"
