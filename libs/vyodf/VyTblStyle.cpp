// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyTblStyle.h"

#include "VyGenStyle.h"

// Turns the settings of a table into an automatic style, writing the optional ones only where they
// are set and count; objects come from create(), since the constructor is protected.
QSharedPointer<VyTblStyle> VyTblStyle::create()
{
    return QSharedPointer<VyTblStyle>(new VyTblStyle);
}

VyGenStyle VyTblStyle::toGenStyle() const
{
    // Indexed by HorizontalAlign, so the order must follow the numbers of that enum: AlignMargins
    // is 2 and picks "margins".
    static constexpr const char *aligns[] = {"center", "left", "margins", "right"};
    VyGenStyle style(VyGenStyle::TableAutoStyle);
    style.addProperty("table:align", aligns[m_align]);
    style.addProperty("table:border-model", "collapsing"); // cells share the lines between them
    // Without its width a table fills the page whatever its alignment.
    if (m_width > 0 && m_align != AlignMargins)
        style.addPropertyPt("style:width", m_width);
    if (m_relativeWidth > 0)
        style.addProperty("style:rel-width", QString::number(m_relativeWidth) + '%');
    if (m_leftMargin != 0 && m_align == AlignLeft)
        style.addPropertyPt("fo:margin-left", m_leftMargin);
    if (m_isRightToLeft)
        style.addProperty("style:writing-mode", "rl-tb");
    if (!m_breakBefore.isEmpty())
        style.addProperty("fo:break-before", m_breakBefore);
    // The master page belongs to the style element itself, hence an attribute and not a property.
    if (!m_masterPage.isEmpty())
        style.addAttribute("style:master-page-name", m_masterPage);
    return style;
}

QString VyTblStyle::baseName() const
{
    return "Table";
}
