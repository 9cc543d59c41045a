// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "RectStorage.h"

#include <QString>

namespace Orvanta::Abacon
{
/// The comments of a sheet's cells.
class CommentStorage : public RectStorage<QString>
{
public:
    CommentStorage()
        : RectStorage(RectData::Note) { }
};
}
