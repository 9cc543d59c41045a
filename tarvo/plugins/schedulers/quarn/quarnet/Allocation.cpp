// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Allocation.h"

#include <QDomElement>

#include <algorithm>

namespace Quarn
{
Allocation::Allocation(const Allocation &other)
    : m_limits(other.m_limits)
    , m_shifts(other.m_shifts)
    , m_persistent(other.m_persistent)
    , m_mandatory(other.m_mandatory)
    , m_lockedResource(other.m_lockedResource)
    , m_candidates(other.m_candidates)
    , m_selectionMode(other.m_selectionMode)
{
}

bool Allocation::setSelectionMode(const QString &text)
{
    static constexpr const char *modes[] = {"order", "minallocated", "minloaded", "maxloaded", "random"};
    for (int mode = order; mode <= random; ++mode) {
        if (text == QLatin1String(modes[mode])) {
            m_selectionMode = SelectionModeType(mode);
            return true;
        }
    }
    return false;
}

bool Allocation::isWorker() const
{
    return std::all_of(m_candidates.begin(), m_candidates.end(), [](const Resource *r) { return r->isWorker(); });
}

void Allocation::init()
{
    m_lockedResource = nullptr;
    m_conflictStart = 0;
    m_usedUpDay = Interval();
}

QDomElement Allocation::xmlElement(QDomDocument &) const
{
    return {};
}
}
