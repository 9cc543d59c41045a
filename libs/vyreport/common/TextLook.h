// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ZpTextStyleData.h"

class OROTextBox;
class VyGenStyle;

/// How texts look in the files that reports are exported to. What definitions store, ItemXml.cpp says.
namespace TextLook
{
struct Capitals {
    QFont::Capitalization capitalization;
    const char *name; ///< In ODF with "fo:" before it.
    const char *value;
};
constexpr Capitals capitals[] = {
    {QFont::SmallCaps, "font-variant", "small-caps"},
    {QFont::AllUppercase, "text-transform", "uppercase"},
    {QFont::AllLowercase, "text-transform", "lowercase"},
    {QFont::Capitalize, "text-transform", "capitalize"},
};

/// Of the paragraph and its letters.
QString css(const OROTextBox &box);
void addToParagraph(VyGenStyle &style, const OROTextBox &box);
void addToLetters(VyGenStyle &style, const ZpTextStyleData &look);
}
