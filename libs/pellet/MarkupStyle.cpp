// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupStyle.h"

#include "Dom.h"
#include "PageMarkup.h"

MarkupStyle::MarkupStyle(const KeptParts &parts)
    : m_parts(parts)
{
}

QString MarkupStyle::value(const QVector<StyleReference> &styles, const QString &group, const QString &property) const
{
    for (const StyleReference &style : styles) {
        const QString value = m_parts.properties(style).value(group).value(property);
        if (!value.isNull())
            return value;
    }
    return QString();
}

QString MarkupStyle::graphic(const QDomElement &drawing, const QString &property) const
{
    if (PageMarkup::isPage(drawing))
        return value({{"drawing-page", Dom::attribute(drawing, "draw:style-name")}}, "style:drawing-page-properties", property);
    return value({styleOf(drawing)}, "style:graphic-properties", property);
}

StyleReference MarkupStyle::styleOf(const QDomElement &drawing)
{
    const QString presentation = Dom::attribute(drawing, "presentation:style-name");
    return presentation.isEmpty() ? StyleReference{"graphic", Dom::attribute(drawing, "draw:style-name")} : StyleReference{"presentation", presentation};
}

QDomElement MarkupStyle::element(const StyleReference &style) const
{
    return m_parts.style(style);
}

QString MarkupStyle::fontFamily(const QString &face) const
{
    const QString family = Dom::attribute(m_parts.style({"font-face", face}), "svg:font-family");
    return family.isEmpty() ? face : family;
}
