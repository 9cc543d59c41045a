// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxTable.h"

#include <DrawingMLTheme.h>
#include <VyGenStyles.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;
using P = TableStyleProperties;

namespace
{
constexpr qreal pointsPerTwip = 0.05;

struct Word {
    const char *word, *meaning;
};

/// The last entry is for all words that are not listed; a null meaning writes nothing.
template<int size>
const char *meaningOf(const QString &word, const Word (&words)[size])
{
    for (const Word &each : words) {
        if (!each.word || word == QLatin1String(each.word))
            return each.meaning;
    }
    return nullptr;
}

/// Dots of one colour on another look like both colours mixed: "pct25". Invalid when there is no shade.
QColor mixedShade(const QString &pattern, const QColor &color, const QColor &fill)
{
    if (pattern == "solid" && color.isValid())
        return color;
    const int percent = pattern.startsWith("pct") ? qBound(0, pattern.midRef(3).toInt(), 100) : 0;
    if (percent == 0)
        return fill;
    const QColor front = color.isValid() ? color : QColor(Qt::black), back = fill.isValid() ? fill : QColor(Qt::white);
    const auto mixed = [percent](int one, int other) { return (one * percent + other * (100 - percent)) / 100; };
    return QColor(mixed(front.red(), back.red()), mixed(front.green(), back.green()), mixed(front.blue(), back.blue()));
}

VyBorder::BorderStyle borderStyle(const QString &name)
{
    struct Line {
        const char *name;
        VyBorder::BorderStyle style;
    };
    static constexpr Line lines[] = {
        {"", VyBorder::NoBorder},
        {"nil", VyBorder::NoBorder},
        {"none", VyBorder::NoBorder},
        {"single", VyBorder::Solid},
        {"thick", VyBorder::Solid},
        {"double", VyBorder::Double},
        {"triple", VyBorder::Double},
        {"dotted", VyBorder::Dotted},
        {"dashed", VyBorder::Dashed},
        {"dotDash", VyBorder::DotDash},
        {"dotDotDash", VyBorder::DotDotDash},
        {"thinThickSmallGap", VyBorder::Solid},
        {"thickThinSmallGap", VyBorder::Solid},
        {"thinThickThinSmallGap", VyBorder::Solid},
        {"thinThickMediumGap", VyBorder::Solid},
        {"thickThinMediumGap", VyBorder::Solid},
        {"thinThickThinMediumGap", VyBorder::Solid},
        {"thinThickLargeGap", VyBorder::Solid},
        {"thickThinLargeGap", VyBorder::Solid},
        {"thinThickThinLargeGap", VyBorder::Solid},
        {"wave", VyBorder::Solid},
        {"doubleWave", VyBorder::Solid},
        {"dashSmallGap", VyBorder::Solid},
        {"dashDotStroked", VyBorder::Solid},
        {"threeDEmboss", VyBorder::Solid},
        {"threeDEngrave", VyBorder::Solid},
        {"outset", VyBorder::Outset},
        {"inset", VyBorder::Inset},
    };
    for (const Line &line : lines) {
        if (name == QLatin1String(line.name))
            return line.style;
    }
    return VyBorder::NoBorder;
}
}

QString DocxXmlDocumentReader::odfBorderLineStyle(const QString &style)
{
    // clang-format off
    static constexpr Word styles[] = {{"", ""}, {"nil", ""}, {"none", ""}, {"thick", "solid thick"}, {"dashed", "dashed"},
                                      {"dotted", "dotted"}, {"double", "double"}, {nullptr, "solid"}};
    // clang-format on
    return QLatin1String(meaningOf(style, styles));
}

Status DocxXmlDocumentReader::read_tblPr()
{
    return readElement("w:tblPr", [this] {
        if (isElement("w:tblStyle"))
            return read_tblStyle();
        if (isElement("w:tblpPr"))
            return read_tblpPr();
        if (isElement("w:tblBorders"))
            return read_tblBorders();
        if (isElement("w:tblCellMar"))
            return read_tblCellMar();
        if (isElement("w:tblLook"))
            return read_tblLook();
        if (isElement("w:jc"))
            return read_jc(tableJc);
        if (isElement("w:tblInd"))
            return read_tblInd();
        if (isElement("w:tblW"))
            return read_tblW();
        if (isElement("w:bidiVisual"))
            m_tableFormat->setRightToLeft(readBooleanAttr("w:val", true));
        return VyFilter::StatusOk;
    });
}

Status DocxXmlDocumentReader::read_tblInd()
{
    if (m_table && attribute("w:type") == "dxa")
        m_table->indent = attribute("w:w").toDouble() * pointsPerTwip;
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_tblW()
{
    const QString width = attribute("w:w"), type = attribute("w:type");
    constexpr qreal fiftieths = 50;
    if (m_table && width.endsWith('%'))
        m_tableFormat->setRelativeWidth(width.chopped(1).toDouble());
    else if (m_table && type == "pct")
        m_tableFormat->setRelativeWidth(width.toDouble() / fiftieths);
    else if (m_table && type == "dxa")
        m_table->width = qBound(0, width.toInt(), Table::widest);
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_tblStyle()
{
    if (m_table)
        setTableStyle(value());
    return VyFilter::StatusOk;
}

void DocxXmlDocumentReader::setTableStyle(const QString &name)
{
    m_table->style = context().data.tableStyles.value(name);
    if (m_table->style && m_table->style->tableFormat)
        m_tableFormat->setHorizontalAlign(m_table->style->tableFormat->horizontalAlign());
}

Status DocxXmlDocumentReader::read_tcPr()
{
    return readElement("w:tcPr", [this] {
        if (isElement("w:gridSpan"))
            return read_gridSpan();
        if (isElement("w:tcW") && m_table && attribute("w:type") != "auto")
            m_table->cellWidth = qBound(0, attribute("w:w").toInt(), Table::widest);
        if (isElement("w:vMerge"))
            return read_vMerge();
        if (isElement("w:shd"))
            return read_shd(tableCellShd);
        if (isElement("w:tcBorders"))
            return read_tcBorders();
        if (isElement("w:tcMar"))
            return read_tcMar();
        if (isElement("w:vAlign"))
            return read_vAlign();
        if (isElement("w:cnfStyle"))
            return read_cnfStyle();
        return name() == QLatin1String("textDirection") ? read_cellTextDirection() : VyFilter::StatusOk;
    });
}

Status DocxXmlDocumentReader::read_vAlign()
{
    static constexpr Word aligns[] = {{"both", "middle"}, {"center", "middle"}, {"top", "top"}, {"bottom", "bottom"}, {nullptr, "automatic"}};
    if (!value().isEmpty()) {
        m_tableProperties->verticalAlign = QLatin1String(meaningOf(value(), aligns));
        m_tableProperties->setProperties |= P::VerticalAlign;
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_cellTextDirection()
{
    if (!value().isEmpty()) {
        m_tableProperties->glyphOrientation = false;
        m_tableProperties->setProperties |= P::GlyphOrientation;
    }
    if (value().startsWith("btLr") || value().startsWith("tbRl")) {
        m_tableProperties->writingMode = value().startsWith("btLr") ? QStringLiteral("bt-lr") : QStringLiteral("tb-rl");
        m_tableProperties->setProperties |= P::WritingMode;
    }
    return VyFilter::StatusOk;
}

Status DocxXmlDocumentReader::read_tblBorders()
{
    return readTableBorders("w:tblBorders");
}

Status DocxXmlDocumentReader::read_tcBorders()
{
    return readTableBorders("w:tcBorders");
}

Status DocxXmlDocumentReader::readTableBorders(const char *element)
{
    struct Side {
        const char *element;
        VyBorder::BorderData P::*border;
        P::Property property;
    };
    // clang-format off
    static constexpr Side sides[] = {
        {"w:top", &P::top, P::TopBorder},           {"w:left", &P::left, P::LeftBorder},
        {"w:start", &P::left, P::LeftBorder},       {"w:bottom", &P::bottom, P::BottomBorder},
        {"w:right", &P::right, P::RightBorder},     {"w:end", &P::right, P::RightBorder},
        {"w:insideH", &P::insideH, P::InsideHBorder}, {"w:insideV", &P::insideV, P::InsideVBorder},
        {"w:tl2br", &P::tl2br, P::Tl2brBorder},     {"w:tr2bl", &P::tr2bl, P::Tr2blBorder},
    };
    // clang-format on
    return readElement(element, [this] {
        for (const Side &side : sides) {
            if (!isElement(side.element))
                continue;
            m_tableProperties->*side.border = tableBorder();
            m_tableProperties->setProperties |= side.property;
            return VyFilter::StatusOk;
        }
        return VyFilter::StatusOk;
    });
}

VyBorder::BorderData DocxXmlDocumentReader::tableBorder() const
{
    constexpr qreal pointsPerEighth = 0.125;
    VyBorder::BorderData border;
    border.style = borderStyle(value());
    QColor color = hexColorToColor(attribute("w:color"));
    if (!color.isValid()) {
        const QString name = attribute("w:themeColor");
        const DrawingMLColorSchemeItemBase *item = theme().colorScheme.value(context().colorMap.value(name, name));
        color = item ? item->value() : QColor();
    }
    if (color.isValid()) {
        border.outerPen.setColor(color);
        border.innerPen.setColor(color);
    }
    const qreal width = attribute("w:sz").toDouble() * pointsPerEighth;
    if (width > 0)
        border.innerPen.setWidthF(width);
    return border;
}

Status DocxXmlDocumentReader::read_tcMar()
{
    return readMargins("w:tcMar");
}

Status DocxXmlDocumentReader::read_tblCellMar()
{
    return readMargins("w:tblCellMar");
}

Status DocxXmlDocumentReader::readMargins(const char *element)
{
    struct Side {
        const char *element;
        qreal P::*margin;
        P::Property property;
    };
    static constexpr Side sides[] = {
        {"w:top", &P::topMargin, P::TopMargin},
        {"w:left", &P::leftMargin, P::LeftMargin},
        {"w:start", &P::leftMargin, P::LeftMargin},
        {"w:bottom", &P::bottomMargin, P::BottomMargin},
        {"w:right", &P::rightMargin, P::RightMargin},
        {"w:end", &P::rightMargin, P::RightMargin},
    };
    return readElement(element, [this] {
        for (const Side &side : sides) {
            if (!isElement(side.element))
                continue;
            QString width;
            if (!requireAttribute("w:w", width))
                return VyFilter::StatusWrongElement;
            m_tableProperties->*side.margin = width.toDouble() * pointsPerTwip;
            m_tableProperties->setProperties |= side.property;
            return VyFilter::StatusOk;
        }
        return VyFilter::StatusOk;
    });
}

Status DocxXmlDocumentReader::read_shd(shdCaller caller)
{
    QString pattern;
    if (!requireAttribute("w:val", pattern))
        return VyFilter::StatusWrongElement;
    pattern = pattern.toLower();
    const QColor shade = mixedShade(pattern, hexColorToColor(attribute("w:color")), hexColorToColor(attribute("w:fill")));
    if (!shade.isValid()) {
        if (caller == paragraphShd && !namedProperty(m_currentParagraphStyle.parentName(), "fo:background-color", VyGenStyle::ParagraphType).isEmpty())
            m_currentParagraphStyle.addProperty("fo:background-color", "transparent", VyGenStyle::ParagraphType);
        return VyFilter::StatusOk;
    }
    if (caller == paragraphShd) {
        m_currentParagraphStyle.addProperty("fo:background-color", shade.name(), VyGenStyle::ParagraphType);
    } else if (caller == tableCellShd) {
        m_tableProperties->backgroundColor = shade;
        m_tableProperties->setProperties |= P::BackgroundColor;
    } else if (characterStyle().background() == QBrush()) { // what is marked by hand stays so
        characterStyle().setBackground(shade);
    }
    return VyFilter::StatusOk;
}
