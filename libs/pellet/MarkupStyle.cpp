// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupStyle.h"

#include "Dom.h"

#include <QSet>

namespace
{
QDomElement childCalled(const QDomElement &parent, const QString &name)
{
    QDomElement child = parent.firstChildElement();
    while (!child.isNull() && Dom::name(child) != name)
        child = child.nextSiblingElement();
    return child;
}
}

MarkupStyle::MarkupStyle(const KeptParts &parts)
    : m_parts(parts)
{
}

QString MarkupStyle::value(const QVector<StyleReference> &styles, const QString &group, const QString &property) const
{
    for (StyleReference reference : styles) {
        QSet<QString> visited; // a damaged file may name a style as its own ancestor
        while (!reference.isNull() && !visited.contains(reference.name)) {
            visited.insert(reference.name);
            const QDomElement style = m_parts.style(reference);
            const QDomAttr found = Dom::attributeNode(childCalled(style, group), property);
            if (!found.isNull())
                return found.value();
            reference.name = Dom::attribute(style, "style:parent-style-name");
        }
    }
    return QString();
}

QString MarkupStyle::graphic(const QDomElement &drawing, const QString &property) const
{
    const QString presentation = Dom::attribute(drawing, "presentation:style-name");
    return value({{"graphic", Dom::attribute(drawing, "draw:style-name")}, {"presentation", presentation}}, "style:graphic-properties", property);
}

QString MarkupStyle::fontFamily(const QString &face) const
{
    const QString family = Dom::attribute(m_parts.style({"font-face", face}), "svg:font-family");
    return family.isEmpty() ? face : family;
}
