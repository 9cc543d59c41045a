// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Properties.h"

// Turns the property lists of librevenge into a sorted map of names and texts, which the style,
// page and path code then reads, filters and merges. Values stay text as they came; number() and
// flag() interpret them only when asked. only() and with() return new objects and leave their
// source alone, so they can be chained, while set() and remove() change the object itself. Because
// the map is sorted, key() can stand for the whole set when styles are compared.
Properties::Properties(std::initializer_list<std::pair<const char *, QString>> values)
{
    for (const auto &value : values)
        set(value.first, value.second);
}

// Entries that hold lists are left out, as they have no text of their own; children() fetches
// those. The mark "(TT)" is cut from font names, so that "Courier (TT)" and "Courier" end up as
// the same font.
Properties::Properties(const librevenge::RVNGPropertyList &list)
{
    librevenge::RVNGPropertyList::Iter property(list);
    for (property.rewind(); property.next();) {
        if (property() && !property.child())
            set(property.key(), QString::fromUtf8(property()->getStr().cstr()));
    }
    // WordPerfect tells the kind of a font with its name.
    if (has("style:font-name"))
        set("style:font-name", text("style:font-name").remove("(TT)").trimmed());
}

QVector<Properties> Properties::children(const librevenge::RVNGPropertyList &list, const char *name)
{
    QVector<Properties> result;
    // Without such a child the result is empty, so callers can loop over it unasked.
    if (const librevenge::RVNGPropertyListVector *children = list.child(name)) {
        for (unsigned long i = 0; i < children->count(); ++i)
            result.append(Properties((*children)[i]));
    }
    return result;
}

double Properties::number(const char *name) const
{
    // Only the leading digits, dots and minus signs are converted, so the unit doesn't matter.
    // "25%" gives 0.25, and text without a number in front gives 0.
    const QString value = text(name);
    int end = 0;
    while (end < value.size() && (value[end].isDigit() || value[end] == '.' || value[end] == '-'))
        ++end;
    const double number = value.left(end).toDouble();
    return value.endsWith('%') ? number / 100 : number;
}

bool Properties::flag(const char *name) const
{
    return text(name) == "true" || number(name) != 0;
}

// Names that aren't there are not added with an empty value, so has() stays false for them.
Properties Properties::only(std::initializer_list<const char *> names) const
{
    Properties result;
    for (const char *name : names) {
        if (has(name))
            result.set(name, text(name));
    }
    return result;
}

Properties Properties::with(const Properties &others) const
{
    Properties result = *this;
    // insert() replaces, so on a clash the value from `others` wins.
    for (auto value = others.m_values.begin(); value != others.m_values.end(); ++value)
        result.m_values.insert(value.key(), value.value());
    return result;
}

QString Properties::key() const
{
    QString key;
    for (auto value = m_values.begin(); value != m_values.end(); ++value)
        key += '[' + QString::fromLatin1(value.key()) + ':' + value.value() + ']';
    return key;
}
