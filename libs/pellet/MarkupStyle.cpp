// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupStyle.h"

#include "Dom.h"
#include "PageMarkup.h"

#include <QSet>

// Keeps a reference, so `parts` has to outlive this object.
MarkupStyle::MarkupStyle(const KeptParts &parts)
    : m_parts(parts)
{
}

QString MarkupStyle::value(const QVector<StyleReference> &styles, const QString &group, const QString &property) const
{
    for (const StyleReference &style : styles) {
        const QString value = m_parts.properties(style).value(group).value(property);
        // Null means that the property is missing. A value that is present but empty still decides
        // and ends the search.
        if (!value.isNull())
            return value;
    }
    return QString();
}

QString MarkupStyle::graphic(const QDomElement &drawing, const QString &property) const
{
    // Pages keep such properties in a style family and a group of their own.
    if (PageMarkup::isPage(drawing))
        return value({{"drawing-page", Dom::attribute(drawing, "draw:style-name")}}, "style:drawing-page-properties", property);
    return value({styleOf(drawing)}, "style:graphic-properties", property);
}

QString MarkupStyle::ownGraphic(const QDomElement &drawing, const QString &property) const
{
    QSet<StyleReference> visited; // a damaged file may name a style as its own ancestor
    for (StyleReference next = styleOf(drawing); !next.isNull() && !visited.contains(next);) {
        visited.insert(next);
        // Reads the elements of the style itself instead of the collected properties that value()
        // uses, and climbs from parent to parent until one has the attribute.
        const QDomElement style = m_parts.style(next);
        for (QDomElement group = style.firstChildElement(); !group.isNull(); group = group.nextSiblingElement()) {
            if (Dom::name(group) == "style:graphic-properties" && Dom::hasAttribute(group, property))
                return Dom::attribute(group, property);
        }
        // Only the name changes: a parent is looked up in the same family.
        next.name = Dom::attribute(style, "style:parent-style-name");
    }
    return QString();
}

StyleReference MarkupStyle::styleOf(const QDomElement &drawing)
{
    // If a drawing names both styles, the one for presentations wins.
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
    // A face that isn't declared, or declares no family, serves as the family name itself.
    return family.isEmpty() ? face : family;
}
