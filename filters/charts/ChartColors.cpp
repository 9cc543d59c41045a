// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ChartColors.h"

#include <DrawingMLTheme.h>
#include <ThemeColor.h>
#include <VyGenStyle.h>
#include <VyGenStyles.h>
#include <VyUnit.h>

using namespace Charting;

namespace
{
// Keeps hue and saturation, scales the lightness by factor and adds white, bounded to 0 to 1. The
// result is opaque, whatever the alpha of the colour was.
QColor withLightness(const QColor &color, double factor, double white)
{
    double hue, saturation, lightness;
    color.getHslF(&hue, &saturation, &lightness);
    return QColor::fromHslF(hue, saturation, qBound(0.0, lightness * factor + white, 1.0));
}

QColor tint(const QColor &color, double factor)
{
    return color.isValid() ? withLightness(color, factor, 1 - factor) : color;
}

// Goes towards black instead: a lightness of 0.4 with factor 0.5 becomes 0.2.
QColor shade(const QColor &color, double factor)
{
    return color.isValid() ? withLightness(color, factor, 0) : color;
}

// Writes nothing for an opaque colour. An alpha of 128 gives 50.1961%.
void setOpacity(VyGenStyle &style, const QColor &color)
{
    if (color.alpha() < 255)
        style.addProperty("draw:opacity", QString::number(color.alphaF() * 100, 'g', 6) + '%', VyGenStyle::GraphicType);
}
}

// Keeps a reference and two pointers without copying, so chart, theme and palette must outlive
// this object. Theme and palette may each be null.
ChartColors::ChartColors(const Chart &chart, const REVAZIV::DrawingMLTheme *theme, const QList<QColor> *palette)
    : m_chart(chart)
    , m_theme(theme)
    , m_palette(palette)
{
}

/// The last two rows of styles also colour the areas behind the series.
bool ChartColors::followsStyle() const
{
    return m_theme && !m_chart.areaFormat && m_chart.style >= 33 && m_chart.style <= 48;
}

/// A chart may have more series than the palette has colours: these start again.
QColor ChartColors::paletteColor(int entry) const
{
    // The check for an empty palette comes first, as the remainder would otherwise divide by zero.
    // With 56 colours entry 56 is the first again.
    return m_palette && !m_palette->isEmpty() ? m_palette->at(entry % m_palette->size()) : QColor();
}

// Invalid without a theme or when the scheme has no such name.
QColor ChartColors::schemeColor(const QString &name) const
{
    const auto *item = m_theme ? m_theme->colorScheme.value(name) : nullptr;
    return item ? item->value() : QColor();
}

QColor ChartColors::text() const
{
    // followsStyle leaves 33 to 48 here: the row up to 40 has dark text, the last one light text.
    return followsStyle() ? schemeColor(m_chart.style <= 40 ? "dk1" : "lt1") : QColor();
}

double ChartColors::themeLineWidth() const
{
    constexpr double widths[] = {2.25, 3.75, 3.75, 5.25, 3.75, 3.75}; // one for each row of styles
    // Style 20 is in row (20 - 1) / 8 = 2. Numbers outside 1 to 48 take the nearest row, so the
    // index stays within the array.
    return widths[(qBound(1, m_chart.style, 48) - 1) / 8];
}

QColor ChartColors::line() const
{
    constexpr double grey = 0.47;
    return tint(schemeColor("dk1"), grey);
}

// The place in the row of eight decides: 0 takes greys, 1 goes through the six accents, and 2 to 7
// stand for accent1 to accent6. Style 5 has place 4 and so shades accent3. Greys and accents start
// again after six items.
QColor ChartColors::themeFill(int index, int count) const
{
    if (!m_theme || m_chart.style < 1 || m_chart.style > 48)
        return QColor();
    const int group = (m_chart.style - 1) % 8;
    if (group == 0) {
        constexpr double greys[] = {0.885, 0.55, 0.78, 0.925, 0.7, 0.3};
        const QColor dark = schemeColor("dk1");
        return dark.isValid() ? REVAZIV::mixedLight(dark, greys[index % 6], Qt::white) : dark;
    }
    if (group == 1)
        return schemeColor(QString("accent%1").arg(index % 6 + 1));
    const QColor accent = schemeColor(QString("accent%1").arg(group - 1));
    // Spreads the items evenly between -0.7 and 0.7, both ends left out. Of three, the first gets
    // -0.35 and is shaded by 0.65, the second 0 and the third 0.35, tinted by 0.65.
    const double lighter = (double(index + 1) / (count + 1) * 140 - 70) / 100; // a single one has the accent itself
    return lighter > 0 ? tint(accent, 1 - lighter) : shade(accent, 1 + lighter);
}

void ChartColors::fillLikeTheme(VyGenStyle &style, VyGenStyles &common, const QColor &color) const
{
    constexpr int firstShaded = 17, lastShaded = 32, strongest = 3; // of the theme's fills
    // The plain fill is written first, so it remains when the style is outside the shaded rows or
    // the theme has no such fill.
    setFill(style, color);
    const auto fill = m_theme && m_chart.style >= firstShaded && m_chart.style <= lastShaded ? m_theme->formatScheme.fillStyles.value(strongest) : nullptr;
    if (!fill || !color.isValid())
        return;
    // The theme writes into a style of its own, from which only the graphic properties are taken
    // over.
    VyGenStyle shaded(VyGenStyle::GraphicAutoStyle, "graphic");
    fill->writeStyles(common, &shaded, color);
    VyGenStyle::copyPropertiesFromStyle(shaded, style, VyGenStyle::GraphicType);
}

// The first that applies wins: picture, gradient, the chart's own format, the style's colour, and
// at last white.
void ChartColors::fillChart(VyGenStyle &style, VyGenStyles &common) const
{
    if (fillWithPicture(m_chart.fillPicture, style, common) || fillWithGradient(m_chart.fillGradient, style, common))
        return;
    const std::optional<AreaFormat> &format = m_chart.areaFormat;
    // Only without a palette does an unfilled format leave the chart transparent; with one it goes
    // on and ends up white.
    if (format && !format->filled && !m_palette) {
        style.addProperty("draw:fill", "none", VyGenStyle::GraphicType);
        return;
    }
    QColor color = followsStyle() ? schemeColor(m_chart.style <= 40 ? "lt1" : "dk1") : QColor();
    if (format && format->filled)
        color = format->foreground;
    // Reached by charts without a format or theme colour, and also by a filled format whose
    // foreground is invalid.
    if (!color.isValid())
        color = Qt::white;
    setFill(style, color);
    setOpacity(style, color);
}

void ChartColors::fillPlotArea(VyGenStyle &style, VyGenStyles &common) const
{
    if (fillWithPicture(m_chart.plotAreaFillPicture, style, common) || fillWithGradient(m_chart.plotAreaFillGradient, style, common))
        return;
    const std::optional<AreaFormat> own = m_chart.plotArea ? m_chart.plotArea->areaFormat : std::nullopt;
    // In a workbook only a plot area with a format is filled, and one without a colour is automatic: grey.
    const bool isEmpty = m_palette ? !own || (!own->filled && own->foreground.isValid())
        : own                      ? !own->filled
                                   : m_chart.areaFormat && !m_chart.areaFormat->filled;
    // Without a palette the plot area's own format decides, and if it has none, that of the whole
    // chart.
    if (isEmpty) {
        style.addProperty("draw:fill", "none", VyGenStyle::GraphicType);
        return;
    }
    // With a palette own is set here, as a missing one has already returned above.
    const std::optional<AreaFormat> &format = m_palette || (own && own->filled) ? own : m_chart.areaFormat;
    QColor color;
    // The steps for the style rely on their order: 33 and 34 take dk1, 35 to 40 take accent1 to
    // accent6, so 37 is accent3, and 41 to 48 a dk1 that is hardly lightened.
    if (format)
        color = format->foreground;
    else if (followsStyle() && m_chart.style <= 34)
        color = tint(schemeColor("dk1"), 0.2);
    else if (followsStyle() && m_chart.style <= 40)
        color = tint(schemeColor(QString("accent%1").arg(m_chart.style - 34)), 0.2);
    else if (followsStyle())
        color = tint(schemeColor("dk1"), 0.95);
    if (!color.isValid())
        color = m_palette ? QColor(0xC0C0C0) : QColor(Qt::white);
    setFill(style, color);
    setOpacity(style, color);
}

// An invalid colour leaves the style as it was, unlike setStroke, which then writes that there is
// no line.
void ChartColors::setFill(VyGenStyle &style, const QColor &color)
{
    if (!color.isValid())
        return;
    style.addProperty("draw:fill", "solid", VyGenStyle::GraphicType);
    style.addProperty("draw:fill-color", color.name(), VyGenStyle::GraphicType);
}

void ChartColors::setStroke(VyGenStyle &style, const QColor &color)
{
    style.addProperty("draw:stroke", color.isValid() ? "solid" : "none", VyGenStyle::GraphicType);
    if (color.isValid())
        style.addProperty("svg:stroke-color", color.name(), VyGenStyle::GraphicType);
}

void ChartColors::setLine(VyGenStyle &style, const Fill &line, VyGenStyles &common)
{
    setStroke(style, line.type == Fill::None ? QColor() : line.color);
    if (line.width > 0)
        style.addPropertyPt("svg:stroke-width", line.width, VyGenStyle::GraphicType);
    // Comes last because addDash reads the stroke and its width back from the style.
    addDash(style, line.dash, common);
}

/// Once the line has its colour and width.
void ChartColors::addDash(VyGenStyle &style, const REVAZIV::LineDash &dash, VyGenStyles &common)
{
    constexpr double hairline = 0.75;
    // A dash is measured by the line's width; where none has been written, the hairline stands in.
    if (!dash.isSolid() && style.property("draw:stroke", VyGenStyle::GraphicType) != "none")
        dash.write(style, common, VyUnit::parseValue(style.property("svg:stroke-width", VyGenStyle::GraphicType), hairline), VyGenStyle::GraphicType);
}

// A theme colour that the scheme knows goes before the stop's own. The tint is a percentage of
// white: with 40, a channel of 100 becomes 100 * 0.6 + 102 = 162.
QColor ChartColors::stopColor(const GradientStop &stop) const
{
    const QColor named = stop.themeColor.isEmpty() ? QColor() : schemeColor(stop.themeColor);
    const QColor color = named.isValid() ? named : stop.color;
    const double share = qBound(0.0, stop.tint, 100.0) / 100;
    const int white = int(share * 255);
    const auto mixed = [&](int channel) { return int(channel * (1 - share) + white); };
    return QColor(mixed(color.red()), mixed(color.green()), mixed(color.blue()));
}

// The result tells callers whether the fill is settled or they have to look further.
bool ChartColors::fillWithPicture(const std::optional<Picture> &picture, VyGenStyle &style, VyGenStyles &pictures)
{
    if (!picture)
        return false;
    style.addProperty("draw:fill", "bitmap", VyGenStyle::GraphicType);
    style.addProperty("draw:fill-image-name", pictures.insert(REVAZIV::pictureFilling("Pictures/" + picture->name), "picture"), VyGenStyle::GraphicType);
    style.addProperty("style:repeat", picture->isTiled ? "repeat" : "stretch", VyGenStyle::GraphicType);
    return true;
}

bool ChartColors::fillWithGradient(const std::optional<Gradient> &gradient, VyGenStyle &style, VyGenStyles &gradients) const
{
    if (!gradient || gradient->isNull())
        return false;
    // Hatching goes before the stops, which are then not looked at.
    if (!gradient->hatching.isNull()) {
        gradient->hatching.fill(style, gradients, VyGenStyle::GraphicType);
        return true;
    }
    // A copy, so that the stops are not added to the chart's own gradient.
    REVAZIV::Gradient filling = gradient->direction;
    for (const GradientStop &stop : gradient->stops)
        filling.addStop(stop.position, stopColor(stop));
    filling.fill(style, gradients, VyGenStyle::GraphicType);
    return true;
}
