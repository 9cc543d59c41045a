// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "BookStyles.h"

class VyXmlElement;

/// The kind of most letters.
Script scriptOf(const QString &text);

/**
 * The language of most of the text, as its styles have it.
 *
 * Where no style says it, `ofDocument` counts, then the language of the program that wrote the text.
 */
QString languageOf(const VyXmlElement &text, const BookStyles &styles, const QString &ofDocument);
