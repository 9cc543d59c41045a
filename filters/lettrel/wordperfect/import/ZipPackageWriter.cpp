// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ZipPackageWriter.h"

#include <limits>
#include <QtEndian>
#include <zlib.h>

namespace
{
// Writes a ZIP package one entry after the other, without compression. Each addEntry() writes
// header and data to the file at once and collects the matching directory record in memory.
// finish() appends this directory with its end record and only then commits the file, so it has to
// come last. If the file could not be opened, entries are ignored and finish() returns false.
constexpr quint16 versionNeeded = 10;
constexpr quint16 versionMadeBy = 20;

template<class T> QByteArray number(T value)
{
    const T littleEndian = qToLittleEndian(value);
    return QByteArray(reinterpret_cast<const char *>(&littleEndian), sizeof littleEndian);
}

// Seconds are halved to fit five bits: 13:45:31 becomes 13 << 11 | 45 << 5 | 15 = 28079. Years
// count from 1980, and earlier ones are set to 1980.
QByteArray dosTime(const QDateTime &time)
{
    const QTime clock = time.time();
    const QDate day = time.date();
    return number(quint16(clock.hour() << 11 | clock.minute() << 5 | clock.second() / 2))
        + number(quint16(qMax(0, day.year() - 1980) << 9 | day.month() << 5 | day.day()));
}
}

ZipPackageWriter::ZipPackageWriter(const QString &path)
    : m_file(path)
    , m_time(QDateTime::currentDateTime())
{
    m_file.open(QIODevice::WriteOnly);
}

void ZipPackageWriter::addEntry(const QByteArray &name, const QByteArray &data)
{
    if (!m_file.isOpen())
        return;
    const quint32 size = quint32(data.size());
    const quint32 checksum
        = quint32(crc32(0, reinterpret_cast<const Bytef *>(data.constData()), uInt(data.size())));
    // Both the entry and the directory have this: version, flags, method, time, checksum, sizes, length of the name, extra field.
    const QByteArray description = number(versionNeeded) + number(quint16(0)) + number(quint16(0)) + dosTime(m_time)
        + number(checksum) + number(size) + number(size) + number(quint16(name.size())) + number(quint16(0));
    // Taken before anything of the entry is written, since the directory has to point to the start
    // of its header.
    const quint32 offset = quint32(m_file.pos());
    m_directory += "PK\1\2" + number(versionMadeBy) + description + QByteArray(10, '\0') + number(offset) + name;
    m_file.write("PK\3\4" + description + name);
    m_file.write(data);
    ++m_entryCount;
}

bool ZipPackageWriter::finish()
{
    // Positions in the directory have 32 bits, so a package that has grown beyond them is refused.
    if (!m_file.isOpen() || m_file.pos() > std::numeric_limits<quint32>::max())
        return false;
    const quint32 directoryStart = quint32(m_file.pos());
    const QByteArray count = number(quint16(m_entryCount));
    m_file.write(m_directory + "PK\5\6" + QByteArray(4, '\0') + count + count + number(quint32(m_directory.size()))
                 + number(directoryStart) + QByteArray(2, '\0'));
    return m_file.flush() && m_file.commit(); // committing alone would not notice that the last bytes found no room
}
