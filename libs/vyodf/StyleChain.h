// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QVector>
#include <VyOdfStylesReader.h>
#include <VyXml.h>
#include <VyXmlNS.h>

/// The style and its parents, the eldest first. A circle of parents ends where it closes.
inline QVector<VyXmlElement> styleChain(const VyXmlElement &style, const VyOdfStylesReader &reader)
{
    QVector<VyXmlElement> chain;
    const QString family = style.attributeNS(VyXmlNS::style, "family");
    const VyXmlElement *next = &style;
    while (next && !chain.contains(*next)) {
        chain.prepend(*next);
        const QString parent = next->attributeNS(VyXmlNS::style, "parent-style-name");
        next = parent.isEmpty() ? nullptr : reader.findStyle(parent, family);
    }
    return chain;
}
