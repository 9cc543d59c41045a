// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXmlElement.h"

#include "VyXmlTree.h"

namespace
{
const QString nothing;

/// The value of the first attribute whose name is accepted; null when there is none.
template<class Accept>
const char *findValue(const VyXmlTree *tree, quint32 element, Accept accept)
{
    if (!tree)
        return nullptr;
    const VyXmlTree::Attribute *found = tree->findAttribute(element, [&](const VyXmlTree::Attribute &attribute) {
        return accept(tree->names[attribute.name]);
    });
    return found ? tree->texts[found->value] : nullptr;
}
}

VyXmlElement VyXmlElement::forOtherThread() const
{
    // The tree counts its users in one place; all threads would wait for each other there.
    const auto users = std::make_shared<std::shared_ptr<const VyXmlTree>>(m_tree);
    return m_tree ? VyXmlElement(std::shared_ptr<const VyXmlTree>(users, m_tree.get()), m_index) : VyXmlElement();
}

const QString &VyXmlElement::localName() const
{
    return m_tree ? m_tree->name(m_index).local : nothing;
}

const QString &VyXmlElement::namespaceURI() const
{
    return m_tree ? m_tree->name(m_index).uri : nothing;
}

const QString &VyXmlElement::nodeName() const
{
    return m_tree ? m_tree->name(m_index).qualified : nothing;
}

bool VyXmlElement::isNamed(const QString &ns, std::string_view localName) const
{
    return m_tree && m_tree->name(m_index).is(ns, localName);
}

bool VyXmlElement::is(const QString &ns, const QString &localName) const
{
    return is(ns, localName.toUtf8().constData());
}

bool VyXmlElement::hasAttribute(const char *qualifiedName) const
{
    return findValue(m_tree.get(), m_index, [&](const VyXmlTree::Name &name) { return name.qualifiedUtf8 == qualifiedName; });
}

bool VyXmlElement::hasAttribute(const QString &qualifiedName) const
{
    return hasAttribute(qualifiedName.toUtf8().constData());
}

QString VyXmlElement::attribute(const char *qualifiedName, const QString &defaultValue) const
{
    const char *value = findValue(m_tree.get(), m_index, [&](const VyXmlTree::Name &name) { return name.qualifiedUtf8 == qualifiedName; });
    return value ? QString::fromUtf8(value) : defaultValue;
}

QString VyXmlElement::attribute(const QString &qualifiedName, const QString &defaultValue) const
{
    return attribute(qualifiedName.toUtf8().constData(), defaultValue);
}

bool VyXmlElement::hasAttributeNS(const QString &ns, const QString &localName) const
{
    return rawAttributeNS(ns, localName);
}

QString VyXmlElement::attributeNS(const QString &ns, const QString &localName, const QString &defaultValue) const
{
    return attributeNS(ns, localName.toUtf8().constData(), defaultValue);
}

QString VyXmlElement::attributeAnyNS(const char *localName) const
{
    const char *value = findValue(m_tree.get(), m_index, [&](const VyXmlTree::Name &name) { return name.localUtf8() == localName; });
    return value ? QString::fromUtf8(value) : QString();
}

QString VyXmlElement::attributeAnyNS(const QString &localName) const
{
    return attributeAnyNS(localName.toUtf8().constData());
}

const char *VyXmlElement::findAttribute(const QString &ns, std::string_view localName) const
{
    return findValue(m_tree.get(), m_index, [&](const VyXmlTree::Name &name) { return name.is(ns, localName); });
}

const char *VyXmlElement::rawAttributeNS(const QString &ns, const QString &localName) const
{
    return rawAttributeNS(ns, localName.toUtf8().constData());
}
