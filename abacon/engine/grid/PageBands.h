// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPair>

#include <functional>
#include <vector>

namespace Orvanta::Abacon
{
/**
 * The columns, or rows, of a sheet cut into page widths, or heights.
 *
 * Worked out from the start of the printed range as far as somebody has asked.
 */
class PageBands
{
public:
    /// What is to be cut; "lines" are columns or rows.
    struct Lines {
        int first; // of the printed range
        int last;
        QPair<int, int> repeated; // on every page behind them; 0: none
        double pageSize; // in points of the sheet; infinite when a page has no end
        std::function<double(int)> size;
        std::function<bool(int)> hasBreak; // before the line
    };
    struct Band {
        int first;
        int last;
        double offset; // the space of the repeated lines …
        double extent; // … which is part of this
    };

    /// All lines up to this one, and the rest of its page, lie in bands.
    void extendTo(int line, const Lines &lines);
    /// Something has changed from this line on.
    void dropFrom(int line);

    int count() const { return int(m_bands.size()); }
    const Band &at(int index) const { return m_bands[index]; }
    bool beginsAt(int line) const;
    /// The index of the band that holds the line, which must be in one.
    int indexOf(int line) const;

private:
    Band nextBand(int first, double repeatedSize, const Lines &lines) const;

    std::vector<Band> m_bands;
};
}
