// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vyodf_export.h"

#include <QString>

/// What comes behind z: aa, ab … or aa, bb …
enum class LettersBehindZ {
    Count,
    Repeat,
};

/// A number in Roman digits or letters, as `style:num-format` names them: "I", "i", "A", "a". Figures for all else.
VYODF_EXPORT QString numeral(int number, const QString &format, LettersBehindZ letters = LettersBehindZ::Count);
