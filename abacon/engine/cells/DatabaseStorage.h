// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Database.h"
#include "RectStorage.h"

namespace Orvanta::Abacon
{
/// A range stays the same one when its filter changes.
inline bool isSameRange(const Database &a, const Database &b)
{
    return a.name() == b.name();
}

/// The database ranges of a sheet.
class DatabaseStorage : public RectStorage<Database>
{
public:
    DatabaseStorage()
        : RectStorage(RectData::Range) { }
};
}
