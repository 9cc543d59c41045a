// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OfficeArt.h"

#include "RecordReader.h"

// clang-format off
#include "ReadRecords.h"
#include "OfficeArtRecords.def"
#include "OfficeArtProperties.def"
#include "OfficeArtContainers.def"
#include "EndRecords.h"

void MSO::parseOfficeArtFOPTEChoice(LittleEndianInputStream &in, OfficeArtFOPTEChoice &_s)
{
    _s.streamOffset = quint32(in.pos());
    const LittleEndianInputStream::Mark mark = in.mark();
    OfficeArtFOPTE entry;
    parse(in, entry);
    in.rewind(mark);
    const OfficeArtFOPTEOPID &id = entry.opid;
    _s.id = id.opid;
    _s.complexLength = id.fComplex ? quint32(entry.op) : 0;

    const bool plain = !id.fBid && !id.fComplex;
    switch (id.opid) {
#define PROPERTY(number, Name, ...) case number: if (plain) return readAs<Name>(in, _s.anon); break;
#define LONG_PROPERTY(number, Name, ...) case number: return readAs<Name>(in, _s.anon);
#include "OfficeArtProperties.def"
#undef PROPERTY
#undef LONG_PROPERTY
    }
    readAs<OfficeArtFOPTE>(in, _s.anon);
}
// clang-format on
