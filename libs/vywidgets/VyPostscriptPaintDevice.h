// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vywidgets_export.h"

#include <QImage>

/// A device with 72 dots per inch: text measured on it is measured in points.
class VYWIDGETS_EXPORT VyPostscriptPaintDevice : public QImage
{
public:
    VyPostscriptPaintDevice();
};
