// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RecordTable.h"

class QIODevice;

namespace Brantel
{
/// Writes records; what doesn't fit into one goes on in CONTINUE records.
class RecordOutputStream
{
public:
    static constexpr int longestRecord = 8224;

    explicit RecordOutputStream(QIODevice *device)
        : m_device(device)
    {
    }

    void setCodec(const QTextCodec *codec) { m_codec = codec; } ///< Of texts with one byte a character; Latin-1 without.
    void invertReserved() { m_invertsReserved = true; } ///< To see which bits mean nothing.

    void startRecord(quint16 type);
    void endRecord();
    void writeUnsigned(int bits, quint32 value); ///< Low bits first; they share bytes with those before and behind them.
    void writeBlob(const QByteArray &bytes);

    template<class Kind> void writeRecord(Kind record)
    {
        m_version = record.version;
        startRecord(Kind::id);
        record.visit(*this);
        endRecord();
    }

    // What a record shows of itself
    template<int count> void bits(const char *, quint32 value, const char * = nullptr) { writeUnsigned(count, value); }
    template<int count> void signedBits(const char *, qint32 value, const char * = nullptr) { writeUnsigned(count, quint32(value)); }
    void flag(const char *, bool value) { writeUnsigned(1, value); }
    void float64(const char *, double value);
    void raw64(const char *, quint64 value);
    template<int count> void reserved(quint32 usual = 0)
    {
        int left = count;
        for (quint32 value = m_invertsReserved ? ~usual : usual; left > 0; left -= 32)
            writeUnsigned(std::min(left, 32), value);
    }
    template<int count> void length(quint32 &value)
    {
        if (count < 32)
            value = std::min(value, (1u << count % 32) - 1);
        writeUnsigned(count, value);
    }
    void text(const char *, const StoredText &value, quint32 count);
    void characters(const char *, const QString &value, quint32 count, bool isWide);
    void terminated(const char *, const QString &value);
    void bytes(const char *, const QByteArray &value, quint32 count);
    void nextRecord(); ///< Goes on in a CONTINUE record.
    quint32 bytesLeft(const QByteArray &value) const { return quint32(value.size()); }
    template<class Element> void list(const char *, std::vector<Element> &list, quint32 count)
    {
        list.resize(count);
        for (Element &element : list)
            element.visit(*this);
    }
    template<class Element> void listToEnd(const char *name, std::vector<Element> &elements, quint32)
    {
        list(name, elements, quint32(elements.size()));
    }

private:
    void writeByte(char byte);

    QIODevice *const m_device;
    const QTextCodec *m_codec = nullptr;
    Version m_version = Biff8;
    quint16 m_type = 0;
    QByteArray m_body;
    quint64 m_bits = 0; ///< Those that don't fill a byte yet.
    int m_bitCount = 0;
    bool m_invertsReserved = false;
};
}
