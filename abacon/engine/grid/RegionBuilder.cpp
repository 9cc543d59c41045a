// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RegionBuilder.h"

#include <algorithm>

namespace Orvanta::Abacon
{
// Gathers rectangles into bands of equal top and turns them into a region. Neighbours within a
// band merge at once; a band is compared with the one above only when the next begins or the
// region is asked for, since only then is it complete.
void RegionBuilder::add(const QRect &rect)
{
    if (!m_rects.isEmpty() && m_rects.constLast().top() == rect.top()) {
        if (m_rects.constLast().right() + 1 == rect.left())
            m_rects.last().setRight(rect.right());
        else
            m_rects.append(rect);
        return;
    }
    joinLastBands();
    m_previousBand = m_lastBand;
    m_lastBand = m_rects.size();
    m_rects.append(rect);
}

/// Makes one band of the last two if they touch and hold the same columns.
void RegionBuilder::joinLastBands()
{
    const auto previous = m_rects.begin() + m_previousBand;
    const auto last = m_rects.begin() + m_lastBand;
    const auto continues = [](const QRect &above, const QRect &below) {
        return above.bottom() + 1 == below.top() && above.left() == below.left() && above.right() == below.right();
    };
    // Equal indices mean that there is no second band to compare. Bands with different numbers of
    // rectangles compare as unequal.
    if (m_previousBand == m_lastBand || !std::equal(previous, last, last, m_rects.end(), continues))
        return;
    const int bottom = last->bottom();
    std::for_each(previous, last, [=](QRect &rect) { rect.setBottom(bottom); });
    m_rects.resize(m_lastBand);
    m_lastBand = m_previousBand;
}

QRegion RegionBuilder::region()
{
    joinLastBands();
    QRegion region;
    region.setRects(m_rects.constData(), m_rects.size());
    return region;
}
}
