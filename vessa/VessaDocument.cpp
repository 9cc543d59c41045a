// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VessaDocument.h"

#include <VyOdf.h>

// Ties the general page document to drawings: MIME type, body element and kind are all taken from
// VyOdf::Graphics.
VessaDocument::VessaDocument(VyPart *part)
    : VyPADocument(part)
{
    setNativeMimeType(VyOdf::mimeType(VyOdf::Graphics));
}

QString VessaDocument::bodyElementName(bool withNamespace) const
{
    return VyOdf::bodyElement(VyOdf::Graphics, withNamespace);
}

int VessaDocument::documentKind() const
{
    return VyOdf::Graphics;
}
