// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <cstdlib>
#include <QString>
#include <QTextFormat>
#include <VyGenStyle.h>
#include <VyXmlElement.h>
#include <VyXmlNS.h>

/// A word in a document and the number that stands for it here. Where two rows have one number, the first is written.
struct OdfWord {
    const char *word;
    int value;
};

template<std::size_t size> const OdfWord *findWord(const OdfWord (&table)[size], const QString &word)
{
    for (const OdfWord &row : table) {
        if (word == row.word)
            return &row;
    }
    return nullptr;
}

/// Null if there is no word for it.
template<std::size_t size> QString wordFor(const OdfWord (&table)[size], int value)
{
    for (const OdfWord &row : table) {
        if (row.value == value)
            return row.word;
    }
    return QString();
}

template<std::size_t size> QString nearestWord(const OdfWord (&table)[size], int value)
{
    const OdfWord *nearest = table;
    for (const OdfWord &row : table) {
        if (std::abs(row.value - value) < std::abs(nearest->value - value))
            nearest = &row;
    }
    return nearest->word;
}

/// The value of "fo:country" whatever prefix the file has; null when absent.
inline QString attributeCalled(const VyXmlElement &element, const char *qualifiedName)
{
    const QString name = qualifiedName;
    for (const QString &ns : {VyXmlNS::fo, VyXmlNS::style, VyXmlNS::text}) {
        if (name.startsWith(VyXmlNS::prefix(ns) + QString(':')))
            return element.attributeNS(ns, name.section(':', 1));
    }
    return QString();
}

/// Attributes that nobody here understands travel through a format, one property each.
template<std::size_t size>
void loadKeptAttributes(QTextFormat &format, int firstProperty, const char *const (&names)[size],
                        const VyXmlElement &properties)
{
    for (std::size_t i = 0; i < size; ++i) {
        const QString value = attributeCalled(properties, names[i]);
        if (!value.isNull())
            format.setProperty(firstProperty + int(i), value);
    }
}

template<std::size_t size>
void saveKeptAttributes(const QTextFormat &format, int firstProperty, const char *const (&names)[size],
                        VyGenStyle &style, VyGenStyle::PropertyType type)
{
    for (std::size_t i = 0; i < size; ++i) {
        if (format.hasProperty(firstProperty + int(i)))
            style.addProperty(names[i], format.stringProperty(firstProperty + int(i)), type);
    }
}
