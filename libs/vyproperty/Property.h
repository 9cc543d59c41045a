// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyproperty_export.h"

#include <QHash>
#include <QStringList>
#include <QVariant>

namespace VyProperty
{
class Set;

/// How the editor shows a value; the types of `QVariant` count, too.
enum PropertyType {
    Double = 6,
    ValueFromList = 1000,
    LineStyle = 1006,
    Auto = 0xffffff,
};

/**
 * A named value that the user can edit.
 *
 * A property without a name is null: it keeps nothing and can be used without
 * harm. One that was added to a set belongs to it, one that has a parent to
 * that; any other is its maker's.
 */
class VYPROPERTY_EXPORT Property
{
public:
    /// With `Auto` the type of `value` is that of the property.
    explicit Property(const QByteArray &name = {}, const QVariant &value = {}, const QString &caption = {},
                      const QString &description = {}, int type = Auto, Property *parent = nullptr);
    /// The value is usually one of `keys`, shown as the name at its place.
    Property(const QByteArray &name, const QStringList &keys, const QStringList &names, const QVariant &value,
             const QString &caption = {}, const QString &description = {}, int type = ValueFromList, Property *parent = nullptr);
    ~Property();

    bool isNull() const { return m_name.isEmpty(); }
    Set *set() const;

    QByteArray name() const { return m_name; }
    void setName(const QByteArray &name);
    QString caption() const { return m_caption; }
    void setCaption(const QString &caption);
    QString description() const { return m_description; }
    int type() const { return m_type; }

    /// Kept in the type in which it comes. The set speaks up only if that or the value is another one.
    QVariant value() const { return m_value; }
    void setValue(const QVariant &value, bool rememberOldValue = true, bool useCustomProperty = true);

    /**
     * Hints for the editor: "min" and "max"; "unit", which is a unit of length
     * for a value in points, or any other text to be shown after a number;
     * "extraValueAllowed" for a list that also takes other texts.
     */
    QVariant option(const char *name) const;
    void setOption(const char *name, const QVariant &value);

    QStringList keys() const { return m_keys; }
    QStringList names() const { return m_names; }
    void setListData(const QStringList &keys, const QStringList &names);

    /// With 0 a text counts when it is finished, else with each letter.
    int autoSync() const { return m_autoSync; }
    void setAutoSync(int autoSync);

    QList<Property *> children() const { return m_children; }

private:
    Q_DISABLE_COPY(Property)
    friend class Set;
    void looksChanged();

    QByteArray m_name;
    QVariant m_value;
    QString m_caption;
    QString m_description;
    int m_type;
    int m_autoSync = -1;
    QHash<QByteArray, QVariant> m_options;
    QStringList m_keys;
    QStringList m_names;
    Set *m_set = nullptr;
    Property *m_parent = nullptr;
    QList<Property *> m_children;
};
}
