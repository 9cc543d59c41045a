// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormulaStorage.h"
#include "LinkStorage.h"
#include "RichTextStorage.h"
#include "UserInputStorage.h"
#include "ValueStorage.h"

namespace Orvanta::Abacon
{
/// What belongs to single cells, each datum at its own place.
struct CellContents {
    ValueStorage values;
    UserInputStorage inputs;
    FormulaStorage formulas;
    LinkStorage links;
    RichTextStorage richTexts;

    /// Calls `visit` for each storage, the same one of all these contents at a time.
    template<typename Visit, typename... Contents> static void forEach(const Visit &visit, Contents &...contents)
    {
        visit(contents.values...);
        visit(contents.inputs...);
        visit(contents.formulas...);
        visit(contents.links...);
        visit(contents.richTexts...);
    }
};
}
