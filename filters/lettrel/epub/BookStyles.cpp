// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookStyles.h"

#include <algorithm>
#include <QColor>
#include <SymbolFonts.h>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

namespace
{
/// Properties that CSS and the document call alike.
// clang-format off
constexpr const char *sharedProperties[] = {
    "margin-right", "margin-left", "margin-bottom", "margin-top",
    "padding", "padding-right", "padding-left", "padding-bottom", "padding-top",
    "border", "border-right", "border-left", "border-bottom", "border-top",
    "border-style", "border-right-style", "border-left-style", "border-bottom-style", "border-top-style",
    "border-color", "border-right-color", "border-left-color", "border-bottom-color", "border-top-color",
    "border-width", "border-right-width", "border-left-width", "border-bottom-width", "border-top-width",
    "vertical-align", "max-height", "min-height", "height", "max-width", "min-width", "width",
    "background-color", "color", "white-space", "text-decoration", "text-align", "text-indent",
    "font-size", "font-weight", "font-variant", "font-style", "text-transform",
};
// clang-format on

/// Lines through and around text; CSS has one property for them all.
constexpr const char *textLines[][2] = {
    {"text-underline-style", "underline"},
    {"text-overline-style", "overline"},
    {"text-line-through-style", "line-through"},
};

/// Hebrew and Arabic letters have a look of their own.
constexpr const char *complexText[][2] = {
    {"font-size-complex", "font-size"},
    {"font-weight-complex", "font-weight"},
    {"font-style-complex", "font-style"},
};

/// What the document says otherwise than CSS, attribute by attribute.
constexpr struct
{
    // Compared whole with the element's attribute of that name, whatever its namespace. More than
    // one row may match: "center" writes both margins.
    const char *attribute;
    const char *value;
    // Written after the shared properties, so it replaces what was copied from there: a text-align
    // of "start" has been copied as it is and becomes "left" here.
    const char *property;
    const char *cssValue;
} translations[] = {
    {"writing-mode", "lr-tb", "direction", "ltr"},
    {"writing-mode", "lr", "direction", "ltr"},
    {"writing-mode", "rl-tb", "direction", "rtl"},
    {"writing-mode", "rl", "direction", "rtl"},
    {"text-align", "start", "text-align", "left"}, // whichever way the text goes
    {"text-align", "end", "text-align", "right"},
    {"display", "none", "visibility", "hidden"},
    {"display", "true", "visibility", "visible"},
    {"align", "left", "margin-right", "auto"}, // of tables
    {"align", "center", "margin-left", "auto"},
    {"align", "center", "margin-right", "auto"},
    {"align", "right", "margin-left", "auto"},
};

// These stand among the properties until it is known what a style inherits.
constexpr const char *listOfStyle = "list-style-name";
// Keeps the background of the letters in a paragraph's style apart from the background of the
// paragraph itself, as both come as "background-color".
constexpr const char *textBackground = "text-background";
constexpr const char *tabStops = "tab-stops";
constexpr const char *dropCap = "drop-cap";
constexpr const char *closeness = "contextual-spacing";
constexpr const char *tabDistance = "tab-stop-distance";
constexpr const char *sideOfPicture = "horizontal-pos";
constexpr const char *originOfPicture = "horizontal-rel";
constexpr const char *wrapOfPicture = "wrap";
constexpr const char *clipOfPicture = "clip";
constexpr const char *mirrorOfPicture = "mirror";
constexpr const char *colorsOfPicture = "color-mode";
// takeOutline() takes these out again by the same names, so the two have to agree.
constexpr const char *outlineOfShape[] = {"stroke", "stroke-width", "stroke-color", "fill", "fill-color"};
// The place of a row is also the index into m_defaultLanguages and into the languages of a style,
// so the order matters to whoever reads those.
constexpr struct
{
    const char *language, *country;
} languagesOfStyle[] = {
    {"language", "country"},
    {"language-asian", "country-asian"},
    {"language-complex", "country-complex"},
};

// Compared with regard to case, as "i" and "I" are different numbers.
constexpr const char *numberFormats[][2] = {
    {"1", "decimal"},
    {"i", "lower-roman"},
    {"I", "upper-roman"},
    {"a", "lower-alpha"},
    {"A", "upper-alpha"},
};

/// As CSS calls it; signs that it has no name for stand for themselves.
QString bulletType(const VyXmlElement &level)
{
    const QString bullet = level.attributeNS(VyXmlNS::text, "bullet-char");
    // Only the first UTF-16 unit counts. A level without a sign gets U+2022, which ends up as
    // "disc" below.
    QChar sign = bullet.isEmpty() ? QChar(0x2022) : bullet.at(0);
    const VyXmlElement look = VyXml::namedItemNS(level, VyXmlNS::style, "text-properties");
    const QString font = look.attributeNS(VyXmlNS::fo, "font-family", look.attributeNS(VyXmlNS::style, "font-name"));
    // In a symbol font the character code says little about what is seen, so a sign that looks
    // alike replaces it. A null one leaves the sign as it was.
    if (const QChar known = lookAlike(sign, font); !known.isNull())
        sign = known;
    if (QString("\u25A0\u25AA\u25FC").contains(sign))
        return "square";
    if (QString("\u25CB\u25E6").contains(sign))
        return "circle";
    // What a private-use character looks like is known to its font alone, so one that is still
    // here by now becomes a disc.
    const bool isDisc = QString("\u2022\u25CF\u00B7").contains(sign) || sign.category() == QChar::Other_PrivateUse;
    // Other signs become a quoted string with a space behind, so that an en dash gives "– ". A
    // quote or a backslash would end or change that string, and unprintable ones show nothing, so
    // these are discs too.
    return isDisc || !sign.isPrint() || sign == '"' || sign == '\\' ? QStringLiteral("disc") : '"' + QString(sign) + " \"";
}

/// What stands before the items of a level without numbers, as CSS calls it: words such as "Note:", or nothing.
QString labelWithoutNumber(const VyXmlElement &level)
{
    // A prefix "(" and a suffix ")" give "() ". Quotes and backslashes go, as the result is put in
    // quotes itself, and a label of nothing but spaces counts as none.
    QString text = level.attributeNS(VyXmlNS::style, "num-prefix") + level.attributeNS(VyXmlNS::style, "num-suffix");
    text = text.remove('"').remove('\\').trimmed();
    return text.isEmpty() ? QStringLiteral("none") : '"' + text + " \"";
}

// Formats that aren't in the table count as decimal, while an empty one gives an empty string.
// collectListStyle() tells by that emptiness that a level has no numbers.
QString listStyleType(const QString &numberFormat)
{
    for (const auto &format : numberFormats) {
        if (numberFormat == format[0])
            return format[1];
    }
    return numberFormat.isEmpty() ? QString() : QStringLiteral("decimal");
}

/// Browsers give paragraphs, headings and items a look of their own, which documents don't count on.
// clang-format off
constexpr const char *plainElements =
    "p, h1, h2, h3, h4, h5, h6, ul, ol{\nmargin-top:0;\nmargin-bottom:0;\n}\n"
    "p{\nmin-height:1.2em;\n}\n" // empty ones are a line too
    "h1, h2, h3, h4, h5, h6, th{\nfont-weight:normal;\n}\n"
    "th{\ntext-align:inherit;\n}\n"
    "td, th{\nheight:1.2em;\nvertical-align:top;\n}\n"
    "table{\nwidth:100%;\nmax-width:100%;\n}\n" // as wide as the text where nothing says how wide; screens are narrower than paper
    "li p{\nmargin-left:0 !important;\nmargin-right:0 !important;\ntext-indent:0 !important;\n}\n" // the list indents them already
    "li .item-label{\ndisplay:inline-block;\nmargin-left:-2.5em;\nmin-width:2.1em;\npadding-right:0.4em;\ntext-align:right;\n}\n"; // in the room that browsers leave
// clang-format on

/// Documents count from the usual height of a line, CSS from the size of the letters. A number
/// holds for larger letters in the line too, where a percentage would let the lines run into each other.
QString lineHeight(const QString &height)
{
    constexpr double usualHeight = 1.2;
    // Lengths and words stay as they are, and so does an empty height, which the caller then
    // drops.
    if (!height.endsWith('%'))
        return height;
    // "150%" becomes 1.5 * 1.2 = "1.8", and "100%" becomes "1.2".
    return QString::number(height.chopped(1).toDouble() / 100 * usualHeight, 'g', 3);
}

/// Capitals are as high as the first line's, and stand on the last one.
QString firstLetterOver(int lines)
{
    constexpr double usualHeight = 1.2, capitalHeight = 0.7;
    constexpr int mostLines = 9; // that documents know
    lines = qMin(lines, mostLines);
    // Three lines: from the top of the first capital to the foot of the last line it is 2 * 1.2 +
    // 0.7 = 3.1 of the usual letter size. A capital fills 0.7 of its own size, so the letter has
    // to be 3.1 / 0.7 = 4.43em.
    const double size = ((lines - 1) * usualHeight + capitalHeight) / capitalHeight;
    return QString("float:left;\nfont-size:%1em;\nline-height:%2;\npadding-right:0.05em;\n").arg(size, 0, 'g', 3).arg(lines * usualHeight / size, 0, 'g', 2);
}

/// "de-CH"; empty for text that has no language or doesn't say it.
QString languageCode(const QString &language, const QString &country)
{
    const auto isCode = [](const QString &code) { return !code.isEmpty() && code != "none" && code != "zxx"; };
    // A country alone says nothing: without a language the result is empty, and "de" with the
    // country "none" is just "de".
    return !isCode(language) ? QString() : (isCode(country) ? language + '-' + country : language);
}

// cssClassName() never yields a percent sign, so this key can't meet that of a named style in
// m_styles.
QString defaultStyleName(const QString &family)
{
    return "default%" + family;
}

/// Whether the value ends where it seems to: one that doesn't takes all styles behind it along.
bool isCssValue(const QString &value)
{
    // The quote that is open at the moment, or null outside of strings. Within double quotes a
    // single one is a plain letter, and the other way round.
    QChar quote;
    for (const QChar letter : value) {
        // A backslash or a line break is refused even within quotes, while semicolons and braces
        // are refused only outside of them: "a;b" in quotes passes, a;b without them doesn't.
        if (letter == '\\' || letter == '\n' || (quote.isNull() && QString(";{}").contains(letter)))
            return false;
        if (letter == quote)
            quote = QChar();
        else if (quote.isNull() && (letter == '"' || letter == '\''))
            quote = letter;
    }
    // A quote that is still open would swallow the rules that follow.
    return quote.isNull();
}

/// Names that are quoted, or several of them, are CSS already.
QString quotedFamily(const QString &family)
{
    // An empty name stays empty instead of turning into a pair of quotes, so that no font-family
    // is set for it.
    const bool isCss = family.isEmpty() || family.contains('\'') || family.contains('"') || family.contains(',');
    return isCss ? family : '"' + family + '"';
}
}

// Fills the maps from both documents, then resolves them. Parents are looked up only in
// flattenStyles(), so a style may be read before the one that it inherits from.
void BookStyles::collectStyles(const VyXmlDocument &contentXml, const VyXmlDocument &stylesXml)
{
    const VyXmlElement content = contentXml.documentElement();
    const VyXmlElement styles = stylesXml.documentElement();
    // Fonts come before the styles, because collectProperties() looks them up while it reads.
    // Those of the content come second and replace fonts of the same name.
    collectFonts(VyXml::namedItemNS(styles, VyXmlNS::office, "font-face-decls"));
    collectFonts(VyXml::namedItemNS(content, VyXmlNS::office, "font-face-decls"));
    // Where both sets have a style of the same name, the common one is read later and replaces the
    // automatic one.
    collectStyleSet(VyXml::namedItemNS(content, VyXmlNS::office, "automatic-styles"));
    collectStyleSet(VyXml::namedItemNS(styles, VyXmlNS::office, "styles"));
    // Has to come before flattenStyles(), which needs the direction of the page to choose fonts
    // and to turn margins.
    readFirstPage(content, styles);
    flattenStyles();
}

/// The pages that the document starts with tell which way most text goes, and how much room it has.
void BookStyles::readFirstPage(const VyXmlElement &content, const VyXmlElement &styles)
{
    // The first child whose style attribute has that value, or a null element if there is none.
    const auto childWith = [](const VyXmlElement &parent, const char *attribute, const QString &value) {
        VyXmlElement child = parent.firstChildElement();
        while (!child.isNull() && child.attributeNS(VyXmlNS::style, attribute) != value)
            child = child.nextSiblingElement();
        return child;
    };
    // The first automatic style that names a master page is taken for the start of the text.
    // "Standard" is used where no style names one.
    VyXmlElement start = VyXml::namedItemNS(content, VyXmlNS::office, "automatic-styles").firstChildElement();
    while (!start.isNull() && start.attributeNS(VyXmlNS::style, "master-page-name").isEmpty())
        start = start.nextSiblingElement();
    const VyXmlElement masterPage = childWith(VyXml::namedItemNS(styles, VyXmlNS::office, "master-styles"), "name",
                                              start.attributeNS(VyXmlNS::style, "master-page-name", "Standard"));
    // The layout of a page is among the automatic styles of the styles document, not among those
    // of the content.
    const VyXmlElement layout = childWith(VyXml::namedItemNS(styles, VyXmlNS::office, "automatic-styles"), "name",
                                          masterPage.attributeNS(VyXmlNS::style, "page-layout-name"));
    const VyXmlElement page = layout.firstChildElement();
    m_isRightToLeft = page.attributeNS(VyXmlNS::style, "writing-mode").startsWith("rl");
    const double width = VyUnit::parseValue(page.attributeNS(VyXmlNS::fo, "page-width"));
    // The margin for all sides counts only where a side has none of its own.
    const QString margin = page.attributeNS(VyXmlNS::fo, "margin");
    const double left = VyUnit::parseValue(page.attributeNS(VyXmlNS::fo, "margin-left", margin));
    const double right = VyUnit::parseValue(page.attributeNS(VyXmlNS::fo, "margin-right", margin));
    // Without a usable page size the members keep what they had. A page 595pt wide with margins of
    // 57pt leaves 481pt for the text.
    if (width > left + right) {
        m_leftMargin = left;
        m_textWidth = width - left - right;
    }
}

void BookStyles::collectFonts(const VyXmlElement &declarations)
{
    for (VyXmlElement font = declarations.firstChildElement(); !font.isNull(); font = font.nextSiblingElement())
        m_fonts.insert(font.attributeNS(VyXmlNS::style, "name"), font.attributeNS(VyXmlNS::svg, "font-family"));
}

// Sorts the children by kind and skips those that are neither styles nor lists. Only children of
// office:styles count as common, which decides about their commonName.
void BookStyles::collectStyleSet(const VyXmlElement &styles)
{
    for (VyXmlElement style = styles.firstChildElement(); !style.isNull(); style = style.nextSiblingElement()) {
        if (style.localName() == "style" || style.localName() == "default-style")
            collectStyle(style, styles.is(VyXmlNS::office, "styles"));
        else if (style.is(VyXmlNS::text, "list-style") || style.is(VyXmlNS::text, "outline-style"))
            collectListStyle(style);
    }
}

void BookStyles::collectStyle(const VyXmlElement &element, bool isCommon)
{
    StyleInfo info;
    info.family = element.attributeAnyNS("family");
    info.isDefaultStyle = element.localName() == "default-style";
    // Brought into the form of the keys of m_styles, so that flatten() can follow it without
    // converting.
    info.parentName = cssClassName(element.attributeAnyNS("parent-style-name"));
    // An automatic style goes by the name of its parent. This has to be read before the default
    // steps in as parent below, or that would show up as a common name.
    info.commonName = isCommon ? cssClassName(element.attributeAnyNS("name")) : info.parentName;
    const bool isPartOfParagraph = info.family == "text"; // which knows better than a default for all text
    if (info.parentName.isEmpty() && !info.isDefaultStyle && !isPartOfParagraph)
        info.parentName = defaultStyleName(info.family);
    // Set before the parts are read, so that a size in the style's own attributes replaces these.
    if (info.family == "graphic")
        info.properties = {{"max-height", "99%"}, {"max-width", "99%"}, {"height", "auto"}, {"width", "auto"}};

    // Without the attribute, or with one that is no number, the level stays as StyleInfo sets it
    // up.
    bool isNumber = false;
    const int outlineLevel = element.attributeAnyNS("default-outline-level").toInt(&isNumber);
    if (isNumber)
        info.defaultOutlineLevel = outlineLevel;

    // An attribute that is there but empty differs from a missing one: it takes the style out of
    // the list of its parent, so it is kept as "none". A missing one lets the parent's list
    // through.
    if (element.hasAttributeNS(VyXmlNS::style, "list-style-name")) {
        const QString list = element.attributeNS(VyXmlNS::style, "list-style-name");
        info.properties.insert(listOfStyle, list.isEmpty() ? QStringLiteral("none") : list);
    }
    for (VyXmlElement part = element.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        // Each part gets a map of its own, so that the background of the letters can be renamed
        // before it would replace that of the paragraph. For the same property, later parts win
        // over earlier ones.
        QMap<QString, QString> properties;
        collectProperties(part, properties);
        if (part.is(VyXmlNS::style, "section-properties"))
            info.backgroundImage = VyXml::namedItemNS(part, VyXmlNS::style, "background-image");
        if (part.is(VyXmlNS::style, "text-properties") && !isPartOfParagraph && properties.contains("background-color"))
            properties.insert(textBackground, properties.take("background-color"));
        for (auto property = properties.cbegin(); property != properties.cend(); ++property)
            info.properties.insert(property.key(), property.value());
    }
    // Default styles are filed under their family, where the parentName set above finds them. A
    // second style with the same key replaces the first.
    m_styles.insert(info.isDefaultStyle ? defaultStyleName(info.family) : cssClassName(element.attributeAnyNS("name")),
                    info);
}

void BookStyles::collectListStyle(const VyXmlElement &element)
{
    const bool isOutline = element.is(VyXmlNS::text, "outline-style");
    // The numbering of headings is kept under the empty name, so listLevel() finds it when asked
    // for a list without a name.
    QMap<int, ListLevel> &levels = m_listLevels[isOutline ? QString() : element.attributeNS(VyXmlNS::style, "name")];
    for (VyXmlElement level = element.firstChildElement(); !level.isNull(); level = level.nextSiblingElement()) {
        ListLevel info;
        if (level.is(VyXmlNS::text, "list-level-style-bullet")) {
            info.bullet = bulletType(level);
        } else {
            info.numbers = listStyleType(level.attributeNS(VyXmlNS::style, "num-format"));
            if (info.numbers.isEmpty() && isOutline)
                continue; // lists without a style of their own have bullets
            // No number format, but perhaps words: the level gets a label in place of a bullet,
            // and its other details are read all the same.
            if (info.numbers.isEmpty())
                info.bullet = labelWithoutNumber(level);
            // Counts from 1 where nothing is said.
            info.start = level.attributeNS(VyXmlNS::text, "start-value", "1").toUInt();
            info.label = level.attributeAnyNS("num-list-format");
            info.prefix = level.attributeNS(VyXmlNS::style, "num-prefix");
            info.suffix = level.attributeNS(VyXmlNS::style, "num-suffix");
            // In a label each level stands between two percent signs: "%1%.%2%" has four, so two
            // levels are shown. Without a label the attribute counts, with at least one level.
            info.shownLevels = info.label.isEmpty() ? qMax(1, level.attributeNS(VyXmlNS::text, "display-levels").toInt())
                                                    : info.label.count('%') / 2;
        }
        levels.insert(level.attributeNS(VyXmlNS::text, "level").toInt(), info);
    }
}

void BookStyles::collectProperties(const VyXmlElement &element, QMap<QString, QString> &properties) const
{
    // Drops what is empty or would break the style sheet. A property left out this way isn't an
    // empty one: flatten() fills it in from the parent. Later calls replace earlier values, so the
    // special cases come after the general ones.
    const auto set = [&properties](const char *name, const QString &value) {
        if (!value.isEmpty() && isCssValue(value))
            properties.insert(name, value);
    };
    set("font-family", quotedFamily(fontFamily(element)));
    for (const char *name : sharedProperties)
        set(name, element.attributeAnyNS(name));
    // Looks only at what this element says itself, as nothing is inherited yet.
    for (const char *side : {"margin-left", "margin-right"}) {
        if (!properties.value(side).startsWith('-'))
            continue;
        const double indent = VyUnit::parseValue(properties.value("text-indent")), margin = VyUnit::parseValue(properties.value(side));
        // The first line keeps its place on the page: a margin of -20pt with an indent of 50pt
        // becomes an indent of 30pt with no margin. If it would begin outside, it begins at 0.
        if (side == QLatin1String("margin-left") && indent > 0)
            properties.insert("text-indent", QString::number(qMax(0.0, indent + margin)) + "pt");
        properties.insert(side, "0"); // paper has room there, a screen cuts the text off
    }
    // Some are kept as they are until it is known what a style inherits.
    for (const auto &line : textLines)
        set(line[0], element.attributeAnyNS(line[0]));
    for (const auto &look : complexText)
        set(look[0], element.attributeAnyNS(look[0]));
    set("line-height", lineHeight(element.attributeAnyNS("line-height")));
    // Comes after the shared properties, because it scales the font size found there and replaces
    // their vertical-align.
    collectTextPosition(element.attributeNS(VyXmlNS::style, "text-position"), properties);
    // A relative width, if there is one, replaces the absolute one from above and so goes along
    // with the width of the screen.
    if (element.is(VyXmlNS::style, "table-properties"))
        set("width", element.attributeNS(VyXmlNS::style, "rel-width"));
    if (element.is(VyXmlNS::style, "table-row-properties")) // room to sign, or to fill in
        set("height", element.attributeNS(VyXmlNS::style, "min-row-height", element.attributeNS(VyXmlNS::style, "row-height")));
    if (element.is(VyXmlNS::style, "table-column-properties"))
        set("width", element.attributeNS(VyXmlNS::style, "column-width", element.attributeNS(VyXmlNS::style, "rel-column-width").remove('*')));
    // These aren't CSS. flattenStyles() takes each of them out again, and a name added here needs
    // the same there, or buildCss() writes it into the style sheet.
    for (const char *name : {closeness, tabDistance, sideOfPicture, originOfPicture, wrapOfPicture, clipOfPicture, mirrorOfPicture, colorsOfPicture})
        set(name, element.attributeAnyNS(name));
    for (const char *name : outlineOfShape)
        set(name, element.attributeAnyNS(name));
    // Goes round set(), as the stops are joined by semicolons, which isCssValue() refuses.
    collectTabStops(element, properties);
    // Letters without a number of lines count as one line, for which buildCss() writes no rule.
    // The value is still set, so it hides a larger one of the parent.
    if (const VyXmlElement letters = VyXml::namedItemNS(element, VyXmlNS::style, "drop-cap"); !letters.isNull())
        set(dropCap, letters.attributeNS(VyXmlNS::style, "lines", "1"));
    for (const auto &name : languagesOfStyle)
        set(name.language, languageCode(element.attributeAnyNS(name.language), element.attributeAnyNS(name.country)));
    for (const auto &translation : translations) {
        if (element.attributeAnyNS(translation.attribute) == translation.value)
            set(translation.property, translation.cssValue);
    }
}

// Empty for no leader. Solid and dotted are called the same in CSS, and the other styles become
// dashed.
static QString leaderOf(const VyXmlElement &tabStop)
{
    const QString style = tabStop.attributeNS(VyXmlNS::style, "leader-style", "none");
    if (style == "none")
        return QString();
    return style == "solid" || style == "dotted" ? style : QStringLiteral("dashed");
}

/// Those of the style replace those of its parent, all or none.
void BookStyles::collectTabStops(const VyXmlElement &element, QMap<QString, QString> &properties)
{
    const VyXmlElement stops = VyXml::namedItemNS(element, VyXmlNS::style, "tab-stops");
    // No element means that the style says nothing about tab stops, and those of the parent stay.
    if (stops.isNull())
        return;
    QStringList all;
    // Packs each stop as position, type and leader with spaces between, such as "2cm right
    // dotted", for readTabStops() to take apart. A change of the order has to be made in both.
    for (VyXmlElement stop = stops.firstChildElement(); !stop.isNull(); stop = stop.nextSiblingElement())
        all.append(stop.attributeNS(VyXmlNS::style, "position") + ' ' + stop.attributeNS(VyXmlNS::style, "type", "left") + ' ' + leaderOf(stop));
    // Inserted even if there are no stops: an empty list is a value too and keeps flatten() from
    // handing down those of the parent.
    properties.insert(tabStops, all.join(';'));
}

QVector<TabStop> BookStyles::readTabStops(const QString &stops)
{
    QVector<TabStop> result;
    for (const QString &stop : stops.split(';', Qt::SkipEmptyParts)) {
        const QString kind = stop.section(' ', 1, 1);
        // Text goes behind a left stop and around a centred one. Other types, "right" among them,
        // have it end there. The leader is empty if the stop had none.
        result.append({VyUnit::parseValue(stop.section(' ', 0, 0)),
                       kind == "left" ? TabStop::TextBehind : (kind == "center" ? TabStop::TextAround : TabStop::TextBefore),
                       stop.section(' ', 2)});
    }
    // Documents may list the stops in any order; here they go up by position.
    std::sort(result.begin(), result.end(), [](const TabStop &a, const TabStop &b) { return a.position < b.position; });
    return result;
}

/// Of "super 58%" or "-20% 100%": where letters stand, and how large they are there.
void BookStyles::collectTextPosition(const QString &position, QMap<QString, QString> &properties)
{
    if (position.isEmpty())
        return;
    const QString offset = position.section(' ', 0, 0);
    const QString scale = position.section(' ', 1, 1);
    // Any negative offset counts as "sub" and the others as "super", since how far the letters are
    // moved isn't kept. Only "0%" means the line itself.
    const bool isLowered = offset == "sub" || offset.startsWith('-');
    const bool isOnLine = offset == "0%";
    properties.insert("vertical-align", isOnLine ? "baseline" : (isLowered ? "sub" : "super"));
    // Letters on the line keep their size, and so do those without a percentage, as in "super"
    // alone.
    if (isOnLine || !scale.endsWith('%'))
        return;
    // With a size of 12pt, "super 58%" gives 6.96pt. Without a size in the same element the
    // percentage itself is kept, which CSS counts from the surrounding text.
    const double size = VyUnit::parseValue(properties.value("font-size"));
    properties.insert("font-size", size > 0 ? QString::number(size * scale.chopped(1).toDouble() / 100) + "pt" : scale);
}

// A family named in the element wins over a font that is declared elsewhere. An undeclared font
// gives an empty name.
QString BookStyles::fontFamily(const VyXmlElement &element) const
{
    const QString family = element.attributeAnyNS("font-family");
    return family.isEmpty() ? m_fonts.value(element.attributeNS(VyXmlNS::style, "font-name")) : family;
}

void BookStyles::flattenStyles()
{
    // Programs set the default to the language of whoever wrote; what the document says of itself counts more.
    if (const auto defaults = m_styles.find(defaultStyleName("paragraph")); defaults != m_styles.end()) {
        // Taken out before anything is flattened, or paragraph styles would have inherited it by
        // then.
        for (int script = 0; script < int(std::size(languagesOfStyle)); ++script)
            m_defaultLanguages[script] = defaults->properties.take(languagesOfStyle[script].language);
    }

    QSet<QString> flattened;
    // A copy of the keys, as flatten() writes to m_styles while they are gone through.
    const QList<QString> names = m_styles.keys();
    for (const QString &name : names)
        flatten(name, flattened);
    // A loop of its own, after all styles are flattened: what is taken out here would otherwise be
    // missing for the styles that still have to inherit it.
    for (StyleInfo &style : m_styles) {
        joinTextLines(style.properties);
        chooseScript(style);
        turnMargins(style);
        takeOutline(style);
        style.isInNoList = style.properties.take(listOfStyle) == "none";
        for (int script = 0; script < int(std::size(languagesOfStyle)); ++script)
            style.languages[script] = style.properties.take(languagesOfStyle[script].language);
        style.isClose = style.properties.take(closeness) == "true";
        style.tabStops = readTabStops(style.properties.take(tabStops));
        style.dropCap = style.properties.take(dropCap).toInt();
        style.tabDistance = VyUnit::parseValue(style.properties.take(tabDistance));
        // Where tabs count from the page, the paragraph's margin is taken off: a margin of 36pt
        // puts the origin at -36. It is read after turnMargins(), so it is the margin on the left
        // of the screen.
        style.tabOrigin = m_countsTabsFromPage ? -VyUnit::parseValue(style.properties.value("margin-left")) : 0;
        style.side = style.properties.take(sideOfPicture);
        style.isOnPage = style.properties.take(originOfPicture) == "page";
        style.wrap = style.properties.take(wrapOfPicture);
        style.look = PictureLook::read(style.properties.take(clipOfPicture), style.properties.take(mirrorOfPicture), style.properties.take(colorsOfPicture));
        setReadableColor(style);
        // "transparent" has to last until here, so that a style can undo the background of its
        // parent. From now on empty means none.
        style.textBackground = style.properties.take(textBackground);
        if (style.textBackground == "transparent")
            style.textBackground.clear();
    }
}

/// Letters without a colour of their own go by what is behind them.
void BookStyles::setReadableColor(StyleInfo &style)
{
    const QColor background(style.properties.value("background-color"));
    // A colour that is set, inherited ones included, stays. The same goes for a background that is
    // missing, unreadable or fully transparent.
    if (!background.isValid() || background.alpha() == 0 || style.properties.contains("color"))
        return;
    const QColor color = VyOdfGraphicStyles::readableColor(background);
    if (style.family != "text" || color == Qt::white) // light ones may have that of their paragraph
        style.properties.insert("color", color.name());
}

// The direction of the style counts first, then that of the page; a null style has the page's. The
// answer holds only after readFirstPage() and once the style has inherited its properties.
bool BookStyles::isRightToLeft(const StyleInfo *style) const
{
    const QString usual = m_isRightToLeft ? QStringLiteral("rtl") : QStringLiteral("ltr");
    return (style ? style->properties.value("direction", usual) : usual) == "rtl";
}

void BookStyles::chooseScript(StyleInfo &style) const
{
    for (const auto &look : complexText) {
        // Taken out in either direction, as CSS doesn't know these names. Only text from right to
        // left uses the value: with a font-size of 12pt and a font-size-complex of 14pt it gets
        // 14pt.
        const QString value = style.properties.take(look[0]);
        if (isRightToLeft(&style) && !value.isEmpty())
            style.properties.insert(look[1], value);
    }
}

/// Documents call the margin where the lines of a paragraph begin the left one.
void BookStyles::turnMargins(StyleInfo &style) const
{
    if (style.family != "paragraph" || !isRightToLeft(&style))
        return;
    // Both are taken out before either is put back, or one would overwrite the other. A margin of
    // 36pt on the left alone ends up on the right alone.
    const QString atStart = style.properties.take("margin-left"), atEnd = style.properties.take("margin-right");
    if (!atStart.isEmpty())
        style.properties.insert("margin-right", atStart);
    if (!atEnd.isEmpty())
        style.properties.insert("margin-left", atEnd);
}

void BookStyles::takeOutline(StyleInfo &style)
{
    // Takes the values out even where no outline comes of them, so that none of them reaches the
    // style sheet.
    const auto take = [&style](const char *name) { return style.properties.take(name); };
    const QString stroke = take("stroke"), width = take("stroke-width"), color = take("stroke-color");
    const QString fill = take("fill"), filling = take("fill-color");
    QStringList outline;
    // A stroke that isn't mentioned counts as drawn if it has a colour. Lines thinner than 1pt
    // become 1pt, and dashed ones become solid.
    if (stroke != "none" && !color.isEmpty())
        outline.append("border: " + QString::number(qMax(1.0, VyUnit::parseValue(width))) + "pt solid " + color);
    // Only plain fills are carried over. The colour of the letters is set along with the
    // background, so that they can be read on it.
    if ((fill.isEmpty() || fill == "solid") && !filling.isEmpty())
        outline.append("background-color: " + filling + "; color: " + VyOdfGraphicStyles::readableColor(filling).name());
    style.outline = outline.join("; ");
}

void BookStyles::joinTextLines(QMap<QString, QString> &properties)
{
    QStringList lines;
    // Tells "none" from silence. A style that says "none" for its lines has to write it, while one
    // that says nothing keeps the text-decoration it may have from elsewhere.
    bool isSaid = false;
    for (const auto &line : textLines) {
        const QString style = properties.take(line[0]);
        isSaid |= !style.isEmpty();
        if (!style.isEmpty() && style != "none")
            lines.append(line[1]);
    }
    // Underlined and struck through together give "underline line-through". Whether a line is
    // dotted, wavy or double is lost.
    if (isSaid)
        properties.insert("text-decoration", lines.isEmpty() ? QStringLiteral("none") : lines.join(' '));
}

/// Goes up to the first ancestor that is done or unknown, then hands the properties down from there.
void BookStyles::flatten(const QString &className, QSet<QString> &flattened)
{
    QStringList line;
    for (QString name = className; m_styles.contains(name) && !flattened.contains(name);
         name = m_styles[name].parentName) {
        // Goes from the style upwards, so the topmost ancestor is last in the list and is the
        // first to be taken off below.
        line.append(name);
        flattened.insert(name); // a line that bites its tail ends here
    }
    while (!line.isEmpty()) {
        StyleInfo &style = m_styles[line.takeLast()];
        // A copy, since the map of the style is written to while this one is read. An unknown
        // parent gives an empty map, and nothing is inherited.
        const QMap<QString, QString> inherited = m_styles.value(style.parentName).properties;
        for (auto property = inherited.begin(); property != inherited.end(); ++property) {
            // The style's own value wins. What the parent has is complete by now, with all that it
            // inherited itself.
            if (!style.properties.contains(property.key()))
                style.properties.insert(property.key(), property.value());
        }
    }
}

// Takes the name as the document has it. The pointer leads into m_styles and is null for unknown
// names; default styles can't be found this way, as their keys hold a percent sign.
const StyleInfo *BookStyles::find(const QString &styleName) const
{
    const auto style = m_styles.find(cssClassName(styleName));
    return style == m_styles.end() ? nullptr : &style.value();
}

// Writes out what collectStyles() has left in the properties of each style, without checking the
// names again. Properties that aren't CSS have to be gone by now.
QByteArray BookStyles::buildCss() const
{
    QString css = plainElements;
    if (m_isRightToLeft)
        css += "body{\ndirection:rtl;\n}\n";
    for (auto style = m_styles.begin(); style != m_styles.end(); ++style) {
        if (style->isDefaultStyle)
            continue; // every style has its properties already
        css += '.' + style.key() + "{\n";
        for (auto property = style->properties.begin(); property != style->properties.end(); ++property)
            css += property.key() + ':' + property.value() + ";\n";
        css += "}\n";
        // One line is the usual first letter, so the rule starts at two.
        if (style->dropCap > 1)
            css += '.' + style.key() + ":first-letter{\n" + firstLetterOver(style->dropCap) + "}\n";
    }
    return css.toUtf8();
}

// Takes the name as the document has it, not as a class. An unknown list or level gives a
// ListLevel as it is set up at first, and adds nothing to the map.
ListLevel BookStyles::listLevel(const QString &listStyleName, int level) const
{
    return m_listLevels.value(listStyleName).value(level);
}

// Keeps ASCII letters, digits and underscores and puts "_sc_" for each other character: "Heading
// 1" becomes "Heading_sc_1", and "1a" becomes "_sc_1a". An empty name stays empty, by which
// collectStyle() sees that a style has no parent. Keys and lookups in m_styles both go through
// here.
QString BookStyles::cssClassName(const QString &styleName)
{
    QString name;
    for (const QChar letter : styleName) {
        const ushort code = letter.unicode();
        const bool isDigit = code >= '0' && code <= '9';
        const bool isPlain = isDigit || (code >= 'a' && code <= 'z') || (code >= 'A' && code <= 'Z') || code == '_';
        if (!isPlain || (isDigit && name.isEmpty())) // no class starts with a digit
            name += "_sc_";
        if (isPlain)
            name += letter;
    }
    return name;
}
