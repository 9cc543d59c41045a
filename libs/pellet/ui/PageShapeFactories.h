// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pelletui_export.h"

#include <memory>

class QString;
class VyShape;

/// Registers what makes texts and pictures, once. Read from files they are kept as markup like all drawings.
PELLETUI_EXPORT void addPageShapeFactories();

/// Says so and gives back nothing if the file holds none.
std::unique_ptr<VyShape> readPicture(const QString &file);
