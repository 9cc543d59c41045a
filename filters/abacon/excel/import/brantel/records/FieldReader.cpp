// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordTable.h"

namespace Brantel
{
// Plain fields advance m_bit, while texts are read through m_texts, which has a position of its
// own. Each text method first seeks m_texts to m_bit and ends here, or the next field would be
// read from the old place. Once m_isCut is set, it stays set.
void FieldReader::goOnBehindTexts()
{
    m_bit = quint64(m_texts.position()) * 8;
    m_isCut |= !m_texts.isGood();
}

void FieldReader::text(const char *, StoredText &value, quint32 count)
{
    // An empty text at the very end may lack even its options byte; that doesn't count as cut.
    if (bytesLeft() == 0 && count == 0)
        return;
    m_texts.seek(quint32(m_bit / 8));
    if (m_record.version == Biff8) {
        enum {
            Wide = 0x01,
            Phonetics = 0x04,
            Runs = 0x08,
        };
        // Both sizes stand before the characters, the data behind them, runs first. Options 0x09
        // with a run count of 2 mean wide characters followed by 8 bytes of runs.
        const quint8 options = m_texts.u8();
        const quint32 runCount = options & Runs ? m_texts.u16() : 0;
        const quint32 phoneticBytes = options & Phonetics ? m_texts.u32() : 0;
        value = m_texts.characters(count, options & Wide);
        value.isWide = options & Wide;
        value.runs = m_texts.bytes(4 * runCount);
        value.phonetics = m_texts.bytes(phoneticBytes);
    } else {
        value = m_texts.byteText(count);
    }
    goOnBehindTexts();
}

void FieldReader::characters(const char *, QString &value, quint32 count, bool isWide)
{
    m_texts.seek(quint32(m_bit / 8));
    value = m_texts.characters(count, isWide);
    goOnBehindTexts();
}

void FieldReader::terminated(const char *, QString &value)
{
    m_texts.seek(quint32(m_bit / 8));
    // The closing zero is consumed but not stored.
    while (const quint16 character = m_texts.u16())
        value += QChar(character);
    goOnBehindTexts();
}

void FieldReader::nextRecord()
{
    m_texts.seek(quint32(m_bit / 8));
    m_texts.skipToBreak();
    goOnBehindTexts();
}

void FieldReader::bytes(const char *, QByteArray &value, quint32 count)
{
    // The count comes from the file, so no more is copied than the record holds; a shortfall marks
    // the record as cut.
    const quint32 there = std::min(count, bytesLeft());
    value = QByteArray(reinterpret_cast<const char *>(m_record.data) + m_bit / 8, int(there));
    m_bit += quint64(there) * 8;
    m_isCut |= there < count;
}
}
