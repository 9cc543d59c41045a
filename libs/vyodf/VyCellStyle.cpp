// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyCellStyle.h"

#include "NumberText.h"

#include <algorithm>

namespace
{
struct SideNames {
    const char *border;
    const char *doubleLine;
    const char *padding; // a diagonal has none
};
// In the order of the sides.
constexpr SideNames sides[] = {
    {"fo:border-left", "style:border-line-width-left", "fo:padding-left"},
    {"fo:border-right", "style:border-line-width-right", "fo:padding-right"},
    {"fo:border-top", "style:border-line-width-top", "fo:padding-top"},
    {"fo:border-bottom", "style:border-line-width-bottom", "fo:padding-bottom"},
    {"style:diagonal-tl-br", "style:diagonal-tl-br-widths", nullptr},
    {"style:diagonal-bl-tr", "style:diagonal-bl-tr-widths", nullptr},
};

/// Null for no border. The document format has no lines of dashes and dots.
const char *lineName(VyBorder::BorderStyle style)
{
    switch (style) {
    case VyBorder::NoBorder: return nullptr;
    case VyBorder::Dotted: return "dotted";
    case VyBorder::Solid: return "solid";
    case VyBorder::Double: return "double";
    case VyBorder::Groove: return "groove";
    case VyBorder::Ridge: return "ridge";
    case VyBorder::Inset: return "inset";
    case VyBorder::Outset: return "outset";
    case VyBorder::Dashed:
    case VyBorder::DotDash:
    case VyBorder::DotDotDash: return "dashed";
    }
    return nullptr;
}

QString points(qreal value)
{
    return NumberText(value).toString() + "pt";
}

/// Readers of other formats fill in one pen or both; what a new pen has was not set.
const QPen &setPen(const VyBorder::BorderData &border)
{
    return border.innerPen.widthF() != QPen().widthF() ? border.innerPen : border.outerPen;
}

QColor setColor(const VyBorder::BorderData &border)
{
    return border.outerPen.color() != QPen().color() ? border.outerPen.color() : border.innerPen.color();
}

void addBorder(VyGenStyle &style, const SideNames &side, const VyBorder::BorderData &border)
{
    const char *line = lineName(border.style);
    if (!line) {
        style.addProperty(side.border, "none");
        return;
    }
    constexpr qreal thinnest = 0.05;
    qreal width = std::max(setPen(border).widthF(), thinnest);
    if (border.style == VyBorder::Double) {
        const auto ownWidth = [&](const QPen &pen) { return pen.widthF() != QPen().widthF() ? std::max(pen.widthF(), thinnest) : width; };
        const qreal inner = ownWidth(border.innerPen);
        const qreal outer = ownWidth(border.outerPen);
        const qreal spacing = border.spacing > 0 ? border.spacing : width;
        style.addProperty(side.doubleLine, QString(points(inner) + ' ' + points(spacing) + ' ' + points(outer)));
        width = inner + spacing + outer;
    }
    style.addProperty(side.border, QString(points(width) + ' ' + line + ' ' + setColor(border).name()));
}

/// As it looks on white paper: the background of a cell can't be translucent in a document.
QColor onPaper(const QColor &color, qreal opacity)
{
    const auto mix = [&](int channel) { return int(channel * opacity + 255 * (1 - opacity) + 0.5); };
    return QColor(mix(color.red()), mix(color.green()), mix(color.blue()));
}
}

QSharedPointer<VyCellStyle> VyCellStyle::create()
{
    return QSharedPointer<VyCellStyle>(new VyCellStyle);
}

VyCellStyle::VyCellStyle()
    : m_textStyle(VyGenStyle::TextAutoStyle)
    , m_paragraphStyle(VyGenStyle::ParagraphAutoStyle)
{
}

void VyCellStyle::setPadding(Side side, qreal points)
{
    if (side <= Bottom)
        m_padding[side] = points;
}

VyGenStyle VyCellStyle::toGenStyle() const
{
    VyGenStyle style(VyGenStyle::TableCellAutoStyle);
    for (int side = Left; side <= BottomLeftToTopRight; ++side) {
        if (m_borders[side])
            addBorder(style, sides[side], *m_borders[side]);
    }
    for (int side = Left; side <= Bottom; ++side) {
        if (m_padding[side])
            style.addPropertyPt(sides[side].padding, *m_padding[side]);
    }
    if (m_background.isValid()) {
        const qreal opacity = std::clamp(m_opacity * m_background.alphaF(), 0.0, 1.0);
        style.addProperty("fo:background-color", opacity > 0 ? onPaper(m_background, opacity).name() : QString("transparent"));
    }
    if (!m_verticalAlign.isEmpty())
        style.addProperty("style:vertical-align", m_verticalAlign);
    if (!m_writingMode.isEmpty() && !m_onSlide) // the standard doesn't know lines that run up
        style.addProperty(m_writingMode == "bt-lr" ? "loext:writing-mode" : "style:writing-mode", m_writingMode);
    if (m_glyphOrientation)
        style.addProperty("style:glyph-orientation-vertical", "0");
    VyGenStyle::copyPropertiesFromStyle(m_paragraphStyle, style, VyGenStyle::ParagraphType);
    VyGenStyle::copyPropertiesFromStyle(m_paragraphStyle, style, VyGenStyle::TextType);
    VyGenStyle::copyPropertiesFromStyle(m_textStyle, style, VyGenStyle::TextType);
    if (m_onSlide)
        addSlideProperties(style);
    return style;
}

/// The frame is that of the paragraphs, all else that of a shape, which the standard leaves to extensions.
void VyCellStyle::addSlideProperties(VyGenStyle &style) const
{
    const QString background = style.property("fo:background-color");
    const bool isFilled = background.startsWith('#');
    if (!m_writingMode.isEmpty())
        style.addProperty("style:rotation-angle", m_writingMode == "bt-lr" ? 90 : 270);
    QString shape = QStringLiteral("<loext:graphic-properties xmlns:loext=\"urn:org:documentfoundation:names:experimental:office:xmlns:loext:1.0\"");
    const auto add = [&](const char *name, const QString &value) {
        if (!value.isEmpty())
            shape += QStringLiteral(" %1=\"%2\"").arg(QLatin1String(name), value);
    };
    const bool hasPicture = !m_picture.isEmpty();
    add("draw:fill", hasPicture ? "bitmap" : (isFilled ? "solid" : "none"));
    add("draw:fill-color", isFilled ? background : QString());
    add("draw:fill-image-name", m_picture);
    add("style:repeat", hasPicture ? "stretch" : QString());
    add("draw:textarea-vertical-align", m_verticalAlign);
    for (int side = Left; side <= Bottom; ++side) {
        add(sides[side].padding, style.property(sides[side].padding));
        if (m_borders[side])
            style.addProperty(sides[side].border, style.property(sides[side].border), VyGenStyle::ParagraphType);
    }
    style.addStyleChildElement("graphic-properties", shape + "/>");
}

QString VyCellStyle::baseName() const
{
    return "ce";
}
