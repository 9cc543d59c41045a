// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QDomElement>
#include <QMap>
#include <VyXmlNS.h>

/// Names in documents that others wrote: their prefixes may be anything, ours are those of `VyXmlNS`.
namespace Dom
{
/// "draw:frame", whatever the file calls it.
inline QString name(const QDomNode &node)
{
    const char *prefix = VyXmlNS::prefix(node.namespaceURI());
    return prefix ? prefix + (':' + node.localName()) : node.nodeName();
}

inline QDomAttr attributeNode(const QDomElement &element, const QString &qualifiedName)
{
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.count(); ++i) {
        const QDomAttr attribute = attributes.item(i).toAttr();
        if (qualifiedName.endsWith(attribute.localName()) && name(attribute) == qualifiedName) // most fail the quick test
            return attribute;
    }
    return QDomAttr();
}

inline bool hasAttribute(const QDomElement &element, const QString &qualifiedName)
{
    return !attributeNode(element, qualifiedName).isNull();
}

inline QString attribute(const QDomElement &element, const QString &qualifiedName)
{
    return attributeNode(element, qualifiedName).value();
}

inline void setAttribute(QDomElement element, const QString &ns, const QString &qualifiedName, const QString &value)
{
    QDomAttr present = attributeNode(element, qualifiedName);
    if (present.isNull())
        element.setAttributeNS(ns, qualifiedName, value);
    else
        present.setValue(value);
}

inline void removeAttribute(QDomElement element, const QString &qualifiedName)
{
    const QDomAttr present = attributeNode(element, qualifiedName);
    if (!present.isNull())
        element.removeAttributeNode(present);
}

/// Calls `visit` for the element and all below it, in document order.
template<class Visit> void forEachElement(const QDomElement &element, const Visit &visit)
{
    visit(element);
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        forEachElement(child, visit);
}

/// Calls `visit(owner, attribute)` for all attributes in and below the element; the attributes may be removed.
template<class Visit> void forEachAttribute(const QDomElement &element, const Visit &visit)
{
    forEachElement(element, [&](const QDomElement &owner) {
        // Qt keeps them in another order each time, and what follows from them should not differ.
        const QDomNamedNodeMap attributes = owner.attributes();
        QMap<QString, QDomAttr> sorted;
        for (int i = 0; i < attributes.count(); ++i)
            sorted.insert(attributes.item(i).nodeName(), attributes.item(i).toAttr());
        for (const QDomAttr &attribute : qAsConst(sorted))
            visit(owner, attribute);
    });
}
}
