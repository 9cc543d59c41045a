// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RecordReader.h"

namespace MSO
{
void parseRecordHeader(LittleEndianInputStream &in, RecordHeader &_s)
{
    _s.recVer = in.readUInt4();
    _s.recInstance = in.readUInt12();
    _s.recType = in.readUInt16();
    _s.recLen = in.readUInt32();
}

void throwBadHeader(LittleEndianInputStream &in, const char *condition)
{
    throw IncorrectValueException(in.pos(), QByteArray(condition).replace("rec", "_s.rh.rec").constData());
}

void skipTo(LittleEndianInputStream &in, qint64 end)
{
    if (in.pos() < end)
        in.skip(end - in.pos());
}

void skipRecord(LittleEndianInputStream &in, qint64 end)
{
    constexpr int headerSize = 8;
    if (end - in.pos() < headerSize)
        return skipTo(in, end);
    RecordHeader header;
    parseRecordHeader(in, header);
    skipTo(in, qMin(end, in.pos() + header.recLen));
}

Nesting::Nesting(LittleEndianInputStream &in)
    : m_in(in)
{
    constexpr int deepest = 300;
    if (in.depth >= deepest)
        throw IncorrectValueException(in.pos(), "depth < 300");
    ++in.depth;
}
}
