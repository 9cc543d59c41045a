// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Property.h"

#include "Set.h"

namespace VyProperty
{
// Keeps a value with all that an editor needs to show it, and reports changes through the set it
// belongs to. Setters leave a null property alone. A new value is announced by propertyChanged, a
// new caption, option or list by propertyLooksChanged, and both are sent by the set that set()
// finds; without a set the change is kept silently. A parent owns its children, and a property
// that is deleted takes itself out of its parent and its set.
Property::Property(const QByteArray &name, const QVariant &value, const QString &caption, const QString &description, int type,
                   Property *parent)
    : m_name(name)
    , m_value(value)
    , m_caption(caption)
    , m_description(description)
    , m_type(type == Auto ? value.userType() : type)
    , m_parent(parent)
{
    if (m_parent)
        m_parent->m_children.append(this);
}

Property::Property(const QByteArray &name, const QStringList &keys, const QStringList &names, const QVariant &value,
                   const QString &caption, const QString &description, int type, Property *parent)
    : Property(name, value, caption, description, type, parent)
{
    // Written directly and not by setListData(), so no signal is sent even if the parent is
    // already in a set.
    m_keys = keys;
    m_names = names;
}

Property::~Property()
{
    // Each child removes itself from this list in its own destructor, which is what ends the loop.
    while (!m_children.isEmpty())
        delete m_children.last();
    if (m_parent)
        m_parent->m_children.removeOne(this);
    if (m_set) {
        // Taken out before the signal, so receivers no longer meet it in the set's list.
        m_set->m_properties.removeOne(this);
        emit m_set->propertyRemoved(this);
    }
}

Set *Property::set() const
{
    // Asks upwards through the parents, so a nested property reports to the set of its topmost
    // one.
    return m_parent ? m_parent->set() : m_set;
}

void Property::setName(const QByteArray &name)
{
    // An empty name is refused because it would turn the property null, and a null one cannot be
    // given a name later.
    if (!isNull() && !name.isEmpty())
        m_name = name;
}

void Property::setCaption(const QString &caption)
{
    if (isNull() || m_caption == caption)
        return;
    m_caption = caption;
    looksChanged();
}

void Property::setValue(const QVariant &value, bool, bool)
{
    // The types are compared as well, because QVariant finds equal numbers of different types
    // equal: replacing the integer 1 by the double 1.0 counts as a change.
    if (isNull() || (m_value.userType() == value.userType() && m_value == value))
        return;
    m_value = value;
    if (Set *const owner = set())
        emit owner->propertyChanged(*owner, *this);
}

QVariant Property::option(const char *name) const
{
    return m_options.value(name);
}

void Property::setOption(const char *name, const QVariant &value)
{
    // A missing option reads as an invalid value, so setting an invalid value where there is none
    // changes nothing.
    if (isNull() || m_options.value(name) == value)
        return;
    m_options.insert(name, value);
    looksChanged();
}

void Property::setListData(const QStringList &keys, const QStringList &names)
{
    if (isNull() || (m_keys == keys && m_names == names))
        return;
    m_keys = keys;
    m_names = names;
    looksChanged();
}

void Property::setAutoSync(int autoSync)
{
    // Nobody is told of this change.
    if (!isNull())
        m_autoSync = autoSync;
}

void Property::looksChanged()
{
    if (Set *const owner = set())
        emit owner->propertyLooksChanged(this);
}
}
