// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingLine.h"

#include "Units.h"
#include "Utils.h"

#include <QXmlStreamReader>
#include <VyUnit.h>

namespace REVAZIV
{
// Reads a line's properties and writes them as stroke properties of a style. What the element
// doesn't mention stays unset, so write() leaves most of what the style already holds. Dashes and
// arrowheads depend on the final width, so writeScaled() takes it from the style and comes last.
// When the width arrives only later, writeDashes() repeats that step and fills gaps from the
// theme's line.
DrawingLine DrawingLine::read(QXmlStreamReader &reader, const DrawingMLColorScheme &scheme, const QMap<QString, QString> &colorMap)
{
    DrawingLine line;
    const QXmlStreamAttributes attributes = reader.attributes();
    // A missing width has to stay unset, as 0 would override the one behind it. 19050 becomes 1.5
    // points.
    if (attributes.hasAttribute("w"))
        line.m_width = qMax(0.0, attributes.value("w").toDouble() / emuPerPoint);
    line.m_cap = attributes.value("cap").toString();
    while (reader.readNextStartElement()) {
        const QStringRef name = reader.name();
        if (DrawingFill::isFillElement(name)) {
            line.m_fill = DrawingFill::read(reader, scheme, colorMap);
            // The fill has been read to its end already. The skip at the bottom of the loop would
            // now swallow the rest of the line.
            continue;
        }
        if (name == "custDash") {
            line.m_dash = LineDash::readCustom(reader);
            continue;
        }
        if (name == "prstDash")
            line.m_dash = LineDash::named(reader.attributes().value("val").toString());
        else if (name == "round" || name == "bevel" || name == "miter")
            line.m_join = name.toString();
        else if (name == "headEnd" || name == "tailEnd")
            (name == "headEnd" ? line.m_start : line.m_end) = End{reader.attributes().value("type").toString(), reader.attributes().value("w").toString()};
        reader.skipCurrentElement();
    }
    return line;
}

void DrawingLine::write(VyGenStyle &style, VyGenStyles &styles, const QColor &placeholder) const
{
    // Anything but "rnd" and "flat", a missing cap included, becomes square.
    style.addProperty("svg:stroke-linecap", m_cap == "rnd" ? "round" : (m_cap == "flat" ? "butt" : "square"));
    if (m_width)
        style.addPropertyPt("svg:stroke-width", *m_width);
    // A line that gets a width or a fill has to show even if the style had none before. If the
    // fill is noFill, the check further down sets it back to none, so that one must stay behind
    // this.
    if (m_width || (m_fill && style.property("draw:stroke") == "none"))
        style.addProperty("draw:stroke", "solid");
    if (!m_join.isEmpty())
        style.addProperty("draw:stroke-linejoin", m_join);
    if (const QColor color = this->color(placeholder); color.isValid()) {
        style.addProperty("svg:stroke-color", color.name());
        // An opacity from an earlier line would otherwise make an opaque colour transparent.
        style.removeProperty("svg:stroke-opacity");
        if (color.alpha() < 255)
            style.addProperty("svg:stroke-opacity", QString::number(qRound(color.alphaF() * 100)) + '%');
    }
    if (isNone())
        style.addProperty("draw:stroke", "none");
    writeScaled(style, styles);
}

void DrawingLine::writeDashes(VyGenStyle &style, VyGenStyles &styles, const DrawingLine &ofTheme) const
{
    DrawingLine line = *this;
    // A pointer to the member lets one function serve the dash and the ends, though their types
    // differ. What this line says itself wins over the theme.
    const auto takeMissing = [&](auto DrawingLine::*part) {
        if (!(line.*part))
            line.*part = ofTheme.*part;
    };
    takeMissing(&DrawingLine::m_dash);
    takeMissing(&DrawingLine::m_start);
    takeMissing(&DrawingLine::m_end);
    line.writeScaled(style, styles);
}

void DrawingLine::writeScaled(VyGenStyle &style, VyGenStyles &styles) const
{
    constexpr double usualWidth = 0.75;
    // Taken from the style and not from m_width, since the width may come from what stands behind
    // this line. 0.75 points stand in for a missing one.
    const double width = VyUnit::parseValue(style.property("svg:stroke-width"), usualWidth);
    if (m_dash && style.property("draw:stroke") != "none")
        m_dash->write(style, styles, width);
    const auto writeEnd = [&](const QByteArray &marker, const std::optional<End> &end) {
        // An end that the file doesn't mention leaves the style's marker alone, while one without
        // a marker removes it.
        if (!end)
            return;
        const QString name = Utils::defineMarkerStyle(styles, end->type);
        for (const char *property : {"", "-center", "-width"})
            style.removeProperty(marker + property);
        if (name.isEmpty()) // the placeholder's may have one
            return;
        style.addProperty(marker, name);
        style.addProperty(marker + "-center", "false");
        // The marker grows with the line, so the line's width must be in the style before this.
        style.addPropertyPt(marker + "-width", Utils::defineMarkerWidth(end->width, width));
    };
    writeEnd("draw:marker-start", m_start);
    writeEnd("draw:marker-end", m_end);
}
}
