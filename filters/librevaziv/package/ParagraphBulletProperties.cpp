// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ParagraphBulletProperties.h"

#include <MarkupBuffer.h>
#include <SymbolFonts.h>
#include <VyGenStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV::Utils
{
namespace
{
bool isSymbolFont(const QString &font)
{
    return font.startsWith("Symbol") || font.startsWith("Wingdings") || font.startsWith("Webdings");
}

const char *alignmentOf(const QString &word)
{
    const bool isRight = word == "right" || word == "end";
    return isRight ? "end" : (word == "center" ? "center" : "start"); // readers know no other words here
}
}

bool ParagraphBulletProperties::isEmpty() const
{
    return m_type == Default && m_texts.isEmpty() && m_numbers.isEmpty() && !m_hasTextStyle;
}

bool ParagraphBulletProperties::countsLike(const ParagraphBulletProperties &other) const
{
    const auto isSame = [&](Text text) { return m_texts.value(text) == other.m_texts.value(text); };
    return m_type == other.m_type && isSame(NumFormat) && isSame(Prefix) && isSame(Suffix) && startValue() == other.startValue();
}

void ParagraphBulletProperties::addInheritedValues(const ParagraphBulletProperties &properties)
{
    if (properties.m_level > 0)
        m_level = properties.m_level;
    if (properties.m_type != Default)
        m_type = properties.m_type;
    for (auto it = properties.m_texts.begin(); it != properties.m_texts.end(); ++it)
        m_texts[it.key()] = it.value();
    for (auto it = properties.m_numbers.begin(); it != properties.m_numbers.end(); ++it)
        m_numbers[it.key()] = it.value();
    if (properties.m_hasTextStyle)
        setTextStyle(properties.m_textStyle);
    m_startOverride = m_startOverride || properties.m_startOverride;
}

void ParagraphBulletProperties::setNumFormat(const QString &format)
{
    m_type = NumberType;
    m_texts[NumFormat] = format;
}

void ParagraphBulletProperties::setBulletChar(const QString &character)
{
    m_type = character.isEmpty() ? NoneType : BulletType;
    m_texts[BulletChar] = character;
}

void ParagraphBulletProperties::setPicture(const QString &path, qreal widthByHeight)
{
    m_type = PictureType;
    m_texts[PicturePath] = path;
    m_numbers[WidthByHeight] = widthByHeight;
}

void ParagraphBulletProperties::setTextStyle(const VyGenStyle &style)
{
    m_textStyle = style;
    m_hasTextStyle = true;
}

QString ParagraphBulletProperties::convertToListProperties(VyGenStyles &styles, int filterKind) const
{
    MarkupBuffer markup;
    VyXmlWriter &writer = *markup.writer();
    const QString character = m_texts.value(BulletChar), font = m_texts.value(BulletFont);
    const bool isWord = m_type == BulletType && character.toUcs4().size() > 1; // of which readers take one character as a bullet
    const bool isBullet = m_type == BulletType && !isWord;
    const bool isPicture = m_type == PictureType;
    const bool hasLabel = this->hasLabel();
    const bool isSign = isBullet && (isSymbolFont(font) || character[0] >= QChar(0xF000)); // whose font other machines may lack

    writer.startElement(isBullet ? "text:list-level-style-bullet" : (isPicture ? "text:list-level-style-image" : "text:list-level-style-number"));
    writer.addAttribute("text:level", qMax(1, m_level));
    if (m_hasTextStyle && filterKind == TextDocument && !m_textStyle.isEmpty() && !isPicture) {
        // A common style: lists of headers and of the text itself name it alike.
        VyGenStyle label(VyGenStyle::TextStyle, "text");
        VyGenStyle::copyPropertiesFromStyle(m_textStyle, label, VyGenStyle::TextType);
        writer.addAttribute("text:style-name", styles.insert(label, "ListLabel"));
    }
    if (isBullet) {
        constexpr QChar plainBullet(0x2022);
        const QChar known = isSign ? lookAlike(character[0], font) : QChar();
        writer.addAttribute("text:bullet-char", !isSign ? character : QString(known.isNull() ? plainBullet : known));
    } else if (isPicture) {
        writer.addAttribute("xlink:href", m_texts.value(PicturePath));
        writer.addAttribute("xlink:type", "simple");
        writer.addAttribute("xlink:show", "embed");
        writer.addAttribute("xlink:actuate", "onLoad");
    } else {
        const bool isNumber = hasLabel && !isWord;
        writer.addAttribute("style:num-format", isNumber ? m_texts.value(NumFormat) : QString());
        if (isNumber) {
            const int levels = int(m_numbers.value(DisplayLevels, 1));
            if (levels > 1)
                writer.addAttribute("text:display-levels", qMin(levels, qMax(1, m_level)));
            writer.addAttribute("text:start-value", startValue());
            if (m_texts.contains(ListFormat))
                writer.addAttribute("loext:num-list-format", m_texts.value(ListFormat));
        }
    }
    if (isWord) {
        writer.addAttribute("style:num-prefix", character);
    } else if (!isPicture && hasLabel) {
        if (m_texts.contains(Prefix))
            writer.addAttribute("style:num-prefix", m_texts.value(Prefix));
        if (m_texts.contains(Suffix))
            writer.addAttribute("style:num-suffix", m_texts.value(Suffix));
        if (isBullet && m_texts.contains(RelativeSize))
            writer.addAttribute("text:bullet-relative-size", m_texts.value(RelativeSize) + '%');
    }

    const bool isPlaced = m_numbers.contains(Margin) || m_numbers.contains(Indent);
    const qreal usualIndent = hasLabel && filterKind != TextDocument && !isPlaced ? -27 : 0; // else the text would touch its label
    const qreal margin = m_numbers.value(Margin, -usualIndent * qMax(1, m_level)), indent = m_numbers.value(Indent, usualIndent);
    writer.startElement("style:list-level-properties");
    if (m_texts.contains(Align))
        writer.addAttribute("fo:text-align", alignmentOf(m_texts.value(Align)));
    if (isPicture) {
        const qreal height = m_texts.value(SizePt, QStringLiteral("12")).toDouble();
        writer.addAttributePt("fo:width", height * m_numbers.value(WidthByHeight, 1));
        writer.addAttributePt("fo:height", height);
    }
    if (filterKind == TextDocument) {
        writer.addAttribute("text:list-level-position-and-space-mode", "label-alignment");
        writer.startElement("style:list-level-label-alignment");
        const QString following = m_texts.value(FollowingChar, QStringLiteral("tab"));
        writer.addAttribute("text:label-followed-by", hasLabel ? (following == "tab" ? "listtab" : following) : QStringLiteral("nothing"));
        writer.addAttributePt("fo:text-indent", indent);
        writer.addAttributePt("fo:margin-left", margin);
        writer.endElement();
    } else { // programs for presentations know only the older form
        writer.addAttributePt("text:space-before", qMax(0.0, hasLabel ? margin + indent : margin));
        writer.addAttributePt("text:min-label-width", hasLabel ? qMax(0.0, -indent) : 0.0);
    }
    writer.endElement();

    const QString color = m_texts.value(BulletColor, unused());
    const QString labelFont = isSign ? QStringLiteral("OpenSymbol") : (isBullet ? font : QString());
    QString size;
    if (m_texts.contains(SizePt))
        size = m_texts.value(SizePt) + "pt";
    else if (filterKind != TextDocument) // where labels without a size are tiny
        size = m_texts.value(RelativeSize, QStringLiteral("100")) + '%';
    if (!isPicture && hasLabel && (!labelFont.isEmpty() || !size.isEmpty() || color != unused())) {
        writer.startElement("style:text-properties");
        if (color != unused() && !color.isEmpty())
            writer.addAttribute("fo:color", color);
        if (!labelFont.isEmpty())
            writer.addAttribute("fo:font-family", labelFont);
        if (!size.isEmpty())
            writer.addAttribute("fo:font-size", size);
        writer.endElement();
    }
    writer.endElement();
    return markup.text();
}
}
