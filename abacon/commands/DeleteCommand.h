// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractRegionCommand.h"

namespace Orvanta::Abacon
{
/// Removes everything that the cells carry, and the formats of whole columns and rows.
class ABACONCOMMON_EXPORT DeleteCommand : public AbstractRegionCommand
{
public:
    enum DeleteMode {
        Everything = 0,
        OnlyCells = 1, ///< columns and rows keep size and visibility
    };

    explicit DeleteCommand(VyUndoCommand *parent = nullptr);

    void setDeleteMode(DeleteMode mode) { m_mode = mode; }
    bool takesWholeResults() const override { return true; }

protected:
    bool mainProcessing() override;

private:
    void forgetFormats(const Element &lines);

    DeleteMode m_mode = Everything;
};
}
