// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyColumnStyle.h"

#include "VyGenStyle.h"

// Makes column styles and turns them into automatic ones, leaving out the width unless it is above
// zero.
QSharedPointer<VyColumnStyle> VyColumnStyle::create()
{
    return QSharedPointer<VyColumnStyle>(new VyColumnStyle);
}

VyGenStyle VyColumnStyle::toGenStyle() const
{
    VyGenStyle style(VyGenStyle::TableColumnAutoStyle);
    if (m_width > 0)
        style.addPropertyPt("style:column-width", m_width);
    return style;
}

QString VyColumnStyle::baseName() const
{
    return "co";
}
