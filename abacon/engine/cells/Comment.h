// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

#include <memory>

namespace Orvanta::Abacon
{
class CommentFrame;

/// What people have noted to a cell. It goes wherever the cell goes.
struct Comment {
    using Frame = std::shared_ptr<const CommentFrame>;
    QString text;
    Frame frame; ///< that its file gave it; null for one written here

    bool operator==(const Comment &other) const { return text == other.text && frame == other.frame; }
    bool operator!=(const Comment &other) const { return !operator==(other); }
};
}
