// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleSheetConverter.h"

#include "Conversion.h"
#include "Paragraph.h"

#include <VyGenStyles.h>

using namespace WordBin;

namespace
{
constexpr int lineNumberStyle = 40, defaultFontStyle = 65; // as the program itself numbers its styles

VyGenStyle convertStyle(const Style &style, const StyleSheet &sheet, const Parser &parser, VyGenStyles &styles)
{
    const bool isParagraph = style.type() == Style::Paragraph;
    const Style *base = sheet.styleByIndex(style.baseStyle());
    if (base && base->type() != style.type())
        base = nullptr;

    VyGenStyle result(isParagraph ? VyGenStyle::ParagraphStyle : VyGenStyle::TextStyle, isParagraph ? "paragraph" : "text");
    result.addAttribute("style:display-name", style.name());
    if (base)
        result.setParentName(Conversion::escapeStyleName(base->name()));
    if (isParagraph) {
        const Style *next = sheet.styleByIndex(style.followingStyle());
        if (next && next != &style && next->type() == Style::Paragraph)
            result.addAttribute("style:next-style-name", Conversion::escapeStyleName(next->name()));
        Paragraph::applyParagraphProperties(style.paragraphProperties().pap(), result, base ? &base->paragraphProperties().pap() : nullptr, QString());
    }
    const Style *inherited = base || isParagraph ? base : sheet.styleByID(defaultFontStyle);
    if (!inherited || inherited->chp().ftcAscii != style.chp().ftcAscii)
        Paragraph::applyFont(style.chp().ftcAscii, result, styles, parser);
    Paragraph::applyCharacterProperties(style.chp(), result, inherited ? &inherited->chp() : nullptr, QString());
    return result;
}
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
        if (style->sti() == lineNumberStyle)
            result.lineNumbers = name;
        if (styles.style(name))
            continue; // two names that differ only in characters that style names can't hold
        styles.insert(convertStyle(*style, sheet, parser, styles), name, VyGenStyles::KeepName);
        if (style->type() == Style::Paragraph && name.contains(QLatin1String("TOC")))
            result.contents += name;
    }

    VyGenStyle standard(VyGenStyle::ParagraphStyle, "paragraph");
    standard.setDefaultStyle(true);
    standard.addPropertyPt("style:tab-stop-distance", Conversion::twipsToPoints(parser.dop().dxaTab));
    styles.insert(standard, QStringLiteral("nevershown"));
    return result;
}
