// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PrimitivePicture.h"

#include "OROPrimitives.h"
#include "PrimitivePainter.h"

#include <QPainter>

// Turns a primitive into an image. An OROImage hands out the one it shows, while pictures and
// checks are painted on a transparent ground as large as the primitive.
QImage pictureOf(const OROPrimitive &primitive)
{
    if (primitive.type() == OROImage::Image)
        return static_cast<const OROImage &>(primitive).shown();
    if (primitive.type() != OROPicture::Picture && primitive.type() != OROCheck::Check)
        return {};

    QImage image(primitive.size().toSize(), QImage::Format_ARGB32);
    // An empty size gives a null image, on which no painter can begin.
    if (image.isNull())
        return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const std::unique_ptr<OROPrimitive> copy(primitive.clone());
    // The image covers just the primitive, so the copy moves to the origin; at its place on the
    // page it would be painted outside.
    copy->setPosition(QPointF());
    PrimitivePainter(&painter).paint(*copy);
    return image;
}

QRectF placeOf(const OROPrimitive &primitive)
{
    return primitive.type() == OROImage::Image ? static_cast<const OROImage &>(primitive).place()
                                               : QRectF(primitive.position(), primitive.size());
}
