// SPDX-License-Identifier: LGPL-2.0-or-later
#include "BookStyles.h"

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

/// Lines through and around text; CSS has room for one, the last wins.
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
    const char *attribute;
    const char *value;
    const char *property;
    const char *cssValue;
} translations[] = {
    {"writing-mode", "lr-tb", "direction", "ltr"},
    {"writing-mode", "lr", "direction", "ltr"},
    {"writing-mode", "rl-tb", "direction", "rtl"},
    {"writing-mode", "rl", "direction", "rtl"},
    {"display", "none", "visibility", "hidden"},
    {"display", "true", "visibility", "visible"},
    {"align", "left", "margin-right", "auto"}, // of tables
    {"align", "center", "margin-left", "auto"},
    {"align", "center", "margin-right", "auto"},
    {"align", "right", "margin-left", "auto"},
    {"horizontal-pos", "right", "float", "right"},
    {"horizontal-pos", "right", "margin", "5px 0 5px 15px"},
    {"horizontal-pos", "from-left", "float", "right"},
    {"horizontal-pos", "from-left", "margin", "5px 0 5px 15px"},
    {"horizontal-pos", "left", "display", "inline"},
    {"horizontal-pos", "left", "float", "left"},
    {"horizontal-pos", "left", "margin", "5px 15px 5px 0"},
    {"horizontal-pos", "center", "display", "block"},
    {"horizontal-pos", "center", "margin", "5px auto"},
    {"wrap", "left", "float", "right"}, // says where the text stands
    {"wrap", "left", "margin", "5px 0 5px 15px"},
    {"wrap", "right", "float", "left"},
    {"wrap", "right", "margin", "5px 15px 5px 0"},
    {"wrap", "none", "float", "none"}, // wherever the picture is, no text stands beside it
};

// These stand among the properties until it is known what a style inherits.
constexpr const char *listOfStyle = "list-style-name";
constexpr const char *languageOfStyle = "language";
constexpr const char *textBackground = "text-background";

constexpr const char *numberFormats[][2] = {
    {"1", "decimal"},
    {"i", "lower-roman"},
    {"I", "upper-roman"},
    {"a", "lower-alpha"},
    {"A", "upper-alpha"},
};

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
    "li p{\nmargin-left:0 !important;\nmargin-right:0 !important;\ntext-indent:0 !important;\n}\n"; // the list indents them already
// clang-format on

/// Documents count from the usual height of a line, CSS from the size of the letters. A number
/// holds for larger letters in the line too, where a percentage would let the lines run into each other.
QString lineHeight(const QString &height)
{
    constexpr double usualHeight = 1.2;
    if (!height.endsWith('%'))
        return height;
    return QString::number(height.chopped(1).toDouble() / 100 * usualHeight, 'g', 3);
}

QString defaultStyleName(const QString &family)
{
    return "default%" + family;
}

/// Whether the value ends where it seems to: one that doesn't takes all styles behind it along.
bool isCssValue(const QString &value)
{
    QChar quote;
    for (const QChar letter : value) {
        if (letter == '\\' || letter == '\n' || (quote.isNull() && QString(";{}").contains(letter)))
            return false;
        if (letter == quote)
            quote = QChar();
        else if (quote.isNull() && (letter == '"' || letter == '\''))
            quote = letter;
    }
    return quote.isNull();
}

/// Names that are quoted, or several of them, are CSS already.
QString quotedFamily(const QString &family)
{
    const bool isCss = family.isEmpty() || family.contains('\'') || family.contains('"') || family.contains(',');
    return isCss ? family : '"' + family + '"';
}
}

void BookStyles::collectStyles(const VyXmlDocument &contentXml, const VyXmlDocument &stylesXml)
{
    const VyXmlElement content = contentXml.documentElement();
    const VyXmlElement styles = stylesXml.documentElement();
    collectFonts(VyXml::namedItemNS(styles, VyXmlNS::office, "font-face-decls"));
    collectFonts(VyXml::namedItemNS(content, VyXmlNS::office, "font-face-decls"));
    collectStyleSet(VyXml::namedItemNS(content, VyXmlNS::office, "automatic-styles"));
    collectStyleSet(VyXml::namedItemNS(styles, VyXmlNS::office, "styles"));
    m_isRightToLeft = startsRightToLeft(content, styles);
    flattenStyles();
}

/// Whether the pages go that way that the document starts with; most text goes the way of its page.
bool BookStyles::startsRightToLeft(const VyXmlElement &content, const VyXmlElement &styles)
{
    const auto childWith = [](const VyXmlElement &parent, const char *attribute, const QString &value) {
        VyXmlElement child = parent.firstChildElement();
        while (!child.isNull() && child.attributeNS(VyXmlNS::style, attribute) != value)
            child = child.nextSiblingElement();
        return child;
    };
    VyXmlElement start = VyXml::namedItemNS(content, VyXmlNS::office, "automatic-styles").firstChildElement();
    while (!start.isNull() && start.attributeNS(VyXmlNS::style, "master-page-name").isEmpty())
        start = start.nextSiblingElement();
    const VyXmlElement masterPage = childWith(VyXml::namedItemNS(styles, VyXmlNS::office, "master-styles"), "name",
                                              start.attributeNS(VyXmlNS::style, "master-page-name", "Standard"));
    const VyXmlElement layout = childWith(VyXml::namedItemNS(styles, VyXmlNS::office, "automatic-styles"), "name",
                                          masterPage.attributeNS(VyXmlNS::style, "page-layout-name"));
    return layout.firstChildElement().attributeNS(VyXmlNS::style, "writing-mode").startsWith("rl");
}

void BookStyles::collectFonts(const VyXmlElement &declarations)
{
    for (VyXmlElement font = declarations.firstChildElement(); !font.isNull(); font = font.nextSiblingElement())
        m_fonts.insert(font.attributeNS(VyXmlNS::style, "name"), font.attributeNS(VyXmlNS::svg, "font-family"));
}

void BookStyles::collectStyleSet(const VyXmlElement &styles)
{
    for (VyXmlElement style = styles.firstChildElement(); !style.isNull(); style = style.nextSiblingElement()) {
        if (style.localName() == "style" || style.localName() == "default-style")
            collectStyle(style);
        else if (style.is(VyXmlNS::text, "list-style") || style.is(VyXmlNS::text, "outline-style"))
            collectListStyle(style);
    }
}

void BookStyles::collectStyle(const VyXmlElement &element)
{
    StyleInfo info;
    info.family = element.attributeAnyNS("family");
    info.isDefaultStyle = element.localName() == "default-style";
    info.parentName = cssClassName(element.attributeAnyNS("parent-style-name"));
    const bool isPartOfParagraph = info.family == "text"; // which knows better than a default for all text
    if (info.parentName.isEmpty() && !info.isDefaultStyle && !isPartOfParagraph)
        info.parentName = defaultStyleName(info.family);
    if (info.family == "graphic")
        info.properties = {{"max-height", "99%"}, {"max-width", "99%"}, {"height", "auto"}, {"width", "auto"}};

    bool isNumber = false;
    const int outlineLevel = element.attributeAnyNS("default-outline-level").toInt(&isNumber);
    if (isNumber)
        info.defaultOutlineLevel = outlineLevel;

    if (element.hasAttributeNS(VyXmlNS::style, "list-style-name")) {
        const QString list = element.attributeNS(VyXmlNS::style, "list-style-name");
        info.properties.insert(listOfStyle, list.isEmpty() ? QStringLiteral("none") : list);
    }
    for (VyXmlElement part = element.firstChildElement(); !part.isNull(); part = part.nextSiblingElement()) {
        QMap<QString, QString> properties;
        collectProperties(part, properties);
        if (part.is(VyXmlNS::style, "text-properties") && !isPartOfParagraph && properties.contains("background-color"))
            properties.insert(textBackground, properties.take("background-color"));
        for (auto property = properties.cbegin(); property != properties.cend(); ++property)
            info.properties.insert(property.key(), property.value());
    }
    m_styles.insert(info.isDefaultStyle ? defaultStyleName(info.family) : cssClassName(element.attributeAnyNS("name")),
                    info);
}

void BookStyles::collectListStyle(const VyXmlElement &element)
{
    const bool isOutline = element.is(VyXmlNS::text, "outline-style");
    QMap<int, ListLevel> &levels = m_numberedLevels[isOutline ? QString() : element.attributeNS(VyXmlNS::style, "name")];
    for (VyXmlElement level = element.firstChildElement(); !level.isNull(); level = level.nextSiblingElement()) {
        const QString type = listStyleType(level.attributeNS(VyXmlNS::style, "num-format"));
        if (level.is(VyXmlNS::text, "list-level-style-bullet") || type.isEmpty())
            continue;
        const QString label = level.attributeAnyNS("num-list-format");
        const int shownLevels = qMax(1, level.attributeNS(VyXmlNS::text, "display-levels").toInt());
        levels.insert(level.attributeNS(VyXmlNS::text, "level").toInt(),
                      {type, level.attributeNS(VyXmlNS::text, "start-value", "1").toUInt(),
                       label, level.attributeNS(VyXmlNS::style, "num-prefix"), level.attributeNS(VyXmlNS::style, "num-suffix"),
                       label.isEmpty() ? shownLevels : label.count('%') / 2});
    }
}

void BookStyles::collectProperties(const VyXmlElement &element, QMap<QString, QString> &properties) const
{
    const auto set = [&properties](const char *name, const QString &value) {
        if (!value.isEmpty() && isCssValue(value))
            properties.insert(name, value);
    };
    set("font-family", quotedFamily(fontFamily(element)));
    for (const char *name : sharedProperties)
        set(name, element.attributeAnyNS(name));
    for (const char *side : {"margin-left", "margin-right"}) {
        if (properties.value(side).startsWith('-')) // paper has room there, a screen cuts the text off
            properties.insert(side, "0");
    }
    // Some are kept as they are until it is known what a style inherits.
    for (const auto &line : textLines)
        set(line[0], element.attributeAnyNS(line[0]));
    for (const auto &look : complexText)
        set(look[0], element.attributeAnyNS(look[0]));
    set("line-height", lineHeight(element.attributeAnyNS("line-height")));
    collectTextPosition(element.attributeNS(VyXmlNS::style, "text-position"), properties);
    if (element.is(VyXmlNS::style, "table-properties"))
        set("width", element.attributeNS(VyXmlNS::style, "rel-width"));
    if (element.is(VyXmlNS::style, "table-column-properties"))
        set("width", element.attributeNS(VyXmlNS::style, "column-width"));
    set(languageOfStyle, languageCode(element));
    for (const auto &translation : translations) {
        if (element.attributeAnyNS(translation.attribute) == translation.value)
            set(translation.property, translation.cssValue);
    }
}

/// "de-CH"; empty for text that has no language or doesn't say it.
QString BookStyles::languageCode(const VyXmlElement &element)
{
    const auto code = [&element](const char *name) {
        const QString value = element.attributeNS(VyXmlNS::fo, name);
        return value == "none" || value == "zxx" ? QString() : value;
    };
    const QString language = code("language"), country = code("country");
    return language.isEmpty() || country.isEmpty() ? language : language + '-' + country;
}

/// Of "super 58%" or "-20% 100%": where letters stand, and how large they are there.
void BookStyles::collectTextPosition(const QString &position, QMap<QString, QString> &properties)
{
    if (position.isEmpty())
        return;
    const QString offset = position.section(' ', 0, 0);
    const QString scale = position.section(' ', 1, 1);
    const bool isLowered = offset == "sub" || offset.startsWith('-');
    const bool isOnLine = offset == "0%";
    properties.insert("vertical-align", isOnLine ? "baseline" : (isLowered ? "sub" : "super"));
    if (isOnLine || !scale.endsWith('%'))
        return;
    const double size = VyUnit::parseValue(properties.value("font-size"));
    properties.insert("font-size", size > 0 ? QString::number(size * scale.chopped(1).toDouble() / 100) + "pt" : scale);
}

QString BookStyles::fontFamily(const VyXmlElement &element) const
{
    const QString family = element.attributeAnyNS("font-family");
    return family.isEmpty() ? m_fonts.value(element.attributeNS(VyXmlNS::style, "font-name")) : family;
}

void BookStyles::flattenStyles()
{
    QSet<QString> flattened;
    const QList<QString> names = m_styles.keys();
    for (const QString &name : names)
        flatten(name, flattened);
    for (StyleInfo &style : m_styles) {
        joinTextLines(style.properties);
        chooseScript(style.properties);
        style.isInNoList = style.properties.take(listOfStyle) == "none";
        style.language = style.properties.take(languageOfStyle);
        style.textBackground = style.properties.take(textBackground);
        if (style.textBackground == "transparent")
            style.textBackground.clear();
    }
    m_language = m_styles.value(defaultStyleName("paragraph")).language;
}

void BookStyles::chooseScript(QMap<QString, QString> &properties) const
{
    const bool isRightToLeft = properties.value("direction", m_isRightToLeft ? "rtl" : "ltr") == "rtl";
    for (const auto &look : complexText) {
        const QString value = properties.take(look[0]);
        if (isRightToLeft && !value.isEmpty())
            properties.insert(look[1], value);
    }
}

void BookStyles::joinTextLines(QMap<QString, QString> &properties)
{
    QString decoration;
    for (const auto &line : textLines) {
        const QString style = properties.take(line[0]);
        if (!style.isEmpty() && style != "none")
            decoration = line[1];
        else if (!style.isEmpty() && decoration.isEmpty())
            decoration = "none";
    }
    if (!decoration.isEmpty())
        properties.insert("text-decoration", decoration);
}

/// Goes up to the first ancestor that is done or unknown, then hands the properties down from there.
void BookStyles::flatten(const QString &className, QSet<QString> &flattened)
{
    QStringList line;
    for (QString name = className; m_styles.contains(name) && !flattened.contains(name);
         name = m_styles[name].parentName) {
        line.append(name);
        flattened.insert(name); // a line that bites its tail ends here
    }
    while (!line.isEmpty()) {
        StyleInfo &style = m_styles[line.takeLast()];
        const QMap<QString, QString> inherited = m_styles.value(style.parentName).properties;
        for (auto property = inherited.begin(); property != inherited.end(); ++property) {
            if (!style.properties.contains(property.key()))
                style.properties.insert(property.key(), property.value());
        }
    }
}

const StyleInfo *BookStyles::find(const QString &styleName) const
{
    const auto style = m_styles.find(cssClassName(styleName));
    return style == m_styles.end() ? nullptr : &style.value();
}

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
    }
    return css.toUtf8();
}

ListLevel BookStyles::listLevel(const QString &listStyleName, int level) const
{
    return m_numberedLevels.value(listStyleName).value(level);
}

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
