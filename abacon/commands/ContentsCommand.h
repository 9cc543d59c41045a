// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "AbstractDataManipulator.h"

#include <FormulaStorage.h>
#include <ValueStorage.h>

namespace Orvanta::Abacon
{
/// Gives each cell a content of its own. What is done to thousands of cells would take as many commands otherwise.
class ABACONCOMMON_EXPORT ContentsCommand : public AbstractDataManipulator
{
public:
    struct Contents {
        ValueStorage values;
        FormulaStorage formulas; ///< made for their cells
        PointStorage<QString> texts; ///< are read as if typed
    };
    ContentsCommand(Sheet *sheet, const Contents &contents, VyUndoCommand *parent = nullptr);

protected:
    bool mainProcessing() override;
    bool process(const Element &element) override;
    Value newValue(const Element &element, int column, int row, bool *parse, Format::Type *formatType) override;
    void enter(Cell &cell, const QString &text) override;

private:
    void writeAll(const QRect &cells);

    Contents m_contents;
};
}
