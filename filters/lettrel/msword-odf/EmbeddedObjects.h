// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QHash>
#include <QSizeF>

namespace Ole2
{
class Storage;
}

/// A file of another program inside the document.
struct EmbeddedObject {
    QByteArray file;
    /// What it looks like, as a file of its own. Only old objects keep that with themselves and not with the text.
    QByteArray metafile;
    QSizeF size; ///< Of the picture, in twips.
};

/// By the numbers that the text knows them by.
QHash<quint32, EmbeddedObject> readEmbeddedObjects(Ole2::Storage &storage);
