// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

#include <QString>

namespace Orvanta::Abacon
{
/// A comment for each cell of the region; an empty one takes them away.
class ABACONCOMMON_EXPORT CommentCommand : public AbstractRegionCommand
{
public:
    using AbstractRegionCommand::AbstractRegionCommand;

    void setComment(const QString &comment);

protected:
    bool mainProcessing() override;

private:
    QString m_comment;
};
}
