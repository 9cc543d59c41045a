// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QtGlobal>

/**
 * The outline of a shape type, in the words of ODF: "$0" is the first adjustment, "?f0" the first equation.
 *
 * Equations and handles are separated by semicolons. A handle is its position, then what limits it:
 * "$0 top, x 0 10800, switched".
 */
struct PresetShape {
    quint16 type;
    const char *name;
    const char *modifiers; ///< The adjustments that a shape doesn't give.
    const char *path;
    const char *equations;
    int equationCount; ///< Other programs know them by number: what is missing above is written as 0.
    const char *handles;
    const char *textAreas;
    const char *gluePoints;
    int stretchX, stretchY; ///< Where the outline may be stretched; 0: everywhere.
};

const PresetShape *presetShape(int type); ///< Null for types that have no outline.
