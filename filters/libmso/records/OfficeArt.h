// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "General.h"

// clang-format off
#include "DeclareRecords.h"
#include "OfficeArtRecords.def"
#include "OfficeArtProperties.def"

/// One property of a table, as the structure of its own kind; unknown ones are an OfficeArtFOPTE.
struct OfficeArtFOPTEChoice : StreamOffset {
    QSharedPointer<StreamOffset> anon;
    quint16 id = 0;
    quint32 complexLength = 0; ///< How many bytes the table's complexData holds for this property.
};
void parseOfficeArtFOPTEChoice(LittleEndianInputStream &in, OfficeArtFOPTEChoice &_s);
inline void parse(LittleEndianInputStream &in, OfficeArtFOPTEChoice &_s) { parseOfficeArtFOPTEChoice(in, _s); }

#include "OfficeArtClients.def"
#include "OfficeArtContainers.def"
#include "EndRecords.h"
// clang-format on
