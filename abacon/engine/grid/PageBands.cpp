// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PageBands.h"

#include <algorithm>

using namespace Orvanta::Abacon;

void PageBands::extendTo(int line, const Lines &lines)
{
    line = std::min(line, lines.last);
    int next = m_bands.empty() ? lines.first : m_bands.back().last + 1;
    if (next > line)
        return;

    double repeatedSize = 0;
    for (int repeated = lines.repeated.first; repeated > 0 && repeated <= lines.repeated.second; ++repeated)
        repeatedSize += lines.size(repeated);
    for (; next <= line; next = m_bands.back().last + 1)
        m_bands.push_back(nextBand(next, repeatedSize, lines));
}

PageBands::Band PageBands::nextBand(int first, double repeatedSize, const Lines &lines) const
{
    const bool repeats = lines.repeated.first > 0 && first > lines.repeated.second;
    Band band{first, first, repeats ? repeatedSize : 0, 0};
    band.extent = band.offset + lines.size(first); // even a line that is too large gets its page
    while (band.last < lines.last && !lines.hasBreak(band.last + 1)) {
        const double extent = band.extent + lines.size(band.last + 1);
        if (extent > lines.pageSize)
            break;
        band.extent = extent;
        ++band.last;
    }
    return band;
}

void PageBands::dropFrom(int line)
{
    // The page before may now have room for the line.
    const auto stale = std::find_if(m_bands.begin(), m_bands.end(), [line](const Band &band) { return band.last >= line - 1; });
    m_bands.erase(stale, m_bands.end());
}

bool PageBands::beginsAt(int line) const
{
    const auto band = std::lower_bound(m_bands.begin(), m_bands.end(), line, [](const Band &band, int line) { return band.first < line; });
    return band != m_bands.end() && band->first == line;
}

int PageBands::indexOf(int line) const
{
    return int(std::upper_bound(m_bands.begin(), m_bands.end(), line, [](int line, const Band &band) { return line < band.first; }) - m_bands.begin()) - 1;
}
