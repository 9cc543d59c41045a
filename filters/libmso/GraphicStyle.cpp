// SPDX-License-Identifier: LGPL-2.0-or-later
// The graphic style of a shape: fill, line, shadow and how text lies in it.
#include "ODrawToOdf.h"

#include "ShapeStyle.h"
#include "ShapeType.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "Writer.h"

#include <QDebug>

using namespace MSO;

namespace
{
// An inch has 914400 EMU and 72 points.
constexpr double emuPerPoint = 12700;

// The values that mean unchanged contrast and full brightness; unchanged brightness is 0.
constexpr double fullContrast = 0x10000, fullBrightness = 0x8000;

/// From -100, all grey, to 100, all black and white.
double contrastPercent(quint32 contrast)
{
    // Below full contrast the scale is linear, above it runs towards 100 without reaching it:
    // 0x8000 gives -50, 0x10000 gives 0 and 0x20000 gives 50. A contrast of 0 takes the first
    // branch, so nothing is divided by it.
    return contrast < fullContrast ? contrast / fullContrast * 100 - 100 : 100 - fullContrast / contrast * 100;
}

double brightnessPercent(quint32 brightness)
{
    // The property is signed although it arrives as quint32: 0x4000 is 50 and 0xFFFFC000 is -50.
    return qint32(brightness) * 100 / fullBrightness;
}

/// What other programs make of a picture behind the text, which not all of them round alike.
bool isWashedOut(const ShapeStyle &shape)
{
    // A contrast of 19661 and a brightness of 22938 come to about -69.9997 and 70.001, so only
    // rounded values can be compared.
    return qRound(contrastPercent(shape.pictureContrast())) == -70 && qRound(brightnessPercent(shape.pictureBrightness())) == 70;
}

// The ranges must agree with those in addFill(), which chooses by the same numbers whether to add
// a picture or a gradient. Types other than 1 to 9 count as solid.
const char *fillKindName(quint32 fillType)
{
    if (fillType >= 1 && fillType <= 3)
        return "bitmap";
    if (fillType >= 4 && fillType <= 8)
        return "gradient";
    return fillType == 9 ? "none" : "solid";
}

// addFill() asks only for types 1 to 3, the first two of which are tiled and the third stretched.
const char *fillRepeatName(quint32 fillType)
{
    if (fillType == 3 || fillType == 7)
        return "stretch";
    return fillType == 1 || fillType == 2 || fillType > 9 ? "repeat" : "no-repeat";
}

const char *lineCapName(quint32 lineEndCapStyle)
{
    return lineEndCapStyle == 0 ? "round" : (lineEndCapStyle == 1 ? "square" : "butt");
}

const char *lineJoinName(quint32 lineJoinStyle)
{
    return lineJoinStyle == 0 ? "bevel" : (lineJoinStyle == 1 ? "miter" : "round");
}

/// Not "left", which would shrink the area to its text and move centred lines with it.
const char *textAreaHorizontalAlignName(quint32 anchorText)
{
    const bool centered = (anchorText >= 3 && anchorText <= 5) || anchorText == 8 || anchorText == 9;
    return centered ? "center" : "justify";
}

const char *textAreaVerticalAlignName(quint32 anchorText)
{
    switch (anchorText) {
    case 1:
    case 4:
        return "middle";
    case 2:
    case 5:
    case 7:
    case 9:
        return "bottom";
    }
    return "top";
}

/// Shapes with a hole or a raised edge.
bool fillsEvenOdd(int type)
{
    // With the even-odd rule an area enclosed twice stays empty, which makes the hole. The range
    // relies on the button types being numbered without a gap.
    return type == ShapeType::Ring || type == ShapeType::Forbidden || (type >= ShapeType::FirstButton && type <= ShapeType::LastButton);
}

// The place in the table is the index that the file stores, so the order must stay. QColor(QRgb)
// ignores the alpha, so the entries are opaque without one.
QColor systemColor(int index)
{
    static const QRgb colors[] = {
        0xc0c0c0, // scroll bar
        0x008080, // desktop
        0x000080, // active caption
        0x808080, // inactive caption
        0xc0c0c0, // menu
        0xffffff, // window
        0x000000, // window frame
        0x000000, // menu text
        0x000000, // window text
        0xffffff, // caption text
        0xc0c0c0, // active border
        0xc0c0c0, // inactive border
        0x808080, // application workspace
        0x000080, // highlight
        0xffffff, // highlighted text
        0xc0c0c0, // button face
        0x808080, // button shadow
        0x808080, // disabled text
        0x000000, // button text
        0xc0c0c0, // inactive caption text
        0xffffff, // button highlight
        0x000000, // 3D dark shadow
        0xc0c0c0, // 3D light
        0x000000, // tooltip text
        0xffffc0, // tooltip
    };
    // Only the upper end is checked, so the index must not be negative. An index beyond the table
    // gives an invalid colour, which referredColor() tests for.
    return index < int(std::size(colors)) ? QColor(colors[index]) : QColor();
}

/// The colour that a colour with fSysIndex stands for: one of the shape, or of the system.
OfficeArtCOLORREF referredColor(const OfficeArtCOLORREF &color, const ShapeStyle &shape)
{
    // For a reference, red is not a colour component but says which colour is meant. The result
    // isn't followed any further here, even if it is a reference too.
    switch (color.red) {
    case 0xF0:
        return shape.fillColor();
    case 0xF1:
        // The line's colour if there is a line, otherwise the fill's; 0xF7 prefers them the other
        // way round.
        return shape.fLine() ? shape.lineColor() : shape.fillColor();
    case 0xF2:
        return shape.lineColor();
    case 0xF3:
        return shape.shadowColor();
    case 0xF5:
        return shape.fillBackColor();
    case 0xF7:
        return shape.fFilled() ? shape.fillColor() : shape.lineColor();
    case 0xF4:
    case 0xF6:
        qWarning("red: Unhandled fSysIndex 0x%X!", color.red);
        return color;
    }
    if (color.red > 0xF7) {
        qWarning() << "red: Unhandled fSysIndex!" << color.red;
        return color;
    }
    OfficeArtCOLORREF result = color;
    // Below 0xF0 the number is an index into the system colours: 5 is the window's white.
    const QColor system = systemColor(color.red);
    if (system.isValid()) {
        result.red = quint8(system.red());
        result.green = quint8(system.green());
        result.blue = quint8(system.blue());
    } else {
        qWarning() << "red: Unhandled system color" << color.red;
    }
    return result;
}

// A part of 1 leaves the colour as it is and 0 gives the other end, which is black for 0 and white
// for 255. With a part of 0.5, a component of 200 becomes 100 towards black and 228 towards white.
QColor mixed(const QColor &color, int with, double part)
{
    const auto mix = [=](int component) { return qBound(0, qRound(with + (component - with) * part), 255); };
    return QColor(mix(color.red()), mix(color.green()), mix(color.blue()));
}

// Takes points, so callers have to convert EMU first.
void addPadding(VyGenStyle &style, double left, double top, double right, double bottom)
{
    style.addPropertyPt("fo:padding-left", left, VyGenStyle::GraphicType);
    style.addPropertyPt("fo:padding-top", top, VyGenStyle::GraphicType);
    style.addPropertyPt("fo:padding-right", right, VyGenStyle::GraphicType);
    style.addPropertyPt("fo:padding-bottom", bottom, VyGenStyle::GraphicType);
}
}

// Needs a client, whereas fillGraphicProperties() can run without one and then leaves out colours,
// pictures and gradients.
void ODrawToOdf::applyGraphicStyle(const OfficeArtSpContainer &o, Writer &out, const QString &clip)
{
    const OfficeArtSpContainer *master = nullptr;
    // The number of the master is read through a ShapeStyle over the shape alone, because the full
    // one below can't be made until the master is known.
    if (o.shapeProp.fHaveMaster)
        master = m_client->masterShapeOf(ShapeStyle(nullptr, nullptr, &o).hspMaster());
    const ShapeStyle shape(m_client->drawingGroupOf(), master, &o);

    // The client starts the style, so what the text brings along is in it before the shape's
    // properties are added. fillGraphicProperties() relies on this where it checks whether a
    // property is there already.
    VyGenStyle style = m_client->newGraphicStyle(o.clientTextbox.data(), o.clientData.data(), shape, out);
    fillGraphicProperties(style, shape, *out.stylesOut);
    if (!clip.isEmpty())
        style.addProperty("fo:clip", clip, VyGenStyle::GraphicType);
    // Comes after the clip, so that the style is complete when it is handed over.
    m_client->insertGraphicStyle(o.clientTextbox.data(), o.clientData.data(), style, out);
    hideIfHidden(o, *out.xmlOut);
}

void ODrawToOdf::fillGraphicProperties(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles)
{
    const auto add = [&style](const char *name, const auto &value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
    // Despite its name it takes EMU and does the conversion itself.
    const auto addPt = [&style](const char *name, double emu) { style.addPropertyPt(name, emu / emuPerPoint, VyGenStyle::GraphicType); };

    constexpr quint32 doNotWrap = 2;
    const bool wraps = shape.wrapText() != doNotWrap;
    add("draw:auto-grow-height", shape.fFitShapeToText());
    // Text that wraps needs a fixed width to wrap at, so the width grows only without wrapping.
    add("draw:auto-grow-width", shape.fFitShapeToText() && !wraps);
    add("fo:wrap-option", wraps ? "wrap" : "no-wrap");
    if (shape.fPictureBiLevel())
        add("draw:color-mode", "mono");
    else if (shape.fPictureGray())
        add("draw:color-mode", "greyscale");
    // The watermark mode stands for this pair of contrast and brightness, so the two are not
    // written beside it.
    if (isWashedOut(shape)) {
        add("draw:color-mode", "watermark");
    } else {
        if (shape.pictureContrast() != fullContrast)
            add("draw:contrast", formatPercent(contrastPercent(shape.pictureContrast())));
        if (shape.pictureBrightness() != 0)
            add("draw:luminance", formatPercent(brightnessPercent(shape.pictureBrightness())));
    }

    addFill(style, shape, styles);
    addShadow(style, shape);
    addLine(style, shape, styles);

    // An alignment that the text itself brought along stays.
    if (style.property("draw:textarea-horizontal-align", VyGenStyle::GraphicType).isEmpty())
        add("draw:textarea-horizontal-align", textAreaHorizontalAlignName(shape.anchorText()));
    if (style.property("draw:textarea-vertical-align", VyGenStyle::GraphicType).isEmpty())
        add("draw:textarea-vertical-align", textAreaVerticalAlignName(shape.anchorText()));
    addPt("fo:margin-bottom", shape.dyWrapDistBottom());
    addPt("fo:margin-left", shape.dxWrapDistLeft());
    addPt("fo:margin-right", shape.dxWrapDistRight());
    addPt("fo:margin-top", shape.dyWrapDistTop());
    // The shape's own margins count only when automatic ones are off. The automatic ones are a
    // tenth of an inch at the sides, 7.2 points, and half of that above and below.
    if (!shape.fAutoTextMargin())
        addPadding(style, shape.dxTextLeft() / emuPerPoint, shape.dyTextTop() / emuPerPoint,
                   shape.dxTextRight() / emuPerPoint, shape.dyTextBottom() / emuPerPoint);
    else if (style.property("fo:padding-left", VyGenStyle::GraphicType).isEmpty()) // the host knows its own better
        addPadding(style, 7.2, 3.6, 7.2, 3.6);
    add("style:flow-with-text", shape.fLayoutInCell());
    if (fillsEvenOdd(shape.shapeType()))
        add("svg:fill-rule", "evenodd");
}

void ODrawToOdf::addFill(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles)
{
    const auto add = [&style](const char *name, const auto &value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
    // An unfilled shape gets nothing else, neither colour nor opacity.
    if (!shape.fFilled())
        return add("draw:fill", "none");

    const quint32 type = shape.fillType();
    add("draw:fill", fillKindName(type));
    if (type == 0 && m_client)
        add("draw:fill-color", resolveColor(shape.fillColor(), shape).name());
    if (type >= 1 && type <= 3 && m_client) {
        const QString name = insertFillImageStyle(styles, shape);
        if (!name.isEmpty()) {
            add("draw:fill-image-name", name);
            add("style:repeat", fillRepeatName(type));
        }
    }
    // Returns before the opacity below, since addGradient() writes its own. Without a client there
    // is no gradient, and the plain opacity is written after all.
    if (type >= 4 && type <= 8 && m_client)
        return addGradient(style, shape, styles);
    add("draw:opacity", formatPercent(toDouble(shape.fillOpacity()) * 100));
}

void ODrawToOdf::addShadow(VyGenStyle &style, const ShapeStyle &shape)
{
    const auto add = [&style](const char *name, const auto &value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
    if (!shape.fShadow())
        return add("draw:shadow", "hidden");

    add("draw:shadow", "visible");
    if (m_client)
        add("draw:shadow-color", resolveColor(shape.shadowColor(), shape).name());
    // Only types 0 and 1 are written with an offset; for others just the colour and opacity are
    // kept.
    if (shape.shadowType() <= 1) {
        style.addPropertyPt("draw:shadow-offset-x", shape.shadowOffsetX() / emuPerPoint, VyGenStyle::GraphicType);
        style.addPropertyPt("draw:shadow-offset-y", shape.shadowOffsetY() / emuPerPoint, VyGenStyle::GraphicType);
    }
    add("draw:shadow-opacity", formatPercent(toDouble(shape.shadowOpacity()) * 100));
}

void ODrawToOdf::addLine(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles)
{
    const auto add = [&style](const char *name, const auto &value) { style.addProperty(name, value, VyGenStyle::GraphicType); };
    // A stored width of 9525 is 0.75 points.
    const double width = quint32(shape.lineWidth()) / emuPerPoint;
    // Arrows need a line to sit on, and a shape without an outline of its own has no ends for
    // them.
    if (shape.fLine() && shape.shapeType() != ShapeType::NoShape) {
        addMarker(style, "draw:marker-end", shape.lineEndArrowhead(), shape.lineEndArrowWidth(), width, styles);
        addMarker(style, "draw:marker-start", shape.lineStartArrowhead(), shape.lineStartArrowWidth(), width, styles);
    }
    // A width of 0 counts as no line, even when the shape says that it has one.
    if (!shape.fLine() || width == 0)
        return add("draw:stroke", "none");

    // An empty name means solid, either because the shape asks for it or because the number is
    // unknown. Only solid lines get a cap here.
    const QString dash = insertDashStyle(styles, int(shape.lineDashing()));
    add("draw:stroke", dash.isEmpty() ? "solid" : "dash");
    if (dash.isEmpty())
        add("svg:stroke-linecap", lineCapName(shape.lineEndCapStyle()));
    else
        add("draw:stroke-dash", dash);
    add("draw:stroke-linejoin", lineJoinName(shape.lineJoinStyle()));
    if (m_client)
        add("svg:stroke-color", resolveColor(shape.lineColor(), shape).name());
    // The opacity is read as a plain number in which 65536 is opaque, so 32768 gives 50%.
    add("svg:stroke-opacity", formatPercent(shape.lineOpacity() * 100 / 65536.0));
    add("svg:stroke-width", formatPt(width));
}

// Serves both ends of a line: end is the start of the attribute names, to which "-center" and
// "-width" are added. An arrowhead without a marker style adds nothing.
void ODrawToOdf::addMarker(VyGenStyle &style, const QByteArray &end, quint32 arrowhead, quint32 size, double lineWidth,
                           VyGenStyles &styles)
{
    const QString marker = insertMarkerStyle(styles, int(arrowhead));
    if (marker.isEmpty())
        return;
    // Thin lines have arrows as if they were two points wide.
    const double lineWidths = size == 0 ? 2 : (size == 1 ? 3 : 5);
    style.addProperty(end.constData(), marker, VyGenStyle::GraphicType);
    // Keeps the marker from being centred on the end point, where half of it would stick out
    // beyond the line.
    style.addProperty((end + "-center").constData(), "false", VyGenStyle::GraphicType);
    // A line of 1 point with a medium arrow gets 3 * 2 = 6 points, one of 4 points with a large
    // arrow 5 * 4 = 20.
    style.addPropertyPt((end + "-width").constData(), lineWidths * qMax(lineWidth, 2.0), VyGenStyle::GraphicType);
}

// In a reference the components change their meaning: red chooses the base colour, green what to
// do with it and blue how far. Red 0xF0, green 1 and blue 0x80 make the fill colour about half as
// bright, so a component of 200 becomes 100. It calls the client unchecked, so callers without one
// must not get here.
QColor ODrawToOdf::resolveColor(const OfficeArtCOLORREF &color, const ShapeStyle &shape)
{
    if (!color.fSysIndex)
        return m_client->colorFromRef(color);

    const QColor base = m_client->colorFromRef(referredColor(color, shape));
    const double part = color.blue / 255.0;
    // Only the lower four bits choose the operation; the upper ones are ignored. An operation that
    // isn't known leaves the base colour unchanged.
    switch (color.green & 0x0F) {
    case 0:
        return base;
    case 1: // darker
        return mixed(base, 0, part);
    case 2: // lighter
        return mixed(base, 255, part);
    }
    qWarning() << "green: Unhandled fSysIndex!" << color.green;
    return base;
}

// The number is the place in the table, and one beyond its end counts as 0, a position given by an
// offset. The functions below fall back on their first entry in the same way.
const char *horizontalPosName(quint32 posH)
{
    static const char *const names[] = {"from-left", "left", "center", "right", "inside", "outside"};
    return posH < std::size(names) ? names[posH] : names[0];
}

const char *horizontalRelName(quint32 posRelH)
{
    static const char *const names[] = {"page-content", "page", "paragraph", "char"};
    return posRelH < std::size(names) ? names[posRelH] : names[0];
}

const char *verticalPosName(quint32 posV)
{
    // Inside and outside, 4 and 5, have become top and bottom here, so these names appear twice.
    static const char *const names[] = {"from-top", "top", "middle", "bottom", "top", "bottom"};
    return posV < std::size(names) ? names[posV] : names[0];
}

const char *verticalRelName(quint32 posRelV)
{
    // Both directions share one table, so 3 gives "char" here too, and a change to the horizontal
    // names changes the vertical ones.
    return horizontalRelName(posRelV);
}
