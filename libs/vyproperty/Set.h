// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Property.h"

#include <QObject>

namespace VyProperty
{
/// The properties of one thing, in the order in which the user sees them.
class VYPROPERTY_EXPORT Set : public QObject
{
    Q_OBJECT
public:
    /// `typeName` says what kind of thing has them.
    explicit Set(QObject *parent = nullptr, const QString &typeName = {});
    ~Set() override;

    QString typeName() const { return m_typeName; }

    /// Takes the property over.
    void addProperty(Property *property, const QByteArray &group = "common");
    /// A null property if none has that name.
    Property &property(const QByteArray &name);
    QList<Property *> properties() const { return m_properties; }

Q_SIGNALS:
    void propertyChanged(VyProperty::Set &, VyProperty::Property &);

    // For who shows the set.
    void propertyAdded(VyProperty::Property *);
    void propertyRemoved(VyProperty::Property *);
    void propertyLooksChanged(VyProperty::Property *);

private:
    friend class Property;

    QString m_typeName;
    QList<Property *> m_properties;
    Property m_null;
};
}
