// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

/// The kinds of documents, and what each of them is called in a package.
namespace VyOdf
{
/// Of embedded files of other programs, whatever they are: readers open them only under this name.
constexpr char objectMimeType[] = "application/vnd.sun.star.oleobject";

enum DocumentType {
    Text = 0,
    Graphics = 1,
    Presentation = 2,
    Spreadsheet = 3,
    Chart = 4,
};

VYODF_EXPORT const char *mimeType(DocumentType type);
VYODF_EXPORT const char *templateMimeType(DocumentType type);
/// "office:drawing", or "drawing" without the namespace.
VYODF_EXPORT const char *bodyElement(DocumentType type, bool withNamespace = true);

/// Links count from inside the package: what lies beside the document is one folder up. Others stay as they are.
VYODF_EXPORT QString linkFromPackage(const QString &target);
/// The same for a file's name, whatever system it is from.
VYODF_EXPORT QString linkToFile(QString name);
}
