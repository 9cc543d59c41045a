// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QImage>
#include <QRectF>

class OROPrimitive;

/// What an image, a picture or a check looks like, for renderers that can't paint. Null for anything else.
QImage pictureOf(const OROPrimitive &primitive);
/// Where it belongs, in the units of the primitive.
QRectF placeOf(const OROPrimitive &primitive);
