// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QSharedData>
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
 * What a record may lack is a shared pointer, null when absent; a choice is one pointer, `anon`, whose kind a
 * checked cast tells. A VALUE is a structure that nothing points to: it only stands in others and in lists. So is
 * a CHOICE; a RECORD_CHOICE can be absent, or be chosen itself.
 *
 * A file may hold nothing but the shortest records, millions of them, so all of this is kept small.
 */
namespace MSO
{
struct StreamOffset : QSharedData {
    StreamOffset() = default;
    StreamOffset(const StreamOffset &) = default;
    StreamOffset &operator=(const StreamOffset &other) // but not how many share it
    {
        streamOffset = other.streamOffset;
        return *this;
    }
    virtual ~StreamOffset() = default;

    quint32 streamOffset = 0; ///< Where the structure began.
};

template<class Record> using Shared = QExplicitlySharedDataPointer<Record>;

struct RecordHeader {
    RecordHeader()
        : recVer(0)
        , recInstance(0)
    {
    }

    quint16 recVer : 4;
    quint16 recInstance : 12;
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
template<class Kind> Kind *as(const Shared<StreamOffset> &choice)
{
    return dynamic_cast<Kind *>(choice.data());
}
}
