// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <initializer_list>
#include <librevenge/librevenge.h>
#include <QMap>
#include <QString>
#include <QVector>

/**
 * What the WordPerfect libraries tell about a thing, sorted by name.
 *
 * Most names are those of ODF attributes; the ones that begin with "librevenge:"
 * are for us alone.
 */
class Properties
{
public:
    Properties() = default;
    Properties(std::initializer_list<std::pair<const char *, QString>> values);
    explicit Properties(const librevenge::RVNGPropertyList &list);
    /// The lists that one value of `list` consists of.
    static QVector<Properties> children(const librevenge::RVNGPropertyList &list, const char *name);

    bool has(const char *name) const { return m_values.contains(name); }
    QString text(const char *name, const QString &otherwise = QString()) const { return m_values.value(name, otherwise); }
    /// Of "1.5000in" it is 1.5; 0 when there is none.
    double number(const char *name) const;
    bool flag(const char *name) const;

    void set(const char *name, const QString &value) { m_values.insert(name, value); }
    void remove(const char *name) { m_values.remove(name); }
    /// Those of `names` that are there.
    Properties only(std::initializer_list<const char *> names) const;
    Properties with(const Properties &others) const;

    const QMap<QByteArray, QString> &values() const { return m_values; }
    /// Equal for equal properties.
    QString key() const;

    static bool isInternal(const QByteArray &name) { return name.startsWith("librevenge:"); }

private:
    QMap<QByteArray, QString> m_values;
};
