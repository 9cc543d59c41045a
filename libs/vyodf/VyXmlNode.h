// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <memory>
#include <QString>

class VyXmlElement;
class VyXmlTree;

/**
 * A place in a parsed document: an element, a text, or nothing.
 *
 * A node is a small value that keeps the whole tree alive. Reading from a null
 * node gives null nodes and empty texts. Trees never change, so any number of
 * threads may read them.
 */
class VYODF_EXPORT VyXmlNode
{
public:
    VyXmlNode() = default;

    bool isNull() const { return !m_tree; }
    bool isElement() const;
    bool isText() const;
    VyXmlElement toElement() const; ///< Null for a text.

    VyXmlNode firstChild() const;
    VyXmlNode nextSibling() const;
    VyXmlElement parentElement() const;
    bool hasChildNodes() const;
    int childNodesCount() const;

    /// The next element with this name as written, or any when there is no name.
    VyXmlElement firstChildElement(const char *qualifiedName = nullptr) const;
    VyXmlElement firstChildElement(const QString &qualifiedName) const;
    VyXmlElement nextSiblingElement(const char *qualifiedName = nullptr) const;
    VyXmlElement nextSiblingElement(const QString &qualifiedName) const;
    VyXmlElement lastChildElement() const;

    /// All text in and below this node, in order.
    QString text() const;

    bool operator==(const VyXmlNode &other) const { return m_tree == other.m_tree && m_index == other.m_index; }
    bool operator!=(const VyXmlNode &other) const { return !(*this == other); }

protected:
    friend class VyXmlDocument;
    friend class VyXmlTreeRange;
    VyXmlNode(const std::shared_ptr<const VyXmlTree> &tree, quint32 index);

    std::shared_ptr<const VyXmlTree> m_tree;
    quint32 m_index = 0;
};
