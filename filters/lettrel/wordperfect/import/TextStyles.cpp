// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TextStyles.h"

// Gives out names for automatic styles and writes each style the first time its look is asked for.
// The properties, and for paragraphs the tab stops too, are joined into a key; a known key returns
// the earlier name, and a new one gets the next number and is written at once. Styles and font
// declarations grow in two separate pieces of markup, so a font can be declared while a span style
// is being made. Both pieces are to be taken when no more styles are needed.
QString TextStyles::paragraph(const Properties &properties, const QVector<Properties> &tabStops)
{
    QString key = properties.key() + "[tabs]";
    for (const Properties &tabStop : tabStops)
        key += tabStop.key() + ';';
    // The look-up inserts an empty name for a new key, and that is how a new look is recognised.
    // The entry then counts in size() already, so the first style is S0. The reference holds
    // because nothing else is inserted before the return.
    QString &name = m_paragraphNames[key];
    if (name.isEmpty()) {
        name = 'S' + QString::number(m_paragraphNames.size() - 1);
        writeParagraph(name, properties, tabStops);
    }
    return name;
}

QString TextStyles::span(const Properties &properties)
{
    QString &name = m_spanNames[properties.key()];
    if (name.isEmpty()) {
        name = "Span" + QString::number(m_spanNames.size() - 1);
        writeSpan(name, properties);
    }
    return name;
}

void TextStyles::writeParagraph(const QString &name, const Properties &properties, const QVector<Properties> &tabStops)
{
    // These three belong to the style itself, while the look goes into the paragraph properties
    // inside it.
    m_styles.start("style:style",
                   Properties{{"style:name", name}, {"style:family", "paragraph"}}.with(
                       properties.only({"style:parent-style-name", "style:master-page-name", "style:list-style-name"})));

    Properties look = properties.only({"fo:margin-left", "fo:margin-right", "fo:text-indent", "fo:margin-top",
                                       "fo:margin-bottom", "fo:line-height", "fo:break-before", "fo:text-align", "fo:text-align-last",
                                       "style:page-number"});
    // A margin of "-0.1in" becomes "0in"; one that isn't given stays away, so that the parent
    // style can still provide it.
    if (look.has("fo:margin-bottom") && look.number("fo:margin-bottom") <= 0)
        look.set("fo:margin-bottom", "0in");
    look.set("style:justify-single-word", "false");
    m_styles.start("style:paragraph-properties", look);
    if (!tabStops.isEmpty()) {
        m_styles.start("style:tab-stops");
        for (const Properties &tabStop : tabStops) {
            // Stops left of the starting point are passed over.
            if (tabStop.number("style:position") >= 0)
                m_styles.empty("style:tab-stop", tabStop);
        }
        m_styles.end();
    }
    m_styles.end();
    m_styles.end();
}

// Takes a copy, because the properties are changed below while the caller's are const.
void TextStyles::writeSpan(const QString &name, Properties properties)
{
    if (properties.has("style:font-name"))
        writeFont(properties.text("style:font-name"));
    // Has to come before the copying below, or a size of 0 would be passed on to the other
    // scripts.
    if (properties.has("fo:font-size") && properties.number("fo:font-size") <= 0)
        properties.remove("fo:font-size");

    // Other scripts look alike.
    constexpr const char *alike[][3] = {
        {"style:font-name", "style:font-name-asian", "style:font-name-complex"},
        {"fo:font-size", "style:font-size-asian", "style:font-size-complex"},
        {"fo:font-weight", "style:font-weight-asian", "style:font-weight-complex"},
        {"fo:font-style", "style:font-style-asian", "style:font-style-complex"},
    };
    // Whatever was set for the other scripts before is overwritten, but only where the first name
    // of the row is there.
    for (const auto &names : alike) {
        if (properties.has(names[0])) {
            properties.set(names[1], properties.text(names[0]));
            properties.set(names[2], properties.text(names[0]));
        }
    }
    m_styles.start("style:style", {{"style:name", name}, {"style:family", "text"}});
    m_styles.empty("style:text-properties", properties);
    m_styles.end();
}

void TextStyles::writeFont(const QString &name)
{
    // Many span styles may use the same font, but it is declared once.
    if (m_fontNames.contains(name))
        return;
    m_fontNames.insert(name);
    m_fonts.empty("style:font-face", {{"style:name", name}, {"svg:font-family", name}});
}
