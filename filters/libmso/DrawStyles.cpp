// SPDX-License-Identifier: LGPL-2.0-or-later
// The named styles that graphic styles refer to: arrow heads, dashes, gradients and fill pictures.
#include "ODrawToOdf.h"

#include <DrawingFill.h>

#include "LittleEndianInputStream.h"
#include "ParseErrors.h"
#include "ShapeStyle.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "Writer.h"

#include <QDebug>

using namespace MSO;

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
    if (styles.style(name))
        return name;
    VyGenStyle style(VyGenStyle::MarkerStyle);
    style.addAttribute("draw:display-name", QString(name).replace(QLatin1String("_20_"), QLatin1String(" ")));
    style.addAttribute("svg:viewBox", marker.viewBox);
    style.addAttribute("svg:d", marker.path);
    return styles.insert(style, name, VyGenStyles::KeepName);
}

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
std::pair<OfficeArtCOLORREF, OfficeArtCOLORREF> gradientColors(const ShapeStyle &shape)
{
    std::pair<OfficeArtCOLORREF, OfficeArtCOLORREF> colors(shape.fillColor(), shape.fillBackColor());
    const IMsoArray stops = shape.fillShadeColorsArray();
    LittleEndianInputStream in(stops.data);
    try {
        for (int i = 0; i < stops.nElems; ++i) {
            OfficeArtCOLORREF color;
            FixedPoint position;
            parseOfficeArtCOLORREF(in, color);
            parseFixedPoint(in, position);
            (i == 0 ? colors.first : colors.second) = color;
        }
    } catch (const IOException &e) {
        qDebug() << e.msg;
    }
    return colors;
}
}

QString ODrawToOdf::insertGradientStyle(VyGenStyles &styles, const ShapeStyle &shape)
{
    auto [first, last] = gradientColors(shape);
    const int focus = shape.fillFocus();
    int angle = int(toDouble(shape.fillAngle()));

    // With the focus in the middle, ODF begins there, the format at the edges: for a negative angle or focus,
    // though not for both, it is the other way round.
    const bool isAxial = focus == 50 || focus == -50;
    if (focus == 100 || (isAxial && (focus < 0) == (angle < 0)))
        std::swap(first, last);

    // The format's gradients run upwards at 0 degrees, those of ODF downwards.
    if (angle < 0)
        angle += 180;
    angle = (angle + 180) % 360;

    // From the edges to a point: of the box, or of the shape, which ODF doesn't know.
    if (shape.fillType() == 5 || shape.fillType() == 6) {
        QPointF point(toDouble(shape.fillToLeft()), toDouble(shape.fillToTop()));
        if (shape.fillType() == 6 && point.isNull())
            point = QPointF(0.5, 0.5);
        REVAZIV::Gradient gradient;
        gradient.setWay(REVAZIV::Gradient::Rectangular);
        gradient.setMiddle(point);
        gradient.addStop(0, resolveColor(last, shape));
        gradient.addStop(100, resolveColor(first, shape));
        return styles.insert(gradient.style(), QStringLiteral("gradient"));
    }

    VyGenStyle style(VyGenStyle::GradientStyle);
    style.addAttribute("draw:style", isAxial ? "axial" : "linear");
    style.addAttribute("draw:start-color", resolveColor(first, shape).name());
    style.addAttribute("draw:end-color", resolveColor(last, shape).name());
    style.addAttribute("draw:start-intensity", "100%");
    style.addAttribute("draw:end-intensity", "100%");
    // With the unit: some readers take plain numbers for degrees, others for tenths.
    style.addAttribute("draw:angle", QStringLiteral("%1deg").arg(angle));
    style.addAttribute("draw:border", "0%");
    return styles.insert(style, QStringLiteral("gradient"));
}

QString ODrawToOdf::insertFillImageStyle(VyGenStyles &styles, quint32 pib)
{
    const QString path = m_client->pictureStorePath(pib, nullptr);
    if (path.isEmpty())
        return QString();
    return styles.insert(REVAZIV::pictureFilling(path), QStringLiteral("fillImage%1").arg(pib), VyGenStyles::KeepName);
}
