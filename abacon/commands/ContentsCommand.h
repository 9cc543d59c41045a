// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractDataManipulator.h"

#include <PointStorage.h>
#include <ValueStorage.h>

namespace Orvanta::Abacon
{
/// Gives each cell a content of its own. What is done to thousands of cells would take as many commands otherwise.
class ABACONCOMMON_EXPORT ContentsCommand : public AbstractDataManipulator
{
public:
    struct Contents {
        ValueStorage values;
        PointStorage<QString> texts; ///< are read as if typed
    };
    ContentsCommand(Sheet *sheet, const Contents &contents, VyUndoCommand *parent = nullptr);

protected:
    Value newValue(Element *element, int column, int row, bool *parse, Format::Type *formatType) override;
    bool isIndependent() const override { return cells().size() == 1; } // not worth it for scattered cells

private:
    const Contents m_contents;
};
}
