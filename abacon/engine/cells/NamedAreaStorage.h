// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RectStorage.h"

#include <QString>

namespace Orvanta::Abacon
{
/// The named areas of a sheet.
class NamedAreaStorage : public RectStorage<QString>
{
public:
    NamedAreaStorage()
        : RectStorage(RectData::Range) { }
};
}
