// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPostscriptPaintDevice.h"

// Gives a one-pixel image 72 dots per inch: 72 / 0.0254 = 2834.6, rounded to 2835.
VyPostscriptPaintDevice::VyPostscriptPaintDevice()
    : QImage(1, 1, QImage::Format_RGB32)
{
    constexpr int dotsPerMeter = 2835; // 72 dots per inch
    setDotsPerMeterX(dotsPerMeter);
    setDotsPerMeterY(dotsPerMeter);
}
