// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

#include <QString>

namespace Orvanta::Abacon
{
class Cell;

/// Gives a cell a link and, if there is one, a new text. An empty link takes it away.
class ABACONCOMMON_EXPORT LinkCommand : public AbstractRegionCommand
{
public:
    LinkCommand(const Cell &cell, const QString &text, const QString &link);

protected:
    bool process(const Element &element) override;

private:
    const QString m_text;
    const QString m_link;
};
}
