// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyStyleStack.h"

#include "VyXml.h"
#include "VyXmlNS.h"

#include <algorithm>

// Looks up attributes and child elements in a stack of styles, from the newest to the oldest. The
// type set last decides which properties element of each style is searched, whatever was set when
// the style was pushed, so it has to be set before asking. Saving and restoring remember heights
// of the stack and can be nested.
VyStyleStack::VyStyleStack() = default;

void VyStyleStack::setTypeProperties(const char *type)
{
    m_propertiesName = type + QByteArray("-properties");
}

void VyStyleStack::push(const VyXmlElement &style)
{
    m_styles.append(style);
}

void VyStyleStack::save()
{
    m_marks.append(m_styles.size());
}

void VyStyleStack::restore()
{
    // With marks at 1 and 3 and four styles, the first call leaves three and the second leaves
    // one. Without a mark nothing is dropped.
    if (!m_marks.isEmpty())
        m_styles.resize(std::min(m_marks.takeLast(), m_styles.size()));
}

VyXmlElement VyStyleStack::find(const QString &ns, const char *attribute) const
{
    for (auto style = m_styles.crbegin(); style != m_styles.crend(); ++style) {
        const VyXmlElement properties = VyXml::namedItemNS(*style, VyXmlNS::style, m_propertiesName.constData());
        if (properties.rawAttributeNS(ns, attribute))
            return properties;
    }
    return VyXmlElement();
}

bool VyStyleStack::hasProperty(const QString &ns, const char *name) const
{
    return !find(ns, name).isNull();
}

bool VyStyleStack::hasProperty(const QString &ns, const QString &name) const
{
    return hasProperty(ns, name.toUtf8().constData());
}

QString VyStyleStack::property(const QString &ns, const char *name) const
{
    return find(ns, name).attributeNS(ns, name);
}

QString VyStyleStack::property(const QString &ns, const QString &name) const
{
    return property(ns, name.toUtf8().constData());
}

VyXmlElement VyStyleStack::childNode(const QString &ns, const char *localName) const
{
    for (auto style = m_styles.crbegin(); style != m_styles.crend(); ++style) {
        // A newer style that has properties but not this child does not hide the child of an older
        // one.
        const VyXmlElement child = VyXml::namedItemNS(VyXml::namedItemNS(*style, VyXmlNS::style, m_propertiesName.constData()), ns, localName);
        if (!child.isNull())
            return child;
    }
    return VyXmlElement();
}

VyXmlElement VyStyleStack::childNode(const QString &ns, const QString &localName) const
{
    return childNode(ns, localName.toUtf8().constData());
}
