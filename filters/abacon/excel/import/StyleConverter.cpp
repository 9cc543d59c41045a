// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleConverter.h"

#include "MemoryXml.h"

#include <CalculationSettings.h>
#include <Currency.h>
#include <CustomStyle.h>
#include <Map.h>
#include <NumberFormatConverter.h>
#include <QFont>
#include <QTextCharFormat>
#include <StyleManager.h>
#include <VyGenStyles.h>
#include <VyOdfStylesReader.h>

#include <algorithm>

using namespace Orvanta::Abacon;

namespace
{
constexpr double indentationStep = 10;

Value::Format valueFormatOf(VyGenStyle::Type type)
{
    switch (type) {
    case VyGenStyle::DateStyle: return Value::Format::Date;
    case VyGenStyle::TimeStyle: return Value::Format::Time;
    case VyGenStyle::PercentageStyle: return Value::Format::Percent;
    case VyGenStyle::CurrencyStyle: return Value::Format::Money;
    default: return Value::Format::Number;
    }
}

void setAlignment(Style &style, const Brantel::Format &format)
{
    using Brantel::Format;
    switch (format.horizontal) {
    case Format::Left: style.setHAlign(Style::Left); break;
    case Format::Center:
    case Format::CenterAcross: style.setHAlign(Style::Center); break;
    case Format::Right: style.setHAlign(Style::Right); break;
    case Format::Justify:
    case Format::Distributed: style.setHAlign(Style::Justified); break;
    }
    switch (format.vertical) {
    case Format::Top: style.setVAlign(Style::Top); break;
    case Format::Middle: style.setVAlign(Style::Middle); break;
    case Format::Bottom: style.setVAlign(Style::Bottom); break;
    case Format::VJustify: style.setVAlign(Style::VJustified); break;
    case Format::VDistributed: style.setVAlign(Style::VDistributed); break;
    }
    const bool isSpread = format.horizontal == Format::Justify || format.horizontal == Format::Distributed
        || format.vertical == Format::VJustify || format.vertical == Format::VDistributed;
    if (format.wraps || isSpread)
        style.setWrapText(true);
    if (format.angle != 0)
        style.setAngle(-format.angle); // clockwise
    if (format.isStacked)
        style.setVerticalText(true);
    if (format.shrinks)
        style.setShrinkToFit(true);
    if (format.indentation > 0)
        style.setIndentation(indentationStep * format.indentation);
}

void setBorders(Style &style, const Brantel::Format &format)
{
    using Brantel::Format;
    constexpr std::pair<Format::Border, void (Style::*)(const QPen &)> borders[] = {
        {Format::LeftBorder, &Style::setLeftBorderPen},
        {Format::RightBorder, &Style::setRightBorderPen},
        {Format::TopBorder, &Style::setTopBorderPen},
        {Format::BottomBorder, &Style::setBottomBorderPen},
        {Format::FallingDiagonal, &Style::setFallDiagonalPen},
        {Format::RisingDiagonal, &Style::setGoUpDiagonalPen},
    };
    for (const auto &[border, set] : borders) {
        if (format.borders[border].style() != Qt::NoPen)
            (style.*set)(format.borders[border]);
    }
}

/// What the engine doesn't show, but other programs do.
QString keptLook(const Brantel::Format &format)
{
    using Brantel::Format;
    const auto isDrawn = [](const QPen &border) { return border.style() != Qt::NoPen; };
    const bool hasFrame = std::any_of(format.borders, format.borders + Format::FallingDiagonal, isDrawn);
    const std::pair<bool, const char *> looks[] = {
        {format.angle % 90 != 0 && hasFrame, "style:rotation-align bottom"}, // frames lean with turned text
        {format.horizontal == Format::Fill, "style:repeat-content true"},
        {format.horizontal == Format::Distributed, "css3t:text-justify distribute"},
        {format.readingOrder == Format::LeftToRight, "style:writing-mode lr-tb"},
        {format.readingOrder == Format::RightToLeft, "style:writing-mode rl-tb"},
        {format.font.doubleUnderline, "style:text-underline-type double"},
        {format.font.outline, "style:text-outline true"},
        {format.font.shadow, "fo:text-shadow 1pt 1pt"},
    };
    QStringList kept;
    for (const auto &[isKept, look] : looks) {
        if (isKept)
            kept << look;
    }
    return kept.join('\n');
}

Style convertFormat(const Brantel::Format &format)
{
    Style style;
    style.setWholeLook();
    style.setFontFamily(format.font.family);
    style.setFontSize(format.font.size);
    if (format.font.bold)
        style.setFontBold(true);
    if (format.font.italic)
        style.setFontItalic(true);
    if (format.font.underline)
        style.setFontUnderline(true);
    if (format.font.strikeout)
        style.setFontStrikeOut(true);
    if (format.font.color.isValid())
        style.setFontColor(format.font.color);
    setAlignment(style, format);
    setBorders(style, format);
    if (const QString kept = keptLook(format); !kept.isEmpty())
        style.setKeptLook(kept);
    if (format.backgroundColor.isValid())
        style.setBackgroundColor(format.backgroundColor);
    if (format.background.style() != Qt::NoBrush)
        style.setBackgroundBrush(format.background);
    if (!format.isLocked)
        style.setNotProtected(true);
    if (format.hidesFormula)
        style.setHideFormula(true);
    return style;
}
}

StyleConverter::StyleConverter(const Brantel::Workbook &workbook, Map &map)
    : m_map(map)
{
    QVector<Brantel::Format> formats = workbook.formats;
    formats.append(Brantel::Format());
    const QHash<QString, NumberFormat> numberFormats = convertNumberFormats(formats);
    for (const Brantel::Format &format : qAsConst(formats)) {
        const NumberFormat numberFormat = numberFormats.value(format.valueFormat);
        Style style = convertFormat(format);
        style.merge(numberFormat.style);
        if (format.font.color.isValid()) // a colour in the number format is for some numbers only
            style.setFontColor(format.font.color);
        m_styles.append(style);
        m_valueFormats.append(numberFormat.valueFormat);
    }
    // What is typed into an empty cell looks like the rest.
    CustomStyle *const defaultStyle = map.styleManager()->defaultStyle();
    defaultStyle->setFontFamily(style(defaultFormat).fontFamily());
    defaultStyle->setFontSize(style(defaultFormat).fontSize());
    defaultStyle->setVAlign(style(defaultFormat).valign());
}

/// The engine reads number formats as ODF has them.
QHash<QString, StyleConverter::NumberFormat> StyleConverter::convertNumberFormats(const QVector<Brantel::Format> &formats) const
{
    VyGenStyles odfStyles;
    QHash<QString, NumberFormat> result;
    QHash<QString, QString> names;
    for (const Brantel::Format &format : formats) {
        const QString &code = format.valueFormat;
        if (result.contains(code))
            continue;
        const VyGenStyle style = NumberFormatConverter::convert(code, &odfStyles);
        result[code].valueFormat = valueFormatOf(style.type());
        if (style.type() != NumberFormatConverter::noNumberStyle && style.type() != VyGenStyle::PageLayoutStyle)
            names[code] = odfStyles.insert(style, "N");
    }

    MemoryXml xml("office:styles");
    odfStyles.saveOdfStyles(VyGenStyles::ContentAutomaticStyles, &xml.writer());
    VyOdfStylesReader reader;
    reader.createStyleMap(xml.finish(), false);
    for (auto name = names.cbegin(); name != names.cend(); ++name) {
        NumberFormat &format = result[name.key()];
        format.style.loadOdfDataStyle(reader, *name);
        if (format.valueFormat == Value::Format::Money)
            format.valueFormat = format.style.currency().valueFormat(*m_map.calculationSettings()->locale());
    }
    return result;
}

QString StyleConverter::addConditionStyle(const Brantel::Condition &condition)
{
    auto *style = new CustomStyle(QString("Excel-Condition-Style-%1").arg(m_conditionStyles++));
    if (condition.bold >= 0)
        style->setFontBold(condition.bold);
    if (condition.italic >= 0)
        style->setFontItalic(condition.italic);
    if (condition.underline >= 0)
        style->setFontUnderline(condition.underline);
    if (condition.strikeout >= 0)
        style->setFontStrikeOut(condition.strikeout);
    if (condition.fontColor.isValid())
        style->setFontColor(condition.fontColor);
    if (condition.background.isValid())
        style->setBackgroundColor(condition.background);
    m_map.styleManager()->insertStyle(style);
    return style->name();
}

QTextCharFormat charFormat(const Brantel::FontFormat &font)
{
    QTextCharFormat format;
    format.setFontFamily(font.family);
    format.setFontPointSize(font.size);
    format.setFontWeight(font.bold ? QFont::Bold : QFont::Normal);
    format.setFontItalic(font.italic);
    format.setFontUnderline(font.underline);
    format.setFontStrikeOut(font.strikeout);
    if (font.color.isValid())
        format.setForeground(font.color);
    if (font.superscript)
        format.setVerticalAlignment(QTextCharFormat::AlignSuperScript);
    else if (font.subscript)
        format.setVerticalAlignment(QTextCharFormat::AlignSubScript);
    return format;
}
