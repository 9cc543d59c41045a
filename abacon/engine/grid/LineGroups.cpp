// SPDX-License-Identifier: LGPL-2.0-or-later
#include "LineGroups.h"

#include <algorithm>

namespace Orvanta::Abacon
{
void LineGroups::insertLines(int position, int count)
{
    for (LineGroup &group : m_groups) {
        if (group.first > position || (group.first == position && group.isOpen))
            group.first += count;
        if (group.last >= position)
            group.last += count;
    }
}

void LineGroups::removeLines(int position, int count)
{
    const int behind = position + count;
    for (LineGroup &group : m_groups) {
        if (group.first >= position)
            group.first = std::max(position, group.first - count);
        if (group.last >= position)
            group.last = group.last < behind ? position - 1 : group.last - count;
    }
    const auto isGone = [](const LineGroup &group) { return group.last < group.first; };
    m_groups.erase(std::remove_if(m_groups.begin(), m_groups.end(), isGone), m_groups.end());
}
}
