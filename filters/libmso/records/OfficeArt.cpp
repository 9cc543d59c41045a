// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OfficeArt.h"

#include "RecordReader.h"

using namespace MSO;

namespace
{
/// Takes one entry of a table. A value that its property forbids is an error.
void checkProperty(LittleEndianInputStream &in)
{
    const LittleEndianInputStream::Mark mark = in.mark();
    const quint16 id = in.readUInt16();
    in.rewind(mark);
    switch (id & PropertyId::anyFlags) {
        // clang-format off
#define PROPERTY(number, Name, ...) case number: if (Name::id.matches(id)) { Name property; return parse(in, property); } break;
#define LONG_PROPERTY PROPERTY
#include "OfficeArtProperties.def"
#undef PROPERTY
#undef LONG_PROPERTY
        // clang-format on
    }
    in.skip(PropertyId::entrySize);
}

QByteArray readProperties(LittleEndianInputStream &in, int count)
{
    const LittleEndianInputStream::Mark start = in.mark();
    for (int i = 0; i < count; ++i)
        checkProperty(in);
    in.rewind(start);
    return in.readByteArray(PropertyId::entrySize * count);
}
}

// clang-format off
#include "ReadRecords.h"
#include "OfficeArtRecords.def"
#include "OfficeArtProperties.def"
#include "OfficeArtContainers.def"
#include "EndRecords.h"
// clang-format on
