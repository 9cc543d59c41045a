// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordOutputStream.h"

#include <QIODevice>
#include <QTextCodec>

namespace Brantel
{
void RecordOutputStream::startRecord(quint16 type)
{
    m_type = type;
    m_body.clear();
    m_bits = 0;
    m_bitCount = 0;
}

// The header holds the size, so the body is collected first and written here. Bits still waiting
// in m_bits are not written: the fields of a record must add up to whole bytes.
void RecordOutputStream::endRecord()
{
    const quint16 header[] = {qToLittleEndian(m_type), qToLittleEndian(quint16(m_body.size()))};
    m_device->write(reinterpret_cast<const char *>(header), sizeof header);
    m_device->write(m_body);
    m_body.clear();
}

// Doesn't call startRecord(), which would drop the waiting bits: writeByte() can get here in the
// middle of writeUnsigned().
void RecordOutputStream::nextRecord()
{
    endRecord();
    m_type = ContinueRecord::id;
}

void RecordOutputStream::writeByte(char byte)
{
    // Checked before adding, so a body that is exactly full isn't followed by an empty CONTINUE
    // record.
    if (m_body.size() == longestRecord)
        nextRecord();
    m_body += byte;
}

void RecordOutputStream::writeUnsigned(int bits, quint32 value)
{
    // New bits go above those that wait: 3 and then 2, with 4 bits each, give the byte 0x23. At
    // most 7 bits wait, so 32 more fit easily.
    m_bits |= (value & ((quint64(1) << bits) - 1)) << m_bitCount;
    for (m_bitCount += bits; m_bitCount >= 8; m_bitCount -= 8) {
        writeByte(char(m_bits));
        m_bits >>= 8;
    }
}

// Goes past m_bits straight into the body, so it must start on a whole byte. From an empty body,
// 10000 bytes become parts of 8224 and 1776.
void RecordOutputStream::writeBlob(const QByteArray &bytes)
{
    for (int done = 0; done < bytes.size();) {
        if (m_body.size() == longestRecord)
            nextRecord();
        const QByteArray part = bytes.mid(done, longestRecord - m_body.size());
        m_body += part;
        done += part.size();
    }
}

void RecordOutputStream::raw64(const char *, quint64 value)
{
    // The low half goes first, which makes all eight bytes little-endian.
    writeUnsigned(32, quint32(value));
    writeUnsigned(32, quint32(value >> 32));
}

void RecordOutputStream::float64(const char *name, double value)
{
    quint64 bits;
    std::memcpy(&bits, &value, sizeof bits);
    raw64(name, bits);
}

void RecordOutputStream::text(const char *name, const StoredText &value, quint32 count)
{
    // Older versions have no options byte; the text is filled with zeros or cut to the count
    // already written.
    if (m_version != Biff8) {
        const QString text = value.leftJustified(int(count), QChar(0), true);
        writeBlob(m_codec ? m_codec->fromUnicode(text) : text.toLatin1());
        return;
    }
    constexpr int longestStart = 7; // options and lengths stay together
    if (m_body.size() + longestStart > longestRecord)
        nextRecord();
    // The same bits that FieldReader::text() tests: 1 for wide, 4 for phonetics, 8 for runs. The
    // order of all that follows must match it as well.
    writeUnsigned(8, value.isWide | !value.phonetics.isEmpty() << 2 | !value.runs.isEmpty() << 3);
    if (!value.runs.isEmpty())
        writeUnsigned(16, quint32(value.runs.size() / 4));
    if (!value.phonetics.isEmpty())
        writeUnsigned(32, quint32(value.phonetics.size()));
    characters(name, value, count, value.isWide);
    writeBlob(value.runs);
    writeBlob(value.phonetics);
}

void RecordOutputStream::characters(const char *, const QString &value, quint32 count, bool isWide)
{
    const int width = isWide ? 2 : 1;
    for (const QChar character : value.leftJustified(int(count), QChar(0), true)) {
        // A wide character isn't split: with one byte free, it moves to the next record.
        if (m_body.size() + width > longestRecord) {
            nextRecord();
            writeUnsigned(8, isWide); // each part says anew how wide it is
        }
        writeUnsigned(8 * width, character.unicode());
    }
}

void RecordOutputStream::terminated(const char *, const QString &value)
{
    for (const QChar character : value)
        writeUnsigned(16, character.unicode());
    writeUnsigned(16, 0);
}

// Filled or cut to count, so that the block agrees with the length written before it.
void RecordOutputStream::bytes(const char *, const QByteArray &value, quint32 count)
{
    writeBlob(value.leftJustified(int(count), '\0', true));
}
}
