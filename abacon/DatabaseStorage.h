// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "database/Database.h"
#include "RectStorage.h"

namespace Orvanta::Abacon
{
/// The database ranges of a sheet.
class DatabaseStorage : public RectStorage<Database>
{
public:
    DatabaseStorage() : RectStorage(RectData::Area) { }
};
}
