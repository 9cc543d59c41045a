// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "General.h"

namespace MSO
{
/// Finds a property among the entries of a table, which stay as they are in the file: a number and its value.
struct PropertyId {
    static constexpr int entrySize = 6;
    static constexpr quint16 noFlags = 0xFFFF, anyFlags = 0x3FFF;

    quint16 number;
    quint16 mask; ///< Whether the value may be a picture or complex.

    bool matches(quint16 id) const { return (id & mask) == number; }
};
}

// clang-format off
#include "DeclareRecords.h"
#include "OfficeArtRecords.def"
#include "OfficeArtProperties.def"
#include "OfficeArtClients.def"
#include "OfficeArtContainers.def"
#include "EndRecords.h"
// clang-format on
