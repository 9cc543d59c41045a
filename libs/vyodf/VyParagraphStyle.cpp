// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyParagraphStyle.h"

#include "OdfWords.h"
#include "StyleChain.h"

#include <VyUnit.h>

namespace
{
enum Property {
    KeptProperties = QTextFormat::UserProperty + 0x200,
};

/// Paragraph properties that Qt does not show, but that must not be lost.
constexpr const char *keptAttributes[] = {
    "fo:border",
    "fo:border-bottom",
    "fo:border-left",
    "fo:border-right",
    "fo:border-top",
    "fo:break-after",
    "fo:break-before",
    "fo:hyphenation-ladder-count",
    "fo:keep-together",
    "fo:keep-with-next",
    "fo:orphans",
    "fo:padding",
    "fo:text-align-last",
    "fo:widows",
    "style:auto-text-indent",
    "style:justify-single-word",
    "style:vertical-align",
    "style:writing-mode",
};

constexpr OdfWord alignments[] = {
    {"start", Qt::AlignLeft},
    {"end", Qt::AlignRight},
    {"center", Qt::AlignHCenter},
    {"justify", Qt::AlignJustify},
    {"left", Qt::AlignLeft | Qt::AlignAbsolute},
    {"right", Qt::AlignRight | Qt::AlignAbsolute},
};

struct LengthProperty {
    const char *attribute;
    int property;
};
constexpr LengthProperty lengths[] = {
    {"fo:margin-left", QTextFormat::BlockLeftMargin},
    {"fo:margin-right", QTextFormat::BlockRightMargin},
    {"fo:margin-top", QTextFormat::BlockTopMargin},
    {"fo:margin-bottom", QTextFormat::BlockBottomMargin},
    {"fo:text-indent", QTextFormat::TextIndent},
};

constexpr LengthProperty lineHeights[] = {
    {"fo:line-height", QTextBlockFormat::FixedHeight},
    {"style:line-height-at-least", QTextBlockFormat::MinimumHeight},
    {"style:line-spacing", QTextBlockFormat::LineDistanceHeight},
};

void loadLineHeight(QTextBlockFormat &format, const VyXmlElement &properties)
{
    const QString height = attributeCalled(properties, "fo:line-height");
    if (height.endsWith('%')) {
        format.setLineHeight(height.chopped(1).toDouble(), QTextBlockFormat::ProportionalHeight);
        return;
    }
    for (const LengthProperty &kind : lineHeights) {
        const qreal points = VyUnit::parseValue(attributeCalled(properties, kind.attribute));
        if (points > 0)
            format.setLineHeight(points, kind.property);
    }
}

void saveLineHeight(const QTextBlockFormat &format, VyGenStyle &style)
{
    if (format.lineHeightType() == QTextBlockFormat::ProportionalHeight)
        style.addProperty("fo:line-height", QString::number(format.lineHeight()) + '%', VyGenStyle::ParagraphType);
    for (const LengthProperty &kind : lineHeights) {
        if (format.lineHeightType() == kind.property)
            style.addPropertyPt(kind.attribute, format.lineHeight(), VyGenStyle::ParagraphType);
    }
}
}

VyParagraphStyle::VyParagraphStyle(QObject *parent)
    : VyCharacterStyle(parent)
{
}

void VyParagraphStyle::copyBlockProperties(const QTextBlockFormat &format)
{
    m_blockFormat = format;
}

void VyParagraphStyle::applyBlockStyle(QTextBlockFormat &format) const
{
    format.merge(m_blockFormat);
}

void VyParagraphStyle::loadOdf(const VyXmlElement &style, VyOdfStylesReader &reader)
{
    VyCharacterStyle::loadOdf(style, reader);
    const auto chain = styleChain(style, reader);
    for (const VyXmlElement &ancestorOrSelf : chain) {
        const VyXmlElement properties = VyXml::namedItemNS(ancestorOrSelf, VyXmlNS::style, "paragraph-properties");
        if (properties.isNull())
            continue;
        if (const OdfWord *alignment = findWord(alignments, attributeCalled(properties, "fo:text-align")))
            m_blockFormat.setAlignment(Qt::Alignment(alignment->value));
        for (const LengthProperty &length : lengths) {
            const QString value = attributeCalled(properties, length.attribute);
            if (!value.isEmpty() && !value.endsWith('%'))
                m_blockFormat.setProperty(length.property, VyUnit::parseValue(value));
        }
        loadLineHeight(m_blockFormat, properties);
        const QColor background(attributeCalled(properties, "fo:background-color"));
        if (background.isValid())
            m_blockFormat.setBackground(background);
        loadKeptAttributes(m_blockFormat, KeptProperties, keptAttributes, properties);
    }
}

void VyParagraphStyle::saveOdfParagraph(VyGenStyle &style) const
{
    if (m_blockFormat.hasProperty(QTextFormat::BlockAlignment)) {
        style.addProperty("fo:text-align", wordFor(alignments, int(m_blockFormat.alignment())),
                          VyGenStyle::ParagraphType);
    }
    for (const LengthProperty &length : lengths) {
        if (m_blockFormat.hasProperty(length.property))
            style.addPropertyPt(length.attribute, m_blockFormat.doubleProperty(length.property), VyGenStyle::ParagraphType);
    }
    saveLineHeight(m_blockFormat, style);
    if (m_blockFormat.hasProperty(QTextFormat::BackgroundBrush))
        style.addProperty("fo:background-color", m_blockFormat.background().color().name(), VyGenStyle::ParagraphType);
    saveKeptAttributes(m_blockFormat, KeptProperties, keptAttributes, style, VyGenStyle::ParagraphType);
}
