// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "DateTime.h"

#include <QBuffer>
#include <QDate>
#include <VyXmlDocument.h>
#include <VyXmlWriter.h>

#include <functional>
#include <vector>

namespace Mondrel
{
// Empty texts and invalid times are not written.
void writeXml(VyXmlWriter &writer, const char *name, const QString &value);
void writeXml(VyXmlWriter &writer, const char *name, bool value);
void writeXml(VyXmlWriter &writer, const char *name, int value);
void writeXml(VyXmlWriter &writer, const char *name, long value);
void writeXml(VyXmlWriter &writer, const char *name, double value);
void writeXml(VyXmlWriter &writer, const char *name, const Duration &value);
void writeXml(VyXmlWriter &writer, const char *name, const DateTime &value);
void writeXml(VyXmlWriter &writer, const char *name, const QDate &value);
void writeXmlTime(VyXmlWriter &writer, const char *name, qint64 secondsSinceEpoch);

// False, and nothing is changed, for a text that isn't such a value.
bool readXml(const QString &text, QString *value);
bool readXml(const QString &text, bool *value);
bool readXml(const QString &text, int *value);
bool readXml(const QString &text, long *value);
bool readXml(const QString &text, double *value);
bool readXml(const QString &text, Duration *value);
bool readXml(const QString &text, DateTime *value);
bool readXml(const QString &text, QDate *value);

/**
 * An attribute of an element, and what it means for an object.
 *
 * Reading and writing go through one table of these, so they can't drift apart.
 */
template<class T>
struct XmlField {
    using Write = std::function<void(VyXmlWriter &, const char *, const T &)>;
    using Read = std::function<void(T &, const QString &)>;

    XmlField(const char *name, Write write, Read read)
        : name(name)
        , write(std::move(write))
        , read(std::move(read))
    {
    }

    template<class B, class V, class A>
    XmlField(const char *name, V (B::*getter)() const, void (B::*setter)(A))
        : name(name)
        , write([getter](VyXmlWriter &writer, const char *name, const T &object) { writeXml(writer, name, (object.*getter)()); })
        , read([setter](T &object, const QString &text) {
            std::decay_t<V> value{};
            if (readXml(text, &value))
                (object.*setter)(value);
        })
    {
    }

    template<class V>
    XmlField(const char *name, V T::*member)
        : name(name)
        , write([member](VyXmlWriter &writer, const char *name, const T &object) { writeXml(writer, name, object.*member); })
        , read([member](T &object, const QString &text) { readXml(text, &(object.*member)); })
    {
    }

    const char *name;
    Write write;
    Read read;
};

/// One of a list of names; an unknown one changes nothing.
template<class T, class B>
XmlField<T> namedField(const char *name, const QStringList &names, int (B::*getter)() const, void (B::*setter)(int))
{
    return {name,
            [names, getter](VyXmlWriter &writer, const char *name, const T &object) { writeXml(writer, name, names.value((object.*getter)())); },
            [names, setter](T &object, const QString &text) {
                if (names.contains(text))
                    (object.*setter)(names.indexOf(text));
            }};
}

template<class T>
void writeFields(VyXmlWriter &writer, const std::vector<XmlField<T>> &fields, const T &object)
{
    for (const XmlField<T> &field : fields)
        field.write(writer, field.name, object);
}

/// What the element lacks stays as it is.
template<class T>
void readFields(const VyXmlElement &element, const std::vector<XmlField<T>> &fields, T &object)
{
    for (const XmlField<T> &field : fields) {
        const QString text = element.attribute(field.name);
        if (!text.isNull())
            field.read(object, text);
    }
}

/// For a new object: what is empty in the other one stays as it is.
template<class T>
void copyFields(const std::vector<XmlField<T>> &fields, const T &from, T &to)
{
    QBuffer buffer;
    VyXmlWriter writer(&buffer);
    writer.startElement("copy");
    writeFields(writer, fields, from);
    writer.endElement();
    VyXmlDocument document;
    document.setContent(buffer.data(), false);
    readFields(document.documentElement(), fields, to);
}
}
