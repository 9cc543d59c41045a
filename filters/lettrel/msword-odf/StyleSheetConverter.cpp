// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleSheetConverter.h"

#include "Conversion.h"
#include "Paragraph.h"

#include <VyGenStyles.h>

using namespace WordBin;

namespace
{
// Turns Word's style sheet into named ODF styles. convertStyleSheet() walks the sheet by index,
// has convertStyle() build each paragraph or character style as its difference from its base, and
// inserts the result under its escaped name. Defaults for paragraphs and shapes follow, and then
// the fixed styles for links and frames. The shape default copies from the converted Normal, so it
// has to come after the loop. outlineLevel() finds heading levels, for the styles here as well as
// for callers with a paragraph.
constexpr int lastHeadingStyle = 9; // the first styles of a sheet are Normal and the headings
constexpr int lineNumberStyle = 40, defaultFontStyle = 65; // as the program itself numbers its styles

// The index must belong to an existing style, as it is dereferenced unchecked. Parents and next
// styles are referred to by name, so they may be converted later than this one.
VyGenStyle convertStyle(int index, const Parser &parser, VyGenStyles &styles)
{
    const StyleSheet &sheet = parser.styleSheet();
    const Style &style = *sheet.styleByIndex(index);
    const bool isParagraph = style.type() == Style::Paragraph;
    const Style *base = sheet.styleByIndex(style.baseStyle());
    // A parent in ODF has to be of the same family, so a base of another type counts as none.
    if (base && base->type() != style.type())
        base = nullptr;

    VyGenStyle result(isParagraph ? VyGenStyle::ParagraphStyle : VyGenStyle::TextStyle, isParagraph ? "paragraph" : "text");
    result.addAttribute("style:display-name", style.name());
    if (base)
        result.setParentName(Conversion::escapeStyleName(base->name()));
    if (isParagraph) {
        const Style *next = sheet.styleByIndex(style.followingStyle());
        // A style that is followed by itself needs no attribute: that is what ODF assumes.
        if (next && next != &style && next->type() == Style::Paragraph)
            result.addAttribute("style:next-style-name", Conversion::escapeStyleName(next->name()));
        if (const int level = outlineLevel(sheet, style.paragraphProperties().pap())) // without it some readers take the numbers from headings
            result.addAttribute("style:default-outline-level", level);
        else if (base && outlineLevel(sheet, base->paragraphProperties().pap()) > 0)
            result.addAttribute("style:default-outline-level", ""); // which readers would inherit
        Paragraph::applyParagraphProperties(style.paragraphProperties().pap(), result, base ? &base->paragraphProperties().pap() : nullptr, QString());
    }
    // A character style without a base is compared with the default font style, a paragraph style
    // without one with nothing, so that it states its properties in full.
    const Style *inherited = base || isParagraph ? base : sheet.styleByID(defaultFontStyle);
    const Word97::CHP *inheritedText = inherited ? &inherited->chp() : nullptr;
    Paragraph::applyFonts(style.chp(), result, inheritedText, styles, parser);
    Paragraph::applyCharacterProperties(style.chp(), result, inheritedText, QString());
    return result;
}
}

int outlineLevel(const StyleSheet &sheet, const Word97::PAP &paragraph)
{
    // A level of the paragraph's own wins over its style: 0 to 8 give 1 to 9, and 9 is body text
    // even in a heading style.
    if (paragraph.lvl >= 0)
        return paragraph.lvl < lastHeadingStyle ? paragraph.lvl + 1 : 0;
    int style = paragraph.istd;
    for (int steps = 0; steps <= sheet.size(); ++steps) { // damaged sheets go round in circles
        // A style 12 based on style 2 gets level 2 in the second step.
        if (style >= 1 && style <= lastHeadingStyle)
            return style;
        const Style *base = sheet.styleByIndex(style);
        if (!base)
            break;
        style = base->baseStyle();
    }
    return 0;
}

ConvertedStyles convertStyleSheet(const Parser &parser, VyGenStyles &styles)
{
    ConvertedStyles result;
    const StyleSheet &sheet = parser.styleSheet();
    for (int i = 0; i < sheet.size(); ++i) {
        const Style *style = sheet.styleByIndex(i);
        if (!style || (style->type() != Style::Paragraph && style->type() != Style::Character))
            continue;
        const QString name = Conversion::escapeStyleName(style->name());
        // Noted before the check for duplicates, so the name is known even if another style
        // already holds it.
        if (style->sti() == lineNumberStyle)
            result.lineNumbers = name;
        if (styles.style(name))
            continue; // two names that differ only in characters that style names can't hold
        styles.insert(convertStyle(i, parser, styles), name, VyGenStyles::KeepName);
        if (style->type() == Style::Paragraph && name.contains(QLatin1String("TOC")))
            result.contents += name;
    }

    VyGenStyle standard(VyGenStyle::ParagraphStyle, "paragraph");
    standard.setDefaultStyle(true);
    // Twips become points: 720 are 36pt.
    standard.addPropertyPt("style:tab-stop-distance", Conversion::twipsToPoints(parser.dop().dxaTab));
    standard.addProperty("fo:orphans", "2");
    standard.addProperty("fo:widows", "2");
    styles.insert(standard, QStringLiteral("nevershown"));

    // Readers of ODF don't look for the styles of paragraphs in drawn shapes.
    VyGenStyle shape(VyGenStyle::GraphicStyle, "graphic");
    shape.setDefaultStyle(true);
    // Index 0 is Normal, but the slot can be empty; the shape default then stays without text
    // properties.
    const Style *normal = sheet.styleByIndex(0);
    if (const VyGenStyle *text = normal ? styles.style(Conversion::escapeStyleName(normal->name())) : nullptr)
        VyGenStyle::copyPropertiesFromStyle(*text, shape, VyGenStyle::TextType);
    styles.insert(shape, QStringLiteral("nevershown"));

    VyGenStyle link(VyGenStyle::TextStyle, "text");
    link.addAttribute("style:display-name", "Unmarked Link");
    link.addProperty("style:use-window-font-color", "true");
    link.addProperty("style:text-underline-style", "none");
    styles.insert(link, QString::fromLatin1(linkStyle), VyGenStyles::KeepName);
    VyGenStyle frame(VyGenStyle::GraphicStyle, "graphic");
    frame.addProperty("fo:border", "none");
    styles.insert(frame, QString::fromLatin1(frameStyle), VyGenStyles::KeepName);
    return result;
}
