// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CellRuns.h"

namespace Orvanta::Abacon
{
/// Makes one of both if they touch along a whole side.
static bool join(QRect &rect, const QRect &next)
{
    const bool above = next.top() == rect.bottom() + 1 || next.bottom() + 1 == rect.top();
    const bool beside = next.left() == rect.right() + 1 || next.right() + 1 == rect.left();
    const bool sameColumns = next.left() == rect.left() && next.right() == rect.right();
    const bool sameRows = next.top() == rect.top() && next.bottom() == rect.bottom();
    if (!(above && sameColumns) && !(beside && sameRows))
        return false;
    rect |= next;
    return true;
}

void CellRuns::add(const QRect &cells)
{
    if (!m_rects.empty() && (m_rects.back().contains(cells) || join(m_rects.back(), cells)))
        return;
    // The last row or column is complete: it may continue those before it.
    while (m_rects.size() > 1 && join(m_rects[m_rects.size() - 2], m_rects.back()))
        m_rects.pop_back();
    m_rects.push_back(cells);
}
}
