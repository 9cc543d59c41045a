// SPDX-License-Identifier: LGPL-2.0-or-later
// The named styles that graphic styles refer to: arrow heads, dashes, gradients and fill pictures.
#include "ODrawToOdf.h"

#include <DrawingFill.h>

#include "LittleEndianInputStream.h"
#include "ParseErrors.h"
#include "Pictures.h"
#include "ShapeStyle.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "Writer.h"

#include <QDebug>
#include <QImage>

using namespace MSO;

// Arrowheads count from 1 in the order of the table, so 1 takes the first row and 5 the last. Zero
// or a number beyond the table gives an empty name, which addMarker() takes as no arrow.
QString ODrawToOdf::insertMarkerStyle(VyGenStyles &styles, int arrowhead)
{
    static const struct {
        const char *name, *viewBox, *path;
    } markers[] = {
        {"msArrowEnd_20_5", "0 0 318 318", "m159 0 159 318h-318z"},
        {"msArrowStealthEnd_20_5", "0 0 318 318", "m159 0 159 318-159-127-159 127z"},
        {"msArrowDiamondEnd_20_5", "0 0 318 318", "m159 0 159 159-159 159-159-159z"},
        {"msArrowOvalEnd_20_5", "0 0 318 318",
         "m318 0c0-87-72-159-159-159s-159 72-159 159 72 159 159 159 159-72 159-159z"},
        {"msArrowOpenEnd_20_5", "0 0 477 477", "m239 0 238 434-72 43-166-305-167 305-72-43z"},
    };
    if (arrowhead < 1 || arrowhead > int(std::size(markers)))
        return QString();

    const auto &marker = markers[arrowhead - 1];
    const QString name = QString::fromLatin1(marker.name);
    // The name depends on nothing but the arrowhead, so the next line with the same arrowhead
    // shares the style that the first one added.
    if (styles.style(name))
        return name;
    VyGenStyle style(VyGenStyle::MarkerStyle);
    // In a style name _20_ stands for a space, so "msArrowEnd_20_5" is displayed as "msArrowEnd
    // 5".
    style.addAttribute("draw:display-name", QString(name).replace(QLatin1String("_20_"), QLatin1String(" ")));
    style.addAttribute("svg:viewBox", marker.viewBox);
    style.addAttribute("svg:d", marker.path);
    return styles.insert(style, name, VyGenStyles::KeepName);
}

// Dashings count from 1 like the arrowheads. Zero and unknown numbers give an empty name, and
// addLine() then draws a solid line. Dashing 8, for example, is one dash of 300% and one dot of
// 100% with gaps of 300%, named "Dash_20_8".
QString ODrawToOdf::insertDashStyle(VyGenStyles &styles, int dashing)
{
    // Lengths are parts of the line's width.
    static const struct {
        int dots1;
        const char *length1;
        int dots2;
        const char *length2, *distance;
    } dashes[] = {
        {1, "300%", 0, nullptr, "100%"}, // system dash
        {1, "100%", 0, nullptr, "100%"}, // system dot
        {1, "300%", 1, "100%", "100%"}, // system dash-dot
        {1, "300%", 2, "100%", "100%"}, // system dash-dot-dot
        {1, "100%", 0, nullptr, "300%"}, // dot
        {1, "400%", 0, nullptr, "300%"}, // dash
        {1, "800%", 0, nullptr, "300%"}, // long dash
        {1, "300%", 1, "100%", "300%"}, // dash-dot
        {1, "800%", 1, "100%", "300%"}, // long dash-dot
        {1, "800%", 2, "100%", "300%"}, // long dash-dot-dot
    };
    if (dashing < 1 || dashing > int(std::size(dashes)))
        return QString();

    const auto &dash = dashes[dashing - 1];
    VyGenStyle style(VyGenStyle::StrokeDashStyle);
    style.addAttribute("draw:dots1", dash.dots1);
    style.addAttribute("draw:dots1-length", dash.length1);
    // Patterns of a single kind of dash have 0 here and a null length2, which must not reach
    // addAttribute().
    if (dash.dots2) {
        style.addAttribute("draw:dots2", dash.dots2);
        style.addAttribute("draw:dots2-length", dash.length2);
    }
    style.addAttribute("draw:distance", dash.distance);
    return styles.insert(style, QStringLiteral("Dash_20_%1").arg(dashing), VyGenStyles::KeepName);
}

namespace
{
/// The first and the last colour of a gradient.
std::pair<OfficeArtCOLORREF, OfficeArtCOLORREF> storedColors(const ShapeStyle &shape)
{
    // The fill and back colour stand in when the shape has no list of stops, or one that cannot be
    // read.
    std::pair<OfficeArtCOLORREF, OfficeArtCOLORREF> colors(shape.fillColor(), shape.fillBackColor());
    const IMsoArray stops = shape.fillShadeColorsArray();
    LittleEndianInputStream in(stops.data);
    try {
        // The first stop replaces the first colour and each later one overwrites the second, so
        // the last stop wins and those between are dropped. A single stop leaves the back colour
        // as the second.
        for (int i = 0; i < stops.nElems; ++i) {
            OfficeArtCOLORREF color;
            FixedPoint position;
            parseOfficeArtCOLORREF(in, color);
            // The position isn't used, but has to be read to bring the stream to the next stop. A
            // stop that breaks off here changes neither colour, as they are set only after both
            // reads.
            parseFixedPoint(in, position);
            (i == 0 ? colors.first : colors.second) = color;
        }
    } catch (const IOException &e) {
        qDebug() << e.msg;
    }
    return colors;
}
}

// Called by addFill() for fill types 4 to 8. It writes the opacity too, as one value for the whole
// shape or as a gradient of its own, so the caller must not add it again.
void ODrawToOdf::addGradient(VyGenStyle &style, const ShapeStyle &shape, VyGenStyles &styles)
{
    const double opacity = toDouble(shape.fillOpacity()), backOpacity = toDouble(shape.fillBackOpacity());
    const bool fadesOut = opacity != backOpacity;
    const auto [firstStored, lastStored] = storedColors(shape);
    QColor first = resolveColor(firstStored, shape), last = resolveColor(lastStored, shape);
    // The opacities go into the colours' alpha before the swap below, so that each stays with its
    // colour when the two change places.
    if (fadesOut) {
        first.setAlphaF(qBound(0.0, opacity, 1.0));
        last.setAlphaF(qBound(0.0, backOpacity, 1.0));
    } else {
        style.addProperty("draw:opacity", formatPercent(opacity * 100), VyGenStyle::GraphicType);
    }
    // The signs of focus and angle are compared before the angle is turned round below; afterwards
    // the sign of the angle is lost.
    const int focus = shape.fillFocus();
    int angle = int(toDouble(shape.fillAngle()));

    // With the focus in the middle, ODF begins there, the format at the edges: for a negative angle or focus,
    // though not for both, it is the other way round.
    const bool isAxial = focus == 50 || focus == -50;
    // Focus 50 at 0 degrees swaps the colours, and so does -50 at -45; 50 at -45 doesn't. A focus
    // of 100 swaps them at any angle.
    if (focus == 100 || (isAxial && (focus < 0) == (angle < 0)))
        std::swap(first, last);

    // The format's gradients run upwards at 0 degrees, those of ODF downwards.
    if (angle < 0)
        angle += 180;
    // 0 becomes 180 and 90 becomes 270. -45 has been raised to 135 already and becomes 315.
    angle = (angle + 180) % 360;

    // From the edges to a point: of the box, or of the shape, which ODF doesn't know.
    if (shape.fillType() == 5 || shape.fillType() == 6) {
        // The point is given in fractions of the box, so 0.5 and 0.5 are its middle. For type 6 a
        // point of 0 and 0 counts as not set and becomes that middle.
        QPointF point(toDouble(shape.fillToLeft()), toDouble(shape.fillToTop()));
        if (shape.fillType() == 6 && point.isNull())
            point = QPointF(0.5, 0.5);
        REVAZIV::Gradient gradient;
        gradient.setWay(REVAZIV::Gradient::Rectangular);
        gradient.setMiddle(point);
        // This way returns before the opacity style is made, so opacities that differ go along
        // only as the alpha of the two colours.
        gradient.addStop(0, last);
        gradient.addStop(100, first);
        return gradient.fill(style, styles, VyGenStyle::GraphicType);
    }

    VyGenStyle colors(VyGenStyle::GradientStyle), opacities(VyGenStyle::OpacityStyle);
    // Both gradients need the same style, angle and border, or the opacity would not run along
    // with the colours.
    for (VyGenStyle *way : {&colors, &opacities}) {
        way->addAttribute("draw:style", isAxial ? "axial" : "linear");
        // With the unit: some readers take plain numbers for degrees, others for tenths.
        way->addAttribute("draw:angle", QStringLiteral("%1deg").arg(angle));
        way->addAttribute("draw:border", "0%");
    }
    // QColor::name() gives #rrggbb without the alpha, so the opacities need the second style
    // below.
    colors.addAttribute("draw:start-color", first.name());
    colors.addAttribute("draw:end-color", last.name());
    colors.addAttribute("draw:start-intensity", "100%");
    colors.addAttribute("draw:end-intensity", "100%");
    style.addProperty("draw:fill-gradient-name", styles.insert(colors, QStringLiteral("gradient")), VyGenStyle::GraphicType);
    if (!fadesOut)
        return;
    // Rounded to whole percents, as an alpha that went through QColor comes back slightly off: 0.5
    // is no longer exactly 0.5.
    opacities.addAttribute("draw:start", formatPercent(qRound(first.alphaF() * 100)));
    opacities.addAttribute("draw:end", formatPercent(qRound(last.alphaF() * 100)));
    style.addProperty("draw:opacity-name", styles.insert(opacities, QStringLiteral("opacity")), VyGenStyle::GraphicType);
}

// Returns an empty name when there is no picture, and addFill() then names none. For a pattern it
// first tries a copy in the shape's colours and falls back on the picture as stored.
QString ODrawToOdf::insertFillImageStyle(VyGenStyles &styles, const ShapeStyle &shape)
{
    constexpr quint32 pattern = 1;
    const quint32 pib = shape.fillBlip();
    // One picture can serve shapes of different colours, so the name of a pattern is not kept
    // fixed, unlike that of the plain picture below, which depends on pib alone.
    if (const QString path = shape.fillType() == pattern ? storePattern(shape) : QString(); !path.isEmpty())
        return styles.insert(REVAZIV::pictureFilling(path), QStringLiteral("pattern"));
    const QString path = m_client->pictureStorePath(pib, nullptr);
    if (path.isEmpty())
        return QString();
    return styles.insert(REVAZIV::pictureFilling(path), QStringLiteral("fillImage%1").arg(pib), VyGenStyles::KeepName);
}

/// Patterns are white where they show the first colour of the shape, and black where the second.
QString ODrawToOdf::storePattern(const ShapeStyle &shape)
{
    const OfficeArtDggContainer *const drawingGroup = m_client->drawingGroupOf();
    // As RGB32, since setPixel() would take an index into the colour table in an image with a
    // palette. Without a drawing group the image stays null, its height is 0 and the loop does
    // nothing.
    QImage pattern = drawingGroup ? bitmapOfPib(*drawingGroup, shape.fillBlip()).convertToFormat(QImage::Format_RGB32) : QImage();
    const QRgb first = resolveColor(shape.fillColor(), shape).rgb(), second = resolveColor(shape.fillBackColor(), shape).rgb();
    for (int y = 0; y < pattern.height(); ++y) {
        // Greys from 128 up become the first colour, those up to 127 the second.
        for (int x = 0; x < pattern.width(); ++x)
            pattern.setPixel(x, y, qGray(pattern.pixel(x, y)) > 127 ? first : second);
    }
    return pattern.isNull() ? QString() : m_client->storePicture(pattern);
}

/// Of some pictures one colour is not to be seen; nothing for all others.
QString ODrawToOdf::storeWithHoles(const ShapeStyle &shape)
{
    const OfficeArtDggContainer *const drawingGroup = m_client->drawingGroupOf();
    const OfficeArtCOLORREF hidden = shape.pictureTransparent();
    // Both flags together mark the property as unset, so there is nothing to hide and the caller
    // gets an empty path.
    if (!drawingGroup || (hidden.fSysIndex && hidden.fSchemeIndex)) // which is no colour
        return QString();
    QImage picture = bitmapOfPib(*drawingGroup, shape.pib());
    if (picture.isNull())
        return QString();
    // The loop below treats each line as an array of QRgb with alpha, which holds for this format
    // but not for those with a palette or 24 bits.
    picture = picture.convertToFormat(QImage::Format_ARGB32);
    // rgb() sets the alpha to 255, so only fully opaque pixels of exactly this colour match; a
    // neighbouring shade stays visible.
    const QRgb color = resolveColor(hidden, shape).rgb();
    for (int y = 0; y < picture.height(); ++y) {
        QRgb *const line = reinterpret_cast<QRgb *>(picture.scanLine(y));
        // QRgb(0) is fully transparent, as its alpha is 0 as well.
        std::replace(line, line + picture.width(), color, QRgb(0));
    }
    return m_client->storePicture(picture);
}
