// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Gradient.h"

#include "Units.h"

#include <algorithm>
#include <cmath>
#include <QXmlStreamAttributes>
#include <VyGenStyles.h>
#include <VyXmlNS.h>

namespace REVAZIV
{
namespace
{
// Gathers the stops and direction of a gradient as the document gives them and translates them
// into the gradient styles of OpenDocument. addStop() keeps the stops sorted, which the later
// steps rely on. toOdf() does the translation: it picks the style, turns the direction where
// needed and finds the border. style() writes that result as colours, and fill() adds a second
// style for the transparency, with the same geometry from describe().
QString percent(double value)
{
    return QString::number(qRound(value)) + '%';
}

/// 25000 and "25%" are a quarter.
double share(const QStringRef &value)
{
    return value.endsWith('%') ? value.chopped(1).toDouble() / 100 : value.toDouble() / 100000;
}
}

/// In the words of ODF, which goes from the edges to the middle.
struct Gradient::Odf {
    const char *style = "linear";
    QVector<Stop> stops; // in the direction in which the document counts
    QColor start, end;
    double border = 0; // percent that keep the colour of the start
    double angle = 0; // counter-clockwise from downwards
    QPointF middle{0.5, 0.5};
};

void Gradient::addStop(double position, const QColor &color)
{
    // A stop goes behind those at the same position, so two at 50 keep the order of the file and
    // make a hard edge.
    const auto behind = std::upper_bound(m_stops.begin(), m_stops.end(), position, [](double at, const Stop &stop) { return at < stop.position; });
    m_stops.insert(behind, {qBound(0.0, position, 100.0), color});
}

void Gradient::readDirection(const QStringRef &element, const QXmlStreamAttributes &attributes)
{
    if (element == "lin") {
        m_angle = attributes.value("ang").toDouble() / degree;
    } else if (element == "path") {
        m_way = attributes.value("path") == "circle" ? Round : Rectangular;
    } else if (element == "fillToRect") {
        // Right and bottom are counted from their own edges, hence the 1 minus. With l and t at 0
        // and r and b at 100000, all four become 0 and the middle is the top left corner.
        const double left = share(attributes.value("l")), right = 1 - share(attributes.value("r"));
        const double top = share(attributes.value("t")), bottom = 1 - share(attributes.value("b"));
        m_middle = {qBound(0.0, (left + right) / 2, 1.0), qBound(0.0, (top + bottom) / 2, 1.0)};
    }
}

QColor Gradient::colorAtMiddle() const
{
    constexpr double middle = 50;
    if (m_stops.isEmpty())
        return QColor();
    // Finds the first stop at or behind the middle. If there is none, the last colour reaches over
    // the middle; if it is the very first, its colour does. Otherwise the two around the middle
    // are mixed.
    const auto above = std::find_if(m_stops.begin(), m_stops.end(), [](const Stop &stop) { return stop.position >= middle; });
    if (above == m_stops.end() || above == m_stops.begin() || above->position == middle)
        return above == m_stops.end() ? m_stops.last().color : above->color;
    return colorBetween(*std::prev(above), *above, middle);
}

QColor Gradient::colorBetween(const Stop &start, const Stop &end, double position)
{
    // From 20 to 80, position 50 weighs 0.5. Two stops at one place would divide by zero, so there
    // the later one counts in full.
    const double weight = end.position > start.position ? (position - start.position) / (end.position - start.position) : 1;
    const auto mixed = [&](int (QColor::*channel)() const) {
        return qRound((1 - weight) * (start.color.*channel)() + weight * (end.color.*channel)());
    };
    return QColor(mixed(&QColor::red), mixed(&QColor::green), mixed(&QColor::blue), mixed(&QColor::alpha));
}

/// The stops between which something changes: what is plain before or behind them can be a border.
std::pair<int, int> Gradient::changingPart() const
{
    // Red at 0, red at 30 and blue at 100 give 1 and 2. If all colours are equal, both are the
    // last stop. Without stops the last would be -1, so callers need at least one.
    int first = 0, last = m_stops.size() - 1;
    while (first < last && m_stops[first].color == m_stops[first + 1].color)
        ++first;
    while (last > first && m_stops[last].color == m_stops[last - 1].color)
        --last;
    return {first, last};
}

Gradient::Odf Gradient::toOdf() const
{
    Odf odf;
    odf.middle = m_middle;
    odf.stops = m_stops;
    double angle = m_angle;
    bool isLinear = m_way == Linear;
    // Readers let a round one reach only half a box from its middle: at an edge that would leave most of it plain.
    const QPointF away = QPointF(0.5, 0.5) - m_middle;
    // True for a middle within 5% of an edge of the box.
    const auto isAtEdge = [](double way) { return std::abs(way) > 0.45; };
    if (!isLinear && (isAtEdge(away.x()) || isAtEdge(away.y()))) {
        isLinear = true;
        // The direction leads from the gradient's middle to that of the box, with y downwards. A
        // part that isn't at an edge counts as 0: a middle at the top centre gives 90 degrees,
        // straight down, and one in the top left corner gives 45.
        angle = std::atan2(isAtEdge(away.y()) ? away.y() : 0, isAtEdge(away.x()) ? away.x() : 0) * 180 / M_PI;
    }
    // Equal colours at both ends are taken as a mirrored gradient. One that became linear just
    // above is left out, since it runs from its middle outwards.
    const bool isSymmetric = isLinear && m_way == Linear && m_stops.size() > 2 && m_stops.first().color == m_stops.last().color;
    if (isSymmetric) {
        odf.style = "axial"; // these start at the middle
        odf.start = colorAtMiddle();
        odf.end = m_stops.last().color;
    } else {
        const auto [first, last] = changingPart();
        // These refer to m_stops and not to the copy in `odf`, so they keep their values while
        // that is reversed below.
        const Stop &from = m_stops[first], &to = m_stops[last];
        odf.start = from.color;
        odf.end = to.color;
        odf.border = from.position;
        // ODF has one border, at the start, so the longer plain end has to come first. Red at 0
        // and blue from 70 on is turned: blue starts with a border of 30, and the angle gains 180.
        // Round and rectangular ones are turned in any case, because the document counts from the
        // middle and ODF from the edge.
        const bool isTurned = !isLinear || from.position < 100 - to.position;
        if (isTurned) {
            std::swap(odf.start, odf.end);
            odf.border = 100 - to.position;
            angle += isLinear ? 180 : 0;
            std::reverse(odf.stops.begin(), odf.stops.end());
            for (Stop &stop : odf.stops)
                stop.position = 100 - stop.position;
        }
        if (!isLinear)
            odf.style = m_way == Round ? "radial" : "rectangular";
    }
    // The document counts clockwise from rightwards, ODF counter-clockwise from downwards, so 0
    // becomes 90. The second fmod brings negative angles into 0 to 360: 180 gives -90 and then
    // 270.
    odf.angle = isLinear ? std::fmod(std::fmod(90 - angle, 360) + 360, 360) : 0;
    return odf;
}

/// What a gradient and its transparency have in common.
void Gradient::describe(const Odf &odf, VyGenStyle &style)
{
    style.addAttribute("draw:style", odf.style);
    if (qstrcmp(odf.style, "radial") == 0 || qstrcmp(odf.style, "rectangular") == 0) {
        style.addAttribute("draw:cx", percent(odf.middle.x() * 100));
        style.addAttribute("draw:cy", percent(odf.middle.y() * 100));
    }
    style.addAttribute("draw:angle", QString::number(odf.angle) + "deg"); // without the unit readers differ
    if (odf.border > 0)
        style.addAttribute("draw:border", percent(odf.border));
}

VyGenStyle Gradient::style() const
{
    const Odf odf = toOdf();
    VyGenStyle gradient(VyGenStyle::GradientStyle);
    describe(odf, gradient);
    gradient.addAttribute("draw:start-color", odf.start.name());
    gradient.addAttribute("draw:end-color", odf.end.name());
    // Two stops are told in full by start, end and border. An axial style starts at the middle, so
    // stops counted from one edge wouldn't fit it.
    if (odf.stops.size() < 3 || qstrcmp(odf.style, "axial") == 0)
        return gradient;
    QString stops;
    for (const Stop &stop : odf.stops) { // counted from the border
        // The border is already an attribute, so offsets span just the rest: with a border of 30,
        // a stop at 65 gets 0.5, and those within the border get 0. A border of 100 leaves nothing
        // to divide by.
        const double offset = odf.border < 100 ? qMax(0.0, (stop.position - odf.border) / (100 - odf.border)) : 0;
        stops += QString("<loext:gradient-stop xmlns:loext=\"%1\" xmlns:svg=\"%2\" svg:offset=\"%3\" loext:color-type=\"rgb\" loext:color-value=\"%4\"/>")
                     .arg(*VyXmlNS::uri("loext"), VyXmlNS::svg, QString::number(offset, 'g', 3), stop.color.name());
    }
    gradient.addStyleChildElement("stops", stops);
    return gradient;
}

void Gradient::fill(VyGenStyle &target, VyGenStyles &styles, VyGenStyle::PropertyType type) const
{
    // toOdf() needs a stop, so a null gradient has to leave here, with the target unchanged.
    if (isNull())
        return;
    target.addProperty("draw:fill", "gradient", type);
    target.addProperty("draw:fill-gradient-name", styles.insert(style(), "gradient"), type);
    const Odf odf = toOdf();
    // Only the two end colours decide on transparency; the alpha of stops between them isn't
    // written.
    if (odf.start.alpha() == 255 && odf.end.alpha() == 255)
        return;
    VyGenStyle opacity(VyGenStyle::OpacityStyle); // it may lie over a picture
    describe(odf, opacity);
    opacity.addAttribute("draw:start", percent(odf.start.alphaF() * 100));
    opacity.addAttribute("draw:end", percent(odf.end.alphaF() * 100));
    target.addProperty("draw:opacity-name", styles.insert(opacity, "opacity"), type);
}
}
