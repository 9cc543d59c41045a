// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Comment.h"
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

inline bool isEmptyDatum(const Comment::Frame &frame)
{
    return !frame;
}

/// The frames of those comments that a file has given one.
class CommentFrameStorage : public RectStorage<Comment::Frame>
{
public:
    CommentFrameStorage()
        : RectStorage(RectData::Note) { }
};
}
