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
    while (readNextStartElement()) {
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
}
