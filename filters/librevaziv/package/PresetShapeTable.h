// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <vector>

namespace REVAZIV
{
/// One preset shape, in the words of the format: guides "name=formula", paths of commands and points.
struct PresetShape {
    const char *name;
    const char *adjustments;
    const char *guides;
    const char *textRectangle;
    const char *paths;
};

const std::vector<PresetShape> &presetShapeTable();
}
