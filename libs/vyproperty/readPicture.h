// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyproperty_export.h"

#include <QImage>

class QIODevice;

namespace VyProperty
{
/// Null for what is no picture, and for a few bytes that claim to be one of absurd size.
VYPROPERTY_EXPORT QImage readPicture(QIODevice &device);
}
