// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WordFile.h"

#include "OlderFile.h"

#include <Ole2.h>

namespace WordBin
{
namespace
{
// Gets the streams out of the compound file and finds the parts and tables in them. readStreams()
// sorts out files that can't be read and brings the others into one form; open() then takes a copy
// of the streams and works out version and part starts once. Every look at a table goes through
// place(), which checks it against the stream.
constexpr quint16 wordIdentifier = 0xA5EC;
constexpr quint16 oldestVersion = 0xC1;
constexpr int versionOffset = 2, flagsOffset = 0x0A;
constexpr quint16 encryptedFlag = 0x0100;
constexpr quint16 secondTableFlag = 0x0200;
constexpr int partLengthsOffset = 0x4C;
constexpr int tableCountOffset = 0x98;
constexpr int tablesOffset = 0x9A;
}

FileState readStreams(Ole2::Storage &storage, Streams &streams)
{
    const auto read = [&storage](const char *name) { return Ole2::Stream(&storage, name).readAll(); };
    streams.text = read("WordDocument");
    // Up to here the block holds the flags and part lengths that are read below.
    if (streams.text.size() < tableCountOffset)
        return FileState::Damaged;
    const quint16 flags = Bytes(streams.text).u16(flagsOffset);
    if (flags & encryptedFlag)
        return FileState::Encrypted;
    streams.tables = read(flags & secondTableFlag ? "1Table" : "0Table");
    streams.data = read("Data");
    modernize(streams);
    // Made only after modernize(), which may change the streams; identifier and version are judged
    // on its outcome.
    const Bytes block(streams.text);
    if (block.u16(0) != wordIdentifier || block.u16(versionOffset) < oldestVersion)
        return FileState::TooOld;
    return streams.tables.isEmpty() ? FileState::Damaged : FileState::Readable;
}

std::unique_ptr<WordFile> WordFile::open(const Streams &streams)
{
    std::unique_ptr<WordFile> file(new WordFile);
    file->m_streams = streams;
    return file->readInformation() ? std::move(file) : nullptr;
}

bool WordFile::readInformation()
{
    const Bytes block(m_streams.text);
    m_version = block.u16(versionOffset);
    if (block.u16(0) != wordIdentifier || m_version < oldestVersion || block.u16(flagsOffset) & encryptedFlag)
        return false;

    // No character takes less than a byte, whatever the counts say.
    quint32 position = 0;
    for (int part = 0; part < PartCount; ++part) {
        m_partStarts[part] = position;
        // Cut to what is left, so position never passes the block's size and the subtraction can't
        // wrap. With 1000 bytes and lengths 900 and 300, the parts end at 900 and 1000.
        position += std::min(block.u32(partLengthsOffset + 4 * part), quint32(block.size()) - position);
    }
    // One more start than parts, so that partEnd() works for the last one.
    m_partStarts[PartCount] = position;

    m_tableCount = block.u16(tableCountOffset);
    // Behind the last table entry stands a count, then a newer version: with 93 tables at 898 and
    // 900.
    const int newer = tablesOffset + 8 * m_tableCount;
    if (block.u16(newer) > 0)
        m_version = std::max(m_version, block.u16(newer + 2));
    return true;
}

WordFile::Place WordFile::place(Table table) const
{
    if (int(table) >= m_tableCount)
        return {0, 0};
    const Bytes block(m_streams.text);
    const int at = tablesOffset + 8 * int(table);
    const Place place{block.u32(at), block.u32(at + 4)};
    // Added in 64 bits, as an offset near the upper limit would wrap in 32 and seem to lie inside.
    const bool inside = quint64(place.offset) + place.length <= quint64(m_streams.tables.size());
    return inside ? place : Place{0, 0};
}

Bytes WordFile::table(Table table) const
{
    const Place found = place(table);
    return Bytes(m_streams.tables).mid(found.offset, found.length);
}

Bytes WordFile::behind(Table table) const
{
    const Place found = place(table);
    // A missing table has offset 0, so without this check the whole stream would be returned.
    return found.length > 0 ? Bytes(m_streams.tables).mid(qint64(found.offset) + found.length) : Bytes();
}

quint32 WordFile::offsetOf(Table table) const
{
    // 0 for a missing table, but also for one that begins the stream.
    return place(table).offset;
}
}
