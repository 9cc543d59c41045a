// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfGraphicStyles.h"

#include "NumberText.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "VyOdfStylesReader.h"
#include "VyStyleStack.h"
#include "VyUnit.h"
#include "VyXmlNS.h"

#include <QBrush>
#include <QBuffer>
#include <QImage>
#include <QPen>
#include <QRegularExpression>
#include <QTransform>
#include <QVector>

#include <algorithm>
#include <cmath>

namespace
{
// Rounds to four decimals of a percent: 1/3 becomes 333333 / 1e4, written "33.3333%".
QString percent(qreal fraction)
{
    return NumberText(std::round(fraction * 1e6) / 1e4).toString() + '%';
}

/// "50%" is 0.5; anything else the default.
qreal parsePercent(const QString &text, qreal defaultValue)
{
    // Stays false for text without a percent sign, so a bare "0.5" yields the default. Callers
    // that accept bare numbers too pass the parsed number as that default.
    bool ok = false;
    const qreal value = text.endsWith('%') ? text.chopped(1).toDouble(&ok) / 100 : 0;
    return ok && std::isfinite(value) ? value : defaultValue;
}

// The colour's own alpha is replaced, not multiplied. A missing or unreadable opacity counts as 1,
// which is opaque.
QColor withOpacity(QColor color, const QString &opacity)
{
    // A file may say "150%" or "-10%"; the clamp brings these into the range that setAlphaF()
    // accepts.
    color.setAlphaF(std::clamp(parsePercent(opacity, 1), 0.0, 1.0));
    return color;
}

// Hatches

/// What looks like the pattern in programs that don't know it.
struct Hatch {
    // Saving looks a row up by this brush. Loading goes the other way and takes the first row that
    // fits style and angle, so the order of rows with equal style and angle matters.
    Qt::BrushStyle brush;
    const char *style;
    int angle; // degrees
    double distance; // millimeters
};
// clang-format off
constexpr Hatch hatches[] = {
    {Qt::HorPattern, "single", 0, 1},       {Qt::VerPattern, "single", 90, 1},      {Qt::BDiagPattern, "single", 45, 1},
    {Qt::FDiagPattern, "single", 135, 1},   {Qt::CrossPattern, "double", 0, 1},     {Qt::DiagCrossPattern, "double", 45, 1},
    {Qt::Dense1Pattern, "triple", 0, 0.2},  {Qt::Dense2Pattern, "triple", 0, 0.3},  {Qt::Dense3Pattern, "triple", 0, 0.4},
    {Qt::Dense4Pattern, "triple", 0, 0.5},  {Qt::Dense5Pattern, "triple", 0, 0.7},  {Qt::Dense6Pattern, "triple", 0, 1},
    {Qt::Dense7Pattern, "triple", 0, 1.5},
};
// clang-format on

void saveHatch(VyGenStyle &style, VyGenStyles &mainStyles, const QBrush &brush, const Hatch &hatch)
{
    // The pattern becomes a style of its own among the main styles, and the shape's style refers
    // to it by the name that insert() returns.
    VyGenStyle drawing(VyGenStyle::HatchStyle);
    drawing.addAttribute("draw:style", hatch.style);
    drawing.addAttribute("draw:color", brush.color().name());
    drawing.addAttribute("draw:distance", QString(NumberText(hatch.distance).toString() + "mm"));
    // Written in tenths of a degree: 45 becomes 450. loadHatch() divides by ten again.
    drawing.addAttribute("draw:rotation", hatch.angle * 10);
    // Keeps the exact brush for our own reading. The dense patterns are all "triple" at angle 0
    // and differ just in distance, which loadHatch() doesn't look at.
    drawing.addAttribute("orvanta:brush-style", int(hatch.brush));
    style.addProperty("draw:fill", "hatch", VyGenStyle::GraphicType);
    style.addProperty("draw:fill-hatch-name", mainStyles.insert(drawing, "hatch"), VyGenStyle::GraphicType);
}

// Prefers the brush number that saveHatch() stored, and otherwise picks the table's nearest
// pattern by line style and angle.
QBrush loadHatch(const VyXmlElement &drawing)
{
    const QColor color(drawing.attributeNS(VyXmlNS::draw, "color", "#000000"));
    const int number = drawing.attributeNS(VyXmlNS::orvanta, "brush-style").toInt();
    // A missing or unreadable number is 0, which lies outside this range, so such files go on to
    // the comparison below. The range also keeps out the solid, gradient and texture styles, which
    // are no hatches.
    if (number >= Qt::Dense1Pattern && number <= Qt::DiagCrossPattern)
        return QBrush(color, Qt::BrushStyle(number));

    const QString style = drawing.attributeNS(VyXmlNS::draw, "style");
    // Brings the angle into 0 to 179, as lines look the same after half a turn. The added 180 is
    // for negative values: -450 gives -45, then 135.
    const int angle = ((drawing.attributeNS(VyXmlNS::draw, "rotation").toInt() / 10) % 180 + 180) % 180;
    // Rounds to the nearest of 0, 45, 90 and 135. An angle of 30 gives 52 / 45 = 1, so 45; 170
    // gives 192 / 45 = 4, which the remainder turns back into 0.
    const int nearest = (angle + 22) / 45 % 4 * 45;
    for (const Hatch &hatch : hatches) {
        // Crossed lines repeat after a quarter turn, so for them 90 counts as 0 and 135 as 45.
        // Single lines need all four directions.
        if (style == hatch.style && (style == "single" ? nearest : nearest % 90) == hatch.angle)
            return QBrush(color, hatch.brush);
    }
    // For unknown styles, and for triple lines near 45 degrees, which have no row in the table.
    return QBrush(color, Qt::DiagCrossPattern);
}

// Gradients; their coordinates are parts of the shape.

QString stopsMarkup(const QGradient &gradient)
{
    // Offsets and opacities are written as bare numbers here, not as percentages; readStops()
    // takes both. The colour's name() has no alpha, hence the separate opacity.
    QString markup;
    for (const QGradientStop &stop : gradient.stops()) {
        markup += QString("<svg:stop svg:offset=\"%1\" svg:stop-color=\"%2\" svg:stop-opacity=\"%3\"/>")
                      .arg(NumberText(stop.first).toString(), stop.second.name(), NumberText(stop.second.alphaF()).toString());
    }
    return markup;
}

// The coordinates go out as percentages of the shape's box, so the gradient is expected to have
// them as parts from 0 to 1. A radial gradient is saved with centre and radius, without its focal
// point.
void saveGradient(VyGenStyle &style, VyGenStyles &mainStyles, const QGradient &gradient)
{
    const bool isRadial = gradient.type() == QGradient::RadialGradient;
    VyGenStyle drawing(isRadial ? VyGenStyle::RadialGradientStyle : VyGenStyle::LinearGradientStyle);
    drawing.addAttribute("svg:gradientUnits", "objectBoundingBox");
    if (isRadial) {
        const auto &radial = static_cast<const QRadialGradient &>(gradient);
        drawing.addAttribute("svg:cx", percent(radial.center().x()));
        drawing.addAttribute("svg:cy", percent(radial.center().y()));
        drawing.addAttribute("svg:r", percent(radial.radius()));
    } else {
        // The cast holds because saveOdfFillStyle() passes linear and radial gradients only.
        const auto &linear = static_cast<const QLinearGradient &>(gradient);
        drawing.addAttribute("svg:x1", percent(linear.start().x()));
        drawing.addAttribute("svg:y1", percent(linear.start().y()));
        drawing.addAttribute("svg:x2", percent(linear.finalStop().x()));
        drawing.addAttribute("svg:y2", percent(linear.finalStop().y()));
    }
    drawing.addChildElement("stops", stopsMarkup(gradient));
    style.addProperty("draw:fill", "gradient", VyGenStyle::GraphicType);
    style.addProperty("draw:fill-gradient-name", mainStyles.insert(drawing, "gradient"), VyGenStyle::GraphicType);
}

// Returns the stops in the order of the file. Without child elements the list is empty, and Qt
// then shows its own black to white.
QGradientStops readStops(const VyXmlElement &drawing)
{
    QGradientStops stops;
    for (VyXmlElement stop = drawing.firstChildElement(); !stop.isNull(); stop = stop.nextSiblingElement()) {
        const QString offset = stop.attributeNS(VyXmlNS::svg, "offset");
        QColor color(stop.attributeNS(VyXmlNS::svg, "stop-color"));
        const QString opacity = stop.attributeNS(VyXmlNS::svg, "stop-opacity", "1");
        // "50%" is read as a percentage and "0.25" through the default. A missing opacity was
        // already replaced by "1", so it is opaque.
        color.setAlphaF(std::clamp(parsePercent(opacity, opacity.toDouble()), 0.0, 1.0));
        // Offsets are read in the same two ways. Qt refuses stops outside 0 to 1, so they are
        // moved to the nearer end instead of being lost.
        stops << QGradientStop(std::clamp(parsePercent(offset, offset.toDouble()), 0.0, 1.0), color);
    }
    return stops;
}

// Taking the gradient by value cuts it down to QGradient, which loses nothing: the base class
// holds the coordinates and the type. ObjectMode makes the coordinates parts of the shape that is
// painted, matching what saveGradient() writes.
QBrush inShape(QGradient gradient, const QGradientStops &stops)
{
    gradient.setCoordinateMode(QGradient::ObjectMode);
    gradient.setStops(stops);
    return QBrush(gradient);
}

// Looks for the two SVG kinds first, since they hold free stops, and then for the plain kind with
// two colours. A name that none of them knows gives an empty brush.
QBrush loadGradient(const QString &name, const VyOdfStylesReader &reader)
{
    if (const VyXmlElement *linear = reader.drawStyle("linearGradient", name)) {
        // Without coordinates the gradient runs along the upper edge from left to right, (0, 0) to
        // (1, 0).
        const auto part = [&](const char *attribute, qreal defaultValue) { return parsePercent(linear->attributeNS(VyXmlNS::svg, attribute), defaultValue); };
        return inShape(QLinearGradient(part("x1", 0), part("y1", 0), part("x2", 1), part("y2", 0)), readStops(*linear));
    }
    if (const VyXmlElement *radial = reader.drawStyle("radialGradient", name)) {
        // One default serves all three: the centre of the shape, with a radius of half its size.
        const auto part = [&](const char *attribute) { return parsePercent(radial->attributeNS(VyXmlNS::svg, attribute), 0.5); };
        return inShape(QRadialGradient(part("cx"), part("cy"), part("r")), readStops(*radial));
    }
    const VyXmlElement *drawing = reader.drawStyle("gradient", name);
    if (!drawing)
        return QBrush();
    const QColor start(drawing->attributeNS(VyXmlNS::draw, "start-color", "#000000"));
    const QColor end(drawing->attributeNS(VyXmlNS::draw, "end-color", "#ffffff"));
    const QString style = drawing->attributeNS(VyXmlNS::draw, "style");
    if (style == "linear" || style == "axial") {
        const QString text = drawing->attributeNS(VyXmlNS::draw, "angle"); // "90deg", or in tenths "900"
        // Missing text is 0 degrees in either reading.
        const qreal degrees = text.endsWith("deg") ? text.chopped(3).toDouble() : text.toDouble() / 10;
        const qreal angle = degrees * M_PI / 180;
        // Half the way from start to end. Angle 0 gives (0, 0.5), so the line runs from the top
        // (0.5, 0) to the bottom (0.5, 1); 90 degrees gives (0.5, 0), from left to right.
        const QPointF half(std::sin(angle) / 2, std::cos(angle) / 2);
        const QPointF center(0.5, 0.5);
        // An axial gradient has the start colour in the middle and the end colour on both sides.
        const QGradientStops stops = style == "linear" ? QGradientStops{{0, start}, {1, end}} : QGradientStops{{0, end}, {0.5, start}, {1, end}};
        return inShape(QLinearGradient(center - half, center + half), stops);
    }
    const QPointF center(parsePercent(drawing->attributeNS(VyXmlNS::draw, "cx"), 0.5), parsePercent(drawing->attributeNS(VyXmlNS::draw, "cy"), 0.5));
    // Every remaining style is shown as circles. The end colour stands in the centre and the start
    // colour outside, so the order is the reverse of the linear one.
    return inShape(QRadialGradient(center, 0.5), {{0, end}, {1, start}});
}

// Pictures stand inside their style, since a brush has no file.

const char pngUri[] = "data:image/png;base64,";

// Encodes the picture as PNG in memory and puts it into the style as a base64 data URI, the one
// form that loadPicture() reads back.
void savePicture(VyGenStyle &style, VyGenStyles &mainStyles, const QImage &picture)
{
    QBuffer png;
    // QImage::save() writes to the device, so it has to be open before.
    png.open(QIODevice::WriteOnly);
    picture.save(&png, "PNG");
    VyGenStyle drawing(VyGenStyle::FillImageStyle);
    drawing.addAttribute("xlink:href", pngUri + png.data().toBase64());
    drawing.addAttribute("xlink:type", "simple");
    style.addProperty("draw:fill", "bitmap", VyGenStyle::GraphicType);
    style.addProperty("draw:fill-image-name", mainStyles.insert(drawing, "picture"), VyGenStyle::GraphicType);
}

QBrush loadPicture(const VyXmlElement &drawing)
{
    const QByteArray uri = drawing.attributeNS(VyXmlNS::xlink, "href").toLatin1();
    // A link to a file, or data of another kind, gives a null picture and thus an empty brush.
    const QImage picture = uri.startsWith(pngUri) ? QImage::fromData(QByteArray::fromBase64(uri.mid(int(qstrlen(pngUri)))), "PNG") : QImage();
    QBrush brush;
    // setTextureImage() would turn even a null picture into a texture brush, so the brush is left
    // alone then.
    if (!picture.isNull())
        brush.setTextureImage(picture);
    return brush;
}

// Lines

struct Dash {
    Qt::PenStyle pen;
    // The pattern is dots1 dashes of length1, then dots2 of length2, with the same distance after
    // each one. 400 means four times the line's width.
    int dots1, length1, dots2, length2, distance; // lengths as percentages of the line's width
};
// These rows are the patterns that Qt gives its own pen styles, such as 4, 2, 1, 2 for
// DashDotLine. loadDash() recognises the styles by them, so the numbers must stay in step with Qt.
constexpr Dash dashes[] = {
    {Qt::DashLine, 1, 400, 0, 0, 200},
    {Qt::DotLine, 1, 100, 0, 0, 200},
    {Qt::DashDotLine, 1, 400, 1, 100, 200},
    {Qt::DashDotDotLine, 1, 400, 2, 100, 200},
};

// Used in both directions: by Qt value when saving, by text when loading.
constexpr struct {
    const char *odf;
    Qt::PenCapStyle cap;
} caps[] = {{"butt", Qt::FlatCap}, {"square", Qt::SquareCap}, {"round", Qt::RoundCap}};

// BevelJoin stands here twice. "bevel" must come before "none", since saving takes the first
// match; "none" is for reading.
constexpr struct {
    const char *odf;
    Qt::PenJoinStyle join;
} joins[] = {{"miter", Qt::MiterJoin}, {"bevel", Qt::BevelJoin}, {"round", Qt::RoundJoin}, {"none", Qt::BevelJoin}};

/// Dashes of the user's own: what the document format can say of them is two kinds and one distance.
Dash dashOf(const QPen &pen)
{
    // Qt's own styles have their exact row in the table. What follows is for custom patterns.
    for (const Dash &dash : dashes) {
        if (dash.pen == pen.style())
            return dash;
    }
    const QVector<qreal> pattern = pen.dashPattern();
    // Qt counts in line widths, the file in percent: 0.5 becomes 50. An index past the end gives
    // 0.
    const auto length = [&](int index) { return int(std::lround(pattern.value(index) * 100)); };
    // The first dash and the first gap set length1 and the distance; later gaps are not looked at.
    Dash dash{Qt::CustomDashLine, 1, length(0), 0, 0, length(1)};
    for (int i = 2; i < pattern.size(); i += 2) {
        // Dashes count as the first kind until one differs, and from there on all belong to the
        // second, whose length is that of the last one. So 3, 1, 3, 1, 0.5, 1 becomes two dashes
        // of 300% and one of 50%, at a distance of 100%.
        if (dash.dots2 == 0 && length(i) == dash.length1) {
            ++dash.dots1;
        } else {
            ++dash.dots2;
            dash.length2 = length(i);
        }
    }
    return dash;
}

QString saveDash(VyGenStyles &mainStyles, const QPen &pen)
{
    const Dash dash = dashOf(pen);
    VyGenStyle drawing(VyGenStyle::StrokeDashStyle);
    drawing.addAttribute("draw:style", pen.capStyle() == Qt::RoundCap ? "round" : "rect");
    drawing.addAttribute("draw:dots1", dash.dots1);
    drawing.addAttribute("draw:dots1-length", QString(QString::number(dash.length1) + '%'));
    // A pattern with one kind of dash leaves out the second pair of attributes, which loadDash()
    // then counts as 0.
    if (dash.dots2 > 0) {
        drawing.addAttribute("draw:dots2", dash.dots2);
        drawing.addAttribute("draw:dots2-length", QString(QString::number(dash.length2) + '%'));
    }
    drawing.addAttribute("draw:distance", QString(QString::number(dash.distance) + '%'));
    return mainStyles.insert(drawing, "dash");
}
}

void VyOdfGraphicStyles::loadDash(const VyXmlElement &drawing, QPen &pen)
{
    // The pen needs its width before this call, because lengths in units are divided by it. A pen
    // of width 0 counts as 1, which avoids dividing by zero.
    const qreal width = pen.widthF() > 0 ? pen.widthF() : 1;
    const auto length = [&](const char *attribute) {
        const QString text = drawing.attributeNS(VyXmlNS::draw, attribute);
        // A percentage is taken as it is; a length such as "4pt" on a pen of 2 points becomes 2
        // widths. Missing text falls back to one width.
        const qreal times = parsePercent(text, VyUnit::parseValue(text, width) / width);
        return std::clamp(times, 0.01, 1e4); // a dot may have no length
    };
    // A file may ask for any number of dots, and each adds two entries to the pattern. With this
    // limit there are at most 200.
    constexpr int mostDots = 50;
    const auto count = [&](const char *attribute) { return std::clamp(drawing.attributeNS(VyXmlNS::draw, attribute).toInt(), 0, mostDots); };
    // Qt wants dashes and gaps in turn, so each dot brings its distance along.
    QVector<qreal> pattern;
    for (int i = 0; i < count("dots1"); ++i)
        pattern << length("dots1-length") << length("distance");
    for (int i = 0; i < count("dots2"); ++i)
        pattern << length("dots2-length") << length("distance");
    // A pattern equal to one of Qt's own gets that style back instead of becoming a custom one, so
    // pens survive saving and loading unchanged.
    for (const Dash &dash : dashes) {
        if (pattern == QPen(dash.pen).dashPattern()) {
            pen.setStyle(dash.pen);
            return;
        }
    }
    // Without any dots the pen keeps the style it came with.
    if (!pattern.isEmpty())
        pen.setDashPattern(pattern);
}

void VyOdfGraphicStyles::saveOdfFillStyle(VyGenStyle &style, VyGenStyles &mainStyles, const QBrush &brush)
{
    // Solid brushes, empty ones, gradients and textures have no row in the table and fall through
    // to the branches below.
    const auto hatch = std::find_if(std::begin(hatches), std::end(hatches), [&](const Hatch &h) { return h.brush == brush.style(); });
    if (hatch != std::end(hatches)) {
        saveHatch(style, mainStyles, brush, *hatch);
    } else if (brush.style() == Qt::LinearGradientPattern || brush.style() == Qt::RadialGradientPattern) {
        saveGradient(style, mainStyles, *brush.gradient());
        // Returns before the opacity is written, because each stop has its own. Pictures return
        // early too: their transparency is in the PNG.
        return;
    } else if (brush.style() == Qt::TexturePattern) {
        savePicture(style, mainStyles, brush.textureImage());
        return;
    } else if (brush.style() == Qt::NoBrush) {
        style.addProperty("draw:fill", "none", VyGenStyle::GraphicType);
        return;
    } else {
        // Also for gradients around a point, which no document can hold.
        const QColor color = brush.gradient() ? brush.gradient()->stops().first().second : brush.color();
        style.addProperty("draw:fill", "solid", VyGenStyle::GraphicType);
        style.addProperty("draw:fill-color", color.name(), VyGenStyle::GraphicType);
    }
    // Colours are written without alpha, so it follows here: an alpha of 128 is 128 / 255, or
    // "50.1961%", and is read back as 128.
    if (brush.color().alpha() < 255)
        style.addProperty("draw:opacity", percent(brush.color().alphaF()), VyGenStyle::GraphicType);
}

QBrush VyOdfGraphicStyles::loadOdfFillStyle(const VyStyleStack &stack, const QString &fill, const VyOdfStylesReader &reader)
{
    // Follows a property of the shape's style to the drawing style it names; a null element means
    // there is none.
    const auto drawing = [&](const char *kind, const char *attribute) {
        const VyXmlElement *style = reader.drawStyle(kind, stack.property(VyXmlNS::draw, attribute));
        return style ? *style : VyXmlElement();
    };
    QBrush brush;
    if (fill == "solid") {
        const QColor color(stack.property(VyXmlNS::draw, "fill-color"));
        // A missing or unreadable colour gives no fill rather than a black one.
        brush = color.isValid() ? QBrush(color) : QBrush();
    } else if (fill == "hatch") {
        const VyXmlElement hatch = drawing("hatch", "fill-hatch-name");
        brush = hatch.isNull() ? QBrush() : loadHatch(hatch);
    } else if (fill == "gradient") {
        // Gradients and pictures return at once, as the opacity below is for plain colours and
        // hatches.
        return loadGradient(stack.property(VyXmlNS::draw, "fill-gradient-name"), reader);
    } else if (fill == "bitmap") {
        return loadPicture(drawing("fill-image", "fill-image-name"));
    }
    // "none" and unknown kinds of fill arrive here with the empty brush and keep it.
    if (brush.style() != Qt::NoBrush)
        brush.setColor(withOpacity(brush.color(), stack.property(VyXmlNS::draw, "opacity")));
    return brush;
}

void VyOdfGraphicStyles::saveClearFill(VyGenStyle &style)
{
    style.addProperty("draw:fill", "solid", VyGenStyle::GraphicType);
    style.addProperty("draw:fill-color", "#ffffff", VyGenStyle::GraphicType);
    // Nothing of the white is seen, but the fill exists. loadOdfFillStyle() reads it back as a
    // solid brush with alpha 0, not as NoBrush.
    style.addProperty("draw:opacity", "0%", VyGenStyle::GraphicType);
}

void VyOdfGraphicStyles::saveOdfStrokeStyle(VyGenStyle &style, VyGenStyles &mainStyles, const QPen &pen)
{
    const auto add = [&](const char *name, const QString &value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
    // Colour, width, join and cap of an invisible pen are not saved, so they don't come back.
    if (pen.style() == Qt::NoPen) {
        add("draw:stroke", "none");
        return;
    }
    add("draw:stroke", pen.style() == Qt::SolidLine ? "solid" : "dash");
    // Custom patterns count as dashes too; the drawing style holds their lengths.
    if (pen.style() != Qt::SolidLine)
        add("draw:stroke-dash", saveDash(mainStyles, pen));
    add("svg:stroke-color", pen.color().name());
    style.addPropertyPt("svg:stroke-width", pen.widthF(), VyGenStyle::GraphicType);
    if (pen.color().alpha() < 255)
        add("svg:stroke-opacity", percent(pen.color().alphaF()));
    for (const auto &join : joins) {
        if (join.join == pen.joinStyle()) {
            add("draw:stroke-linejoin", join.odf);
            // Stops at the first match, so that BevelJoin is written as "bevel" and not
            // overwritten by "none".
            break;
        }
    }
    for (const auto &cap : caps) {
        if (cap.cap == pen.capStyle())
            add("svg:stroke-linecap", cap.odf);
    }
}

QPen VyOdfGraphicStyles::loadOdfStrokeStyle(const VyStyleStack &stack, const QString &stroke, const VyOdfStylesReader &reader)
{
    // Missing and unknown values mean no line, just as "none" does.
    if (stroke != "solid" && stroke != "dash")
        return QPen(Qt::NoPen);
    QPen pen(QColor(stack.hasProperty(VyXmlNS::svg, "stroke-color") ? stack.property(VyXmlNS::svg, "stroke-color") : QString("#000000")));
    pen.setColor(withOpacity(pen.color(), stack.property(VyXmlNS::svg, "stroke-opacity")));
    // Negative widths become 0. The width has to be set before loadDash() below, which measures by
    // it.
    pen.setWidthF(std::max(0.0, VyUnit::parseValue(stack.property(VyXmlNS::svg, "stroke-width"))));
    // If the style names no join, or one that isn't in the table, the pen keeps Qt's default. The
    // same goes for the caps.
    for (const auto &join : joins) {
        if (stack.property(VyXmlNS::draw, "stroke-linejoin") == join.odf)
            pen.setJoinStyle(join.join);
    }
    for (const auto &cap : caps) {
        if (stack.property(VyXmlNS::svg, "stroke-linecap") == cap.odf)
            pen.setCapStyle(cap.cap);
    }
    if (stroke == "dash") {
        // If the named dash doesn't exist, the line stays solid instead of vanishing.
        if (const VyXmlElement *drawing = reader.drawStyle("stroke-dash", stack.property(VyXmlNS::draw, "stroke-dash")))
            loadDash(*drawing, pen);
    }
    return pen;
}

QColor VyOdfGraphicStyles::readableColor(const QColor &ground)
{
    constexpr int darkGrounds = 63; // shades of grey, as other programs count them
    // qGray() weighs green most and blue least: pure blue is 39 and counts as dark, pure red is 87
    // and doesn't. A grey of exactly 63 still gets black letters.
    return qGray(ground.rgb()) < darkGrounds ? Qt::white : Qt::black;
}

QColor VyOdfGraphicStyles::visibleColor(const QColor &chosen, const QColor &paper)
{
    // A ground that needs white letters is a dark one, so the same test serves for both colours.
    // Just dark on dark is changed: black on black becomes white, red on black stays red.
    if (readableColor(paper) != Qt::white || readableColor(chosen) != Qt::white)
        return chosen;
    QColor visible = Qt::white;
    // Half transparent letters stay half transparent.
    visible.setAlphaF(chosen.alphaF());
    return visible;
}

QString VyOdfGraphicStyles::saveTransformation(const QTransform &matrix, bool appendUnit)
{
    // The unit belongs to the two offsets alone; the other four numbers are plain factors.
    const QString unit = appendUnit ? "pt" : "";
    const auto text = [](qreal value) { return NumberText(value).toString(); };
    // Writes the six affine numbers in the order in which "matrix" is read below.
    return "matrix(" + text(matrix.m11()) + ' ' + text(matrix.m12()) + ' ' + text(matrix.m21()) + ' ' + text(matrix.m22()) + ' '
        + text(matrix.dx()) + unit + ' ' + text(matrix.dy()) + unit + ')';
}

// Multiplies the steps of the list into one matrix. Text without any readable step gives the
// identity.
QTransform VyOdfGraphicStyles::loadTransformation(const QString &text)
{
    // Finds each name with its parentheses and skips whatever lies between them, so steps may be
    // separated by blanks, commas or nothing.
    static const QRegularExpression step("([A-Za-z]+)\\s*\\(([^)]*)\\)");
    static const QRegularExpression separators("[\\s,]+");
    QTransform result;
    for (auto steps = step.globalMatch(text); steps.hasNext();) {
        const QRegularExpressionMatch match = steps.next();
        const QString name = match.captured(1).toLower();
        const QStringList parameters = match.captured(2).split(separators, Qt::SkipEmptyParts);
        // A parameter that is missing is an empty text here and gives the default. Therefore
        // "scale(3)" uses 3 for both directions, and an incomplete matrix is filled up from the
        // identity.
        const auto number = [&](int index, qreal defaultValue = 0) { return VyUnit::parseValue(parameters.value(index), defaultValue); };
        QTransform next;
        if (name == "matrix")
            next = QTransform(number(0, 1), number(1), number(2), number(3, 1), number(4), number(5));
        else if (name == "translate")
            next.translate(number(0), number(1));
        else if (name == "scale")
            next.scale(number(0, 1), number(1, number(0, 1)));
        else if (name == "rotate")
            next.rotateRadians(-number(0)); // against the clock, while y grows downwards
        else if (name == "skewx")
            next.shear(std::tan(number(0)), 0);
        else if (name == "skewy")
            next.shear(0, std::tan(number(0)));
        // Multiplying from the right applies the steps in the order of the text. "translate(0
        // 10pt) rotate(1.5708)" moves the point (10, 0) to (10, 10) and then turns it to about
        // (10, -10). An unknown name leaves the identity, which changes nothing.
        result *= next;
    }
    return result;
}
