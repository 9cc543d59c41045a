// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DocxTable.h"
#include "DocxWords.h"

#include <DrawingMLTheme.h>
#include <Units.h>
#include <VyGenStyles.h>

using namespace REVAZIV;
using Status = VyFilter::ConversionStatus;
using P = TableStyleProperties;

namespace
{
/// Dots of one colour on another look like both colours mixed: "pct25". Invalid when there is no shade.
QColor mixedShade(const QString &pattern, const QColor &color, const QColor &fill)
{
    if (pattern == "solid" && color.isValid())
        return color;
    constexpr int ofStripes = 33;
    const bool isStriped = pattern.endsWith("stripe") || pattern.endsWith("cross");
    const int percent = isStriped ? ofStripes : (pattern.startsWith("pct") ? qBound(0, pattern.midRef(3).toInt(), 100) : 0);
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

Status DocxXmlDocumentReader::read_tblPr()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader readers[] = {
        {"w:tblStyle", &This::read_tblStyle},
        {"w:tblpPr", &This::read_tblpPr},
        {"w:tblBorders", &This::readTableBorders},
        {"w:tblCellMar", &This::readMargins},
        {"w:tblLook", &This::read_tblLook},
        {"w:jc", &This::readTableAlignment},
        {"w:tblInd", &This::read_tblInd},
        {"w:tblW", &This::read_tblW},
        {"w:bidiVisual", &This::read_bidiVisual},
    };
    return readElement("w:tblPr", [this] { return readBy(readers); });
}

void DocxXmlDocumentReader::readTableAlignment()
{
    struct Align {
        const char *word;
        VyTblStyle::HorizontalAlign align;
    };
    static constexpr Align aligns[] = {{"both", VyTblStyle::AlignCenter}, {"distribute", VyTblStyle::AlignCenter}, {"center", VyTblStyle::AlignCenter}, {"start", VyTblStyle::AlignLeft}, {"left", VyTblStyle::AlignLeft}, {"right", VyTblStyle::AlignRight}, {"end", VyTblStyle::AlignRight}};
    for (const Align &each : aligns) {
        if (value().compare(QLatin1String(each.word), Qt::CaseInsensitive) == 0)
            m_tableFormat->setHorizontalAlign(each.align);
    }
}

void DocxXmlDocumentReader::read_bidiVisual()
{
    m_tableFormat->setRightToLeft(readBooleanAttr("w:val", true));
}

void DocxXmlDocumentReader::read_tblInd()
{
    if (m_text.table && attribute("w:type") == "dxa")
        m_text.table->indent = attribute("w:w").toDouble() * pointsPerTwip;
}

void DocxXmlDocumentReader::read_tblW()
{
    const QString width = attribute("w:w"), type = attribute("w:type");
    constexpr qreal fiftieths = 50;
    if (m_text.table && width.endsWith('%'))
        m_tableFormat->setRelativeWidth(width.chopped(1).toDouble());
    else if (m_text.table && type == "pct")
        m_tableFormat->setRelativeWidth(width.toDouble() / fiftieths);
    else if (m_text.table && type == "dxa")
        m_text.table->width = qBound(0, width.toInt(), DocxTable::widest);
}

void DocxXmlDocumentReader::read_tblStyle()
{
    if (m_text.table)
        setTableStyle(value());
}

void DocxXmlDocumentReader::setTableStyle(const QString &name)
{
    m_text.table->style = context().data.tableStyles.value(name);
    if (m_text.table->style && m_text.table->style->tableFormat)
        m_tableFormat->setHorizontalAlign(m_text.table->style->tableFormat->horizontalAlign());
}

Status DocxXmlDocumentReader::read_tcPr()
{
    using This = DocxXmlDocumentReader;
    static constexpr ElementReader readers[] = {
        {"w:gridSpan", &This::read_gridSpan},
        {"w:tcW", &This::read_tcW},
        {"w:vMerge", &This::read_vMerge},
        {"w:shd", &This::readCellShade},
        {"w:tcBorders", &This::readTableBorders},
        {"w:tcMar", &This::readMargins},
        {"w:vAlign", &This::read_vAlign},
        {"w:cnfStyle", &This::read_cnfStyle},
        {"w:textDirection", &This::readCellDirection},
    };
    return readElement("w:tcPr", [this] { return readBy(readers); });
}

void DocxXmlDocumentReader::read_tcW()
{
    if (m_text.table && attribute("w:type") != "auto")
        m_text.table->cellWidth = qBound(0, attribute("w:w").toInt(), DocxTable::widest);
}

void DocxXmlDocumentReader::read_vAlign()
{
    static constexpr DocxWord aligns[] = {{"both", "middle"}, {"center", "middle"}, {"top", "top"}, {"bottom", "bottom"}, {nullptr, "automatic"}};
    if (value().isEmpty())
        return;
    m_tableProperties->verticalAlign = QLatin1String(meaningOf(value(), aligns));
    m_tableProperties->setProperties |= P::VerticalAlign;
}

void DocxXmlDocumentReader::readCellDirection()
{
    if (!value().isEmpty()) {
        m_tableProperties->glyphOrientation = false;
        m_tableProperties->setProperties |= P::GlyphOrientation;
    }
    if (value().startsWith("btLr") || value().startsWith("tbRl")) {
        m_tableProperties->writingMode = value().startsWith("btLr") ? QStringLiteral("bt-lr") : QStringLiteral("tb-rl");
        m_tableProperties->setProperties |= P::WritingMode;
    }
}

Status DocxXmlDocumentReader::readTableBorders()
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
    return readElement(qualifiedName().toUtf8(), [this] {
        for (const Side &side : sides) {
            if (!isElement(side.element))
                continue;
            m_tableProperties->*side.border = tableBorder();
            m_tableProperties->setProperties |= side.property;
        }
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

Status DocxXmlDocumentReader::readMargins()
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
    return readElement(qualifiedName().toUtf8(), [this] {
        for (const Side &side : sides) {
            bool isNumber = false;
            const qreal twips = isElement(side.element) ? attribute("w:w").toDouble(&isNumber) : 0;
            if (!isNumber)
                continue;
            m_tableProperties->*side.margin = twips * pointsPerTwip;
            m_tableProperties->setProperties |= side.property;
        }
    });
}

QColor DocxXmlDocumentReader::readShade() const
{
    return mixedShade(value().toLower(), hexColorToColor(attribute("w:color")), hexColorToColor(attribute("w:fill")));
}

void DocxXmlDocumentReader::readCellShade()
{
    const QColor shade = readShade();
    const bool isNone = !shade.isValid() && (attribute("w:fill") == constAuto || value() == "nil"); // whatever the table's style has
    m_tableProperties->setBackground(isNone ? QColor(Qt::transparent) : shade);
}
