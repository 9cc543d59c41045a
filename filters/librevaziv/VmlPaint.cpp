// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VmlReader.h"

#include "DrawingFill.h"
#include "VmlValues.h"

#include "Utils.h"

#include <cmath>
#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>
#include <VyXmlWriter.h>

namespace REVAZIV
{
namespace
{
// Turns the colours, lines, fills, shadows and pictures of VML into ODF style properties. The read
// functions and handleStrokeAndFill only collect values in m_currentVmlProperties, where a later
// source overrides an earlier one; gradients go into the main styles and pictures into the output
// as soon as they are read, and the shape keeps their names. addPaint then writes the collected
// values into the current drawing style. For text boxes, the frame functions read the lines and
// fill back from that style, so they have to run after these are written.
const QString percent = QStringLiteral("%");
}

/// A colour, one of the shape's other colours, or either of them made darker or lighter: "fill darken(118)".
QString VmlReader::convertVmlColor(const QString &text) const
{
    // The colours are those known at the time of the call: "fill" in a stroke colour means the
    // fill colour read so far. Callers therefore convert the fill colour first.
    const VmlShapePropertySet &shape = m_currentVmlProperties;
    // clang-format off
    const QMap<QString, QString> names{{"fill", shape.fillColor},  {"line", shape.strokeColor},  {"shadow", shape.shadowColor},
                                       {"window", "#ffffff"},      {"windowText", "#000000"},    {"buttonFace", "#808080"}};
    // clang-format on
    const QString name = text.section(' ', 0, 0), change = text.section(' ', 1);
    // A word that is not in the table stands for itself, so "red" and "#ff0000" go on to QColor
    // unchanged.
    const QString word = names.value(name, name);
    // After a "#" only three or six digits count. QColor would also take longer forms, with alpha
    // or with more digits for a channel; here they become black, like unknown words.
    const bool isColor = (!word.startsWith('#') || word.size() == 4 || word.size() == 7) && QColor::isValidColor(word);
    QColor color = isColor ? QColor(word) : QColor(Qt::black);

    const int value = change.section('(', 1).section(')', 0, 0).toInt();
    const bool darkens = change.startsWith("darken("), lightens = change.startsWith("lighten(");
    if (darkens || lightens) {
        // The share is what stays of the channel, or of its distance from white: 255 changes
        // nothing, 0 gives black or white. With 128, darken takes 255 to 128 and lighten takes 0
        // to 127. The bounds keep the results within 0 to 255, which setRgb needs.
        const int share = qBound(0, value, 255);
        const auto changed = [&](int channel) { return darkens ? share * channel / 255 : 255 - (255 - channel) * share / 255; };
        color.setRgb(changed(color.red()), changed(color.green()), changed(color.blue()));
    }
    // The name is written anew as "#rrggbb", so no text from the document gets into a style by
    // this way.
    return color.name();
}

void VmlReader::handleStrokeAndFill(const QXmlStreamAttributes &attributes)
{
    // An empty or missing attribute leaves the property as it is. Without these checks a shape
    // that says nothing about its line would lose what was set before.
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const auto given = [&](const char *name) { return attributeValueString(attributes, name); };
    if (!given("strokeweight").isEmpty())
        shape.strokeWidth = Vml::lineWidth(given("strokeweight"));
    // The fill colour is set before the stroke colour below, which may refer to it as "fill".
    if (!given("filled").isEmpty())
        shape.filled = !Vml::isFalse(given("filled"));
    if (!given("fillcolor").isEmpty())
        shape.fillColor = convertVmlColor(given("fillcolor"));
    if (!given("stroked").isEmpty())
        shape.stroked = !Vml::isFalse(given("stroked"));
    if (!given("strokecolor").isEmpty())
        shape.strokeColor = convertVmlColor(given("strokecolor"));
    if (!given("opacity").isEmpty())
        shape.opacity = Vml::percentOf(given("opacity"));
}

DrawingMLReader::Status VmlReader::read_stroke()
{
    static const QMap<QString, QString> caps{{"", "square"}, {"sq", "square"}, {"square", "square"}, {"round", "round"}, {"flat", "butt"}};
    static const QMap<QString, QString> arrows{
        {"block", "triangle"}, {"classic", "stealth"}, {"diamond", "diamond"}, {"oval", "oval"}, {"open", "arrow"}};
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const auto given = [this](const char *name) { return attributeValueString(attributes(), name); };
    // A word that is not in the table, such as "none", gives an empty arrow, for which addPaint
    // writes no marker. A missing attribute also removes an arrow that was set before.
    shape.startArrow = arrows.value(given("startarrow"));
    shape.endArrow = arrows.value(given("endarrow"));
    if (!given("weight").isEmpty())
        shape.strokeWidth = Vml::lineWidth(given("weight"));
    // The element can switch the line off but not on again: a shape with stroked="f" stays without
    // a line.
    if (Vml::isFalse(given("on")))
        shape.stroked = false;
    if (!given("color").isEmpty())
        shape.strokeColor = convertVmlColor(given("color"));
    // A missing endcap finds the entry for the empty text. The earlier cap stays only when the
    // word is not in the table.
    shape.lineCapStyle = caps.value(given("endcap"), shape.lineCapStyle);
    if (!given("joinstyle").isEmpty())
        shape.joinStyle = given("joinstyle");
    if (!given("dashstyle").isEmpty())
        shape.strokeDash = Vml::dash(given("dashstyle"));
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_shadow()
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const auto given = [this](const char *name) { return attributeValueString(attributes(), name); };
    const QString offset = given("offset");
    shape.shadowed = !given("on").isEmpty() && !Vml::isFalse(given("on")) && offset != "0"; // all WordArt names a colour for it
    if (!given("color").isEmpty())
        shape.shadowColor = convertVmlColor(given("color"));
    // Two offsets need a comma with something before it; a single value leaves both as they were.
    if (offset.indexOf(',') > 0) {
        const QString x = offset.section(',', 0, 0), y = offset.section(',', 1);
        shape.shadowOffsetX = x == "0" ? shape.shadowOffsetX : Vml::withLeadingZero(x);
        shape.shadowOffsetY = y == "0" ? shape.shadowOffsetY : Vml::withLeadingZero(y);
    }
    if (!given("opacity").isEmpty())
        shape.shadowOpacity = Vml::percentOf(given("opacity"));
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_fill()
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    const QXmlStreamAttributes attributes = this->attributes();
    const auto given = [&](const char *name) { return attributeValueString(attributes, name); };
    if (Vml::isFalse(given("on")))
        shape.filled = false;
    // The order matters: color2 may be given as "fill darken(128)", which starts from the colour
    // set here, and storeGradient further down uses both.
    if (!given("color").isEmpty())
        shape.fillColor = convertVmlColor(given("color"));
    if (!given("color2").isEmpty())
        shape.fillColor2 = convertVmlColor(given("color2"));
    if (!given("opacity").isEmpty())
        shape.opacity = Vml::percentOf(given("opacity"));

    const QString type = given("type");
    if (type == "gradient" || type == "gradientRadial") {
        // The gradient is stored at once, with the colours known now. A later change of fillColor
        // would not reach it.
        shape.fillType = QStringLiteral("gradient");
        shape.gradientStyleName = storeGradient(attributes);
    } else if (!type.isEmpty()) {
        // addPaint stretches a "picture" over the shape and repeats a "pattern". A type with no
        // match here falls back to the plain colour.
        shape.fillType = type == "frame" ? "picture" : (type == "tile" || type == "pattern" ? "pattern" : "solid");
    }
    const QString picture = relationshipTarget(given("r:id"));
    if (!picture.isEmpty()) {
        shape.imageFile = copyPicture(*m_context->import, picture);
        // Without this a picture that could not be copied would leave the type at "picture" or
        // "pattern" with no file, and addPaint would write no draw:fill for it.
        if (shape.imageFile.isEmpty())
            shape.fillType = QStringLiteral("solid");
    }
    return VyFilter::StatusOk;
}

/// ODF gradients have two colours: the first and the last of those given.
QString VmlReader::storeGradient(const QXmlStreamAttributes &fill)
{
    QString start = m_currentVmlProperties.fillColor, end = m_currentVmlProperties.fillColor2;
    // A list of one colour is ignored, and the fill's own two colours stay.
    const QStringList colors = attributeValueString(fill, "colors").split(';', Qt::SkipEmptyParts);
    if (colors.size() > 1) { // "0 red;.5 #00ff00;1 blue"
        // What stands before the first blank is the position. Trimming comes first, as a blank
        // behind the semicolon would otherwise count as that separator and leave the position in
        // the colour.
        start = convertVmlColor(colors.first().trimmed().section(' ', 1));
        end = convertVmlColor(colors.last().trimmed().section(' ', 1));
    }
    if (attributeValueString(fill, "type") == "gradientRadial") {
        const QStringList center = attributeValueString(fill, "focusposition").split(',');
        Gradient round;
        round.setWay(Gradient::Round);
        // percentOf gives percents, the gradient wants fractions: 50 and 50 become the point (0.5,
        // 0.5).
        round.setMiddle(QPointF(Vml::percentOf(center.value(0)), Vml::percentOf(center.value(1))) / 100);
        round.addStop(0, QColor(start));
        round.addStop(100, QColor(end));
        return m_mainStyles->insert(round.style(), "gradient");
    }
    const double angle = attributeValueString(fill, "angle").toDouble();
    // A missing focus counts as 0, which is neither axial nor reversed.
    const int focus = attributeValueString(fill, "focus").remove('%').toInt();
    // With the focus in the middle ODF begins there, VML at the edges, unless the angle or the focus is negative.
    const bool isAxial = focus == 50 || focus == -50;
    // Two negatives cancel each other: focus 50 with angle 0 swaps the colours, -50 with angle 0
    // doesn't, -50 with angle -90 does again.
    if (focus == 100 || (isAxial && (focus < 0) == (angle < 0)))
        std::swap(start, end);
    // fmod keeps the sign of its first argument, so 360 is added and the rest taken once more to
    // stay from 0 up to 360. Angle 0 gives 180, -90 gives 90, and -400 gives -220 and then 140.
    const double turn = std::fmod(std::fmod(angle + 180, 360) + 360, 360); // VML's run upwards, those of ODF downwards
    VyGenStyle gradient(VyGenStyle::GradientStyle);
    gradient.addAttribute("draw:style", isAxial ? "axial" : "linear");
    gradient.addAttribute("draw:angle", QString::number(turn) + "deg");
    gradient.addAttribute("draw:start-color", start);
    gradient.addAttribute("draw:end-color", end);
    return m_mainStyles->insert(gradient, "gradient");
}

DrawingMLReader::Status VmlReader::read_imagedata()
{
    VmlShapePropertySet &shape = m_currentVmlProperties;
    QString id = attributeValueString(attributes(), "r:id");
    if (id.isEmpty())
        id = attributeValueString(attributes(), "o:relid");
    // The picture is written as the shape's fill, and addPaint skips that for an unfilled shape.
    // So this overrides an earlier filled="f".
    shape.filled = true;
    const QString source = relationshipTarget(id);
    if (!source.isEmpty()) {
        // The shares are fractions of the picture's sides: ".5" is 0.5, and "6554f" is 6554 /
        // 65536, about 0.1.
        const auto share = [this](const char *side) { return Vml::percentOf(attributeValueString(attributes(), side)) / 100; };
        const QMarginsF cut(share("cropleft"), share("croptop"), share("cropright"), share("cropbottom"));
        shape.imageFile = croppedPicture(source, copyPicture(*m_context->import, source), cut);
        shape.fillType = shape.imageFile.isEmpty() ? QStringLiteral("solid") : QStringLiteral("picture");
        m_vmlImagePath = shape.imageFile;
    }
    return VyFilter::StatusOk;
}

DrawingMLReader::Status VmlReader::read_VML_background()
{
    startShape(attributes());
    const Status status = readElement("v:background", [this] { return isElement("v:fill") ? read_fill() : VyFilter::StatusOk; });
    // Cleared before the check, so that a background without a picture doesn't keep the one read
    // before.
    m_backgroundImage.clear();
    if (!m_currentVmlProperties.imageFile.isEmpty()) {
        // This is put together as raw XML, hence the escaping of the file name.
        m_backgroundImage = "<style:background-image xlink:href=\"" + m_currentVmlProperties.imageFile.toHtmlEscaped()
            + "\" xlink:type=\"simple\" xlink:actuate=\"onLoad\"/>";
    }
    return status;
}

void VmlReader::addFrameBorder(VyGenStyle &style)
{
    QString border = QStringLiteral("none");
    // Works from what the style already holds, so the stroke properties must have been added. A
    // dashed red line of 2pt becomes "2pt dashed #ff0000".
    const QString stroke = style.property("draw:stroke");
    if (stroke != "none" && !style.property("svg:stroke-color").isEmpty()) {
        // A line of no width is the thinnest there is, a border of no width is none.
        const QString given = style.property("svg:stroke-width"), width = given.isEmpty() ? QStringLiteral("0.75pt") : given;
        const char *const kind = stroke == "dash" ? " dashed " : " solid ";
        border = (Vml::points(width) > 0 ? width : QStringLiteral("0.06pt")) + kind + style.property("svg:stroke-color");
    }
    style.addProperty("fo:border", border);
    const QString x = style.property("draw:shadow-offset-x"), y = style.property("draw:shadow-offset-y");
    // A frame shadow needs at least one offset other than 0.
    if (style.property("draw:shadow") == "visible" && (Vml::points(x) != 0 || Vml::points(y) != 0))
        style.addProperty("style:shadow", style.property("draw:shadow-color") + ' ' + x + ' ' + y);
}

void VmlReader::paintTextFrame(VyGenStyle &style)
{
    addFrameBorder(style);
    // The fill must be in the style by now; "none" has to be said in the frame's own properties
    // too.
    if (style.property("draw:fill") == "none")
        VyOdfGraphicStyles::saveClearFill(style);
}

void VmlReader::addPaint()
{
    const VmlShapePropertySet &shape = m_currentVmlProperties;
    VyGenStyle &style = *m_currentDrawStyle;
    style.addProperty("svg:stroke-width", shape.strokeWidth);
    style.addProperty("svg:stroke-color", shape.strokeColor);
    style.addProperty("svg:stroke-linecap", shape.lineCapStyle);
    style.addProperty("draw:stroke-linejoin", shape.joinStyle);
    if (shape.stroked)
        shape.strokeDash.write(style, *m_mainStyles, Vml::points(shape.strokeWidth));
    else
        style.addProperty("draw:stroke", "none");
    const auto addArrow = [&](const QByteArray &marker, const QString &arrow) {
        // An empty name means no arrow at that end, and neither marker nor width is written.
        if (arrow.isEmpty())
            return;
        style.addProperty(marker, Utils::defineMarkerStyle(*m_mainStyles, arrow));
        // The marker's width follows from that of the line, so it is worked out here, when the
        // final stroke width is known.
        style.addPropertyPt(marker + "-width", Utils::defineMarkerWidth(QString(), Vml::points(shape.strokeWidth)));
    };
    addArrow("draw:marker-start", shape.startArrow);
    addArrow("draw:marker-end", shape.endArrow);

    if (!shape.filled) {
        style.addProperty("draw:fill", "none");
    } else if (shape.fillType == "solid") {
        style.addProperty("draw:fill", "solid");
        style.addProperty("draw:fill-color", shape.fillColor);
    } else if (shape.fillType == "gradient") {
        style.addProperty("draw:fill", "gradient");
        // Only the name is written; storeGradient has put the gradient itself into the main
        // styles.
        style.addProperty("draw:fill-gradient-name", shape.gradientStyleName);
    } else if (!shape.imageFile.isEmpty()) {
        style.addProperty("draw:fill", "bitmap");
        style.addProperty("draw:fill-image-name", m_mainStyles->insert(pictureFilling(shape.imageFile), "picture"));
        style.addProperty("style:repeat", shape.fillType == "picture" ? "stretch" : "repeat");
    }
    // A negative opacity means that none was given, and the property is left out.
    if (shape.opacity >= 0)
        style.addProperty("draw:opacity", QString::number(qRound(shape.opacity)) + percent);
    // Must come after line and fill, since paintTextFrame reads both back from the style.
    if (shape.isTextBox)
        paintTextFrame(style);

    style.addProperty("draw:shadow", shape.shadowed ? "visible" : "hidden");
    if (!shape.shadowed)
        return;
    const auto addOffset = [&](const char *name, const QString &offset, double whole) {
        // An offset in percent is a share of the shape's size: "10%" of a width of 100pt is 10pt.
        // Others are lengths and go through Vml::points.
        const double share = offset.endsWith('%') ? offset.leftRef(offset.size() - 1).toDouble() / 100 : 0;
        style.addPropertyPt(name, share != 0 ? share * whole : Vml::points(offset));
    };
    style.addProperty("draw:shadow-color", shape.shadowColor);
    addOffset("draw:shadow-offset-x", shape.shadowOffsetX, vmlBox().width());
    addOffset("draw:shadow-offset-y", shape.shadowOffsetY, vmlBox().height());
    if (shape.shadowOpacity >= 0)
        style.addProperty("draw:shadow-opacity", QString::number(qRound(shape.shadowOpacity)) + percent);
}
}
