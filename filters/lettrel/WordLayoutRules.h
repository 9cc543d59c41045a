// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyXmlWriter.h>

/// The settings of a document whose lines and pages break as in Word, where ODF programs would do otherwise.
inline void addWordLayoutRules(VyXmlWriter &settings)
{
    // The name is written as it stands, so it has to match the setting letter for letter.
    struct Rule {
        const char *name;
        bool holds;
    };
    // Settings to switch off come first, then those to switch on, each group in alphabetical
    // order. Both kinds are written out, so that none is left to the default of the reading
    // program.
    static constexpr Rule rules[] = {
        {"UseFormerLineSpacing", false},
        {"TabsRelativeToIndent", false},
        {"IgnoreFirstLineIndentInNumbering", false},
        {"UnxForceZeroExtLeading", false},
        {"AddParaLineSpacingToTableCells", true},
        {"AddParaSpacingToTableCells", true},
        {"AddParaTableSpacingAtStart", true},
        {"ClippedPictures", true},
        {"CollapseEmptyCellPara", true},
        {"ConsiderTextWrapOnObjPos", true},
        {"ContinuousEndnotes", true},
        {"FrameAutowidthWithMorePara", true},
        {"HeaderSpacingBelowLastPara", true},
        {"IgnoreTabsAndBlanksForLineCalculation", true},
        {"InvertBorderSpacing", true},
        {"MsWordCompTrailingBlanks", true},
        {"PropLineSpacingShrinksFirstLine", true},
        {"SurroundTextWrapSmall", true},
        {"TabOverMargin", true},
        {"TableRowKeep", true},
        {"UnbreakableNumberings", true},
    };
    // Writes the items only. The element that holds the settings is the caller's to open before
    // and close after.
    for (const Rule &rule : rules)
        settings.addConfigItem(QString::fromLatin1(rule.name), rule.holds);
}
