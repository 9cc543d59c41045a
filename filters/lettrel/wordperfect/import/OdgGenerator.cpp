// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OdgGenerator.h"

#include "FixedStyles.h"
#include "PathGeometry.h"

#include <cmath>
#include <libwpg/libwpg.h>
#include <QtMath>
#include <VyXmlNS.h>

using librevenge::RVNGPropertyList;
using librevenge::RVNGString;

namespace
{
// Turns a WordPerfect graphic into an ODF drawing. libwpg parses the data and calls the generator:
// setStyle() keeps a style for the shapes that follow, and each shape adds a style to m_styles,
// perhaps a gradient to m_gradients, and an element to m_pages. The pieces grow side by side
// because ODF wants styles before the pages, though they become known only along with the shapes.
// document() joins them and has to come last, since taking a piece ends its open elements.
QString inches(double value)
{
    return QString::number(value, 'f', 4) + "in";
}

// fmod leaves less than a full turn either way, so one turn more or less is enough. The range has
// to span 360 degrees: -90 becomes 270 within 0 to 360, and 270 becomes -90 within -180 to 180.
double withinTurn(double degrees, double from, double to)
{
    const double turned = std::fmod(degrees, 360);
    return turned < from ? turned + 360 : (turned > to ? turned - 360 : turned);
}

QByteArray configItem(const char *name, double value)
{
    Markup item;
    item.start("config:config-item", {{"config:name", name}, {"config:type", "int"}});
    item.text(QString::number(qint64(value)));
    return item.take();
}
}

QByteArray OdgGenerator::convert(const QByteArray &wpg)
{
    librevenge::RVNGStringStream stream(reinterpret_cast<const unsigned char *>(wpg.constData()), unsigned(wpg.size()));
    const bool isKnown = libwpg::WPGraphics::isSupported(&stream);
    // The check for the format has read from the stream, and the parser has to begin at the start
    // again.
    stream.seek(0, librevenge::RVNG_SEEK_SET);
    OdgGenerator generator;
    // Inside documents the first version stands without its header.
    const libwpg::WPGFileFormat format = isKnown ? libwpg::WPG_AUTODETECT : libwpg::WPG_WPG1;
    // When parsing fails, whatever was drawn until then is dropped and the result is empty.
    return libwpg::WPGraphics::parse(&stream, &generator, format) ? generator.document() : QByteArray();
}

OdgGenerator::OdgGenerator() = default;
OdgGenerator::~OdgGenerator() = default;

QByteArray OdgGenerator::document(Stream stream)
{
    // These stand in the order of the values of Stream, which serves as the index below.
    constexpr const char *roots[] = {"office:document", "office:document-content", "office:document-styles", "office:document-settings", "office:document-meta"};
    // A flat document holds all the parts in one root, other streams only their own.
    const auto has = [stream](Stream part) { return stream == Flat || stream == part; };
    QBuffer buffer;
    VyXmlWriter xml(&buffer);
    const auto write = [&xml](const char *name, const QByteArray &content) {
        xml.startElement(name);
        xml.addCompleteElement(content);
        xml.endElement();
    };

    xml.startElement(roots[stream]);
    VyXmlNS::declare(xml);
    xml.addAttribute("xmlns:ooo", "http://openoffice.org/2004/office");
    xml.addAttribute("office:version", "1.2");
    if (stream == Flat)
        xml.addAttribute("office:mimetype", "application/vnd.oasis.opendocument.graphics");
    if (has(Settings))
        write("office:settings", viewSettings());
    // Font faces stand in both the content and the styles, as each of these streams has to declare
    // them for itself.
    if (has(Content) || has(Styles))
        write("office:font-face-decls", m_textStyles.takeFonts() + FixedStyles::fontFaces);
    // ODF wants gradients among the common styles, where the styles of shapes find them by name.
    if (has(Styles))
        write("office:styles", m_gradients.take());
    // The styles of shapes and texts belong to the content, those of the page to the styles. A
    // flat document has both in this one element.
    if (has(Content) || has(Styles))
        write("office:automatic-styles", (has(Content) ? m_styles.take() + m_textStyles.takeStyles() : QByteArray()) + (has(Styles) ? pageStyles() : QByteArray()));
    if (has(Styles)) {
        Markup masterPage;
        // The name "Default" is what startPage() refers to, while PM0 and dp1 come from
        // pageStyles().
        masterPage.empty("style:master-page", {{"style:name", "Default"}, {"style:page-layout-name", "PM0"}, {"draw:style-name", "dp1"}});
        write("office:master-styles", masterPage.take());
    }
    if (has(Content)) {
        xml.startElement("office:body");
        write("office:drawing", m_pages.take());
        xml.endElement();
    }
    xml.endElement();
    return buffer.data();
}

QByteArray OdgGenerator::viewSettings() const
{
    Markup settings;
    settings.start("config:config-item-set", {{"config:name", "ooo:view-settings"}});
    // The view is measured in hundredths of a millimetre, of which an inch has 2540: a width of
    // 8.5 inches gives 21590.
    settings.add(configItem("VisibleAreaTop", 0) + configItem("VisibleAreaLeft", 0) + configItem("VisibleAreaWidth", m_width * 2540)
                 + configItem("VisibleAreaHeight", m_height * 2540));
    return settings.take();
}

// One layout serves the whole drawing, so it has the greatest width and height met by startPage(),
// and no margins, because shapes are placed from the edge of the page.
QByteArray OdgGenerator::pageStyles() const
{
    Markup page;
    page.start("style:page-layout", {{"style:name", "PM0"}});
    // clang-format off
    page.empty("style:page-layout-properties",
        {{"fo:margin-top", "0in"}, {"fo:margin-bottom", "0in"}, {"fo:margin-left", "0in"}, {"fo:margin-right", "0in"},
         {"fo:page-width", inches(m_width)}, {"fo:page-height", inches(m_height)}, {"style:print-orientation", "portrait"}});
    // clang-format on
    page.end();
    page.start("style:style", {{"style:name", "dp1"}, {"style:family", "drawing-page"}});
    page.empty("style:drawing-page-properties", {{"draw:fill", "none"}});
    return page.take();
}

void OdgGenerator::startPage(const RVNGPropertyList &list)
{
    const Properties properties(list);
    // Pages of 5 by 8 and 8 by 5 inches together make a layout of 8 by 8.
    m_width = qMax(m_width, properties.number("svg:width"));
    m_height = qMax(m_height, properties.number("svg:height"));
    // clang-format off
    m_pages.start("draw:page", {{"draw:name", "page" + QString::number(++m_pageCount)},
                                {"draw:style-name", "dp1"}, {"draw:master-page-name", "Default"}});
    // clang-format on
}

void OdgGenerator::endPage()
{
    m_pages.end();
}

// --- Styles ---

void OdgGenerator::setStyle(const RVNGPropertyList &list)
{
    // The new style replaces the old one completely and holds for all shapes until the next call.
    m_style = Properties(list);
    // Radial stops are looked for only when there are no linear ones. Without either the list ends
    // up empty, so stops of an earlier style don't live on.
    m_gradientStops = Properties::children(list, "svg:linearGradient");
    if (m_gradientStops.isEmpty())
        m_gradientStops = Properties::children(list, "svg:radialGradient");
}

// Shapes and text objects draw from the same count, which keeps their names apart in m_styles.
QString OdgGenerator::nextStyleName()
{
    return "gr" + QString::number(++m_styleCount);
}

// Writes a style for each shape, even if the last one had the same. Through fill() this may add a
// gradient too, so it is called only for shapes that are really drawn.
QString OdgGenerator::emitShapeStyle()
{
    const QString name = nextStyleName();
    m_styles.start("style:style",
                   {{"style:name", name}, {"style:family", "graphic"}, {"style:parent-style-name", "standard"}});
    m_styles.empty("style:graphic-properties", stroke().with(fill()));
    m_styles.end();
    return name;
}

Properties OdgGenerator::stroke() const
{
    // A line can be switched off by its kind, its colour or a width of 0. The width counts only
    // where it is given, since a missing one doesn't mean that there is no line.
    const bool isOff = m_style.text("draw:stroke") == "none" || m_style.text("svg:stroke-color") == "none"
        || (m_style.has("svg:stroke-width") && m_style.number("svg:stroke-width") == 0);
    if (isOff)
        return {{"draw:stroke", "none"}};
    Properties result = m_style.only({"svg:stroke-width", "svg:stroke-color", "svg:stroke-opacity", "svg:stroke-linecap"});
    if (m_style.has("svg:stroke-linejoin"))
        result.set("draw:stroke-linejoin", m_style.text("svg:stroke-linejoin"));
    // Other kinds of stroke aren't passed on, so their shapes get a style that doesn't name a
    // kind.
    if (m_style.text("draw:stroke") == "solid")
        result.set("draw:stroke", "solid");
    return result;
}

Properties OdgGenerator::fill()
{
    const QString kind = m_style.text("draw:fill");
    if (kind == "none")
        return {{"draw:fill", "none"}};
    // The shadow goes with whatever fill follows, except "none", which has returned already.
    const Properties shadow = Properties{{"draw:shadow", "hidden"}}.with(
        m_style.only({"draw:shadow", "draw:shadow-offset-x", "draw:shadow-offset-y", "draw:shadow-color",
                      "draw:shadow-opacity", "svg:fill-rule"}));
    if (kind == "solid")
        return shadow.with({{"draw:fill", "solid"}}).with(m_style.only({"draw:fill-color", "draw:opacity"}));
    // A kind that is neither solid nor a gradient yields the shadow properties without a
    // draw:fill.
    return kind == "gradient" ? shadow.with(gradientFill()) : shadow;
}

Properties OdgGenerator::gradientFill()
{
    // A single stop leaves nothing to blend, so it becomes a plain fill and uses up no gradient
    // number.
    if (m_gradientStops.size() == 1) {
        Properties plain{{"draw:fill", "solid"}};
        if (m_gradientStops[0].has("svg:stop-color"))
            plain.set("draw:fill-color", m_gradientStops[0].text("svg:stop-color"));
        return plain;
    }

    // The gradient and its transparency share this number, so Gradient_3 and Transparency_3 belong
    // together.
    const QString number = QString::number(++m_gradientCount);
    const double angle = withinTurn(m_style.number("draw:angle"), 0, 360);
    // Angles are written in tenths of a degree: -45 turns into 315 and is written as 3150. A
    // border counts only for gradients without stops.
    const Properties shape{{"draw:style", m_style.text("draw:style", "linear")},
                           {"draw:angle", QString::number(int(angle * 10))},
                           {"draw:border", m_gradientStops.isEmpty() ? m_style.text("draw:border", "0%") : "0%"}};
    // The centre may come under two names, and the one with "svg:" wins where both are given.
    Properties center = m_style.only({"draw:cx", "draw:cy"});
    if (m_style.has("svg:cx"))
        center.set("draw:cx", m_style.text("svg:cx"));
    if (m_style.has("svg:cy"))
        center.set("draw:cy", m_style.text("svg:cy"));

    Properties colors = m_style.only({"draw:start-color", "draw:end-color"});
    colors.set("draw:start-intensity", m_style.text("draw:start-intensity", "100%"));
    colors.set("draw:end-intensity", m_style.text("draw:end-intensity", "100%"));
    if (!m_gradientStops.isEmpty()) { // ODF begins where WordPerfect ends
        // There are at least two stops here, since a single one has returned above. Only the first
        // two count: red followed by blue gives blue as the start and red as the end.
        colors = {{"draw:start-color", m_gradientStops[1].text("svg:stop-color")},
                  {"draw:end-color", m_gradientStops[0].text("svg:stop-color")},
                  {"draw:start-intensity", m_gradientStops[1].text("svg:stop-opacity", "100%")},
                  {"draw:end-intensity", m_gradientStops[0].text("svg:stop-opacity", "100%")}};
    }
    m_gradients.empty("draw:gradient", shape.with(center).with(colors).with({{"draw:name", "Gradient_" + number}}));
    Properties result{{"draw:fill", "gradient"}, {"draw:fill-gradient-name", "Gradient_" + number}};

    // Both opacities have to be given and at least one has to differ from 1, or no transparency is
    // written. Gradients with stops have put their opacity into the intensities already.
    const bool isTransparent = m_gradientStops.isEmpty() && m_style.has("librevenge:start-opacity")
        && m_style.has("librevenge:end-opacity")
        && (m_style.number("librevenge:start-opacity") != 1 || m_style.number("librevenge:end-opacity") != 1);
    if (isTransparent) {
        // clang-format off
        m_gradients.empty("draw:opacity", shape.with(center).with({{"draw:name", "Transparency_" + number},
            {"draw:start", m_style.text("librevenge:start-opacity")}, {"draw:end", m_style.text("librevenge:end-opacity")}}));
        // clang-format on
        result.set("draw:opacity-name", "Transparency_" + number);
    }
    return result;
}

// --- Shapes ---

void OdgGenerator::drawRectangle(const RVNGPropertyList &list)
{
    // ODF has one radius for a corner, so only svg:rx is used. Without it the corners are square.
    const Properties properties(list);
    // clang-format off
    m_pages.empty("draw:rect", properties.only({"svg:x", "svg:y", "svg:width", "svg:height"})
                                   .with({{"draw:style-name", emitShapeStyle()},
                                          {"draw:corner-radius", properties.text("svg:rx", "0.0000in")}}));
    // clang-format on
}

void OdgGenerator::drawEllipse(const RVNGPropertyList &list)
{
    const Properties properties(list);
    const double rx = properties.number("svg:rx");
    const double ry = properties.number("svg:ry");
    // The middle is given but ODF places the box around the ellipse, so with a middle at 3 and a
    // radius of 2 it starts at 1.
    const QPointF corner(properties.number("svg:cx") - rx, properties.number("svg:cy") - ry);
    Properties attributes{{"draw:style-name", emitShapeStyle()},
                          {"svg:width", inches(2 * rx)},
                          {"svg:height", inches(2 * ry)}};

    // Full turns come out as exactly 0, so an ellipse turned by 360 degrees takes the simple way
    // below.
    const double angle = qDegreesToRadians(withinTurn(properties.number("librevenge:rotate"), -180, 180));
    if (angle == 0) {
        attributes.set("svg:x", inches(corner.x()));
        attributes.set("svg:y", inches(corner.y()));
    } else { // ODF turns around the corner, WordPerfect around the middle
        // This is the distance from the corner to the middle, and `direction` is where the middle
        // lies after the turn.
        const double radius = std::hypot(rx, ry);
        const double direction = std::atan2(ry, rx) - angle;
        // The shift tells how far turning around the corner moves the middle, and the translation
        // takes it back. With radii 2 and 1 and 90 degrees, the middle goes from (2, 1) to (1,
        // -2). The shift is (-1, -3), so a corner at (0, 0) is moved by (1, 3) and the middle is
        // at (2, 1) again.
        const QPointF shift(radius * std::cos(direction) - rx, radius * std::sin(direction) - ry);
        // clang-format off
        attributes.set("draw:transform", QString("rotate(%1) translate(%2, %3)")
                                             .arg(QString::number(angle, 'f', 4), inches(corner.x() - shift.x()),
                                                  inches(corner.y() - shift.y())));
        // clang-format on
    }
    m_pages.empty("draw:ellipse", attributes);
}

void OdgGenerator::drawPolygon(const RVNGPropertyList &list)
{
    // A polygon differs from a polyline only in the line that leads back to its first point.
    emitVertexShape(Properties::children(list, "svg:points"), true);
}

void OdgGenerator::drawPolyline(const RVNGPropertyList &list)
{
    emitVertexShape(Properties::children(list, "svg:points"), false);
}

void OdgGenerator::drawPath(const RVNGPropertyList &list)
{
    emitPath(Properties::children(list, "svg:d"));
}

void OdgGenerator::emitVertexShape(const QVector<Properties> &vertices, bool isClosed)
{
    // Returns before a style is made, so nothing is left in m_styles for a shape that isn't drawn.
    if (vertices.size() < 2)
        return;
    // Two points make a plain line even for a polygon, since the way back would cover it.
    if (vertices.size() == 2) {
        // clang-format off
        m_pages.empty("draw:line", {{"draw:style-name", emitShapeStyle()}, {"draw:layer", "layout"},
                                    {"svg:x1", vertices[0].text("svg:x")}, {"svg:y1", vertices[0].text("svg:y")},
                                    {"svg:x2", vertices[1].text("svg:x")}, {"svg:y2", vertices[1].text("svg:y")}});
        // clang-format on
        return;
    }
    // The points become steps of a path, so emitPath() can draw them. Three points of a polygon
    // give M, L, L, Z.
    QVector<Properties> path = vertices;
    for (Properties &step : path)
        step.set("librevenge:path-action", "L");
    path.first().set("librevenge:path-action", "M");
    if (isClosed)
        path.append({{"librevenge:path-action", "Z"}});
    emitPath(path);
}

void OdgGenerator::emitPath(const QVector<Properties> &path)
{
    // A path can't begin by closing, as there is no point yet to which it could return.
    if (path.isEmpty() || path.first().text("librevenge:path-action") == "Z")
        return;
    // The place, the size and the origin of the path data all come from this box. If one of them
    // used another, the shape would move or be stretched.
    const QRectF box = PathGeometry::boundingBox(path);
    // The view box counts 2540 units to the inch, so 2 by 1.5 inches give "0 0 5080 3810". The
    // path data has to use the same unit.
    const QString viewBox = QString("0 0 %1 %2").arg(int(box.width() * 2540)).arg(int(box.height() * 2540));
    // clang-format off
    m_pages.empty("draw:path", {{"draw:style-name", emitShapeStyle()}, {"draw:layer", "layout"},
                                {"svg:x", inches(box.x())}, {"svg:y", inches(box.y())},
                                {"svg:width", inches(box.width())}, {"svg:height", inches(box.height())},
                                {"svg:viewBox", viewBox}, {"svg:d", PathGeometry::pathData(path, box.topLeft())}});
    // clang-format on
}

void OdgGenerator::drawGraphicObject(const RVNGPropertyList &list)
{
    const Properties properties(list);
    // An object without a type is skipped. The type itself isn't written.
    if (properties.text("librevenge:mime-type").isEmpty())
        return;
    m_pages.start("draw:frame", properties.only({"svg:x", "svg:y", "svg:height", "svg:width"}));
    m_pages.start("draw:image");
    m_pages.start("office:binary-data");
    // The data goes in as text just as it is, and ODF expects base64 here.
    m_pages.text(properties.text("office:binary-data"));
    m_pages.end();
    m_pages.end();
    m_pages.end();
}

// --- Text ---

void OdgGenerator::startTextObject(const RVNGPropertyList &list)
{
    // Leaves a frame and a text box open, into which the following paragraphs are written until
    // endTextObject(). The style that setStyle() keeps isn't used: text objects have neither line
    // nor fill.
    const Properties properties(list);
    Properties limits = properties.only({"fo:min-width", "fo:min-height", "fo:max-width", "fo:max-height"});
    Properties place = properties.only({"svg:x", "svg:y", "svg:width", "svg:height"});
    // Only when both sizes are missing does the frame become 10 inches wide, with a least width of
    // 1 inch unless another is given. A single known size is left as it is.
    if (!place.has("svg:width") && !place.has("svg:height")) {
        if (!limits.has("fo:min-width"))
            limits.set("fo:min-width", "1in");
        place.set("svg:width", "10in");
    }
    const QString name = nextStyleName();
    m_styles.start("style:style",
                   {{"style:name", name}, {"style:family", "graphic"}, {"style:parent-style-name", "standard"}});
    m_styles.empty("style:graphic-properties",
                   limits.with({{"draw:stroke", "none"}, {"svg:stroke-color", "#000000"}, {"draw:fill", "none"}, {"draw:fill-color", "#ffffff"}}));
    m_styles.end();
    m_pages.start("draw:frame", place.with({{"draw:style-name", name}, {"draw:layer", "layout"}}));
    // The limits stand here as well as in the style above.
    m_pages.start("draw:text-box", limits);
    m_inTextObject = true;
}

void OdgGenerator::endTextObject()
{
    // Without this check, an end without a start would close the page itself, as Markup::end()
    // only notices when nothing at all is open.
    if (!m_inTextObject)
        return;
    m_pages.end();
    m_pages.end();
    m_inTextObject = false;
}

void OdgGenerator::openParagraph(const RVNGPropertyList &list)
{
    // m_textStyles keeps the properties and gives back the name under which document() will write
    // them. Properties of the text object don't come in here.
    const QString style = m_textStyles.paragraph(Properties(list).with({{"style:parent-style-name", "Standard"}}));
    m_pages.start("text:p", {{"text:style-name", style}});
}

void OdgGenerator::closeParagraph()
{
    // This ends whichever element was opened last, so the spans of the paragraph have to be closed
    // before.
    m_pages.end();
}

void OdgGenerator::openSpan(const RVNGPropertyList &list)
{
    m_pages.start("text:span", {{"text:style-name", m_textStyles.span(Properties(list))}});
}

void OdgGenerator::closeSpan()
{
    m_pages.end();
}

void OdgGenerator::insertTab()
{
    // A tab character within text would count as a blank in ODF, hence an element.
    m_pages.empty("text:tab");
}

void OdgGenerator::insertSpace()
{
    // ODF readers shrink a row of blanks to one, and each text:s stands for a blank that has to
    // stay.
    m_pages.empty("text:s");
}

void OdgGenerator::insertText(const RVNGString &text)
{
    // The strings of librevenge are UTF-8.
    m_pages.text(QString::fromUtf8(text.cstr()));
}

void OdgGenerator::insertLineBreak()
{
    m_pages.empty("text:line-break");
}
