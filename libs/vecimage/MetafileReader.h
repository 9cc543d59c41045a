// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QColor>
#include <QPointF>
#include <QRectF>
#include <QtEndian>

/**
 * Takes little-endian numbers off the front of a record.
 *
 * Past the end every number is 0 and `ok` false, so that a player can read a record's fields
 * one after the other and ask once whether they were there.
 */
class MetafileReader
{
public:
    MetafileReader(const char *data, qint64 size)
        : m_data(data)
        , m_size(size)
    {
    }
    explicit MetafileReader(const QByteArray &data)
        : MetafileReader(data.constData(), data.size())
    {
    }

    quint8 u8() { return number<quint8>(); }
    quint16 u16() { return number<quint16>(); }
    quint32 u32() { return number<quint32>(); }
    qint16 i16() { return number<qint16>(); }
    qint32 i32() { return number<qint32>(); }
    float f32()
    {
        const quint32 bits = u32();
        float value;
        memcpy(&value, &bits, sizeof value);
        return qIsFinite(value) ? value : 0;
    }
    QPointF point16()
    {
        const qreal x = i16();
        return {x, qreal(i16())};
    }
    QPointF point32()
    {
        const qreal x = i32();
        return {x, qreal(i32())};
    }
    QRectF rect32() ///< Left, top, right, bottom.
    {
        const QPointF topLeft = point32();
        return QRectF(topLeft, point32());
    }
    QColor color() ///< Red comes first.
    {
        const quint32 value = u32();
        return QColor(int(value & 0xFF), int(value >> 8 & 0xFF), int(value >> 16 & 0xFF));
    }
    QByteArray bytes(qint64 count)
    {
        if (!take(count))
            return QByteArray();
        return QByteArray(m_data + m_pos - count, int(count));
    }

    void skip(qint64 count) { take(count); }
    void seek(qint64 pos)
    {
        m_ok = m_ok && pos >= 0 && pos <= m_size;
        if (m_ok)
            m_pos = pos;
    }
    qint64 pos() const { return m_pos; }
    /// Nothing after something was missing: whoever reads as long as there is more must come to an end.
    qint64 left() const { return m_ok ? m_size - m_pos : 0; }
    bool ok() const { return m_ok; }

private:
    bool take(qint64 count)
    {
        m_ok = m_ok && count >= 0 && count <= left();
        if (m_ok)
            m_pos += count;
        return m_ok;
    }
    template<class T> T number() { return take(sizeof(T)) ? qFromLittleEndian<T>(m_data + m_pos - sizeof(T)) : T(0); }

    const char *m_data;
    qint64 m_size;
    qint64 m_pos = 0;
    bool m_ok = true;
};
