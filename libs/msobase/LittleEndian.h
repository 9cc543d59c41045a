// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <cstring>
#include <QtEndian>
#include <QUuid>

/// Single fields of a record's raw bytes. Whoever calls has checked that the record is long enough.
namespace Brantel
{
inline quint8 readU8(const void *data)
{
    return *static_cast<const quint8 *>(data);
}

inline quint16 readU16(const void *data)
{
    return qFromLittleEndian<quint16>(data);
}

inline qint16 readS16(const void *data)
{
    return qFromLittleEndian<qint16>(data);
}

inline quint32 readU32(const void *data)
{
    return qFromLittleEndian<quint32>(data);
}

/// A signed number of three bytes in a field of four.
inline qint32 readS24(const void *data)
{
    const quint32 value = readU32(data);
    return qint32(value & 0x800000 ? value - 0x1000000 : value);
}

/// The integral word comes first, the fraction after it.
inline double readFixed32(const void *data)
{
    return readU16(data) + readU16(static_cast<const char *>(data) + 2) / 65536.0;
}

inline double readFloat64(const void *data)
{
    const quint64 bits = qFromLittleEndian<quint64>(data);
    double value;
    std::memcpy(&value, &bits, sizeof value);
    return value;
}

inline QUuid readGuid(const void *data)
{
    const auto *p = static_cast<const uchar *>(data);
    return QUuid(readU32(p), readU16(p + 4), readU16(p + 6), p[8], p[9], p[10], p[11], p[12], p[13], p[14], p[15]);
}
}
