// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QMap>

/// Items by their identifiers. It never deletes them.
template<class T> class VyGenericRegistry
{
public:
    VyGenericRegistry() = default;
    virtual ~VyGenericRegistry() = default;

    /// An item already under that identifier moves to `doubleEntries`.
    void add(const QString &id, T item)
    {
        if (m_items.contains(id))
            m_doubleEntries.append(m_items.value(id));
        m_items.insert(id, item);
    }
    void remove(const QString &id) { m_items.remove(id); }

    T value(const QString &id) const { return m_items.value(id); }
    bool contains(const QString &id) const { return m_items.contains(id); }
    QList<QString> keys() const { return m_items.keys(); }
    QList<T> values() const { return m_items.values(); }
    QList<T> doubleEntries() const { return m_doubleEntries; }

private:
    QMap<QString, T> m_items;
    QList<T> m_doubleEntries;
};
