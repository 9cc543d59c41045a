// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartStyle.h"

#include <QDateTime>
#include <QLinearGradient>
#include <QLocale>
#include <QPainter>
#include <QRadialGradient>
#include <QSet>
#include <QtMath>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

namespace
{
// Turns the chart, graphic and text properties of one style element into Qt brushes, pens, fonts
// and number texts. Lookups go through value(), which asks the style itself and then the series it
// was built on. What a style merely refers to, such as a gradient, hatch, dash, picture or number
// format, comes in through setters; without it the getters fall back to a plain colour, line or
// number. setNumberFormat() must run before followCells(), which asks whether a format is there
// already. Lengths are points throughout, and the painter takes them as its units.
constexpr double largestFont = 200;

// Only a percentage counts, so "40%" gives 0.4, while null or unmarked text means fully opaque.
double opacity(const QString &text)
{
    return text.endsWith('%') ? qBound(0.0, text.chopped(1).toDouble() / 100, 1.0) : 1;
}

QBrush gradientBrush(const VyXmlElement &gradient)
{
    const QColor start(gradient.attributeAnyNS("start-color"));
    const QColor end(gradient.attributeAnyNS("end-color"));
    const QString kind = gradient.attributeAnyNS("style");
    // ObjectMode measures the gradient from 0 to 1 across the painted shape, so the brush needs no
    // knowledge of its size.
    const auto filled = [&](auto shape) {
        shape.setCoordinateMode(QGradient::ObjectMode);
        return QBrush(shape);
    };
    // Kinds other than linear and axial are all painted as a circle, with the end colour in the
    // middle.
    if (kind != "linear" && kind != "axial") {
        QRadialGradient radial(QPointF(0.5, 0.5), 0.5);
        radial.setColorAt(0, end);
        radial.setColorAt(1, start);
        return filled(radial);
    }
    // Angles are written in tenths of a degree, against the clock from the top.
    const QString angleText = gradient.attributeAnyNS("angle");
    const double angle = qDegreesToRadians(angleText.endsWith("deg") ? angleText.chopped(3).toDouble() : angleText.toDouble() / 10);
    // Half of the way across the unit square, in the direction of the angle. 0 gives (0, 0.5),
    // which runs from top to bottom; 900 tenths give (0.5, 0), which runs from left to right.
    const QPointF half = QPointF(std::sin(angle), std::cos(angle)) / 2;
    QLinearGradient linear(QPointF(0.5, 0.5) - half, QPointF(0.5, 0.5) + half);
    // An axial gradient has the start colour in the middle and the end colour on both sides.
    linear.setColorAt(0, kind == "axial" ? end : start);
    if (kind == "axial")
        linear.setColorAt(0.5, start);
    linear.setColorAt(1, end);
    return filled(linear);
}

/// Lines on the ground of the area, or crossing ones.
QBrush hatchBrush(const VyXmlElement &hatch, const QColor &ground)
{
    constexpr double fineness = 4, lineWidth = 0.75; // dots to a point, points
    const QString angle = hatch.attributeAnyNS("rotation");
    // The tile is one line distance wide: 3 points make 12 dots. The bounds keep it between 4 and
    // 200 dots, so it is never empty.
    const int side = qRound(fineness * qBound(1.0, VyUnit::parseValue(hatch.attributeAnyNS("distance")), 50.0));
    const QColor color(hatch.attributeAnyNS("color"));
    QImage tile(side, side, QImage::Format_ARGB32_Premultiplied);
    tile.fill(ground);
    QPainter painter(&tile);
    painter.fillRect(0, 0, side, qRound(fineness * lineWidth), color);
    if (hatch.attributeAnyNS("style") != "single")
        painter.fillRect(0, 0, qRound(fineness * lineWidth), side, color);
    painter.end();
    QBrush brush(tile);
    // Scaling by a quarter brings the dots back to points. The angle is negated because Qt turns
    // clockwise for positive ones.
    brush.setTransform(QTransform().rotate(-(angle.endsWith("deg") ? angle.chopped(3).toDouble() : angle.toDouble() / 10)).scale(1 / fineness, 1 / fineness));
    return brush;
}
}

ChartStyle::ChartStyle(const VyXmlElement &style)
    : m_isNull(style.isNull())
    , m_chart(style.firstChildElement("style:chart-properties"))
    , m_graphic(style.firstChildElement("style:graphic-properties"))
    , m_text(style.firstChildElement("style:text-properties"))
{
}

ChartStyle::ChartStyle(const VyXmlElement &style, const ChartStyle &series)
    : ChartStyle(style)
{
    // This is a copy, so setters called on the series later do not reach the point. The format is
    // copied too, as numberText() reads it directly and not through value(). Gradient, hatch, dash
    // and picture are not taken over.
    m_series = std::make_shared<ChartStyle>(series);
    m_format = series.m_format;
    m_hasFormat = series.m_hasFormat;
}

QString ChartStyle::value(VyXmlElement ChartStyle::*properties, const char *name) const
{
    static const QSet<QByteArray> ownLooks{"fill-color", "fill-gradient-name", "fill-hatch-name", "fill-image-name"};
    const QString own = (this->*properties).attributeAnyNS(name);
    // An attribute that is present but empty still counts as the style's own; only a null one
    // passes on to the series. The names in ownLooks never pass on, though "fill" itself does.
    return !own.isNull() || !m_series || ownLooks.contains(name) ? own : m_series->value(properties, name);
}

double ChartStyle::number(const char *property, double otherwise) const
{
    QString text = chart(property);
    if (text.endsWith('%'))
        text.chop(1);
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    return isNumber && qIsFinite(number) ? number : otherwise;
}

QBrush ChartStyle::brush(const QColor &otherwise) const
{
    const QString fill = graphic("fill");
    if (fill == "none")
        return Qt::NoBrush;
    // A gradient or hatch whose element was never set goes on to the plain colour below.
    if (fill == "gradient" && !m_gradient.isNull())
        return gradientBrush(m_gradient);
    const bool isHatched = fill == "hatch" && !m_hatch.isNull();
    if (isHatched && graphic("fill-hatch-solid") != "true")
        return hatchBrush(m_hatch, Qt::transparent);
    QColor color(graphic("fill-color"));
    if (!color.isValid())
        color = otherwise;
    if (!color.isValid())
        return Qt::NoBrush;
    // This replaces any alpha that the fallback colour brought along.
    color.setAlphaF(opacity(graphic("opacity")));
    return isHatched ? hatchBrush(m_hatch, color) : QBrush(color);
}

void ChartStyle::setPicture(const QImage &picture)
{
    // Opacity is painted into the copy once, since a texture brush has none of its own. The
    // resolution is carried over because brush() derives the natural size from it, and the fill is
    // needed because a new QImage holds uninitialised pixels.
    m_picture = QImage(picture.size(), QImage::Format_ARGB32_Premultiplied);
    m_picture.setDotsPerMeterX(picture.dotsPerMeterX());
    m_picture.setDotsPerMeterY(picture.dotsPerMeterY());
    m_picture.fill(Qt::transparent);
    QPainter painter(&m_picture);
    painter.setOpacity(opacity(graphic("opacity")));
    painter.drawImage(0, 0, picture);
}

QBrush ChartStyle::brush(const QRectF &area, const QColor &otherwise) const
{
    // A picture, once set, goes before whatever "fill" says.
    if (m_picture.isNull())
        return brush(otherwise);
    const auto extent = [this](const char *written, int pixels, int perMetre) {
        constexpr double pointsPerMetre = 72 / 0.0254;
        const QString text = graphic(written);
        // Pixels become points by way of the resolution: 400 pixels at 5669 to the metre are about
        // 200 points, and a written "50%" makes that 100. Sizes of zero or less fall back to the
        // natural one.
        const double natural = pixels * pointsPerMetre / perMetre;
        const double size = text.endsWith('%') ? natural * text.chopped(1).toDouble() / 100 : VyUnit::parseValue(text, natural);
        return size > 0 ? size : natural;
    };
    const QSizeF size = graphic("repeat") == "stretch" ? area.size()
                                                       : QSizeF(extent("fill-image-width", m_picture.width(), m_picture.dotsPerMeterX()),
                                                                extent("fill-image-height", m_picture.height(), m_picture.dotsPerMeterY()));
    QBrush brush(m_picture);
    // The scale acts first, from pixels to the wanted size, then the move to the corner of the
    // area. Without the move the tiles would start at the painter's origin. Sizes smaller than the
    // area repeat.
    brush.setTransform(QTransform::fromTranslate(area.left(), area.top()).scale(size.width() / m_picture.width(), size.height() / m_picture.height()));
    return brush;
}

QPen ChartStyle::pen(const QColor &otherwise) const
{
    const QString stroke = graphic("stroke");
    QColor color(graphic("stroke-color"));
    if (!color.isValid())
        color = otherwise;
    if (m_isNull || stroke == "none")
        return Qt::NoPen;
    color.setAlphaF(opacity(graphic("stroke-opacity")));
    const double width = VyUnit::parseValue(graphic("stroke-width"));
    // The width is checked first because qBound() cannot tame a NaN. The lower bound also keeps
    // out 0, which Qt draws as a hairline in any scale.
    QPen pen(color, qIsFinite(width) ? qBound(0.5, width, 50.0) : 0.5);
    pen.setJoinStyle(Qt::RoundJoin);
    pen.setCapStyle(Qt::FlatCap);
    // The pen has its width by now, and Qt counts dash lengths in multiples of it.
    if (stroke == "dash")
        m_dash.isNull() ? pen.setStyle(Qt::DashLine) : VyOdfGraphicStyles::loadDash(m_dash, pen);
    return pen;
}

QFont ChartStyle::font(double size) const
{
    const double written = VyUnit::parseValue(text("font-size"));
    QFont font("Liberation Sans");
    QString family = text("font-family");
    if (family.isEmpty())
        family = text("font-name");
    if (!family.isEmpty())
        font.setFamily(family.remove('\''));
    // Qt wants a whole pixel size above zero, so 0.3 becomes 1, and 300 is cut to 200.
    font.setPixelSize(qRound(qBound(1.0, written > 0 ? written : size, largestFont)));
    font.setBold(text("font-weight") == "bold");
    font.setItalic(text("font-style") == "italic");
    font.setHintingPreference(QFont::PreferNoHinting); // it is painted in any scale
    return font;
}

QColor ChartStyle::textColor() const
{
    const QColor color(text("color"));
    return color.isValid() ? color : QColor(Qt::black);
}

void ChartStyle::setNumberFormat(const VyOdfNumberStyles::NumericStyleFormat &format)
{
    m_format = format;
    // A default format looks like any other, so followCells() needs this flag to know that one was
    // given.
    m_hasFormat = true;
}

void ChartStyle::followCells(const std::function<QString(double)> &textInCells)
{
    if (!m_hasFormat || is("link-data-style-to-source"))
        m_textInCells = textInCells;
}

QString ChartStyle::numberText(double number) const
{
    // An empty answer from the cells leaves the number to the style's own format.
    const QString textInCells = m_textInCells ? m_textInCells(number) : QString();
    if (!textInCells.isEmpty())
        return textInCells;
    using Format = VyOdfNumberStyles::Format;
    QLocale locale;
    if (!m_format.thousandsSep)
        locale.setNumberOptions(QLocale::OmitGroupSeparator);
    if (m_format.type == Format::Date || m_format.type == Format::Time) {
        // Day 0 of the serial dates; 1.5 is noon on 31 December 1899. UTC keeps daylight saving
        // from shifting the hours.
        const QDateTime start(QDate(1899, 12, 30), QTime(0, 0), Qt::UTC);
        if (qAbs(number) < 3e6) // days; beyond them there is no year to show
            return locale.toString(start.addMSecs(qRound64(number * 86400000)), m_format.formatStr);
    }
    const bool isPercentage = m_format.type == Format::Percentage;
    const double shown = isPercentage ? number * 100 : number;
    // A negative precision means that no number of places is set. From 1e15 on, fixed notation
    // would only write out long rows of digits.
    const bool isPlain = m_format.precision < 0 || m_format.type == Format::Text || qAbs(shown) >= 1e15;
    // Remainders below 1e-12, as sums of floating-point steps leave them, are shown as 0.
    QString text = m_format.type == Format::Scientific ? locale.toString(shown, 'E', qMax(0, m_format.precision))
        : isPlain                                      ? locale.toString(qAbs(shown) < 1e-12 ? 0 : shown, 'g', 10)
                                                       : locale.toString(shown, 'f', qMin(m_format.precision, 15));
    if (isPercentage)
        return text + '%';
    // A pattern that begins with the currency sign puts the symbol directly in front; otherwise it
    // follows after a space.
    if (m_format.type == Format::Currency)
        return m_format.symbolPlace.startsWith("\u00a4") ? m_format.currencySymbol + text : text + ' ' + m_format.currencySymbol;
    return m_format.prefix + text + m_format.suffix;
}
