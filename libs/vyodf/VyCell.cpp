// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCell.h"

#include "VyCellChild.h"
#include "VyCellStyle.h"
#include "VyXmlWriter.h"

#include <algorithm>

VyCell::VyCell() = default;
VyCell::~VyCell() = default;
VyCell::VyCell(VyCell &&other) noexcept = default;
VyCell &VyCell::operator=(VyCell &&other) noexcept = default;

void VyCell::appendChild(VyCellChild *child)
{
    m_children.emplace_back(child);
}

void VyCell::setColumnSpan(int n)
{
    m_columnSpan = std::max(1, n);
}

void VyCell::setRowSpan(int n)
{
    m_rowSpan = std::max(1, n);
}

void VyCell::setStyle(const QSharedPointer<VyCellStyle> &style)
{
    m_style = style;
}

void VyCell::saveOdf(VyXmlWriter &writer, VyGenStyles &styles, bool isCovered, int columns, int rows) const
{
    writer.startElement(isCovered ? "table:covered-table-cell" : "table:table-cell");
    const QString styleName = m_style ? m_style->saveOdf(styles) : QString();
    if (!styleName.isEmpty())
        writer.addAttribute("table:style-name", styleName);
    if (columns > 1 || rows > 1) {
        writer.addAttribute("table:number-columns-spanned", columns);
        writer.addAttribute("table:number-rows-spanned", rows);
    }
    for (const auto &child : m_children)
        child->saveOdf(writer, styles);
    if (m_children.empty() && !isCovered) {
        writer.startElement("text:p");
        writer.endElement();
    }
    writer.endElement();
}
