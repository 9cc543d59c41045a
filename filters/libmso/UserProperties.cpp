// SPDX-License-Identifier: LGPL-2.0-or-later
#include "UserProperties.h"

#include <Bytes.h>
#include <CodePage.h>
#include <QHash>
#include <QTextCodec>
#include <records/PropertySet.h>
#include <VyXmlWriter.h>

using WordBin::Bytes;

namespace
{
// The number in the first two bytes of a stored value. Values of other types are left out of the
// result.
enum Type {
    Integer = 3,
    Real = 5,
    Boolean = 11,
    Text = 30,
    WideText = 31,
    Date = 64,
};

// Without a zero, indexOf() gives -1, and left(-1) returns the whole text.
QString untilEnd(const QString &text)
{
    return text.left(text.indexOf(QChar(0)));
}

// Decodes first and cuts afterwards: in a code page with two bytes per character, a zero byte may
// be half of a character.
QString textOf(const Bytes &stored, int codePage)
{
    return untilEnd(codecForCodePage(codePage)->toUnicode(stored.bytes())); // some texts lack their end
}

/// What the user has called the properties, by their numbers.
QHash<quint32, QString> readNames(const Bytes &dictionary, int codePage)
{
    constexpr int unicode = 1200;
    QHash<quint32, QString> names;
    qint64 at = 4;
    // The count comes from the file, so the loop also stops where the data ends.
    for (quint32 left = dictionary.u32(0); left > 0 && at < dictionary.size(); --left) {
        const quint32 number = dictionary.u32(at);
        const qint64 length = dictionary.u32(at + 4);
        at += 8;
        if (codePage == unicode) {
            names.insert(number, untilEnd(dictionary.text(at, int(qMin<qint64>(length, dictionary.size())))));
            // Here the length counts characters of two bytes, and each name is filled up to a
            // multiple of four: three characters take 6 bytes, and the next entry starts after 8.
            // In other code pages the length counts bytes and nothing is filled up.
            at += (2 * length + 3) & ~3;
        } else {
            names.insert(number, textOf(dictionary.mid(at, length), codePage));
            at += length;
        }
    }
    return names;
}

UserProperty readValue(const QString &name, const Bytes &value, int codePage)
{
    const quint32 length = value.u32(4);
    switch (value.u16(0)) {
    case Integer: return {name, "float", QString::number(value.s32(4))};
    // The number is read through a bare pointer, so the 4 bytes before it and its own 8 must be
    // there. Fifteen digits keep 0.1 from showing its binary rounding.
    case Real: return {name, "float", value.size() >= 12 ? QString::number(Brantel::readFloat64(value.bytes().constData() + 4), 'g', 15) : QString()};
    case Boolean: return {name, "boolean", value.u16(4) ? QStringLiteral("true") : QStringLiteral("false")};
    case Text: return {name, "string", textOf(value.mid(8, length), codePage)};
    // The length is limited while still unsigned: a huge one would turn negative as an int.
    case WideText: return {name, "string", untilEnd(value.text(8, int(qMin(length, quint32(value.size())))))};
    case Date: return {name, "date", fileTimeText(value.u32(4), value.u32(8))};
    }
    return {name, "string", QString()};
}
}

// Gathers the values by number, then joins them with the names from the dictionary, which is
// itself stored as value 0. The code page, value 1, has to be known before any name or text can be
// decoded.
QVector<UserProperty> readUserProperties(const QByteArray &summary)
{
    constexpr int setsAt = 24, secondSetAt = 64;
    constexpr quint32 dictionary = 0, codePage = 1;
    const Bytes stream(summary);
    const Bytes set = stream.u32(setsAt) > 1 ? stream.mid(stream.u32(secondSetAt)) : Bytes(); // the first one is the program's own
    QHash<quint32, Bytes> values;
    // Pairs of number and offset, the offset counted from the start of the set. A value's end is
    // not stored here, so each one reaches to the end of the set and tells its own length.
    for (qint64 at = 8, left = set.u32(4); left > 0 && at < set.size(); at += 8, --left)
        values.insert(set.u32(at), set.mid(set.u32(at + 4)));

    const int page = values.value(codePage).u16(4);
    const QHash<quint32, QString> names = readNames(values.value(dictionary), page);
    QVector<UserProperty> properties;
    // Limits all the text together to the size of the stream. If many names point to one text of
    // 400 characters in a stream of 1000 bytes, two are kept: room falls to 600, 200, then -200,
    // which ends the loop.
    qint64 room = summary.size(); // many may name one text
    for (auto name = names.begin(); name != names.end() && room > 0; ++name) {
        const UserProperty property = readValue(*name, values.value(name.key()), page);
        room -= property.value.size();
        if (room > 0 && !name->isEmpty() && !property.value.isEmpty())
            properties += property;
    }
    // A QHash has no dependable order; sorting keeps the output the same from run to run.
    std::sort(properties.begin(), properties.end(), [](const UserProperty &a, const UserProperty &b) { return a.name < b.name; });
    return properties;
}

void writeUserProperties(const QVector<UserProperty> &properties, VyXmlWriter &writer)
{
    for (const UserProperty &property : properties) {
        writer.startElement("meta:user-defined");
        writer.addAttribute("meta:name", property.name);
        writer.addAttribute("meta:value-type", property.type);
        writer.addTextNode(property.value);
        writer.endElement();
    }
}
