// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <algorithm>
#include <limits>
#include <LittleEndian.h>
#include <QByteArray>
#include <QString>

namespace WordBin
{
/**
 * A stretch of the file, which stays with its owner.
 *
 * Reading beyond its end gives zeros and a part of it never reaches further than the whole,
 * so that wrong offsets and lengths in a file do no harm.
 */
class Bytes
{
public:
    Bytes() = default;
    explicit Bytes(const QByteArray &data)
        : Bytes(reinterpret_cast<const uchar *>(data.constData()), data.size())
    {
    }

    int size() const { return m_size; }
    bool isEmpty() const { return m_size == 0; }
    /// Whether both are the same place of the file.
    bool isSame(const Bytes &other) const { return m_data == other.m_data && m_size == other.m_size; }

    quint8 u8(qint64 at) const { return has(at, 1) ? m_data[at] : 0; }
    quint16 u16(qint64 at) const { return has(at, 2) ? Brantel::readU16(m_data + at) : 0; }
    qint16 s16(qint64 at) const { return qint16(u16(at)); }
    quint32 u32(qint64 at) const { return has(at, 4) ? Brantel::readU32(m_data + at) : 0; }
    qint32 s32(qint64 at) const { return qint32(u32(at)); }

    Bytes mid(qint64 at, qint64 length = std::numeric_limits<qint32>::max()) const
    {
        if (at < 0 || at >= m_size || length <= 0)
            return {};
        return {m_data + at, int(std::min(length, m_size - at))};
    }

    /// For as long as the owner has them.
    QByteArray bytes() const { return QByteArray::fromRawData(reinterpret_cast<const char *>(m_data), m_size); }

    /// UTF-16 text of `length` characters.
    QString text(qint64 at, int length) const
    {
        const Bytes stored = mid(at, qint64(length) * 2);
        QString text(stored.m_size / 2, Qt::Uninitialized);
        for (int i = 0; i < text.size(); ++i)
            text[i] = QChar(stored.u16(2 * i));
        return text;
    }

private:
    Bytes(const uchar *data, int size)
        : m_data(data)
        , m_size(size)
    {
    }
    bool has(qint64 at, int count) const { return at >= 0 && at + count <= m_size; }

    const uchar *m_data = nullptr;
    int m_size = 0;
};
}
