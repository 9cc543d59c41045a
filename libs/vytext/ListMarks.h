// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "OdfWords.h"

#include <QTextListFormat>

/// How list items are numbered in documents, and in text here. Every other style is a bullet.
constexpr OdfWord numberFormats[] = {
    {"1", QTextListFormat::ListDecimal},
    {"a", QTextListFormat::ListLowerAlpha},
    {"A", QTextListFormat::ListUpperAlpha},
    {"i", QTextListFormat::ListLowerRoman},
    {"I", QTextListFormat::ListUpperRoman},
};
