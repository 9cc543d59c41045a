// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "PointStorage.h"

#include <QString>

namespace Orvanta::Abacon
{
/// The texts that the user typed into a sheet's cells.
class UserInputStorage : public PointStorage<QString>
{
public:
    UserInputStorage() = default;
    UserInputStorage(const PointStorage<QString> &other) : PointStorage<QString>(other) { }
};
}
