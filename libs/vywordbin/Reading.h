// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QHash>
#include "Document.h"
#include "Handlers.h"

namespace WordBin
{
/// A document with those who receive it; all handlers are there.
struct Reading {
    const Document &document;
    SubDocumentHandler *subDocument = nullptr;
    TextHandler *text = nullptr;
    TableHandler *table = nullptr;
    GraphicsHandler *graphics = nullptr;
    InlineReplacementHandler *replacement = nullptr;
    QHash<int, QString> bulletPictures = {}; ///< The names under which they were stored.
};
}
