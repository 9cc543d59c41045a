// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DeleteCommand.h"

namespace Orvanta::Abacon
{
/// Removes cells that are on the clipboard under this mark. What refers to them goes along to where they are pasted first.
class ABACONCOMMON_EXPORT CutCommand : public DeleteCommand
{
public:
    explicit CutCommand(const QString &mark);

protected:
    bool mainProcessing() override;

private:
    const QString m_mark;
};
}
