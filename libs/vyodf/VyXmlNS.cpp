// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyXmlNS.h"

#include "VyXmlWriter.h"

namespace VyXmlNS
{
const QString office = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:office:1.0");
const QString meta = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:meta:1.0");
const QString config = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:config:1.0");
const QString text = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:text:1.0");
const QString table = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:table:1.0");
const QString draw = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:drawing:1.0");
const QString presentation = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:presentation:1.0");
const QString dr3d = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:dr3d:1.0");
const QString chart = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:chart:1.0");
const QString form = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:form:1.0");
const QString script = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:script:1.0");
const QString style = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:style:1.0");
const QString number = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:datastyle:1.0");
const QString math = QStringLiteral("http://www.w3.org/1998/Math/MathML");
const QString svg = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0");
const QString fo = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0");
const QString anim = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:animation:1.0");
const QString smil = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:smil-compatible:1.0");
const QString orvanta = QStringLiteral("urn:orvanta:names:odf-extension:1.0");
const QString officeooo = QStringLiteral("http://openoffice.org/2009/office");
const QString dc = QStringLiteral("http://purl.org/dc/elements/1.1/");
const QString xlink = QStringLiteral("http://www.w3.org/1999/xlink");
const QString manifest = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:manifest:1.0");
const QString of = QStringLiteral("urn:oasis:names:tc:opendocument:xmlns:of:1.2");
const QString report = QStringLiteral("http://www.orvanta.org/report/2.0");
}

namespace
{
// Of properties that the standard lacks and other programs read.
const QString extension = QStringLiteral("urn:org:documentfoundation:names:experimental:office:xmlns:loext:1.0");
const QString textExtension = QStringLiteral("http://www.w3.org/TR/css3-text/");
const QString tableExtension = QStringLiteral("http://openoffice.org/2009/table");

struct Prefix {
    const QString &uri;
    const char *prefix;
};

const Prefix prefixes[] = {
    {VyXmlNS::office, "office"},
    {VyXmlNS::meta, "meta"},
    {VyXmlNS::config, "config"},
    {VyXmlNS::text, "text"},
    {VyXmlNS::table, "table"},
    {VyXmlNS::draw, "draw"},
    {VyXmlNS::presentation, "presentation"},
    {VyXmlNS::dr3d, "dr3d"},
    {VyXmlNS::chart, "chart"},
    {VyXmlNS::form, "form"},
    {VyXmlNS::script, "script"},
    {VyXmlNS::style, "style"},
    {VyXmlNS::number, "number"},
    {VyXmlNS::math, "math"},
    {VyXmlNS::svg, "svg"},
    {VyXmlNS::fo, "fo"},
    {VyXmlNS::anim, "anim"},
    {VyXmlNS::smil, "smil"},
    {VyXmlNS::orvanta, "orvanta"},
    {VyXmlNS::officeooo, "officeooo"},
    {VyXmlNS::dc, "dc"},
    {VyXmlNS::xlink, "xlink"},
    {VyXmlNS::manifest, "manifest"},
    {VyXmlNS::of, "of"},
    {extension, "loext"},
    {tableExtension, "tableooo"},
    {textExtension, "css3t"},
};
}

const char *VyXmlNS::prefix(const QString &uri)
{
    for (const Prefix &entry : prefixes) {
        if (entry.uri == uri)
            return entry.prefix;
    }
    return nullptr;
}

const QString *VyXmlNS::uri(const char *prefix)
{
    for (const Prefix &entry : prefixes) {
        if (qstrcmp(entry.prefix, prefix) == 0)
            return &entry.uri;
    }
    return nullptr;
}

QString VyXmlNS::interned(const QString &uri)
{
    for (const Prefix &entry : prefixes) {
        if (entry.uri == uri)
            return entry.uri;
    }
    return uri;
}

void VyXmlNS::declare(VyXmlWriter &writer)
{
    for (const Prefix &entry : prefixes)
        writer.addAttribute(QByteArray("xmlns:") + entry.prefix, entry.uri);
}
