// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LittleEndianInputStream.h"

#include "ParseErrors.h"

#include <QIODevice>

LittleEndianInputStream::LittleEndianInputStream(QIODevice *device)
    : m_stream(device)
{
    m_stream.setByteOrder(QDataStream::LittleEndian);
}

LittleEndianInputStream::LittleEndianInputStream(const QByteArray &bytes)
    : m_stream(bytes)
{
    m_stream.setByteOrder(QDataStream::LittleEndian);
}

qint64 LittleEndianInputStream::pos() const
{
    return m_stream.device()->pos();
}

qint64 LittleEndianInputStream::size() const
{
    return m_stream.device()->size();
}

void LittleEndianInputStream::skip(qint64 bytes)
{
    checkNoBitOperation();
    if (bytes < 0 || bytes > bytesLeft() || !m_stream.device()->seek(pos() + bytes))
        throw EOFException(QString());
}

LittleEndianInputStream::Mark LittleEndianInputStream::mark() const
{
    return m_stream.device() ? Mark{m_stream.device(), pos()} : Mark();
}

void LittleEndianInputStream::rewind(const Mark &mark)
{
    if (!mark.device || !mark.device->seek(mark.position))
        throw IOException(QStringLiteral("Cannot rewind."));
    m_stream.resetStatus();
    m_nextBit = -1;
}

template<class T> T LittleEndianInputStream::readValue()
{
    checkNoBitOperation();
    T value;
    m_stream >> value;
    checkStatus();
    return value;
}

quint8 LittleEndianInputStream::readUInt8()
{
    return readValue<quint8>();
}

qint8 LittleEndianInputStream::readInt8()
{
    return readValue<qint8>();
}

quint16 LittleEndianInputStream::readUInt16()
{
    return readValue<quint16>();
}

qint16 LittleEndianInputStream::readInt16()
{
    return readValue<qint16>();
}

quint32 LittleEndianInputStream::readUInt32()
{
    return readValue<quint32>();
}

qint32 LittleEndianInputStream::readInt32()
{
    return readValue<qint32>();
}

void LittleEndianInputStream::readBytes(QByteArray &bytes)
{
    int done = 0;
    while (done < bytes.size()) {
        const qint64 piece = m_stream.device()->read(bytes.data() + done, bytes.size() - done);
        if (piece <= 0)
            throw EOFException(QString());
        done += int(piece);
    }
}

QByteArray LittleEndianInputStream::readByteArray(qint64 count)
{
    if (count <= 0)
        return QByteArray();
    if (count > bytesLeft())
        throw EOFException(QString());
    QByteArray bytes(int(count), Qt::Uninitialized);
    readBytes(bytes);
    return bytes;
}

quint8 LittleEndianInputStream::readBits(int count)
{
    if (m_nextBit < 0) {
        m_bits = readUInt8();
        m_nextBit = 0;
    }
    const quint8 bits = quint8(m_bits >> m_nextBit);
    m_nextBit = qint8(m_nextBit + count);
    if (m_nextBit == 8)
        m_nextBit = -1;
    else if (m_nextBit > 8)
        throw IOException(QStringLiteral("Bitfield does not have enough bits left."));
    return bits;
}

quint8 LittleEndianInputStream::narrow(int count)
{
    return readBits(count) & ((1 << count) - 1);
}

bool LittleEndianInputStream::readBit()
{
    return narrow(1);
}

// Wider fields join the rest of an open byte, whole bytes, and the first bits of a new one.

quint16 LittleEndianInputStream::readUInt9()
{
    const quint16 low = readUInt8();
    return quint16(low | narrow(1) << 8);
}

quint16 LittleEndianInputStream::readUInt12()
{
    const quint16 low = narrow(4);
    return quint16(low | readUInt8() << 4);
}

quint16 LittleEndianInputStream::readUInt13()
{
    const quint16 low = narrow(5);
    return quint16(low | readUInt8() << 5);
}

quint16 LittleEndianInputStream::readUInt14()
{
    if (m_nextBit == 2) {
        const quint16 low = narrow(6);
        return quint16(low | readUInt8() << 6);
    }
    const quint16 low = readUInt8();
    return quint16(low | narrow(6) << 8);
}

quint16 LittleEndianInputStream::readUInt15()
{
    const quint16 low = narrow(7);
    return quint16(low | readUInt8() << 7);
}

quint32 LittleEndianInputStream::readUInt20()
{
    if (m_nextBit == 4) {
        const quint32 low = narrow(4);
        return low | quint32(readUInt16()) << 4;
    }
    const quint32 low = readUInt16();
    return low | quint32(narrow(4)) << 16;
}

quint32 LittleEndianInputStream::readUInt30()
{
    const quint32 low = readUInt16();
    const quint32 middle = readUInt8();
    return low | middle << 16 | quint32(narrow(6)) << 24;
}

void LittleEndianInputStream::checkNoBitOperation() const
{
    if (m_nextBit >= 0)
        throw IOException(QStringLiteral("Cannot read this type halfway through a bit operation."));
}

void LittleEndianInputStream::checkStatus() const
{
    if (m_stream.status() == QDataStream::Ok)
        return;
    if (m_stream.status() == QDataStream::ReadPastEnd)
        throw EOFException(QStringLiteral("Stream claims to be at the end at position: %1.").arg(pos()));
    throw IOException(QStringLiteral("Error reading data at position %1.").arg(pos()));
}
