// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Set.h"

namespace VyProperty
{
// Owns a list of top-level properties, announces additions and finds properties by name at any
// depth.
Set::Set(QObject *parent, const QString &typeName)
    : QObject(parent)
    , m_typeName(typeName)
{
}

Set::~Set()
{
    // Done first, so that no property points to the dying set while the list is deleted.
    for (Property *property : qAsConst(m_properties))
        property->m_set = nullptr;
    qDeleteAll(m_properties);
}

void Set::addProperty(Property *property, const QByteArray &)
{
    property->m_set = this;
    m_properties.append(property);
    emit propertyAdded(property);
}

Property &Set::property(const QByteArray &name)
{
    QList<Property *> found = m_properties;
    for (int i = 0; i < found.size(); ++i) {
        if (found.at(i)->name() == name)
            return *found.at(i);
        // The list grows while it is walked, so the outer levels are searched before the inner
        // ones.
        found += found.at(i)->children();
    }
    return m_null;
}
}
