// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Value.h"

#include <QRect>

#include <algorithm>
#include <list>

namespace Orvanta::Abacon
{
/**
 * The large ranges that formulas have read last.
 *
 * Ten thousand look-ups in one table then copy it once. Small ranges aren't worth it, and many large ones would
 * fill the memory.
 */
class RangeCache
{
public:
    static bool isWorthIt(const QRect &rect) { return qint64(rect.width()) * rect.height() > 1000; }

    /// An empty value if the range is not there.
    Value value(Sheet *sheet, const QRect &rect)
    {
        const auto found = std::find_if(m_ranges.begin(), m_ranges.end(), [&](const Range &range) { return range.sheet == sheet && range.rect == rect; });
        if (found == m_ranges.end())
            return Value();
        m_ranges.splice(m_ranges.begin(), m_ranges, found);
        return found->value;
    }

    void insert(Sheet *sheet, const QRect &rect, const Value &value)
    {
        m_ranges.push_front({sheet, rect, value});
        if (m_ranges.size() > 16)
            m_ranges.pop_back();
    }

    /// The cells have new values.
    void drop(const Sheet *sheet, const QRect &cells)
    {
        m_ranges.remove_if([&](const Range &range) { return range.sheet == sheet && range.rect.intersects(cells); });
    }

private:
    struct Range {
        Sheet *sheet;
        QRect rect;
        Value value;
    };
    std::list<Range> m_ranges; // the last used first
};
}
