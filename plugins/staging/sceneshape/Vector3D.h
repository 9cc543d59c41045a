// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/// A place or a size in a scene, written as "(1 2.5 -3)".
struct Vector3D {
    double x = 0;
    double y = 0;
    double z = 0;

    /// (0, 0, 1) for a text that has not three parts; a part that is no number counts as 0.
    static Vector3D fromText(const QString &text);
    QString toText() const; ///< With all digits, so that nothing moves.
};
