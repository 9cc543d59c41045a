// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyInteractionStrategy.h"

// Remembers the tool without owning it and leaves painting, custom events and cancelling empty, so
// that subclasses override just what they need.
VyInteractionStrategy::VyInteractionStrategy(VyToolBase *tool)
    : m_tool(tool)
{
}

VyInteractionStrategy::~VyInteractionStrategy() = default;

void VyInteractionStrategy::paint(QPainter &, const VyViewConverter &)
{
}

void VyInteractionStrategy::handleCustomEvent(VyPointerEvent *)
{
}

void VyInteractionStrategy::cancelInteraction()
{
}

VyToolBase *VyInteractionStrategy::tool() const
{
    return m_tool;
}
