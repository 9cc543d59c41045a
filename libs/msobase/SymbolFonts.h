// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QString>

/**
 * A character of everybody's fonts that looks like `character` of a symbol font.
 *
 * Null when there is none, or when the font isn't one of those whose characters are only places in it.
 */
QChar lookAlike(QChar character, const QString &fontName);

/// Replaces what has a look-alike. True when the text no longer needs its font.
bool replaceSigns(QString &text, const QString &fontName);
