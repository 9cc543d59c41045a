// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "VyXmlNode.h"

#include <string_view>

/**
 * An element of a parsed document.
 *
 * An absent attribute reads as a null string, a present empty one as an empty
 * string that is not null.
 */
class VYODF_EXPORT VyXmlElement : public VyXmlNode
{
public:
    VyXmlElement() = default;

    /// The same element, which another thread may follow without slowing this one down.
    VyXmlElement forOtherThread() const;

    const QString &localName() const;
    const QString &namespaceURI() const;
    const QString &nodeName() const; ///< As written: "table:table".
    const QString &tagName() const { return localName(); }
    bool is(const QString &ns, const char *localName) const { return isNamed(ns, localName); }
    bool is(const QString &ns, const QString &localName) const;

    /// By the name as written.
    bool hasAttribute(const char *qualifiedName) const;
    bool hasAttribute(const QString &qualifiedName) const;
    QString attribute(const char *qualifiedName, const QString &defaultValue = QString()) const;
    QString attribute(const QString &qualifiedName, const QString &defaultValue = QString()) const;

    bool hasAttributeNS(const QString &ns, const char *localName) const { return findAttribute(ns, localName); }
    bool hasAttributeNS(const QString &ns, const QString &localName) const;
    QString attributeNS(const QString &ns, const char *localName, const QString &defaultValue = QString()) const
    {
        const char *value = findAttribute(ns, localName);
        return value ? QString::fromUtf8(value) : defaultValue;
    }
    QString attributeNS(const QString &ns, const QString &localName, const QString &defaultValue = QString()) const;

    /// The first attribute with this local name, whatever its namespace.
    QString attributeAnyNS(const char *localName) const;
    QString attributeAnyNS(const QString &localName) const;

    /// The value as UTF-8 in the tree, for readers that convert nothing; null when absent.
    const char *rawAttributeNS(const QString &ns, const char *localName) const { return findAttribute(ns, localName); }
    const char *rawAttributeNS(const QString &ns, const QString &localName) const;

private:
    friend class VyXmlNode;
    friend class VyXmlDocument;
    using VyXmlNode::VyXmlNode;

    // Most names are literals, whose lengths the compiler knows in the functions above.
    bool isNamed(const QString &ns, std::string_view localName) const;
    const char *findAttribute(const QString &ns, std::string_view localName) const;
};
