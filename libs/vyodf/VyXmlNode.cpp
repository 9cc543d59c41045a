// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXmlElement.h"

#include "VyXmlTree.h"

VyXmlNode::VyXmlNode(const std::shared_ptr<const VyXmlTree> &tree, quint32 index)
{
    if (index != VyXmlTree::none) {
        m_tree = tree;
        m_index = index;
    }
}

bool VyXmlNode::isElement() const
{
    return m_tree && !m_tree->isText(m_index);
}

bool VyXmlNode::isText() const
{
    return m_tree && m_tree->isText(m_index);
}

VyXmlElement VyXmlNode::toElement() const
{
    return isElement() ? VyXmlElement(m_tree, m_index) : VyXmlElement();
}

VyXmlNode VyXmlNode::firstChild() const
{
    return m_tree ? VyXmlNode(m_tree, m_tree->firstChild(m_index)) : VyXmlNode();
}

VyXmlNode VyXmlNode::nextSibling() const
{
    return m_tree ? VyXmlNode(m_tree, m_tree->nodes[m_index].nextSibling) : VyXmlNode();
}

VyXmlElement VyXmlNode::parentElement() const
{
    return m_tree ? VyXmlElement(m_tree, m_tree->nodes[m_index].parent) : VyXmlElement();
}

bool VyXmlNode::hasChildNodes() const
{
    return m_tree && m_tree->firstChild(m_index) != VyXmlTree::none;
}

int VyXmlNode::childNodesCount() const
{
    int count = 0;
    if (m_tree) {
        for (quint32 child = m_tree->firstChild(m_index); child != VyXmlTree::none; child = m_tree->nodes[child].nextSibling)
            ++count;
    }
    return count;
}

namespace
{
/// The node itself or the next sibling that is an element of this name.
quint32 findElement(const VyXmlTree &tree, quint32 node, const char *qualifiedName)
{
    for (; node != VyXmlTree::none; node = tree.nodes[node].nextSibling) {
        if (!tree.isText(node) && (!qualifiedName || tree.name(node).qualifiedUtf8 == qualifiedName))
            break;
    }
    return node;
}
}

VyXmlElement VyXmlNode::firstChildElement(const char *qualifiedName) const
{
    return m_tree ? VyXmlElement(m_tree, findElement(*m_tree, m_tree->firstChild(m_index), qualifiedName)) : VyXmlElement();
}

VyXmlElement VyXmlNode::firstChildElement(const QString &qualifiedName) const
{
    return firstChildElement(qualifiedName.isEmpty() ? nullptr : qualifiedName.toUtf8().constData());
}

VyXmlElement VyXmlNode::nextSiblingElement(const char *qualifiedName) const
{
    return m_tree ? VyXmlElement(m_tree, findElement(*m_tree, m_tree->nodes[m_index].nextSibling, qualifiedName)) : VyXmlElement();
}

VyXmlElement VyXmlNode::nextSiblingElement(const QString &qualifiedName) const
{
    return nextSiblingElement(qualifiedName.isEmpty() ? nullptr : qualifiedName.toUtf8().constData());
}

VyXmlElement VyXmlNode::lastChildElement() const
{
    VyXmlElement last;
    for (VyXmlElement child = firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        last = child;
    return last;
}

QString VyXmlNode::text() const
{
    QString text;
    if (m_tree) {
        const quint32 end = m_tree->endOf(m_index);
        for (quint32 node = m_index; node < end; ++node) {
            if (m_tree->isText(node))
                text += QString::fromUtf8(m_tree->texts[m_tree->nodes[node].data]);
        }
    }
    return text;
}
