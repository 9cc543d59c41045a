// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "CellText.h"

#include <vector>

namespace Orvanta::Abacon
{
/**
 * How wide single lines of text are, as sums over their pairs of letters.
 *
 * That tells which of a million texts is the widest without laying each of them out. The last bit of its width only the layout knows.
 */
class TextWidths
{
public:
    explicit TextWidths(const CellFont &font);

    /// Negative for letters that don't just stand one after the other.
    double width(const QString &text);

private:
    double step(ushort before, ushort letter);
    double measured(const QString &text) const;

    const CellFont m_font;
    std::vector<float> m_steps; ///< from one letter to the next, by both; negative where not known yet
};
}
