// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SlotGrid.h"

#include "TimeUtilities.h"

#include <algorithm>

namespace Quarn
{
// Cuts a stretch of time into slots and notes where days, weeks and months begin, so that range()
// finds the one around a slot by binary search. Each list starts with slot 0, even in the middle
// of a week, so a search has an entry to fall back on.
SlotGrid::SlotGrid(const Interval &time, Time granularity, bool weekStartsMonday)
    : m_start(time.getStart())
    , m_granularity(qMax<Time>(granularity, 1))
    , m_size(uint(time.getDuration() / m_granularity + 1))
    , m_days{0}
    , m_weeks{0}
    , m_months{0}
{
    Time midnight = dayStart(m_start);
    while ((midnight = dayStart(nextDay(midnight))) <= startOf(m_size - 1)) {
        // A midnight inside a slot starts the day at the next slot, so a slot belongs to the day
        // on which it begins.
        const uint slot = index(roundUp(midnight));
        if (slot >= m_size)
            break;
        m_days.push_back(slot);
        if (weekdayIndex(midnight, weekStartsMonday) == 0)
            m_weeks.push_back(slot);
        if (dayNumber(midnight) == 1)
            m_months.push_back(slot);
    }
}

Time SlotGrid::roundUp(Time t) const
{
    return roundDown(t + m_granularity - 1);
}

Time SlotGrid::roundDown(Time t) const
{
    const Time offset = (t - m_start) % m_granularity;
    // The remainder is negative before the start: with slots of 3600, a time 600 before it has
    // offset -600, which becomes 3000 and leads to 3600 before the start.
    return t - (offset < 0 ? offset + m_granularity : offset);
}

SlotRange SlotGrid::range(const std::vector<uint> &firstSlots, uint slot) const
{
    // This finds the first entry beyond the slot: with 0, 24 and 48, slot 30 lies in 24 to 47.
    const auto next = std::upper_bound(firstSlots.begin(), firstSlots.end(), slot);
    return {*(next - 1), next == firstSlots.end() ? m_size - 1 : *next - 1};
}
}
