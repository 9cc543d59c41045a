// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawClient.h"

#include "Conversion.h"
#include "LettrelGraphicsHandler.h"
#include "StyleSheetConverter.h"

#include <algorithm>
#include <records/OfficeArt.h>
#include <ShapeStyle.h>
#include <ShapeType.h>
#include <VyGenStyles.h>
#include <VyOdfGraphicStyles.h>
#include <VyXmlWriter.h>
#include <Writer.h>

using WordBin::Word97::BRC;
using WordBin::Word97::PICF;

namespace
{
constexpr auto graphic = VyGenStyle::GraphicType;

// These are matched against wr of the floating drawing in addWrap, so the numbers must stay as
// they are. Through is the highest known value, and addWrap treats whatever lies above it as
// NoWrapping.
enum Wrapping {
    AroundBox = 0,
    AboveAndBelow = 1,
    AroundAbsolute = 2,
    NoWrapping = 3,
    Tight = 4,
    Through = 5,
};
// Indexed by the two low bits of wrk, so there must be four entries in this order.
constexpr const char *wrapSides[] = {"parallel", "left", "right", "dynamic"}; // no reader knows "biggest"

// Pairs a border field of PICF with the attribute it is written to, so that one loop can serve the
// four sides.
struct PictureSide {
    BRC PICF::*border;
    const char *name;
};
constexpr PictureSide pictureSides[] = {
    {&PICF::brcTop, "fo:border-top"},
    {&PICF::brcLeft, "fo:border-left"},
    {&PICF::brcBottom, "fo:border-bottom"},
    {&PICF::brcRight, "fo:border-right"},
};

// False without an inline head, which also keeps the member pointer from being applied to null. A
// brcType of 0 counts as no border.
bool hasBorder(const PlacedDrawing &drawing, const PictureSide &side)
{
    return drawing.inlineHead && (drawing.inlineHead->*side.border).brcType != 0;
}

// Turns a stored number into the ODF word: 2 gives "paragraph", while -1 or 4 lies outside the
// table and falls back to "page-content".
const char *relation(int number)
{
    constexpr const char *relations[] = {"page-content", "page", "paragraph", "char"};
    return number >= 0 && number < int(std::size(relations)) ? relations[number] : "page-content";
}
}

// Both arguments are kept as references, so the handler and the drawing must outlive the client.
// Don't pass a temporary PlacedDrawing.
DrawClient::DrawClient(LettrelGraphicsHandler &handler, const PlacedDrawing &drawing)
    : m_handler(handler)
    , m_drawing(drawing)
{
}

QRectF DrawClient::getRect(const MSO::OfficeArtClientAnchor &)
{
    return m_drawing.rect; // the anchor is an index that not all programs write
}

QRectF DrawClient::getFallbackRect()
{
    return m_drawing.rect;
}

QString DrawClient::pictureStorePath(quint32 pib, QSizeF *size)
{
    // A picture in the line brings its own file, which wins over pib. Only without one is pib
    // looked up through the handler.
    if (!m_drawing.inlinePicture.isEmpty())
        return m_handler.picturePath(m_drawing.inlinePicture, size);
    return m_handler.picturePath(pib, size);
}

/// The drawings of the document don't know the pictures in its lines.
QString DrawClient::storePicture(const QImage &picture)
{
    return m_drawing.inlinePicture.isEmpty() ? m_handler.storePicture(picture) : QString();
}

QString DrawClient::objectPath(quint32 pictureId)
{
    // For a floating drawing the object is found through its text box by pictureId. One in the
    // line already carries its object, and pictureId is ignored.
    return m_handler.objectPath(m_drawing.floating ? m_handler.objectInTextBox(pictureId) : m_drawing.object);
}

bool DrawClient::onlyClientData(const MSO::OfficeArtClientData &)
{
    return false;
}

void DrawClient::writeClientDataText(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData &, Writer &) { }

void DrawClient::processClientTextBox(const MSO::OfficeArtClientTextBox &textBox, const MSO::OfficeArtClientData *, Writer &out)
{
    // Client data of another kind gives null here, and then nothing is written.
    if (const auto *box = MSO::as<MSO::DocOfficeArtClientTextBox>(textBox.anon))
        m_handler.writeTextBox(*out.xmlOut, box->clientdata, shapeType == ShapeType::TextBox);
}

bool DrawClient::rectangleIsTextBox(const MSO::OfficeArtClientData &)
{
    return false;
}

// Creates the automatic style and settles its parent, border, position and wrap.
// insertGraphicStyle later reads the parent name set here to tell frames from drawings.
VyGenStyle DrawClient::newGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, const ShapeStyle &shape, Writer &out)
{
    const bool isTextFrame = shapeType == ShapeType::TextBox && !m_drawing.isInGroup;
    // Without that parent it is a drawing to readers. With it they forget the place of one that is turned.
    const bool isPicture = shapeType == ShapeType::PictureFrame && !m_drawing.isInGroup && toDouble(shape.rotation()) == 0;
    QString parent = QString::fromLatin1(isTextFrame ? frameStyle : "");
    // insert returns the name under which the common style is stored, and the automatic style
    // below needs that name as its parent.
    if (isPicture)
        parent = out.stylesOut->insert(VyGenStyle(VyGenStyle::GraphicStyle, "graphic"), QStringLiteral("Graphics"), VyGenStyles::KeepName);
    VyGenStyle style(VyGenStyle::GraphicAutoStyle, "graphic", parent);
    style.setAutoStyleInStylesDotXml(out.toStylesXml);
    if (const char *mode = isTextFrame ? writingModeOfTurned(shape) : nullptr)
        style.addProperty("style:writing-mode", mode, graphic);
    // Borders from the inline head are written side by side in addPosition, so a picture that has
    // at least one gets no common fo:border from its line below.
    const bool hasOwnBorder = std::any_of(std::begin(pictureSides), std::end(pictureSides), [this](const PictureSide &side) { return hasBorder(m_drawing, side); });
    // The line width is in EMU, 12700 to the point: a width of 9525 becomes "0.75pt solid" and the
    // colour. Without a line "none" is written explicitly.
    if (shapeType == ShapeType::TextBox || (isPicture && !hasOwnBorder)) {
        // The frames of text documents have borders where drawings have lines.
        constexpr double emuPerPoint = 12700;
        // clang-format off
        style.addProperty("fo:border", shape.fLine() ? QStringLiteral("%1pt solid %2").arg(shape.lineWidth() / emuPerPoint).arg(colorFromRef(shape.lineColor()).name())
                                                     : QStringLiteral("none"), graphic);
        // clang-format on
    }
    // Members of a group leave before position and wrap are added, because the group holds the
    // place for them.
    if (m_drawing.isInGroup) {
        if (!m_drawing.runThrough.isEmpty()) // or the text would shine through
            style.addProperty("style:run-through", m_drawing.runThrough, graphic);
        return style;
    }
    addPosition(style, shape);
    addWrap(style, shape);
    return style;
}

void DrawClient::addPosition(VyGenStyle &style, const ShapeStyle &shape) const
{
    // A drawing in the line hangs on the baseline: a y of 0 gives "top", and another value gives
    // "from-top", which lets the offset count. Its borders come from the inline head, only for the
    // sides that have one.
    if (!m_drawing.floating) {
        style.addProperty("style:vertical-pos", m_drawing.rect.y() == 0 ? "top" : "from-top", graphic);
        style.addProperty("style:vertical-rel", "baseline", graphic);
        style.addProperty("style:run-through", "foreground", graphic); // in frames readers hide it otherwise
        for (const PictureSide &side : pictureSides) {
            if (hasBorder(m_drawing, side))
                style.addProperty(side.name, Conversion::setBorderAttributes(m_drawing.inlineHead->*side.border), graphic);
        }
        return;
    }
    // Both tables are indexed by the shape's position value, where 0 means a measured offset and
    // the others an alignment. A posH of 2 gives "center". The vertical table has no inside and
    // outside, so 4 and 5 become "top" and "bottom". Larger values fall back to the measured
    // offset.
    constexpr const char *horizontal[] = {"from-left", "left", "center", "right", "inside", "outside"};
    constexpr const char *vertical[] = {"from-top", "top", "middle", "bottom", "top", "bottom"};
    style.addProperty("style:horizontal-pos", shape.posH() < std::size(horizontal) ? horizontal[shape.posH()] : "from-left", graphic);
    style.addProperty("style:vertical-pos", shape.posV() < std::size(vertical) ? vertical[shape.posV()] : "from-top", graphic);
    // Word 97 told only in the anchor what the position counts from.
    const LettrelGraphicsHandler::Relations relations = m_handler.relations();
    // A negative relation means the shape doesn't state one, and then the anchor decides: with
    // horizontal at -1 and bx at 1 the result is "page".
    style.addProperty("style:horizontal-rel", relation(relations.horizontal >= 0 ? relations.horizontal : m_drawing.floating->bx), graphic);
    style.addProperty("style:vertical-rel", relation(relations.vertical >= 0 ? relations.vertical : m_drawing.floating->by), graphic);
}

void DrawClient::addWrap(VyGenStyle &style, const ShapeStyle &shape) const
{
    if (!m_drawing.floating)
        return;
    const int wrapping = m_drawing.floating->wr;
    // The words are easily confused: "none" in ODF keeps text from standing beside the frame,
    // while NoWrapping below becomes "run-through", where text ignores the frame.
    if (wrapping == AboveAndBelow) {
        style.addProperty("style:wrap", "none", graphic);
        return;
    }
    if (wrapping == NoWrapping || wrapping > Through) {
        style.addProperty("style:wrap", "run-through", graphic);
        const bool isInHeader = style.autoStyleInStylesDotXml(); // what headers draw lies below the text of the page
        // One of the three conditions is enough to put the drawing behind the text.
        style.addProperty("style:run-through", isInHeader || m_drawing.floating->fBelowText || shape.fBehindDocument() ? "background" : "foreground", graphic);
        return;
    }
    // AroundBox, AroundAbsolute, Tight and Through arrive here. The mask keeps the index within 0
    // to 3, so a wrk of 2 gives "right".
    style.addProperty("style:wrap", wrapSides[m_drawing.floating->wrk & 3], graphic);
    style.addProperty("style:number-wrapped-paragraphs", "no-limit", graphic);
    // Only these two follow the outline of the shape. Tight keeps text outside it, and Through
    // also lets text into its gaps.
    if (wrapping == Tight || wrapping == Through) {
        style.addProperty("style:wrap-contour", "true", graphic);
        style.addProperty("style:wrap-contour-mode", wrapping == Tight ? "outside" : "full", graphic);
    }
}

// Completes the style and stores it, then writes the attributes that tie the drawing to it and to
// the text.
void DrawClient::insertGraphicStyle(const MSO::OfficeArtClientTextBox *, const MSO::OfficeArtClientData *, VyGenStyle &style, Writer &out)
{
    if (shapeType == ShapeType::PictureFrame) {
        for (const char *padding : {"fo:padding-left", "fo:padding-top", "fo:padding-right", "fo:padding-bottom"})
            style.addProperty(padding, "0pt", graphic);
    }
    if (shapeType == ShapeType::TextBox && style.property("draw:fill", graphic) == QLatin1String("none"))
        VyOdfGraphicStyles::saveClearFill(style);
    // Apart from text boxes, only pictures outside groups get a parent in newGraphicStyle, so a
    // parent name marks a frame.
    const bool isFrame = shapeType == ShapeType::TextBox || !style.parentName().isEmpty();
    if (isFrame && !style.property("draw:shadow-offset-x", graphic).isEmpty()) {
        // Joins the drawing's shadow properties in the order colour, x, y, for example "#808080
        // 2pt 2pt".
        const auto shadow = [&style](const char *part) { return style.property(QLatin1String("draw:shadow-") + part, graphic); };
        style.addProperty("style:shadow", QStringList{shadow("color"), shadow("offset-x"), shadow("offset-y")}.join(' '), graphic); // as frames say it
    }
    if (!m_drawing.floating) {
        for (const char *margin : {"fo:margin-left", "fo:margin-top", "fo:margin-right", "fo:margin-bottom"})
            style.addProperty(margin, "0pt", graphic);
    }
    style.addProperty("style:flow-with-text", m_drawing.isInCell ? "true" : "false", graphic);
    // Properties have to be added before this, since the stored style is what the returned name
    // refers to.
    out.xmlOut->addAttribute("draw:style-name", out.stylesOut->insert(style, QStringLiteral("gr")));
    // A member of a group gets only its style name, because anchor and z-index belong to the group
    // as a whole.
    if (m_drawing.isInGroup)
        return;
    out.xmlOut->addAttribute("text:anchor-type", m_drawing.floating ? "char" : "as-char");
    out.xmlOut->addAttribute("draw:z-index", m_drawing.zIndex);
}

/// Only frames can hold fields, notes and tables.
bool DrawClient::framesTurnText()
{
    return !m_drawing.isInGroup;
}

bool DrawClient::sizesByText()
{
    return !m_drawing.isInGroup;
}

QColor DrawClient::colorFromRef(const MSO::OfficeArtCOLORREF &color)
{
    return QColor(color.red, color.green, color.blue);
}

QString DrawClient::formatLength(double length)
{
    return formatMillimetres(length);
}

const MSO::OfficeArtDggContainer *DrawClient::drawingGroupOf()
{
    return m_handler.drawingGroup();
}

const MSO::OfficeArtSpContainer *DrawClient::masterShapeOf(quint32)
{
    // Null for each id, so no shape is given a master here.
    return nullptr;
}
