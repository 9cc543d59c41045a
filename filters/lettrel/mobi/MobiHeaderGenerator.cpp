// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MobiHeaderGenerator.h"

#include "MobiTextCompressor.h"

#include <QtEndian>

namespace
{
constexpr quint32 none = 0xFFFFFFFF;
constexpr int palmNameSize = 32;
constexpr int headerSize = 232;
constexpr int palmDocSize = 16;
constexpr int reservedBehindTitle = 2052; // readers that write notes into the book find room here

/// Numbers in the order and the width of the format, the high byte first.
class Fields
{
public:
    Fields &u16(int value)
    {
        return number(quint16(value));
    }
    Fields &u32(quint32 value, int times = 1)
    {
        while (times-- > 0)
            number(value);
        return *this;
    }
    Fields &bytes(const QByteArray &value)
    {
        m_data += value;
        return *this;
    }
    Fields &zeros(int count)
    {
        m_data.append(count, '\0');
        return *this;
    }
    QByteArray data() const { return m_data; }

private:
    template<class T> Fields &number(T value)
    {
        const T bigEndian = qToBigEndian(value);
        m_data.append(reinterpret_cast<const char *>(&bigEndian), sizeof bigEndian);
        return *this;
    }
    QByteArray m_data;
};

QByteArray orUnknown(const QString &text)
{
    return text.isEmpty() ? QByteArray("Unknown") : text.toUtf8();
}

/// Readers choose their dictionary and the place of hyphens by it.
quint32 languageNumber(const QString &code)
{
    // clang-format off
    static const QHash<QString, quint32> numbers = {
        {"ar", 1},  {"bg", 2},  {"ca", 3},  {"zh", 4},  {"cs", 5},  {"da", 6},  {"de", 7},  {"el", 8},  {"en", 9},  {"es", 10},
        {"fi", 11}, {"fr", 12}, {"he", 13}, {"hu", 14}, {"is", 15}, {"it", 16}, {"ja", 17}, {"ko", 18}, {"nl", 19}, {"nb", 20},
        {"no", 20}, {"pl", 21}, {"pt", 22}, {"ro", 24}, {"ru", 25}, {"hr", 26}, {"sk", 27}, {"sq", 28}, {"sv", 29}, {"th", 30},
        {"tr", 31}, {"uk", 34}, {"be", 35}, {"sl", 36}, {"et", 37}, {"lv", 38}, {"lt", 39}, {"vi", 42}, {"eu", 45}, {"hi", 57},
    };
    // clang-format on
    return numbers.value(code.section('-', 0, 0), numbers["en"]);
}

/// Up to the next multiple of four, and four if it is one already.
int padding(int size)
{
    return 4 - size % 4;
}
}

MobiHeaderGenerator::MobiHeaderGenerator(const QHash<QString, QString> &metadata, const Contents &contents,
                                         const QDateTime &created)
    : m_title(orUnknown(metadata.value("title")))
    , m_author(orUnknown(metadata.value("author")))
    , m_language(languageNumber(metadata.value("language")))
    , m_contents(contents)
    , m_created(created)
{
}

/// With record 0, the three at the end and, before pictures, one that separates them from the text.
int MobiHeaderGenerator::recordCount() const
{
    return m_contents.textRecords + (m_contents.pictures > 0 ? m_contents.pictures + 1 : 0) + 4;
}

QByteArray MobiHeaderGenerator::palmDatabaseHeader(const QVector<QByteArray> &records) const
{
    const quint32 time = quint32(m_created.toSecsSinceEpoch());
    Fields header;
    header.bytes(m_title.left(palmNameSize).leftJustified(palmNameSize, '\0'));
    header.u16(0).u16(0); // attributes, version
    header.u32(time).u32(time).u32(0); // created, changed, saved
    header.u32(0, 3);
    header.bytes("BOOKMOBI");
    header.u32(2 * records.size() - 1).u32(0); // seed of record ids, next list
    header.u16(records.size());

    quint32 offset = header.data().size() + 8 * records.size() + 2;
    for (int i = 0; i < records.size(); ++i) {
        header.u32(offset).u32(2 * i);
        offset += records[i].size();
    }
    return header.zeros(2).data();
}

QByteArray MobiHeaderGenerator::firstRecord() const
{
    const QByteArray extended = extendedHeader();
    Fields record;
    record.u16(2).u16(0); // packed as Palm documents are
    record.u32(m_contents.textSize).u16(m_contents.textRecords).u16(MobiTextCompressor::recordSize);
    record.u16(0).u16(0); // not encrypted
    record.bytes(mobiHeader(extended.size()));
    record.bytes(extended);
    record.bytes(m_title).zeros(padding(m_title.size()));
    return record.zeros(reservedBehindTitle).data();
}

QByteArray MobiHeaderGenerator::mobiHeader(int extendedHeaderSize) const
{
    const int firstPicture = m_contents.textRecords + (m_contents.pictures > 0 ? 2 : 1);
    Fields header;
    header.bytes("MOBI").u32(headerSize);
    header.u32(2).u32(65001); // a book, in UTF-8
    header.u32(123456789).u32(6); // id, version
    header.u32(none, 10); // indexes
    header.u32(firstPicture); // the first record that is no text
    header.u32(palmDocSize + headerSize + extendedHeaderSize).u32(m_title.size());
    header.u32(m_language).u32(0, 2);
    header.u32(6).u32(firstPicture); // version needed
    header.u32(0, 4); // Huffman tables
    header.u32(0x50); // an extended header follows
    header.zeros(32);
    header.u32(none, 2).u32(0, 2).zeros(8).u32(0);
    header.u16(1).u16(recordCount() - 4); // first and last record with contents
    header.u32(1);
    header.u32(recordCount() - 2).u32(1); // FCIS
    header.u32(recordCount() - 3).u32(1); // FLIS
    header.zeros(8).u32(none).u32(0).u32(none, 2);
    header.u32(1); // one byte behind each text record tells how many of a cut letter belong to the next
    header.u32(none);
    return header.data();
}

QByteArray MobiHeaderGenerator::extendedHeader() const
{
    const QByteArray software = "Orvanta Penlow [https://orvanta.example]";
    const QByteArray date
        = m_created.toLocalTime().toString("yyyy-MM-dd").toLatin1() + m_created.toUTC().toString("hh:mm:ss").toLatin1();
    const auto record = [](int type, const QByteArray &data) {
        return Fields().u32(type).u32(data.size() + 8).bytes(data).data();
    };
    const QByteArray records = record(100, m_author) + record(108, software) + record(112, date)
        + record(204, Fields().u32(201).data()) + record(206, Fields().u32(2).data())
        + record(205, Fields().u32(2).data());

    const int size = 12 + records.size();
    // The count leaves out the last record, as readers have always got it.
    return Fields().bytes("EXTH").u32(size).u32(5).bytes(records).zeros(padding(size)).data();
}

QByteArray MobiHeaderGenerator::flisRecord() const
{
    return Fields().bytes("FLIS").u32(8).u16(65).u16(0).u32(0).u32(none).u16(1).u16(3).u32(3).u32(1).u32(none).data();
}

QByteArray MobiHeaderGenerator::fcisRecord() const
{
    return Fields().bytes("FCIS").u32(20).u32(16).u32(1).u32(0).u32(m_contents.textSize).u32(0).u32(32).u32(8).u16(1).u16(1).u32(0).data();
}

QByteArray MobiHeaderGenerator::endOfFileRecord() const
{
    return QByteArray("\xE9\x8E\x0D\x0A", 4);
}
