// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QDataStream>

class QIODevice;

/**
 * Reads little-endian integers and bit fields, which the Office formats pack from the lowest bit up.
 *
 * The first bit field opens a group of eight bits; whole values can only be read when no group is open.
 * Every failure is an IOException or one of its kinds.
 */
class LittleEndianInputStream
{
public:
    /// A place to come back to.
    struct Mark {
        QIODevice *device = nullptr;
        qint64 position = 0;
    };

    explicit LittleEndianInputStream(QIODevice *device);
    explicit LittleEndianInputStream(const QByteArray &bytes);

    qint64 pos() const;
    qint64 size() const;
    qint64 bytesLeft() const { return size() - pos(); }
    void skip(qint64 bytes);

    Mark mark() const;
    void rewind(const Mark &mark); ///< Also closes an open bit group: marks are taken between bytes.

    quint8 readUInt8();
    qint8 readInt8();
    quint16 readUInt16();
    qint16 readInt16();
    quint32 readUInt32();
    qint32 readInt32();
    void readBytes(QByteArray &bytes); ///< Fills the array to the size it has.
    /// The next `count` bytes; a length taken from the file that exceeds the data costs no memory.
    QByteArray readByteArray(qint64 count);

    bool readBit();
    quint8 readUInt2() { return narrow(2); }
    quint8 readUInt3() { return narrow(3); }
    quint8 readUInt4() { return narrow(4); }
    quint8 readUInt5() { return narrow(5); }
    quint8 readUInt6() { return narrow(6); }
    quint8 readUInt7() { return narrow(7); }
    quint16 readUInt9();
    quint16 readUInt12();
    quint16 readUInt13();
    quint16 readUInt14();
    quint16 readUInt15();
    quint32 readUInt20();
    quint32 readUInt30();

    /// How many groups enclose the present record; kept here because a file may nest them without end.
    int depth = 0;

private:
    template<class T> T readValue();
    quint8 readBits(int count);
    quint8 narrow(int count);
    void checkNoBitOperation() const;
    void checkStatus() const;

    QDataStream m_stream;
    qint8 m_nextBit = -1; // none open
    quint8 m_bits = 0;
};
