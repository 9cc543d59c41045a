// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOasisSettings.h"

#include "VyXml.h"
#include "VyXmlDocument.h"
#include "VyXmlNS.h"

namespace
{
/// The child of this kind with this name, with or without a prefix in the file.
VyXmlElement find(const VyXmlElement &parent, const char *kind, const QString &name)
{
    // Looks at direct children only, and the first match wins. A null parent has no first child,
    // so the result is null again; this is how a missing level passes on to the next one.
    for (VyXmlElement child = parent.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        if (!child.is(VyXmlNS::config, kind))
            continue;
        // "ooo:view-settings" has its colon at 3, so the text from 4 on, "view-settings", is
        // compared. Without a colon indexOf() gives -1 and the comparison starts at 0, with the
        // whole name.
        const QString written = child.attributeNS(VyXmlNS::config, "name");
        if (written == name || written.mid(written.indexOf(':') + 1) == name)
            return child;
    }
    return VyXmlElement();
}
}

// A document without office:settings leaves a null element here, and lookups then end in defaults.
VyOasisSettings::VyOasisSettings(const VyXmlDocument &settings)
    : m_settings(VyXml::namedItemNS(settings.documentElement(), VyXmlNS::office, "settings"))
{
}

VyOasisSettings::Items VyOasisSettings::itemSet(const QString &name) const
{
    return Items(find(m_settings, "config-item-set", name));
}

VyOasisSettings::Items::Items(const VyXmlElement &element)
    : m_element(element)
{
}

VyOasisSettings::IndexedMap VyOasisSettings::Items::indexedMap(const QString &name) const
{
    IndexedMap map;
    map.m_element = find(m_element, "config-item-map-indexed", name);
    return map;
}

VyOasisSettings::NamedMap VyOasisSettings::Items::namedMap(const QString &name) const
{
    NamedMap map;
    map.m_element = find(m_element, "config-item-map-named", name);
    return map;
}

QString VyOasisSettings::Items::parseConfigItemString(const QString &name, const QString &defaultValue) const
{
    const VyXmlElement item = find(m_element, "config-item", name);
    // The default is for a missing item. An item that is there but empty returns its empty text,
    // and spaces are kept.
    return item.isNull() ? defaultValue : item.text();
}

bool VyOasisSettings::Items::parseConfigItemBool(const QString &name, bool defaultValue) const
{
    const QString value = parseConfigItemString(name).trimmed().toLower();
    // Only "true" and "false" count, in any case and with spaces around them. Anything else, such
    // as "yes" or a missing item, gives the default.
    return value == "true" || (value != "false" && defaultValue);
}

int VyOasisSettings::Items::parseConfigItemInt(const QString &name, int defaultValue) const
{
    // A missing item reads as an empty string, which is no number, so it takes the same way to the
    // default as unreadable text. "1.5" is no integer and gives the default, too.
    bool ok = false;
    const int value = parseConfigItemString(name).toInt(&ok);
    return ok ? value : defaultValue;
}

double VyOasisSettings::Items::parseConfigItemDouble(const QString &name, double defaultValue) const
{
    bool ok = false;
    const double value = parseConfigItemString(name).toDouble(&ok);
    return ok ? value : defaultValue;
}

VyOasisSettings::Items VyOasisSettings::IndexedMap::entry(int index) const
{
    // Counts from 0 over the child elements, whatever their kind. A negative index gives null at
    // once, and one past the end runs into null, which stops the loop.
    VyXmlElement entry = index < 0 ? VyXmlElement() : m_element.firstChildElement();
    for (; index > 0 && !entry.isNull(); --index)
        entry = entry.nextSiblingElement();
    return Items(entry);
}

VyOasisSettings::Items VyOasisSettings::NamedMap::entry(const QString &name) const
{
    // A user's name: a colon in it is no prefix.
    VyXmlElement entry = m_element.firstChildElement();
    // The whole name is compared, unlike in find(). Running off the end leaves a null entry, which
    // answers with defaults.
    while (!entry.isNull() && entry.attributeNS(VyXmlNS::config, "name") != name)
        entry = entry.nextSiblingElement();
    return Items(entry);
}
