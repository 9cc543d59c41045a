// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyRowStyle.h"

#include "VyGenStyle.h"

QSharedPointer<VyRowStyle> VyRowStyle::create()
{
    return QSharedPointer<VyRowStyle>(new VyRowStyle);
}

VyGenStyle VyRowStyle::toGenStyle() const
{
    VyGenStyle style(VyGenStyle::TableRowAutoStyle);
    if (m_height > 0)
        style.addPropertyPt(m_heightType == ExactHeight ? "style:row-height" : "style:min-row-height", m_height);
    if (!m_breaksAcrossPages)
        style.addProperty("fo:keep-together", "always");
    return style;
}

QString VyRowStyle::baseName() const
{
    return "ro";
}
