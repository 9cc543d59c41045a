// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Paragraph.h"

#include "Conversion.h"

#include <algorithm>
#include <cmath>
#include <MarkupBuffer.h>
#include <Utils.h>
#include <VyFontFace.h>
#include <VyGenStyles.h>

using namespace WordBin;
using namespace WordBin::Word97;
using Conversion::twipsToPoints;

namespace
{
// Collects the text and markup of one Word paragraph and writes it as an ODF paragraph or heading.
// setProperties() comes first, since the runs are compared with the Word style it finds and
// coloured for the background it sets. Text, markup and links then gather in m_runs, each run with
// the name of its style, until write() completes the paragraph's style and puts everything out.
// The static apply functions turn Word properties into ODF ones and, given a parent, write what
// differs from it.
constexpr auto text = VyGenStyle::TextType;
constexpr auto paragraph = VyGenStyle::ParagraphType;

constexpr int normalStyle = 0, defaultFontStyle = 65, linkStyle = 85; // as the program itself numbers its styles
constexpr QChar columnBreak(14);
const QString linkEnd = QStringLiteral("</text:a>");

struct BorderSide {
    BRC PAP::*border;
    const char *name, *padding;
};
// Used for comparing as well as for writing, so a side missing here would be lost in both.
constexpr BorderSide borderSides[] = {
    {&PAP::brcTop, "fo:border-top", "fo:padding-top"},
    {&PAP::brcBottom, "fo:border-bottom", "fo:padding-bottom"},
    {&PAP::brcLeft, "fo:border-left", "fo:padding-left"},
    {&PAP::brcRight, "fo:border-right", "fo:padding-right"},
};

bool hasSameBorders(const PAP &a, const PAP &b)
{
    return std::all_of(std::begin(borderSides), std::end(borderSides), [&](const BorderSide &side) {
        // The distance is compared by itself, so that borders differing in nothing but their
        // padding are written too.
        return a.*side.border == b.*side.border && (a.*side.border).dptSpace == (b.*side.border).dptSpace;
    });
}

struct Underline {
    int kul;
    const char *style, *type, *width;
};
// Values of kul that aren't listed get the plain solid line with which applyUnderline() begins.
constexpr Underline underlines[] = {
    {0, "none", "none", "auto"},
    {1, "solid", "single", "auto"},
    {2, "solid", "single", "auto"},
    {3, "solid", "double", "auto"},
    {4, "dotted", "single", "auto"},
    {6, "solid", "single", "thick"},
    {7, "dash", "single", "auto"},
    {9, "dot-dash", "single", "auto"},
    {10, "dot-dot-dash", "single", "auto"},
    {11, "wave", "single", "auto"},
    {20, "dotted", "single", "bold"},
    {23, "dash", "single", "bold"},
    {25, "dot-dash", "single", "bold"},
    {26, "dot-dot-dash", "single", "bold"},
    {27, "wave", "single", "bold"},
    {39, "long-dash", "single", "auto"},
    {43, "wave", "double", "auto"},
    {55, "long-dash", "single", "bold"},
};

struct ScriptFont {
    quint16 CHP::*font;
    const char *name;
};
constexpr ScriptFont scriptFonts[] = {
    {&CHP::ftcAscii, "style:font-name"},
    {&CHP::ftcFE, "style:font-name-asian"},
    {&CHP::ftcBi, "style:font-name-complex"},
};

/// With what tells a reader which font to take instead.
VyFontFace fontFace(const FFN &font)
{
    constexpr const char *families[] = {"", "roman", "swiss", "modern", "script", "decorative"};
    constexpr int signs = 2;
    VyFontFace face(font.name);
    // Families beyond the table are left unsaid.
    if (font.ff < std::size(families))
        face.setFamilyGeneric(QString::fromLatin1(families[font.ff]));
    face.setSymbol(font.chs == signs);
    return face;
}

struct ScriptSize {
    quint16 CHP::*size;
    const char *name;
};
// Word's hps serves western and Asian text alike, so it appears twice; complex scripts have a size
// of their own.
constexpr ScriptSize scriptSizes[] = {
    {&CHP::hps, "fo:font-size"},
    {&CHP::hps, "style:font-size-asian"},
    {&CHP::hpsBi, "style:font-size-complex"},
};

struct ScriptLanguage {
    quint16 CHP::*lid;
    const char *language, *country;
};
constexpr ScriptLanguage scriptLanguages[] = {
    {&CHP::lid, "fo:language", "fo:country"},
    {&CHP::lidFE, "style:language-asian", "style:country-asian"},
    {&CHP::lidBi, "style:language-complex", "style:country-complex"},
};

void applyLanguage(const ScriptLanguage &script, quint16 lid, VyGenStyle &style)
{
    constexpr quint16 notChecked = 0x0400;
    const QString locale = REVAZIV::Utils::localeForLangId(lid).name(); // such as pt_BR
    // A name without a country, such as C, means that the language isn't known; then nothing is
    // written and the parent's stays.
    if (lid != notChecked && !locale.contains('_'))
        return;
    // pt_BR becomes pt and BR. Text that isn't to be checked gets zxx, the code for no linguistic
    // content, with none as its country.
    style.addProperty(script.language, lid == notChecked ? QStringLiteral("zxx") : locale.section('_', 0, 0), text);
    style.addProperty(script.country, lid == notChecked ? QStringLiteral("none") : locale.section('_', 1), text);
}

struct Emphasis {
    bool CHP::*flag;
    const char *name, *value;
};
// As with the sizes, one flag serves western and Asian text, and complex scripts have another.
constexpr Emphasis emphases[] = {
    {&CHP::fBold, "fo:font-weight", "bold"},
    {&CHP::fBold, "style:font-weight-asian", "bold"},
    {&CHP::fBoldBi, "style:font-weight-complex", "bold"},
    {&CHP::fItalic, "fo:font-style", "italic"},
    {&CHP::fItalic, "style:font-style-asian", "italic"},
    {&CHP::fItalicBi, "style:font-style-complex", "italic"},
};

QString textPosition(const CHP &chp)
{
    constexpr int superscript = 1, subscript = 2;
    // Real super- and subscript go before a shift by hpsPos and make the text smaller, which a
    // shift doesn't.
    if (chp.iss == superscript || chp.iss == subscript)
        return chp.iss == superscript ? QStringLiteral("super 58%") : QStringLiteral("sub 58%");
    // A shift of 6 half-points in text of 24 gives 25%, and a negative one lowers the text.
    // Without a size there is nothing to divide by, so the shift is 0.
    return QStringLiteral("%1% 100%").arg(chp.hps > 0 ? qBound(-100, 100 * chp.hpsPos / chp.hps, 100) : 0);
}

void applyUnderline(const CHP &chp, VyGenStyle &style)
{
    constexpr int wordsOnly = 2;
    Underline underline = {chp.kul, "solid", "single", "auto"};
    for (const Underline &known : underlines) {
        if (known.kul == chp.kul)
            underline = known;
    }
    style.addProperty("style:text-underline-style", underline.style, text);
    style.addProperty("style:text-underline-type", underline.type, text);
    // Style and type are written as none even so, because they may have to cancel an underline of
    // the parent.
    if (chp.kul == 0)
        return;
    style.addProperty("style:text-underline-width", underline.width, text);
    style.addProperty("style:text-underline-mode", chp.kul == wordsOnly ? "skip-white-space" : "continuous", text);
    style.addProperty("style:text-underline-color", chp.cvUl == automaticColor ? QStringLiteral("font-color") : Conversion::colorText(chp.cvUl), text);
}

/// What a run of a character style inherits: what the style changes, and the paragraph's look for the rest.
CHP inheritedProperties(const CHP &paragraph, const CHP &character, const CHP &plain)
{
    // If the paragraph's style is bold at 14 points and the character style adds just italics, the
    // result is bold italic at 14 points.
    CHP result = paragraph;
    const auto take = [&](auto field) {
        // What equals the plain font wasn't set by the character style, so the paragraph's value
        // stays.
        if (!(character.*field == plain.*field))
            result.*field = character.*field;
    };
    // Fields that looksOfText doesn't list keep the paragraph's value.
    std::apply([&](auto... fields) { (take(fields), ...); }, looksOfText);
    return result;
}

QString tabStops(const QVector<TBD> &tabs)
{
    // A null pointer means the usual left tab, for which no type is written. Both tables have
    // eight entries, so the mask with 7 can't lead outside them.
    constexpr const char *types[] = {nullptr, "center", "right", "char", nullptr, nullptr, nullptr, nullptr};
    constexpr const char *leaderStyles[] = {nullptr, "dotted", "dash", "solid", "solid", "dotted", nullptr, nullptr};
    constexpr int bar = 4;

    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    writer.startElement("style:tab-stops");
    for (const TBD &tab : tabs) {
        if (tab.jc == bar)
            continue; // a line down the page, where no tab ever stops
        writer.startElement("style:tab-stop");
        writer.addAttributePt("style:position", twipsToPoints(tab.dxaTab));
        if (const char *type = types[tab.jc & 7]) {
            writer.addAttribute("style:type", type);
            // Decimal tabs align at a character, which ODF wants to be told.
            if (tab.jc == 3)
                writer.addAttribute("style:char", ".");
        }
        // Wherever Conversion::tabLeader() gives a text, leaderStyles needs an entry for the same
        // tlc.
        if (const char *leader = Conversion::tabLeader(tab.tlc); *leader) {
            writer.addAttribute("style:leader-style", leaderStyles[tab.tlc & 7]);
            writer.addAttribute("style:leader-text", leader);
        }
        writer.endElement();
    }
    writer.endElement();
    return markup.text();
}

void applyLineSpacing(const PAP &pap, VyGenStyle &style)
{
    // A multiple counts 240 to the line: 360 gives 150%. Otherwise a positive value is a least
    // height and a negative one exact, so -240 is 12 points. Zero writes nothing, nor does an
    // exact height in a paragraph with drop cap settings.
    const LSPD &spacing = pap.lspd;
    if (spacing.fMultLinespace == 1)
        style.addProperty("fo:line-height", QStringLiteral("%1%").arg(std::ceil(float(spacing.dyaLine) / 2.4f)), paragraph);
    else if (spacing.dyaLine > 0)
        style.addPropertyPt("style:line-height-at-least", twipsToPoints(spacing.dyaLine), paragraph);
    else if (spacing.dyaLine < 0 && pap.dcs.fdct == 0)
        style.addPropertyPt("fo:line-height", twipsToPoints(-spacing.dyaLine), paragraph);
}
}

Paragraph::Paragraph(const Parser &parser, VyGenStyles &styles, const QString &background, bool inStylesDotXml)
    : m_parser(parser)
    , m_styles(styles)
    , m_background(background)
    , m_inStylesDotXml(inStylesDotXml)
    , m_style(VyGenStyle::ParagraphAutoStyle, "paragraph")
{
    // Automatic styles are seen only within the file they stand in, so those for headers and
    // footers must go to styles.xml. textStyle() does the same for the runs.
    m_style.setAutoStyleInStylesDotXml(inStylesDotXml);
}

void Paragraph::setProperties(const P<ParagraphProperties> &properties, const P<CHP> &markProperties)
{
    m_properties = properties;
    m_markProperties = markProperties;
    m_wordStyle = m_parser.styleSheet().styleByIndex(properties->pap().istd);
    // An index that leads to no style, or to one of another type, falls back to the normal style.
    // Even that may be missing, so m_wordStyle can be null and its users check for it.
    if (!m_wordStyle || m_wordStyle->type() != Style::Paragraph)
        m_wordStyle = m_parser.styleSheet().styleByID(normalStyle);
    if (m_wordStyle)
        m_style.setParentName(Conversion::escapeStyleName(m_wordStyle->name()));
    // The paragraph's shading becomes the ground for its text, which automatic colours depend on.
    // So this has to happen before any run is added.
    const QString shading = Conversion::shadingColor(properties->pap().shd, m_background);
    if (!shading.isEmpty())
        m_background = shading;
}

void Paragraph::applyParagraphProperties(const PAP &pap, VyGenStyle &style, const PAP *parent, const QString &background)
{
    // Without a parent everything counts as different and most properties are written in full.
    const auto differs = [&](auto field) { return !parent || !(pap.*field == parent->*field); };

    // The alignment also depends on the direction: if fBiDi alone changes, a paragraph with jc 0
    // goes from start to right.
    if (differs(&PAP::jc) || differs(&PAP::fBiDi)) {
        // Readers take the start of a line for its left end, whichever way the text runs.
        constexpr const char *alignments[] = {"start", "center", "end", "justify", "justify"}, *turned[] = {"right", "center", "left", "justify", "justify"};
        const int known = pap.jc < std::size(alignments) ? pap.jc : 0;
        style.addProperty("fo:text-align", pap.fBiDi ? turned[known] : alignments[known], paragraph);
    }
    if (differs(&PAP::fBiDi))
        style.addProperty("style:writing-mode", pap.fBiDi ? "rl-tb" : "lr-tb", paragraph);
    if (differs(&PAP::shd)) {
        const QString color = Conversion::shadingColor(pap.shd, background);
        // An absent shading must be spelled out, or that of the parent would show.
        style.addProperty("fo:background-color", color.isEmpty() ? QStringLiteral("transparent") : color, paragraph);
    }
    // Readers that find one distance of a group in a style don't look for the others in its parent: they go together.
    const bool isInList = pap.ilfo != 0, comesFromList = parent && parent->ilfo != 0; // lists have indents of their own
    // A paragraph in a list leaves its left indents to the list, unless a changed right margin
    // brings the whole group along. One that isn't in a list while its style is must state its
    // own, even if the numbers are equal.
    if (differs(&PAP::dxaRight) || (!isInList && (comesFromList || differs(&PAP::dxaLeft) || differs(&PAP::dxaLeft1)))) {
        style.addPropertyPt("fo:margin-left", twipsToPoints(pap.dxaLeft), paragraph);
        style.addPropertyPt("fo:margin-right", twipsToPoints(pap.dxaRight), paragraph);
        style.addPropertyPt("fo:text-indent", twipsToPoints(pap.dxaLeft1), paragraph);
    }
    if (differs(&PAP::dyaBefore) || differs(&PAP::dyaAfter)) {
        // The casts read the distances as unsigned, so one with the highest bit set counts as
        // large and not as negative.
        style.addPropertyPt("fo:margin-top", twipsToPoints(quint16(pap.dyaBefore)), paragraph);
        style.addPropertyPt("fo:margin-bottom", twipsToPoints(quint16(pap.dyaAfter)), paragraph);
    }
    // Without a parent the measure is a default LSPD, so spacing that nobody set isn't written.
    const LSPD usual = parent ? parent->lspd : LSPD();
    if (pap.lspd.dyaLine != usual.dyaLine || pap.lspd.fMultLinespace != usual.fMultLinespace)
        applyLineSpacing(pap, style);
    if (differs(&PAP::fKeep))
        style.addProperty("fo:keep-together", pap.fKeep ? "always" : "auto", paragraph);
    if (differs(&PAP::fKeepFollow))
        style.addProperty("fo:keep-with-next", pap.fKeepFollow ? "always" : "auto", paragraph);
    if (differs(&PAP::fPageBreakBefore))
        style.addProperty("fo:break-before", pap.fPageBreakBefore ? "page" : "auto", paragraph);
    if (pap.fNoLnn != (parent && parent->fNoLnn))
        style.addProperty("text:number-lines", !pap.fNoLnn, paragraph);
    // If one side differs, all four are written with their padding.
    if (!parent || !hasSameBorders(pap, *parent)) {
        for (const BorderSide &side : borderSides) {
            style.addProperty(side.name, Conversion::setBorderAttributes(pap.*side.border), paragraph);
            style.addPropertyPt(side.padding, (pap.*side.border).dptSpace, paragraph);
        }
    }
    // With a parent even an empty list is written, since that is how the parent's tab stops are
    // taken away. Without one there is nothing to take away.
    if (parent ? differs(&PAP::rgtbd) : !pap.rgtbd.isEmpty())
        style.addChildElement(QStringLiteral("style:tab-stops"), tabStops(pap.rgtbd));
}

void Paragraph::applyCharacterProperties(const CHP &chp, VyGenStyle &style, const CHP *parent, const QString &background, bool suppressFontSize)
{
    const auto differs = [&](auto field) { return !parent || !(chp.*field == parent->*field); };

    // Highlighting hides the shading, but automatic colours are chosen for the shading alone.
    const QString shading = Conversion::shadingColor(chp.shd, background);
    const QString behind = shading.isEmpty() || !differs(&CHP::shd) ? background : shading;
    if (differs(&CHP::fHighlight) || differs(&CHP::icoHighlight) || differs(&CHP::shd)) {
        // Highlighting wins over shading. If neither gives a colour, transparent cancels what the
        // parent may have.
        const QString fill = chp.fHighlight ? Conversion::color(chp.icoHighlight) : shading;
        style.addProperty("fo:background-color", fill.isEmpty() ? QStringLiteral("transparent") : fill, text);
    }
    if (chp.cv != automaticColor) {
        if (differs(&CHP::cv))
            style.addProperty("fo:color", Conversion::colorText(chp.cv), text);
    } else {
        // The colour that the style has got already was chosen for the white page.
        const QString color = Conversion::automaticFontColor(chp.shd, behind);
        // differs() is true without a parent, so the second part, which reads from the parent,
        // isn't reached then.
        if (differs(&CHP::cv) || color != Conversion::automaticFontColor(parent->shd, QString()))
            style.addProperty("fo:color", color, text);
    }
    for (const ScriptSize &script : scriptSizes) {
        // Word counts in half-points: 24 is 12 points.
        if (differs(script.size) && !suppressFontSize)
            style.addPropertyPt(script.name, chp.*script.size / 2.0, text);
    }
    for (const ScriptLanguage &script : scriptLanguages) {
        if (differs(script.lid))
            applyLanguage(script, chp.*script.lid, style);
    }
    for (const Emphasis &emphasis : emphases) {
        if (differs(emphasis.flag))
            style.addProperty(emphasis.name, chp.*emphasis.flag ? emphasis.value : "normal", text);
    }
    // A new underline colour matters only where there is an underline. A change of kul to 0 also
    // comes here and writes none.
    if (differs(&CHP::kul) || (chp.kul != 0 && differs(&CHP::cvUl)))
        applyUnderline(chp, style);
    // Both flags feed the same two attributes, so a change in either rewrites both. If both are
    // set, the single line wins.
    if (differs(&CHP::fStrike) || differs(&CHP::fDStrike)) {
        style.addProperty("style:text-line-through-style", chp.fStrike || chp.fDStrike ? "solid" : "none", text);
        style.addProperty("style:text-line-through-type", chp.fStrike ? "single" : (chp.fDStrike ? "double" : "none"), text);
    }
    if (differs(&CHP::fCaps) || differs(&CHP::fSmallCaps)) { // to many readers either of them says all
        // Capitals write just the transform and small capitals just the variant. With neither flag
        // both are reset, to none and normal.
        if (!chp.fSmallCaps || chp.fCaps)
            style.addProperty("fo:text-transform", chp.fCaps ? "uppercase" : "none", text);
        if (!chp.fCaps)
            style.addProperty("fo:font-variant", chp.fSmallCaps ? "small-caps" : "normal", text);
    }
    if (!(chp.brc == (parent ? parent->brc : BRC()))) {
        style.addProperty("loext:border", Conversion::setBorderAttributes(chp.brc), text);
        style.addPropertyPt("loext:padding", chp.brc.dptSpace, text);
    }
    if ((differs(&CHP::iss) || differs(&CHP::hpsPos)) && !suppressFontSize) // who places a drop cap finds its height, too
        style.addProperty("style:text-position", textPosition(chp), text);
    if (differs(&CHP::fVanish))
        style.addProperty("text:display", chp.fVanish ? "none" : "true", text);
    if (differs(&CHP::fShadow))
        style.addProperty("fo:text-shadow", chp.fShadow ? "1pt 1pt" : "none", text);
    // Engraved wins if both flags are set, as ODF has one relief for the two.
    if (differs(&CHP::fImprint) || differs(&CHP::fEmboss))
        style.addProperty("style:font-relief", chp.fImprint ? "engraved" : (chp.fEmboss ? "embossed" : "none"), text);
    if (differs(&CHP::fOutline))
        style.addProperty("style:text-outline", chp.fOutline ? "true" : "false", text);
    if (differs(&CHP::dxaSpace))
        style.addPropertyPt("fo:letter-spacing", twipsToPoints(chp.dxaSpace), text);
    if (chp.fTNY && differs(&CHP::fTNY)) {
        style.addProperty("style:text-rotation-angle", 90, text);
        style.addProperty("style:text-rotation-scale", chp.fTNYCompress ? "fixed" : "line-height", text);
    }
    // A scale of 0 counts as not given.
    if (chp.wCharScale != 0 && differs(&CHP::wCharScale))
        style.addProperty("style:text-scale", QStringLiteral("%1%").arg(chp.wCharScale), text);
}

void Paragraph::applyFonts(const CHP &chp, VyGenStyle &style, const CHP *parent, VyGenStyles &styles, const Parser &parser)
{
    for (const ScriptFont &script : scriptFonts) {
        const FFN font = parser.font(chp.*script.font);
        // A font without a name can't be referred to. Otherwise the index is compared, not the
        // name.
        if (font.name.isEmpty() || (parent && chp.*script.font == parent->*script.font))
            continue;
        // The name written next refers to this declaration, so the two belong together.
        styles.insertFontFace(fontFace(font));
        style.addProperty(script.name, font.name, text);
    }
}

QString Paragraph::textStyle(const CHP &properties)
{
    const StyleSheet &sheet = m_parser.styleSheet();
    const Style *character = sheet.styleByIndex(properties.istd);
    // The default font style counts as no character style, and so does an index that leads to a
    // style of another type.
    if (character && (character->type() != Style::Character || character->sti() == defaultFontStyle))
        character = nullptr;
    if (character && character->sti() == linkStyle && m_isInContents) { // their lines look like the headings, not like links
        constexpr quint16 none = 0xFFF;
        const CHP around = m_wordStyle ? m_wordStyle->chp() : CHP();
        CHP plain = properties;
        // With no style of its own the run can't come into this branch again, which ends the
        // recursion. Colour and underline are those of the paragraph's style, while direct changes
        // such as bold stay.
        plain.istd = none;
        plain.cv = around.cv;
        plain.kul = around.kul;
        return textStyle(plain);
    }

    VyGenStyle style(VyGenStyle::TextAutoStyle, "text", character ? Conversion::escapeStyleName(character->name()) : QString());
    style.setAutoStyleInStylesDotXml(m_inStylesDotXml);
    CHP inherited = m_wordStyle ? m_wordStyle->chp() : CHP();
    // A character style is the parent of the run's style, so it must be part of what the run is
    // compared with. Without one, the paragraph's style alone is.
    if (const Style *plain = character ? sheet.styleByID(defaultFontStyle) : nullptr)
        inherited = inheritedProperties(inherited, character->chp(), plain->chp());
    // Without a known parent the apply functions write the properties in full.
    const CHP *const known = m_saysAll ? nullptr : &inherited;
    applyFonts(properties, style, known, m_styles, m_parser);
    // Only the first run can be the letter, so this must be asked before the run is appended.
    const bool isDropCapLetter = m_runs.isEmpty() && isDropCap(); // its size follows from the lines that it takes
    applyCharacterProperties(properties, style, known, m_background, isDropCapLetter);
    // Written even if inherited, because readers give links a colour and underline of their own
    // that would otherwise show.
    if (m_isInLink) {
        style.addProperty("fo:color", properties.cv == automaticColor ? Conversion::automaticFontColor(properties.shd, m_background) : Conversion::colorText(properties.cv), text);
        applyUnderline(properties, style);
    }
    // An empty name lets the text stand without a span. With a character style the span is needed
    // even if nothing else differs.
    return style.isEmpty() && !character ? QString() : m_styles.insert(style, QStringLiteral("T"));
}

void Paragraph::addText(QString text, const CHP &properties)
{
    // A column break counts only at the start of the text. It becomes a property of the paragraph
    // and the character is removed; if nothing remains, no run is added.
    if (text.startsWith(columnBreak)) {
        m_style.addProperty("fo:break-before", "column", paragraph);
        text.remove(0, 1);
    }
    if (!text.isEmpty())
        m_runs.append({text, textStyle(properties), false, m_linkInSpans});
}

QString Paragraph::markupOf(const QString &text, const CHP &properties)
{
    // The runs make way for this one so that writeRuns() can be used for it, and are put back
    // afterwards. The style is found before the exchange, so a drop cap is still judged by the
    // real runs.
    const QVector<Run> runs = std::exchange(m_runs, {{text, textStyle(properties), false}});
    MarkupBuffer markup;
    writeRuns(*markup.writer());
    m_runs = runs;
    return markup.text();
}

void Paragraph::addMarkup(const QString &markup, const CHP *properties)
{
    // Without properties the run has no style, so writeRuns() closes an open span before it.
    if (!markup.isEmpty())
        m_runs.append({markup, properties ? textStyle(*properties) : QString(), true});
}

void Paragraph::startLink(const QString &markup)
{
    // Either each run carries the link within its own span, or the link's start is a run by itself
    // and encloses the spans that follow.
    if (m_hasLinksInSpans)
        m_linkInSpans = markup;
    else
        addMarkup(markup);
    m_isInLink = true;
}

void Paragraph::endLink()
{
    // Closes what startLink() opened as a run. Links within spans are closed by writeRuns() for
    // each run.
    if (!m_hasLinksInSpans)
        addMarkup(linkEnd);
    m_linkInSpans.clear();
    m_isInLink = false;
}

bool Paragraph::isDropCap() const
{
    // Asks for more than one line, as a letter of a single line drops nowhere. Before
    // setProperties() the answer is false.
    return m_properties && m_properties->pap().dcs.fdct != 0 && m_properties->pap().dcs.lines > 1;
}

void Paragraph::takeText(const Paragraph &before)
{
    // The beginning of the earlier paragraph replaces this one's, and its runs go in front. The
    // ending and the paragraph's properties stay those of this one.
    m_beginning = before.m_beginning;
    m_runs = before.m_runs + m_runs;
}

void Paragraph::takeDropCap(const Paragraph &letter)
{
    int length = 0;
    QString letterStyle;
    // Markup takes no part in the length, since style:length counts characters of text. The first
    // style found stands for the whole letter.
    for (const Run &run : letter.m_runs) {
        if (run.isMarkup)
            continue;
        length += run.text.size();
        if (letterStyle.isEmpty())
            letterStyle = run.style;
    }
    // Done even if there is no letter, so that markup such as an anchored picture isn't lost.
    takeText(letter);
    if (length == 0)
        return;
    // Lines and distance come from the letter's paragraph, which must have had its
    // setProperties().
    const PAP &pap = letter.m_properties->pap();
    MarkupBuffer markup;
    markup.writer()->startElement("style:drop-cap");
    markup.writer()->addAttribute("style:lines", int(pap.dcs.lines));
    markup.writer()->addAttribute("style:length", length);
    markup.writer()->addAttributePt("style:distance", twipsToPoints(pap.dxaFromText));
    if (!letterStyle.isEmpty())
        markup.writer()->addAttribute("style:style-name", letterStyle);
    markup.writer()->endElement();
    m_style.addChildElement(QStringLiteral("style:drop-cap"), markup.text());
}

void Paragraph::write(VyXmlWriter &writer)
{
    // The style and the runs are changed for good from here on, so a paragraph is written once.
    applyParagraphProperties(m_properties->pap(), m_style, m_wordStyle ? &m_wordStyle->paragraphProperties().pap() : nullptr, m_background);
    if (m_hasUncountedLines)
        m_style.addProperty("text:number-lines", false, paragraph);
    // Must come before the beginning and ending are added, as they would make an empty paragraph
    // look filled.
    if (m_runs.isEmpty() && m_markProperties) { // nothing else tells how high the empty line is
        const CHP *parent = m_wordStyle ? &m_wordStyle->chp() : nullptr;
        applyFonts(*m_markProperties, m_style, parent, m_styles, m_parser);
        applyCharacterProperties(*m_markProperties, m_style, parent, m_background);
    }
    if (!m_beginning.isEmpty())
        m_runs.prepend({m_beginning, QString(), true});
    addMarkup(m_ending);

    writer.startElement(m_outlineLevel > 0 ? "text:h" : "text:p");
    // The style goes in last, once paragraph, mark and drop cap have all left their properties in
    // it.
    writer.addAttribute("text:style-name", m_styles.insert(m_style, QStringLiteral("P")));
    if (m_outlineLevel > 0)
        writer.addAttribute("text:outline-level", m_outlineLevel);
    writeRuns(writer);
    writer.endElement();
}

void Paragraph::writeRuns(VyXmlWriter &writer) const
{
    QString openStyle;
    const auto openSpan = [&](const QString &style) {
        // Neighbours of the same style share a span: runs with T1, T1, none and T2 give one span
        // for the first two, bare text, and a span for the last.
        if (style == openStyle)
            return;
        if (!openStyle.isEmpty())
            writer.endElement();
        if (!style.isEmpty()) {
            writer.startElement("text:span");
            writer.addAttribute("text:style-name", style);
        }
        openStyle = style;
    };
    for (const Run &run : m_runs) {
        // The start and end of an enclosing link have no style, so the span is closed before each
        // of them and the elements stay properly nested.
        openSpan(run.style);
        // Markup goes out as it is. Text within a link is joined to markup and has to be escaped
        // by hand, while other text is left to addTextSpan().
        if (run.isMarkup)
            writer.addCompleteElement(run.text);
        else if (run.link.isEmpty())
            writer.addTextSpan(run.text);
        else
            writer.addCompleteElement(run.link + run.text.toHtmlEscaped() + linkEnd);
    }
    // An empty style closes the last span, if one is open.
    openSpan(QString());
}
