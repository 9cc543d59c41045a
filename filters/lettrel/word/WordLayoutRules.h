// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <VyGenStyles.h>
#include <VyXmlWriter.h>

/// The settings of a document whose lines and pages break as in Word, where ODF programs would do otherwise.
inline void addWordLayoutRules(VyXmlWriter &settings)
{
    struct Rule {
        const char *name;
        bool holds;
    };
    // Settings that are false are written too, since a program that doesn't find one falls back on
    // its own default.
    static constexpr Rule rules[] = {
        {"UseFormerLineSpacing", false},
        {"TabsRelativeToIndent", false},
        {"IgnoreFirstLineIndentInNumbering", false},
        {"UnxForceZeroExtLeading", false},
        {"SmallCapsPercentage66", false},
        {"UseFormerObjectPositioning", false},
        {"UseFormerTextWrapping", false},
        {"UseOldNumbering", false},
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
        {"MathBaselineAlignment", true},
        {"MsWordCompTrailingBlanks", true},
        {"PropLineSpacingShrinksFirstLine", true},
        {"SurroundTextWrapSmall", true},
        {"TabOverflow", true},
        {"TabOverMargin", true},
        {"TableRowKeep", true},
        {"UnbreakableNumberings", true},
    };
    // The items go straight into the writer without an element around them, so the caller has to
    // have opened a set of config items.
    for (const Rule &rule : rules)
        settings.addConfigItem(QString::fromLatin1(rule.name), rule.holds);
}

/// Lines of East Asian texts keep their distance, whatever their fonts. In points.
inline void addLineGrid(VyGenStyle &layout, VyGenStyles &styles, double textHeight, double lineDistance)
{
    // The grid rules the distance of lines only, not that of characters within a line.
    layout.addProperty("style:layout-grid-mode", "line");
    // With no height for ruby, one step of the grid is exactly the distance of the lines.
    layout.addPropertyPt("style:layout-grid-base-height", lineDistance);
    layout.addPropertyPt("style:layout-grid-ruby-height", 0);
    layout.addProperty("style:layout-grid-lines", qMax(int(textHeight / lineDistance), 1));
    // The grid takes part in the layout but is neither printed nor shown on the screen.
    layout.addProperty("style:layout-grid-print", "false");
    layout.addProperty("style:layout-grid-display", "false");
    // They don't keep their places on the page.
    styles.insertRawOdfStyles(VyGenStyles::DocumentStyles,
                              "<style:default-page-layout><style:page-layout-properties style:layout-grid-standard-mode=\"true\"/></style:default-page-layout>");
}
