// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QByteArray>
#include <QHash>
#include <QSizeF>

namespace Ole2
{
class Storage;
}

/// What an embedded object looks like.
struct ObjectPicture {
    QByteArray metafile; ///< Whole, as a file of its own.
    QSizeF size; ///< In twips.
};

/// The pictures that objects, such as equations of old documents, keep with themselves and not with the text.
QHash<quint32, ObjectPicture> readObjectPictures(Ole2::Storage &storage);
