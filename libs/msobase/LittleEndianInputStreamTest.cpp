// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LittleEndian.h"
#include "LittleEndianInputStream.h"
#include "ParseErrors.h"

#include <functional>
#include <QtTest>

using Read = std::function<quint32(LittleEndianInputStream &)>;
// QVariant can hold a Read only once its type is declared, and addColumn and QFETCH pass the
// functions of the rows through one.
Q_DECLARE_METATYPE(Read)

class LittleEndianInputStreamTest : public QObject
{
    Q_OBJECT
private Q_SLOTS:
    void bitFields_data();
    void bitFields();
    void errors_data();
    void errors();
    void rewindMakesReadableAgain();
    void lengthsBeyondTheData();
    void fieldsOfRawBytes();
};

namespace
{
/// Joins the results of several reads, so that a row can show them in one number.
Read each(std::initializer_list<Read> reads)
{
    // The list is copied into a vector because its own array is gone by the time the returned
    // function runs.
    return [reads = std::vector<Read>(reads)](LittleEndianInputStream &in) {
        quint32 all = 0;
        // Each result moves the earlier ones up by 16 bits, so a row shows two fields at most and
        // the second must fit in 16 bits.
        for (const Read &read : reads)
            all = all << 16 | read(in);
        return all;
    };
}

// The width is pasted into the method name: READ(12) calls readUInt12.
#define READ(width) [](LittleEndianInputStream &in) -> quint32 { return in.readUInt##width(); }
}

void LittleEndianInputStreamTest::bitFields_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<Read>("read");
    QTest::addColumn<quint32>("value");

    // The 4 bits take F from 0x0F and leave 0; the 12 bits put 0xF0 above that 0, which gives
    // 0xF00.
    QTest::newRow("header, low nibble first") << QByteArray("\x0F\xF0", 2) << each({READ(4), READ(12)}) << 0x000F0F00u;
    QTest::newRow("version in the high nibble") << QByteArray("\x2F\x00", 2) << each({READ(4), READ(12)}) << 0x000F0002u;
    // 0xFD is 11111 101 in bits: the low three make 5, the rest 0x1F, and 0x80 moved up by five
    // adds 0x1000.
    QTest::newRow("3 and 13") << QByteArray("\xFD\x80", 2) << each({READ(3), READ(13)}) << 0x0005101Fu;
    QTest::newRow("14 from a new byte") << QByteArray("\xFF\x3F", 2) << Read(READ(14)) << 0x3FFFu;
    // 0x05 gives 1 for its low two bits and 1 for the other six; 0x80 moved up by six adds 0x2000.
    QTest::newRow("14 after two bits") << QByteArray("\x05\x80", 2) << each({READ(2), READ(14)}) << 0x00012001u;
    // The ninth bit is the lowest of the second byte, whose other seven stay in the open group for
    // the next read.
    QTest::newRow("9 and the rest") << QByteArray("\x01\xFF", 2) << each({READ(9), READ(7)}) << 0x0101007Fu;
    QTest::newRow("20") << QByteArray("\x45\x23\x01", 3) << Read(READ(20)) << 0x12345u;
    QTest::newRow("30") << QByteArray("\x78\x56\x34\x12", 4) << Read(READ(30)) << 0x12345678u;
}

void LittleEndianInputStreamTest::bitFields()
{
    QFETCH(QByteArray, bytes);
    QFETCH(Read, read);
    LittleEndianInputStream in(bytes);
    QTEST(read(in), "value");
}

void LittleEndianInputStreamTest::errors_data()
{
    QTest::addColumn<Read>("read");
    QTest::addColumn<QString>("message");

    const QString halfway = "Cannot read this type halfway through a bit operation.";
    QTest::newRow("whole value inside a byte") << each({READ(2), READ(8)}) << halfway;
    QTest::newRow("wide field inside a byte") << each({READ(2), READ(30)}) << halfway;
    QTest::newRow("more bits than a byte has") << each({READ(6), READ(4)}) << "Bitfield does not have enough bits left.";
    // The first read takes four of the six bytes; the second finds two, and the message gives the
    // end as its position.
    QTest::newRow("past the end") << each({READ(32), READ(32)}) << "Stream claims to be at the end at position: 6.";
}

void LittleEndianInputStreamTest::errors()
{
    QFETCH(Read, read);
    QByteArray bytes(6, '\1');
    LittleEndianInputStream in(bytes);
    try {
        read(in);
        QFAIL("read without an error");
    } catch (const IOException &e) {
        QTEST(e.msg, "message");
    }
}

void LittleEndianInputStreamTest::rewindMakesReadableAgain()
{
    QByteArray bytes("\x12\x34\x56\x78", 4);
    LittleEndianInputStream in(bytes);
    const auto start = in.mark();
    // This leaves four bits open, so the whole value below can only be read if rewind closes the
    // group.
    in.readUInt4();
    in.rewind(start);
    QCOMPARE(in.readUInt16(), quint16(0x3412));
    QVERIFY_EXCEPTION_THROWN(in.readUInt32(), EOFException);
    // The failed read left the stream in an error state, which going back has to clear as well.
    in.rewind(start);
    QCOMPARE(in.readUInt32(), 0x78563412u);
    // An empty mark has no device, so it belongs to no stream.
    QVERIFY_EXCEPTION_THROWN(in.rewind(LittleEndianInputStream::Mark()), IOException);
}

void LittleEndianInputStreamTest::lengthsBeyondTheData()
{
    QByteArray bytes("abc");
    LittleEndianInputStream in(bytes);
    // Neither failure may move the position: the three bytes are read in full afterwards.
    QVERIFY_EXCEPTION_THROWN(in.readByteArray(0x7FFFFFF0), EOFException);
    QVERIFY_EXCEPTION_THROWN(in.skip(4), EOFException);
    QCOMPARE(in.readByteArray(3), bytes);
    QCOMPARE(in.readByteArray(0), QByteArray());
}

void LittleEndianInputStreamTest::fieldsOfRawBytes()
{
    QCOMPARE(Brantel::readS24("\xFF\xFF\xFF\x00"), -1);
    QCOMPARE(Brantel::readS24("\x00\x00\x80\x00"), -8388608);
    // The whole part comes first: 2, then 0x8000 of 0x10000, which is a half.
    QCOMPARE(Brantel::readFixed32("\x02\x00\x00\x80"), 2.5);
    QCOMPARE(Brantel::readFloat64("\x00\x00\x00\x00\x00\x00\xF0\x3F"), 1.0);
    // The first three fields are little-endian, the last eight bytes stand in reading order.
    QCOMPARE(Brantel::readGuid("\x78\x56\x34\x12\x34\x12\x78\x56\x01\x02\x03\x04\x05\x06\x07\x08"),
             QUuid("{12345678-1234-5678-0102-030405060708}"));
}

QTEST_GUILESS_MAIN(LittleEndianInputStreamTest)
#include "LittleEndianInputStreamTest.moc"
