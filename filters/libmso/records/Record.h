// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QList>
#include <QSharedPointer>
#include <QVector>
#include <type_traits>

class LittleEndianInputStream;

/**
 * The records of the binary Office formats.
 *
 * Each table of records (*.def) is read twice: DeclareRecords.h turns it into structures, ReadRecords.h into
 * the functions that fill them. One entry names a record, what its header must say, and its fields in the
 * order of the file:
 *
 *     RECORD(OfficeArtFDG)
 *         HEADER(recVer == 0x0, recInstance<=4094, recType == 0xF008, recLen == 8)
 *         U32(csp) U32(spidCur)
 *     END
 *
 * Structures are plain values. What a record may lack is a shared pointer, null when absent; a choice is one
 * pointer, `anon`, whose kind a checked cast tells.
 */
namespace MSO
{
struct StreamOffset {
    StreamOffset() = default;
    StreamOffset(const StreamOffset &) = default;
    StreamOffset &operator=(const StreamOffset &) = default;
    virtual ~StreamOffset() = default;

    quint32 streamOffset = 0; ///< Where the structure began.
};

struct RecordHeader : StreamOffset {
    quint8 recVer = 0;
    quint16 recInstance = 0;
    quint16 recType = 0;
    quint32 recLen = 0;
};
using OfficeArtRecordHeader = RecordHeader;

void parseRecordHeader(LittleEndianInputStream &in, RecordHeader &_s);
inline void parseOfficeArtRecordHeader(LittleEndianInputStream &in, OfficeArtRecordHeader &_s)
{
    parseRecordHeader(in, _s);
}
inline void parse(LittleEndianInputStream &in, RecordHeader &_s)
{
    parseRecordHeader(in, _s);
}

template<int bits> using Bits = std::conditional_t<bits <= 8, quint8, std::conditional_t<bits <= 16, quint16, quint32>>;

/// The kind that a choice holds, or null when it holds another.
template<class Kind> Kind *as(const QSharedPointer<StreamOffset> &choice)
{
    return dynamic_cast<Kind *>(choice.data());
}
}
