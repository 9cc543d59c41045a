// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdf.h"

#include <QUrl>

#include <cstring>

namespace
{
// Maps a document type to its MIME types and body element, and turns link targets into the form
// they need inside a package. The type is the index into the table, so the rows must keep the
// order of DocumentType. linkToFile() first makes a URL of a file name and then leaves the rest to
// linkFromPackage().
struct Names {
    const char *mimeType;
    const char *templateMimeType;
    const char *bodyElement;
};

// In the order of the types.
constexpr Names names[] = {
    {"application/vnd.oasis.opendocument.text", "application/vnd.oasis.opendocument.text-template", "office:text"},
    {"application/vnd.oasis.opendocument.graphics", "application/vnd.oasis.opendocument.graphics-template", "office:drawing"},
    {"application/vnd.oasis.opendocument.presentation", "application/vnd.oasis.opendocument.presentation-template", "office:presentation"},
    {"application/vnd.oasis.opendocument.spreadsheet", "application/vnd.oasis.opendocument.spreadsheet-template", "office:spreadsheet"},
    {"application/vnd.oasis.opendocument.chart", "application/vnd.oasis.opendocument.chart-template", "office:chart"},
};
}

const char *VyOdf::mimeType(DocumentType type)
{
    return names[type].mimeType;
}

const char *VyOdf::templateMimeType(DocumentType type)
{
    return names[type].templateMimeType;
}

const char *VyOdf::bodyElement(DocumentType type, bool withNamespace)
{
    const char *name = names[type].bodyElement;
    // Skips the seven characters of the prefix: "office:text" becomes "text". The result points
    // into the same constant, so nothing has to be freed, but a row without the prefix would be
    // cut wrongly.
    return withNamespace ? name : name + std::strlen("office:");
}

QString VyOdf::linkFromPackage(const QString &target)
{
    // "a.png" becomes "../a.png", while "#top", "/a.png", an empty target and one with a scheme
    // are left alone.
    const bool isBeside = !target.isEmpty() && !target.startsWith('#') && !target.startsWith('/') && QUrl(target).isRelative();
    return isBeside ? "../" + target : target;
}

QString VyOdf::linkToFile(QString name)
{
    name.replace('\\', '/');
    if (name.startsWith("//"))
        name.prepend("file:");
    else if (name.size() > 1 && name[1] == ':')
        name.prepend("file:///");
    return linkFromPackage(QString::fromLatin1(QUrl(name).toEncoded()));
}
