// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Ole2.h"
#include "TestCompoundFile.h"

#include <QtTest>

namespace
{
using namespace TestCompound;

/**
 * A compound file with three streams: one in small blocks, one in big ones, one in a folder.
 *
 * Block 0 is the allocation table, 1 the directory, 2 the small table, 3 the area of small blocks,
 * and the big stream lies in 4 and those after it.
 */
struct Compound {
    // Either 512 or 4096; the shift in the header is chosen between these two.
    int blockSize;
    // 4095 bytes are the most that still go into small blocks, 5000 need big ones.
    QByteArray small = QByteArray(4095, 's'), big = QByteArray(5000, 'b');

    QByteArray write() const
    {
        const int shift = blockSize == 512 ? 9 : 12;
        // The extra 128 bytes leave room for the zero that fills up the last small block and for
        // the block of "abc". With 512 bytes this makes 9 blocks, with 4096 it makes 2.
        const int areaBlocks = (small.size() + 128 + blockSize - 1) / blockSize;
        const int bigBlocks = (big.size() + blockSize - 1) / blockSize;
        // Five entries of 128 bytes are 640 bytes, too many for one block of 512.
        const int dirBlocks = blockSize == 512 ? 2 : 1;
        // With blocks of 512 bytes the directory takes 1 and 2, the small table 3, the area 4 to
        // 12, and the big stream begins at 13.
        const int firstDir = 1, smallTable = firstDir + dirBlocks, area = smallTable + 1, firstBig = area + areaBlocks;

        // The header fills a whole block, as the reader expects where blocks are larger than 512
        // bytes.
        QByteArray header(blockSize, 0);
        header.replace(0, 8, QByteArray("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8));
        put(header, 30, quint32(shift), 2);
        put(header, 32, 6, 2);
        put(header, 44, 1);
        put(header, 48, quint32(firstDir));
        put(header, 56, 4096);
        put(header, 60, quint32(smallTable));
        put(header, 64, 1);
        put(header, 68, endOfChain);
        for (int i = 0; i < 109; ++i)
            put(header, 76 + 4 * i, i == 0 ? 0 : none);

        // Bytes of 0xFF make each number 0xFFFFFFFF, so blocks that no chain claims count as free.
        QByteArray table(blockSize, char(0xFF));
        put(table, 0, tableBlock);
        // Links blocks that follow each other: chain(1, 2) writes 2 for block 1 and the end for
        // block 2.
        const auto chain = [&](int first, int count) {
            for (int i = 0; i < count; ++i)
                put(table, 4 * (first + i), i + 1 < count ? quint32(first + i + 1) : endOfChain);
        };
        chain(firstDir, dirBlocks);
        chain(smallTable, 1);
        chain(area, areaBlocks);
        chain(firstBig, bigBlocks);

        QByteArray directory;
        const auto entry = [&](const QString &name, int type, quint32 previous, quint32 next, quint32 child, quint32 start,
                               int size) {
            directory += directoryEntry(name, type, previous, next, child, start, size);
        };
        // The start of the root is the area of small blocks, and its child is the entry with index
        // 1.
        entry("Root Entry", 5, none, none, 1, quint32(area), small.size() + 64);
        entry(QString(QChar(5)) + "SummaryInformation", 2, 2, 3, none, 0, small.size());
        entry("Workbook", 2, none, none, none, quint32(firstBig), big.size());
        entry("Folder", 1, none, 1, 4, none, 0); // names a sibling again: a ring
        // Small block 64 is the first after the 64 blocks of the small stream, at byte 4096 of the
        // area.
        entry("Inner", 2, none, none, none, 64, 3);

        QByteArray smallNumbers(blockSize, char(0xFF));
        // 4095 bytes take 64 small blocks, 0 to 63; the last ends the chain.
        for (quint32 i = 0; i < 64; ++i)
            put(smallNumbers, int(4 * i), i < 63 ? i + 1 : endOfChain);
        put(smallNumbers, 4 * 64, endOfChain);

        const auto padded = [&](QByteArray data, int blocks) { return data.append(QByteArray(blocks * blockSize - data.size(), 0)); };
        // The parts must stand in the order of the block numbers chosen above, each filled up to
        // whole blocks.
        return header + table + padded(directory, dirBlocks) + smallNumbers
            + padded(small + QByteArray(1, 0) + "abc", areaBlocks) + padded(big, bigBlocks);
    }
};
}

class Ole2Test : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void streams_data();
    void streams();
    void folder();
    void damaged_data();
    void damaged();
    void cutAndChangedFilesEnd();
};

void Ole2Test::streams_data()
{
    QTest::addColumn<int>("blockSize");
    QTest::newRow("usual blocks") << 512;
    QTest::newRow("large blocks, a header of its own block") << 4096;
}

void Ole2Test::streams()
{
    QFETCH(int, blockSize);
    const Compound compound{blockSize};
    const TestFile file(compound.write());
    Ole2::Storage storage(file.name());
    QVERIFY(storage.open());
    // This is the order of the entries, with the inner stream last because its entry is.
    QCOMPARE(storage.streams(), std::vector<std::string>({"/SummaryInformation", "/Workbook", "/Folder/Inner"}));
    QCOMPARE(Ole2::Stream(&storage, "SummaryInformation").readAll(), compound.small);
    QCOMPARE(Ole2::Stream(&storage, "/Folder/Inner").readAll(), QByteArray("abc"));

    Ole2::Stream book(&storage, "/Workbook");
    QCOMPARE(book.readAll(), compound.big);
    uchar buffer[10];
    // Four bytes are left, so a read of ten gives four and the next byte is the end.
    book.seek(book.size() - 4);
    QCOMPARE(book.read(buffer, 10), quint64(4));
    QCOMPARE(book.getch(), -1);
    QVERIFY(Ole2::Stream(&storage, "Missing").fail());
    QVERIFY2(!Ole2::Stream(&storage, "WORKBOOK").fail(), "names are the same in any case");
}

void Ole2Test::folder()
{
    const QByteArray small(100, 's'), big(8000000, 'b'); // more than the header alone can list
    const auto entry = [](const QString &name, int type) { return directoryEntry(name, type, none, none, none, 0, 0); };
    Ole2::CompoundFile file;
    // Entries are named by the order in which they are added: the root leads to 3, "Other", whose
    // sibling 4 is the folder, and that leads to 1 and 2.
    file.add(entry("Root Entry", 5), none, none, 3, {});
    file.add(entry("Small", 2), none, 2, none, small);
    file.add(entry("Big", 2), none, 0, none, big); // the root can't lie in it
    file.add(entry("Other", 2), none, 4, none, "other");
    file.add(entry("Folder", 1), none, none, 1, {});
    const TestFile outer(file.write());
    Ole2::Storage storage(outer.name());
    QVERIFY(storage.open());
    // The two streams need 8000100 bytes. The small one takes its 100 first, then the big one no
    // longer fits.
    quint64 room = 8000000;
    QVERIFY2(storage.folder("/Folder", room).isEmpty(), "no room");
    // "/Other" is a stream, so it isn't found among the folders. The room is set anew here because
    // the failed call used some of it.
    QVERIFY2(storage.folder("/Other", room = 8000110).isEmpty(), "no folder");

    const TestFile inner(storage.folder("/Folder", room));
    QCOMPARE(room, quint64(10));
    Ole2::Storage copy(inner.name());
    QVERIFY(copy.open());
    QCOMPARE(Ole2::Stream(&copy, "Small").readAll(), small);
    QCOMPARE(Ole2::Stream(&copy, "Big").readAll(), big);
}

void Ole2Test::damaged_data()
{
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<int>("result");

    const QByteArray good = Compound{512}.write();
    // Changes one field in a copy, so each row differs from the good file in a single place.
    const auto with = [&](int offset, quint32 value, int width = 4) {
        QByteArray data = good;
        put(data, offset, value, width);
        return data;
    };
    QTest::newRow("short") << good.left(100) << int(Ole2::Storage::NotOle);
    QTest::newRow("another signature") << with(0, 'P', 1) << int(Ole2::Storage::NotOle);
    QTest::newRow("absurd block size") << with(30, 13, 2) << int(Ole2::Storage::BadOle);
    QTest::newRow("more tables than the file has room for") << with(44, 0x1000000) << int(Ole2::Storage::BadOle);
    // Byte 912 is the table's number for block 100, which no chain reaches, so its value has no
    // effect.
    QTest::newRow("a block beyond the end, which nobody uses") << with(512 + 4 * 100, 0xFFFFDFFF) << int(Ole2::Storage::Ok);
    // Byte 520 is the number for block 2, the second of the directory, which now leads back to 1.
    // The chain stops at 128 blocks, as many as the table has numbers.
    QTest::newRow("a directory that bites its tail") << with(512 + 8, 1) << int(Ole2::Storage::Ok);
}

void Ole2Test::damaged()
{
    QFETCH(QByteArray, content);
    const TestFile file(content);
    Ole2::Storage storage(file.name());
    // The return value isn't needed, since result() tells why opening failed.
    storage.open();
    QTEST(int(storage.result()), "result");
}

void Ole2Test::cutAndChangedFilesEnd()
{
    const QByteArray good = Compound{512}.write();
    for (int i = 0; i < 2000; i += 3) {
        // Odd rounds keep the length, even ones cut five bytes off for each step. At 1998, the
        // last, 2298 of the 12288 bytes are left, so the index below stays inside.
        QByteArray data = i % 2 ? good : good.left(good.size() - 5 * i);
        // Inverting a byte changes all its bits. The places run through the header, the table and
        // most of the directory.
        data[i] = char(~data[i]);
        const TestFile file(data);
        Ole2::Storage storage(file.name());
        // A file that is refused is a good result as well; one that opens must give streams of
        // bounded length.
        if (!storage.open())
            continue;
        for (const std::string &name : storage.streams())
            QVERIFY(Ole2::Stream(&storage, name).readAll().size() <= 64 * good.size());
    }
}

QTEST_GUILESS_MAIN(Ole2Test)
#include "Ole2Test.moc"
