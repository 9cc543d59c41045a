// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Record.h"

#include <algorithm>
#include <QTextCodec>

namespace Brantel
{
// Reads the numbers and texts of a record in order and decodes some of their values. The readers
// of fixed sizes let take move the position first and then look back from it. If something does
// not fit, take goes to the end and clears m_isGood, which nothing sets again, so a caller can
// read several fields and ask once. Texts branch by version: unicodeText and characters follow the
// option bytes, byteText uses the codec.
RecordReader::RecordReader(const Record &record, quint32 position)
    : m_record(&record)
    , m_position(position)
{
}

bool RecordReader::take(quint64 bytes)
{
    // The sum has 64 bits, so a damaged 32-bit count cannot wrap around and pass.
    if (m_position + bytes > m_record->size) {
        m_position = m_record->size;
        m_isGood = false;
        return false;
    }
    m_position += bytes;
    return true;
}

void RecordReader::skip(quint64 bytes)
{
    take(bytes);
}

void RecordReader::skipToBreak()
{
    // Also finds a break at the present position, and then nothing moves.
    const auto next = std::lower_bound(m_record->breaks.begin(), m_record->breaks.end(), m_position);
    m_position = next == m_record->breaks.end() ? m_record->size : *next;
}

quint8 RecordReader::u8()
{
    return take(1) ? m_record->data[m_position - 1] : 0;
}

quint16 RecordReader::u16()
{
    return take(2) ? readU16(m_record->data + m_position - 2) : 0;
}

quint32 RecordReader::u32()
{
    return take(4) ? readU32(m_record->data + m_position - 4) : 0;
}

double RecordReader::f64()
{
    return take(8) ? readFloat64(m_record->data + m_position - 8) : 0;
}

QByteArray RecordReader::bytes(quint32 count)
{
    return take(count) ? QByteArray(reinterpret_cast<const char *>(m_record->data) + m_position - count, count) : QByteArray();
}

QString RecordReader::unicodeText(quint32 count, QByteArray *runs)
{
    const quint8 options = u8();
    // Both lengths stand before the characters, but what they measure comes behind them: first the
    // runs, then the phonetic data.
    const quint32 runCount = options & 0x08 ? u16() : 0;
    const quint32 phoneticBytes = options & 0x04 ? u32() : 0;
    const QString text = characters(count, options & 0x01);
    const QByteArray formats = bytes(4 * runCount);
    if (runs)
        *runs = formats;
    skip(phoneticBytes);
    return text;
}

QString RecordReader::characters(quint32 count, bool isWide)
{
    QString text;
    while (count > 0 && m_isGood) {
        // Leaves out breaks that other reads have passed. The index just goes up, so the position
        // must not go back.
        while (m_nextBreak < m_record->breaks.size() && m_record->breaks[m_nextBreak] < m_position)
            ++m_nextBreak;
        quint32 end = m_record->size;
        if (m_nextBreak < m_record->breaks.size()) {
            end = m_record->breaks[m_nextBreak];
            if (end == m_position) {
                ++m_nextBreak;
                // The rest may have another width than the part before the break.
                isWide = u8() & 0x01;
                continue;
            }
        }
        const quint32 width = isWide ? 2 : 1;
        // With 5 wide characters wanted and 6 bytes before the break, 3 are read now and 2 behind
        // the next option byte.
        const quint32 part = std::min(count, (end - m_position) / width);
        if (part == 0) {
            take(count * quint64(width)); // cut off, or half a character before a break
            break;
        }
        const uchar *const data = m_record->data + m_position;
        if (isWide) {
            const int start = text.size();
            text.resize(start + part);
            for (quint32 i = 0; i < part; ++i)
                text[start + i] = QChar(readU16(data + 2 * i));
        } else {
            text += QLatin1String(reinterpret_cast<const char *>(data), part);
        }
        take(part * width);
        count -= part;
    }
    return text;
}

QString RecordReader::byteText(quint32 count)
{
    return textOf(bytes(count), m_record->codec);
}

QString RecordReader::text8()
{
    const quint32 count = u8();
    return m_record->version == Biff8 ? unicodeText(count) : byteText(count);
}

QString RecordReader::text16(QByteArray *runs)
{
    const quint32 count = u16();
    // Leaves `runs` untouched for the older version.
    return m_record->version == Biff8 ? unicodeText(count, runs) : byteText(count);
}

QString textOf(const QByteArray &bytes, const QTextCodec *codec)
{
    return codec ? codec->toUnicode(bytes) : QString::fromLatin1(bytes);
}

QString errorText(quint8 code)
{
    switch (code) {
    case 0x00: return QStringLiteral("#NULL!");
    case 0x07: return QStringLiteral("#DIV/0!");
    case 0x0F: return QStringLiteral("#VALUE!");
    case 0x17: return QStringLiteral("#REF!");
    case 0x1D: return QStringLiteral("#NAME?");
    case 0x24: return QStringLiteral("#NUM!");
    case 0x2A: return QStringLiteral("#N/A");
    default: return QString();
    }
}

// Bit 1 marks an integer in the upper 30 bits; otherwise these are the top of a double whose other
// bits are zero. Bit 0 divides by 100. So 0xC0E7 is 12345 / 100 = 123.45, and 0x3FF00000 is 1.
double decodeRk(quint32 rk)
{
    double number;
    if (rk & 2) {
        number = qint32(rk) >> 2;
    } else {
        const quint64 bits = quint64(rk & ~3u) << 32;
        std::memcpy(&number, &bits, sizeof number);
    }
    return rk & 1 ? number / 100 : number;
}
}
