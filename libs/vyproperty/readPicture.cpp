// SPDX-License-Identifier: LGPL-2.0-or-later
#include "readPicture.h"

#include <QBuffer>
#include <QImageReader>
#include <SvgPicture.h>

// Reads an image from a device, opening it if needed, and compares the announced size with a limit
// before decoding.
QImage VyProperty::readPicture(QIODevice &device)
{
    constexpr qint64 mostPixels = 100000000;
    if (!device.isOpen() && !device.open(QIODevice::ReadOnly))
        return QImage();
    QBuffer picture;
    picture.setData(selfContained(device.readAll()));
    QImageReader reader(&picture);
    reader.setDecideFormatFromContent(true);
    const QSize size = reader.size();
    // Multiplied in 64 bits, as 50000 × 50000 exceeds an int.
    return qint64(size.width()) * size.height() > mostPixels ? QImage() : reader.read();
}
