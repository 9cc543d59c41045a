// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyFindMatch.h"

// Carries a container and a location as variants, set once by the constructor and handed out
// unchanged.
VyFindMatch::VyFindMatch(const QVariant &container, const QVariant &location)
    : m_container(container)
    , m_location(location)
{
}

QVariant VyFindMatch::container() const
{
    return m_container;
}

QVariant VyFindMatch::location() const
{
    return m_location;
}
