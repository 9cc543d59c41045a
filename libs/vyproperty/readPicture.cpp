// SPDX-License-Identifier: LGPL-2.0-or-later
#include "readPicture.h"

#include <QImageReader>

QImage VyProperty::readPicture(QIODevice &device)
{
    constexpr qint64 mostPixels = 100000000;
    QImageReader reader(&device);
    reader.setDecideFormatFromContent(true);
    const QSize size = reader.size();
    return qint64(size.width()) * size.height() > mostPixels ? QImage() : reader.read();
}
