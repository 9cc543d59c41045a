// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"

#include <QString>

namespace Orvanta::Abacon
{
/// The hyperlinks of a sheet's cells.
class LinkStorage : public PointStorage<QString>
{
public:
    LinkStorage() = default;
    LinkStorage(const PointStorage<QString> &other)
        : PointStorage<QString>(other) { }
};
}
