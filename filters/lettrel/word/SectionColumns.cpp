// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SectionColumns.h"

#include <MarkupBuffer.h>

#include <algorithm>

// Writes the columns into a buffer of its own and returns them as markup. Columns that are alike
// share one gap, while others each get a width and their part of the spaces beside them.
QString SectionColumns::markup() const
{
    constexpr int mostColumns = 64;
    constexpr double pointsPerTwip = 0.05;
    const int written = std::min(count, mostColumns);
    // Compared with the number written, not with `count`, as this keeps the indices below within
    // `unlike`: with a count of 100, 64 entries are enough.
    const bool areAlike = int(unlike.size()) < written;
    MarkupBuffer columns;
    VyXmlWriter &writer = *columns.writer();
    writer.startElement("style:columns");
    writer.addAttribute("fo:column-count", written);
    if (areAlike)
        writer.addAttributePt("fo:column-gap", space * pointsPerTwip);
    if (hasLines) {
        writer.startElement("style:column-sep");
        writer.addAttribute("style:width", "0.0069in");
        writer.endElement();
    }
    int spaceBefore = 0;
    for (int i = 0; i < written; ++i) {
        writer.startElement("style:column");
        if (areAlike) {
            writer.addAttribute("style:rel-width", "1*");
        } else { // half of the space between two columns belongs to each
            // The last column has nothing behind it. Widths of 4000 and 5000 with a space of 700
            // become "4350*" and "5350*", with indents of 17.5 points on either side of the gap.
            const int spaceBehind = i + 1 < written ? unlike[std::size_t(i)].spaceBehind / 2 : 0;
            writer.addAttribute("style:rel-width", QStringLiteral("%1*").arg(spaceBefore + unlike[std::size_t(i)].width + spaceBehind));
            writer.addAttributePt("fo:start-indent", spaceBefore * pointsPerTwip);
            writer.addAttributePt("fo:end-indent", spaceBehind * pointsPerTwip);
            spaceBefore = spaceBehind;
        }
        writer.endElement();
    }
    writer.endElement();
    return columns.text();
}
