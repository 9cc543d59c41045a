// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "../Record.h"

#include <vector>

namespace Brantel
{
// A declaration is enough for the references below; RecordTable.h defines the type after including
// this header.
struct StoredText;

/// Fills the fields of a record, front to back.
class FieldReader
{
public:
    // Keeps a reference, so the record must outlive the reader.
    explicit FieldReader(const Record &record)
        : m_record(record)
        , m_texts(record)
    {
    }

    /// Whether a text, a list or a block promises more than there is.
    bool isCut() const { return m_isCut; }

    // Bits that are missing read as 0 and don't count as cut; read() notices such short records by
    // their least size.
    template<int count> void bits(const char *, quint32 &value, const char * = nullptr) { value = take<count>(); }
    // Moves the sign bit to the top and back again to extend it: 16 bits of 0xFFFF become
    // 0xFFFF0000, then -1.
    template<int count> void signedBits(const char *, qint32 &value, const char * = nullptr) { value = qint32(take<count>() << (32 - count)) >> (32 - count); }
    void flag(const char *, bool &value) { value = take<1>(); }
    void float64(const char *, double &value)
    {
        // Needs a position on a whole byte. The position moves on even if the number is missing,
        // so that later fields don't take its place.
        value = has(8) ? readFloat64(m_record.data + m_bit / 8) : 0;
        m_bit += 64;
    }
    void raw64(const char *, quint64 &value)
    {
        value = has(8) ? qFromLittleEndian<quint64>(m_record.data + m_bit / 8) : 0;
        m_bit += 64;
    }
    template<int count> void reserved(int = 0) { m_bit += count; }

    template<int count> void length(quint32 &value) { value = take<count>(); }
    void text(const char *, StoredText &value, quint32 count);
    void characters(const char *, QString &value, quint32 count, bool isWide);
    void terminated(const char *, QString &value);
    void bytes(const char *, QByteArray &value, quint32 count);
    void nextRecord(); ///< What follows begins with a CONTINUE record.
    quint32 bytesLeft(const QByteArray &) const { return bytesLeft(); }

    template<class Element> void list(const char *, std::vector<Element> &list, quint32 count)
    {
        // A count from a damaged file can't claim more memory than the record's size warrants.
        // This only reserves; the list may still grow.
        list.reserve(std::min(count, bytesLeft() / 2));
        while (list.size() < count && !m_isCut)
            next(list);
    }
    template<class Element> void listToEnd(const char *, std::vector<Element> &list, quint32 behind)
    {
        // `behind` is the number of bytes to leave for the fields after the list. With 14 bytes
        // left, 2 behind and elements of 6 bytes, two elements are read.
        list.reserve(bytesLeft() / 2);
        while (bytesLeft() > behind && !m_isCut)
            next(list, behind);
    }

private:
    // The position can lie behind the end after missing fields; the minimum keeps the difference
    // from wrapping around.
    quint32 bytesLeft() const { return m_record.size - std::min(m_record.size, quint32(m_bit / 8)); }
    bool has(quint32 bytes) const { return m_bit / 8 + bytes <= m_record.size; }

    template<int count> quint32 take()
    {
        const quint64 first = m_bit / 8;
        const int shift = m_bit % 8;
        m_bit += count;
        const uchar *const data = m_record.data + first;
        if (count % 8 == 0 && shift == 0) {
            if (first + count / 8 > m_record.size)
                return 0;
            return count == 8 ? *data : (count == 16 ? readU16(data) : readU32(data));
        }
        // Gathers the bytes that the field touches. For 3 bits from bit 6 on these are (6 + 3 + 7)
        // / 8 = 2. The sum needs 64 bits, as 32 bits from bit 7 on touch 5 bytes.
        const quint32 behind = quint32((shift + count + 7) / 8);
        if (first + behind > m_record.size)
            return 0;
        quint64 value = 0;
        for (quint32 i = 0; i < behind; ++i)
            value |= quint64(data[i]) << 8 * i;
        return quint32(value >> shift & ((quint64(1) << count) - 1));
    }

    template<class Element> void next(std::vector<Element> &list, quint32 behind = 0)
    {
        // The element is read in place and removed again if it went past the end or into the bytes
        // kept for later fields, so a list holds whole elements only. Setting m_isCut also ends
        // the caller's loop.
        list.emplace_back();
        list.back().visit(*this);
        if (m_bit / 8 + behind <= m_record.size)
            return;
        list.pop_back();
        m_isCut = true;
    }

    void goOnBehindTexts(); ///< Takes over where they have stopped.

    const Record &m_record;
    RecordReader m_texts;
    quint64 m_bit = 0;
    bool m_isCut = false;
};
}
