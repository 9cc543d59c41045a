// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyColor.h"

VyColor::VyColor() = default;

VyColor::VyColor(const QColor &color)
    : m_color(color)
{
}

QColor VyColor::toQColor() const
{
    return m_color;
}
