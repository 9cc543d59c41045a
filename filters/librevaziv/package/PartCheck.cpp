// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PartCheck.h"

#include <cstring>
#include <KLocalizedString>
#include <QXmlStreamReader>

namespace REVAZIV
{
namespace
{
constexpr int deepest = 512;

enum class Finding {
    Fine,
    DocumentType,
    TooDeep,
};

/// A quick look at UTF-8: it only has to follow where tags begin and end.
Finding scan(const QByteArray &xml)
{
    const char *at = xml.constData();
    const char *const end = at + xml.size();
    const auto past = [&](const char *mark) {
        const char *found = static_cast<const char *>(memmem(at, std::size_t(end - at), mark, strlen(mark)));
        return found ? found + strlen(mark) : end;
    };
    int depth = 0;
    while ((at = static_cast<const char *>(memchr(at, '<', std::size_t(end - at)))) && end - at > 3) {
        if (at[1] == '!') {
            if (strncmp(at, "<!--", 4) == 0)
                at = past("-->");
            else if (strncmp(at, "<![", 3) == 0)
                at = past("]]>");
            else
                return Finding::DocumentType;
        } else if (at[1] == '?') {
            at = past("?>");
        } else if (at[1] == '/') {
            --depth;
            at += 2;
        } else {
            for (char quote = 0; at < end && (quote || *at != '>'); ++at) {
                if (quote ? *at == quote : *at == '"' || *at == '\'')
                    quote = quote ? 0 : *at;
            }
            if (at < end && at[-1] != '/' && ++depth > deepest)
                return Finding::TooDeep;
        }
    }
    return Finding::Fine;
}

Finding scanOtherEncoding(const QByteArray &xml)
{
    QXmlStreamReader reader(xml);
    int depth = 0;
    while (!reader.atEnd()) {
        const auto token = reader.readNext();
        if (token == QXmlStreamReader::DTD)
            return Finding::DocumentType;
        depth += token == QXmlStreamReader::StartElement ? 1 : (token == QXmlStreamReader::EndElement ? -1 : 0);
        if (depth > deepest)
            return Finding::TooDeep;
    }
    return Finding::Fine;
}
}

QString reasonToRefusePart(const QByteArray &xml)
{
    const bool wide = xml.startsWith("\xFF\xFE") || xml.startsWith("\xFE\xFF") || (xml.size() > 1 && (!xml[0] || !xml[1]));
    switch (wide ? scanOtherEncoding(xml) : scan(xml)) {
    case Finding::DocumentType:
        return i18n("document types are not allowed");
    case Finding::TooDeep:
        return i18n("elements are nested too deeply");
    case Finding::Fine:
        break;
    }
    return QString();
}
}
