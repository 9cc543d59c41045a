// SPDX-License-Identifier: LGPL-2.0-or-later
#include "RevaZivDocPropertiesReader.h"

#include <VyXmlWriter.h>

namespace REVAZIV
{
RevaZivDocPropertiesReader::RevaZivDocPropertiesReader(VyOdfWriters *writers)
    : RevaZivReader(writers)
{
}

VyFilter::ConversionStatus RevaZivDocPropertiesReader::read(RevaZivReaderContext *)
{
    static const QHash<QString, const char *> elements{
        {"title", "dc:title"},
        {"subject", "dc:subject"},
        {"description", "dc:description"},
        {"language", "dc:language"},
        {"creator", "meta:initial-creator"},
        {"lastModifiedBy", "dc:creator"},
        {"keywords", "meta:keyword"},
        {"created", "meta:creation-date"},
        {"modified", "dc:date"},
        {"revision", "meta:editing-cycles"}};
    if (!readNextStartElement())
        return failure();
    const bool isOfUser = name() == "Properties";
    while (readNextStartElement()) {
        if (isOfUser) {
            readUserProperty();
            continue;
        }
        const char *element = elements.value(name().toString());
        const QString text = readElementText(SkipChildElements).trimmed();
        if (!element || text.isEmpty())
            continue;
        metaWriter->startElement(element);
        metaWriter->addTextNode(text);
        metaWriter->endElement();
    }
    return failure();
}

/// Its only child says what type the value has.
void RevaZivDocPropertiesReader::readUserProperty()
{
    // clang-format off
    static const QHash<QString, const char *> types{
        {"lpwstr", "string"}, {"lpstr", "string"}, {"bstr", "string"}, {"bool", "boolean"}, {"filetime", "date"}, {"date", "date"},
        {"i1", "float"},      {"i2", "float"},     {"i4", "float"},    {"i8", "float"},     {"int", "float"},     {"ui1", "float"},
        {"ui2", "float"},     {"ui4", "float"},    {"ui8", "float"},   {"uint", "float"},   {"r4", "float"},      {"r8", "float"},
        {"decimal", "float"}};
    // clang-format on
    const QString property = attributes().value("name").toString();
    while (readNextStartElement()) {
        const char *const type = types.value(name().toString());
        QString value = readElementText(SkipChildElements).trimmed();
        if (!type || property.isEmpty() || value.isEmpty())
            continue;
        if (qstrcmp(type, "boolean") == 0)
            value = value == "1" || value == "true" ? QStringLiteral("true") : QStringLiteral("false");
        metaWriter->startElement("meta:user-defined");
        metaWriter->addAttribute("meta:name", property);
        metaWriter->addAttribute("meta:value-type", type);
        metaWriter->addTextNode(value);
        metaWriter->endElement();
    }
}
}
