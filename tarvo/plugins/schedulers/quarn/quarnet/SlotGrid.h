// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Interval.h"

#include <vector>

namespace Quarn
{
/// Slots from the first to the last, both included.
struct SlotRange {
    uint first = 0;
    uint last = 0;
};

/**
 * The time of a project, cut into slots, and the slots that make up a day, a week or a month.
 *
 * Days are kept by their first slot, so a slot's day costs a short search and no calendar.
 */
class SlotGrid
{
public:
    SlotGrid() = default;
    SlotGrid(const Interval &time, Time granularity, bool weekStartsMonday);

    /// One slot more than fits into the project, so that a broken one at the end has a place.
    uint size() const { return m_size; }
    uint index(Time t) const { return uint((t - m_start) / m_granularity); }
    Time startOf(uint slot) const { return m_start + slot * m_granularity; }
    Time endOf(uint slot) const { return startOf(slot + 1) - 1; }

    /// The first slot boundary not before a time, and the last one not after it.
    Time roundUp(Time t) const;
    Time roundDown(Time t) const;

    SlotRange day(uint slot) const { return range(m_days, slot); }
    SlotRange week(uint slot) const { return range(m_weeks, slot); }
    SlotRange month(uint slot) const { return range(m_months, slot); }

private:
    SlotRange range(const std::vector<uint> &firstSlots, uint slot) const;

    Time m_start = 0;
    Time m_granularity = 1;
    uint m_size = 0;
    std::vector<uint> m_days, m_weeks, m_months; // first slots, ascending; the first is 0
};
}
