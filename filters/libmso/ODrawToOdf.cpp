// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ODrawToOdf.h"

#include "EnhancedGeometry.h"
#include "PresetShapes.h"
#include "PropertyLookup.h"
#include "ShapeStyle.h"
#include "ShapeType.h"
#include "VyGenStyle.h"
#include "VyGenStyles.h"
#include "VyXmlWriter.h"
#include "Writer.h"

#include <QDebug>
#include <QLineF>
#include <QPolygonF>
#include <QRegularExpression>
#include <QSizeF>
#include <QPainterPath>
#include <QTransform>
#include <QtMath>
#include <VyOdf.h>
#include <cmath>

using namespace MSO;
using namespace ShapeType;

namespace
{
// Both ranges include their ends. A type from them reaches convertTextBox() when the shape has no
// WordArt text of its own, since processDrawingObject() looks for that text first.
bool isWordArt(int type)
{
    return (type >= FirstTextShape && type <= LastTextShape) || (type >= FirstWordArt && type <= LastWordArt);
}

/// The shape without master and defaults.
ShapeStyle ownStyle(const OfficeArtSpContainer &o)
{
    return ShapeStyle(nullptr, nullptr, &o);
}

/// What is cut off a picture of this size, as ODF gives it; empty when nothing is.
QString clip(const ShapeStyle &shape, const QSizeF &size)
{
    // The crops are shares of the picture's size: 0.25 from the left of a picture 200 pt wide cuts
    // off 50 pt.
    const double top = toDouble(shape.cropFromTop()) * size.height();
    const double right = toDouble(shape.cropFromRight()) * size.width();
    const double bottom = toDouble(shape.cropFromBottom()) * size.height();
    const double left = toDouble(shape.cropFromLeft()) * size.width();
    // A QSizeF that was not filled in is -1 by -1 and counts as empty, so a picture of unknown
    // size, such as one that is just linked, gets no clip.
    if (size.isEmpty() || (top == 0 && right == 0 && bottom == 0 && left == 0))
        return QString();
    return QStringLiteral("rect(%1, %2, %3, %4)").arg(formatPt(top), formatPt(right), formatPt(bottom), formatPt(left));
}

/// How text is turned that runs up or down, by degrees.
int textTurn(quint32 flow)
{
    // The index is the flow number: 1, 3 and 5 turn by 90, 2 turns by -90. Numbers past the table
    // count as level text.
    constexpr int turns[] = {0, 90, -90, 90, 0, 90};
    return flow < std::size(turns) ? turns[flow] : 0;
}
}

const char *writingModeOfTurned(const ShapeStyle &shape)
{
    // Adding 360 keeps the remainder from going negative when the text turns by -90. An unturned
    // box with flow 2 gives 270 and so "bt-lr"; a box turned by 90 with the same flow gives 0 and
    // so null. The flow comes from the given style alone; the client's textFlow() is not asked
    // here.
    const int turn = (rotationDegrees(toDouble(shape.rotation())) + textTurn(shape.txflTextFlow()) + 360) % 360;
    return turn == 90 ? "tb-rl" : (turn == 270 ? "bt-lr" : nullptr);
}

// The client is not owned: nothing here deletes it, so it must live as long as this object is
// used.
ODrawToOdf::ODrawToOdf(Client *client)
    : m_client(client)
{
}

// The order of the tests decides which element a shape becomes. WordArt text wins over any type,
// and a path of its own turns even a rectangle or an ellipse into a freeform. The test for a
// preset comes last because writeCustomShape() dereferences the preset that it finds. An unknown
// type is logged and leaves no element.
void ODrawToOdf::processDrawingObject(const OfficeArtSpContainer &o, Writer &out)
{
    if (!m_client) {
        qWarning() << "Warning: There's no Client!";
        return;
    }
    const quint16 type = o.shapeProp.rh.recInstance;
    // Set before anything is written, so that the client's callbacks can read it while they handle
    // this shape.
    m_client->shapeType = type;

    if (const QString wordArt = ownStyle(o).gtextUNICODE(); !wordArt.isEmpty())
        writeWordArt(o, wordArt, out);
    else if (type == Line)
        convertLine(o, out);
    else if (isConnector(type))
        convertConnector(o, out);
    else if (type == TextBox || isWordArt(type))
        convertTextBox(o, out);
    else if (type == HostControl && !ownStyle(o).pib() && hasText(o))
        convertTextBox(o, out); // the caption; a control without one, as the arrow of a filter, shows nothing
    else if (type == PictureFrame || type == HostControl)
        convertPictureFrame(o, out);
    else if (type == NotPrimitive || hasOwnPath(ownStyle(o)))
        writeCustomShape(o, out);
    else if (type == Rectangle)
        convertRectangle(o, out);
    else if (type == Ellipse && !hasText(o))
        convertEllipse(o, out); // which would not wrap a text
    else if (presetShape(type))
        writeCustomShape(o, out);
    else
        qDebug().noquote() << "Cannot handle shape 0x" + QString::number(type, 16);
}

// The place of a shape

QRectF ODrawToOdf::shapeRect(const OfficeArtSpContainer &o)
{
    // The shape's own anchors come first: that of a child in a group, then that of the client. The
    // client's fallback is asked when the shape claims an anchor but carries neither. Without any
    // of them the rectangle is empty, at the origin.
    if (o.childAnchor) {
        const OfficeArtChildAnchor &anchor = *o.childAnchor;
        return QRectF(QPointF(anchor.xLeft, anchor.yTop), QPointF(anchor.xRight, anchor.yBottom));
    }
    if (o.clientAnchor && m_client)
        return m_client->getRect(*o.clientAnchor);
    if (o.shapeProp.fHaveAnchor && m_client)
        return m_client->getFallbackRect();
    return QRectF(0, 0, 0, 0);
}

// For such a box placementOf() leaves out turn and mirroring, and convertTextBox() keeps the
// stored height. The direction of the lines has to show the turn instead, so this must agree with
// writingModeOfTurned().
bool ODrawToOdf::isUprightThoughTurned(const OfficeArtSpContainer &o) const
{
    return o.shapeProp.rh.recInstance == TextBox && m_client->framesTurnText() && writingModeOfTurned(ownStyle(o));
}

/// The box turns with its text.
int ODrawToOdf::textTurn(const OfficeArtSpContainer &o) const
{
    const int type = o.shapeProp.rh.recInstance;
    if (!o.clientTextbox || (type != TextBox && type != Rectangle))
        return 0;
    // The property is looked up directly, not through ShapeStyle, to tell a flow that isn't set
    // from one that is set to 0. An explicit 0 keeps the text level even where the client's
    // default would turn it.
    const auto own = findProperty<TxflTextFlow>(o);
    // The leading colons are needed: without them the name would mean this method and not the
    // function that takes a flow number.
    return ::textTurn(own ? own->txflTextFlow : m_client->textFlow());
}

// Elements written here take their place from this method, so that frame, line ends and text agree
// on one rotation.
Placement ODrawToOdf::placementOf(const OfficeArtSpContainer &o, const Writer &out)
{
    if (isUprightThoughTurned(o))
        return out.place(shapeRect(o), 0, false, false);
    Placement place = out.place(shapeRect(o), toDouble(ownStyle(o).rotation()), o.shapeProp.fFlipH, o.shapeProp.fFlipV);
    // The turn of the text is added to that of the shape: a box turned by 30 with flow 2 ends at
    // -60. The frame is refitted for the same turn, so both must change together. The sum may
    // leave the range from 0 to 360, which writePosition() allows for.
    if (const int turn = textTurn(o)) {
        place.frame = rotatedFrameRect(turn, place.frame);
        place.rotation += turn;
    }
    return place;
}

void ODrawToOdf::writeFrameGeometry(const OfficeArtSpContainer &o, Writer &out)
{
    writeFrameGeometry(placementOf(o, out), out);
}

// Height and width are those of the frame before it is turned, as the transform from
// writePosition() does the turning.
void ODrawToOdf::writeFrameGeometry(const Placement &place, Writer &out)
{
    writePosition(place, out);
    out.xmlOut->addAttribute("svg:height", m_client->formatLength(place.frame.height()));
    out.xmlOut->addAttribute("svg:width", m_client->formatLength(place.frame.width()));
}

void ODrawToOdf::writePosition(const Placement &place, Writer &out)
{
    const QRectF &frame = place.frame;
    VyXmlWriter &xml = *out.xmlOut;

    xml.addAttribute("draw:layer", "layout");
    // Full turns such as 360 or -360 count as unturned and get a plain position. Otherwise the
    // frame's middle is moved to the origin, turned there and moved to its place: 40 by 20 at
    // (100, 50), turned by 90, gives translate(-20 -10), rotate(-1.5708), translate(120 60), with
    // the client's units. Mirroring is not written here; the callers see to it.
    if (std::fmod(place.rotation, 360) == 0) {
        xml.addAttribute("svg:x", m_client->formatLength(frame.x()));
        xml.addAttribute("svg:y", m_client->formatLength(frame.y()));
    } else {
        // Turned about its centre. ODF's angles count the other way round.
        xml.addAttribute("draw:transform",
                         QStringLiteral("translate(%1 %2) rotate(%3) translate(%4 %5)")
                             .arg(m_client->formatLength(-frame.width() / 2), m_client->formatLength(-frame.height() / 2),
                                  QString::number(-qDegreesToRadians(place.rotation)),
                                  m_client->formatLength(frame.center().x()), m_client->formatLength(frame.center().y())));
    }
}

// What all elements begin with

void ODrawToOdf::hideIfHidden(const OfficeArtSpContainer &o, VyXmlWriter &xml)
{
    if (ownStyle(o).fHidden())
        xml.addAttribute("draw:display", "none");
}

// Call it right after the element is started: it adds attributes, which have to come before any
// child or text.
void ODrawToOdf::writeFrameStyle(const OfficeArtSpContainer &o, Writer &out, const QString &clip)
{
    applyGraphicStyle(o, out, clip);
    writeFrameGeometry(o, out);
}

// Tells whether there is a source of text, not whether that text has any letters. The client must
// exist.
bool ODrawToOdf::hasText(const OfficeArtSpContainer &o)
{
    return o.clientTextbox || (o.clientData && m_client->onlyClientData(*o.clientData));
}

void ODrawToOdf::processText(const OfficeArtSpContainer &o, Writer &out)
{
    if (!m_client) {
        qWarning() << "Warning: There's no Client!";
        return;
    }
    // Client data wins even when there is a text box too; the box is then passed along and may be
    // null. In the other case it is the client data that may be null. With neither, nothing is
    // written.
    if (o.clientData && m_client->onlyClientData(*o.clientData))
        m_client->writeClientDataText(o.clientTextbox.data(), *o.clientData, out);
    else if (o.clientTextbox)
        m_client->processClientTextBox(*o.clientTextbox, o.clientData.data(), out);
}

// Frames

void ODrawToOdf::convertTextBox(const OfficeArtSpContainer &o, Writer &out)
{
    constexpr quint32 doNotWrap = 2;
    // Three cases follow. A box that doesn't fit its text keeps its stored size. One that fits it
    // gets a minimum height of 0, but keeps the stored height as well unless the client can do
    // without. The width is dropped just when the client allows it and the text doesn't wrap,
    // because wrapped lines need a width to break at.
    const bool fitsHeight = ownStyle(o).fFitShapeToText() && !isUprightThoughTurned(o), isFree = fitsHeight && m_client->sizesByText();
    const bool fitsWidth = isFree && ownStyle(o).wrapText() == doNotWrap;
    const Placement place = placementOf(o, out);
    VyXmlWriter &xml = *out.xmlOut;
    xml.startElement("draw:frame");
    // The style and the position are written separately, not through writeFrameStyle(), because
    // that would write both sizes in any case.
    applyGraphicStyle(o, out);
    writePosition(place, out);
    if (!isFree) // readers take the stored size before that of the text
        xml.addAttribute("svg:height", m_client->formatLength(place.frame.height()));
    if (!fitsWidth)
        xml.addAttribute("svg:width", m_client->formatLength(place.frame.width()));
    xml.startElement("draw:text-box");
    if (fitsHeight)
        xml.addAttribute("fo:min-height", m_client->formatLength(0));
    if (fitsWidth)
        xml.addAttribute("fo:min-width", m_client->formatLength(0));
    processText(o, out);
    xml.endElement();
    xml.endElement();
}

/// What a frame shows; with an object the picture is what stands for it.
void ODrawToOdf::writePicture(const QString &picture, const QString &object, VyXmlWriter &xml)
{
    const auto writeLink = [&xml](const char *element, const QString &path) {
        if (path.isEmpty())
            return;
        xml.startElement(element);
        xml.addAttribute("xlink:href", path);
        xml.addAttribute("xlink:type", "simple");
        xml.addAttribute("xlink:show", "embed");
        xml.addAttribute("xlink:actuate", "onLoad");
        xml.endElement();
    };
    // The object has to come before the picture: a reader shows the first child of the frame that
    // it can handle and takes the next as its substitute.
    writeLink("draw:object-ole", object);
    writeLink("draw:image", picture);
}

void ODrawToOdf::convertPictureFrame(const OfficeArtSpContainer &o, Writer &out)
{
    const quint32 pib = ownStyle(o).pib();
    const QString linkedFile = ownStyle(o).linkedFile();
    // Leaves before the frame is started, so a control or picture with nothing to show puts no
    // empty element into the document.
    if (!pib && linkedFile.isEmpty())
        return;
    QSizeF size;
    // This call also fills in the size, which the clip needs below, so it is made even if the
    // picture with holes then replaces the path.
    QString url = pib ? m_client->pictureStorePath(pib, &size) : QString();
    if (const QString withHoles = pib ? storeWithHoles(ownStyle(o)) : QString(); !withHoles.isEmpty())
        url = withHoles;
    // The linked file is the last resort, for a shape without an embedded picture or one whose
    // picture could not be stored.
    if (url.isEmpty())
        url = VyOdf::linkToFile(linkedFile);
    VyXmlWriter &xml = *out.xmlOut;
    xml.startElement("draw:frame");
    writeFrameStyle(o, out, clip(ownStyle(o), size));
    writePicture(url, m_client->objectPath(ownStyle(o).pictureId()), xml);
    if (const QString description = ownStyle(o).wzDescription(); !description.isEmpty()) {
        xml.startElement("svg:desc");
        xml.addTextNode(description);
        xml.endElement();
    }
    xml.endElement();
}

// Drawn shapes

void ODrawToOdf::convertRectangle(const OfficeArtSpContainer &o, Writer &out)
{
    // The client's word comes first: a rectangle that it takes for a text box becomes one even if
    // it has a picture.
    if (o.clientData && m_client->rectangleIsTextBox(*o.clientData))
        convertTextBox(o, out);
    else if (ownStyle(o).pib())
        convertPictureFrame(o, out);
    else
        writeCustomShape(o, out);
}

void ODrawToOdf::convertEllipse(const OfficeArtSpContainer &o, Writer &out)
{
    out.xmlOut->startElement("draw:ellipse");
    writeFrameStyle(o, out);
    processText(o, out);
    out.xmlOut->endElement();
}

void ODrawToOdf::writeCustomShape(const OfficeArtSpContainer &o, Writer &out)
{
    const Placement place = placementOf(o, out);
    const ShapeStyle shape = ownStyle(o);
    VyXmlWriter &xml = *out.xmlOut;
    xml.startElement("draw:custom-shape");
    applyGraphicStyle(o, out);
    // Readers of ODF, too, turn such a shape before they mirror it.
    Placement turned = place;
    // Mirroring along one axis reverses the sense of a turn, so 30 becomes -30. Mirroring along
    // both equals a half turn and keeps the sense, so the angle stays.
    if (place.flipH != place.flipV)
        turned.rotation = -place.rotation;
    writeFrameGeometry(turned, out);
    processText(o, out);

    xml.startElement("draw:enhanced-geometry");
    const bool textStaysLevel = !shape.fRotateText() && textTurn(o) == 0;
    // The text takes the angle with the sign it has here, while writePosition() negates it for the
    // shape. The two cancel out and the text stays level. Text that is turned by its flow is left
    // out, as it has to turn with the box.
    if (turned.rotation != 0 && hasText(o) && textStaysLevel)
        xml.addAttribute("draw:text-rotate-angle", QString::number(turned.rotation));
    // The geometry gets the original placement, with its flips and its unchanged angle; the
    // negated angle serves the frame and the text alone. The preset must exist for the type:
    // processDrawingObject() checks that, except for rectangles, which come through
    // convertRectangle().
    if (shape.shapeType() == NotPrimitive || hasOwnPath(shape))
        writeFreeformGeometry(shape, place, xml);
    else
        writePresetGeometry(*presetShape(shape.shapeType()), o, place, xml);
    xml.endElement();
    xml.endElement();
}

/// Text that fills its shape as large as it can; the fill is that of the letters.
void ODrawToOdf::writeWordArt(const OfficeArtSpContainer &o, const QString &text, Writer &out)
{
    VyXmlWriter &xml = *out.xmlOut;
    xml.startElement("draw:custom-shape");
    writeFrameStyle(o, out);
    VyGenStyle letters(VyGenStyle::TextAutoStyle, "text");
    // An automatic style can be found just within its own file, so it has to go into styles.xml
    // when the shape is written there.
    letters.setAutoStyleInStylesDotXml(out.toStylesXml);
    if (const QString font = ownStyle(o).gtextFont(); !font.isEmpty())
        letters.addProperty("fo:font-family", font);
    const QString look = out.stylesOut->insert(letters, "T");
    // The pair comes first in the pattern so that it counts as one break: "A\r\nB" gives two
    // paragraphs, not three with an empty one between. Empty lines in the text stay as empty
    // paragraphs.
    for (const QString &line : text.split(QRegularExpression(QStringLiteral("\r\n|[\r\n\v]")))) {
        xml.startElement("text:p");
        xml.startElement("text:span");
        xml.addAttribute("text:style-name", look);
        xml.addTextNode(line);
        xml.endElement();
        xml.endElement();
    }
    xml.startElement("draw:enhanced-geometry");
    xml.addAttribute("svg:viewBox", "0 0 21600 21600");
    xml.addAttribute("draw:type", "fontwork-plain-text");
    xml.addAttribute("draw:text-path", "true");
    // Two open lines, the top and the bottom edge of the view box, between which the letters are
    // stretched.
    xml.addAttribute("draw:enhanced-path", "M 0 0 L 21600 0 N M 0 21600 L 21600 21600 N");
    xml.endElement();
    xml.endElement();
}

// Lines and connectors run between two corners of their frame.

namespace
{
/// Mirrors and turns what lies in the frame.
QTransform toPage(const Placement &place)
{
    // QTransform applies the last call first: the centre moves to the origin, then the shape is
    // mirrored, then turned, then moved back. Turning before mirroring would lean a shape with a
    // single flip the wrong way.
    const QPointF center = place.frame.center();
    return QTransform().translate(center.x(), center.y()).rotate(place.rotation).scale(place.flipH ? -1 : 1, place.flipV ? -1 : 1).translate(-center.x(), -center.y());
}

// The flips choose the diagonal and the direction: a frame of 100 by 50 at the origin, mirrored
// horizontally, gives a line from (100, 0) to (0, 50).
QLineF lineOf(const Placement &place)
{
    return toPage(place).map(QLineF(place.frame.topLeft(), place.frame.bottomRight()));
}

/// The way of a connector with one to four bends, in shares of its frame. `bends` are where the lines between the outer ones lie.
QPolygonF elbow(int lines, const double (&bends)[3])
{
    QPolygonF way;
    way << QPointF(0, 0);
    for (int line = 0; line < lines; ++line) {
        const bool isLevel = line % 2 == 0;
        // The last two lines end at the far sides, so the way finishes at (1, 1). Three lines with
        // a first bend of 0.5 pass (0, 0), (0.5, 0), (0.5, 1) and (1, 1). Five lines use all three
        // bends; more would read past the array.
        const double end = line < lines - 2 ? bends[line] : 1;
        way << (isLevel ? QPointF(end, way.last().y()) : QPointF(way.last().x(), end));
    }
    return way;
}

/// On the page, where the connector turns its corners.
QPolygonF bentWay(const OfficeArtSpContainer &o, const Placement &place)
{
    constexpr double whole = 21600; // of the frame
    const QRectF &frame = place.frame;
    const bool isFlat = qMin(frame.width(), frame.height()) * 100 < qMax(frame.width(), frame.height()); // bends would stand out of it
    // A bend that isn't set, or lies in a flat frame, falls in the middle. The value is read as
    // signed, so a bend may lie outside the frame: 10800 gives 0.5 and -5400 gives -0.25.
    const auto bend = [&](const auto &adjustment, auto value) { return adjustment && !isFlat ? qint32((*adjustment).*value) / whole : 0.5; };
    const double bends[] = {bend(findProperty<AdjustValue>(o), &AdjustValue::adjustValue), bend(findProperty<Adjust2Value>(o), &Adjust2Value::adjust2Value),
                            bend(findProperty<Adjust3Value>(o), &Adjust3Value::adjust3Value)};
    const int type = o.shapeProp.rh.recInstance, first = type >= FirstCurvedConnector ? FirstCurvedConnector : FirstBentConnector;
    // A product of QTransforms works from left to right: the shares are scaled to the frame's
    // size, moved to its corner, then mirrored and turned. The first type of either family has two
    // lines, and each following one has one more.
    return (QTransform().scale(frame.width(), frame.height()) * QTransform::fromTranslate(frame.x(), frame.y()) * toPage(place)).map(elbow(type - first + 2, bends));
}

/// The same way with its corners rounded. It bends into each line halfway between two corners.
QPainterPath rounded(const QPolygonF &way)
{
    const auto middle = [](const QPointF &a, const QPointF &b) { return (a + b) / 2; };
    const int last = way.size() - 1;
    QPainterPath path(way.first());
    // Makes one curve for each inner corner. The way needs at least three points, which elbow()
    // gives for two lines or more.
    for (int i = 1; i < last; ++i) {
        const QPointF from = path.currentPosition(), corner = way[i], to = i + 1 == last ? way.last() : middle(corner, way[i + 1]);
        // A single corner has no neighbour to share a midpoint with, so its curve runs from end to
        // end, with its control points halfway to the corner on both sides.
        if (last == 2)
            path.cubicTo(middle(from, corner), middle(corner, to), to);
        else if (i == 1)
            path.cubicTo(corner, to, to);
        else
            path.cubicTo(from, corner, to);
    }
    return path;
}
}

void ODrawToOdf::convertLine(const OfficeArtSpContainer &o, Writer &out)
{
    out.xmlOut->startElement("draw:line");
    applyGraphicStyle(o, out);
    // The end points already contain turn and mirroring, so the element gets no transform.
    writeLine(lineOf(placementOf(o, out)), out);
    processText(o, out);
    out.xmlOut->endElement();
}

void ODrawToOdf::convertConnector(const OfficeArtSpContainer &o, Writer &out)
{
    if (o.shapeProp.rh.recInstance != StraightConnector)
        return convertBentConnector(o, out);
    const QLineF line = lineOf(placementOf(o, out));
    // Normalized because a flip or a turn can put the end to the left of the start or above it,
    // which would give a negative width or height.
    const QRectF box = QRectF(line.p1(), line.p2()).normalized();
    const auto whole = [](double number) { return QString::number(number, 'f', 0); };
    VyXmlWriter &xml = *out.xmlOut;

    xml.startElement("draw:connector");
    applyGraphicStyle(o, out);
    xml.addAttribute("draw:type", "line");
    writeLine(line, out);
    xml.addAttribute("svg:viewBox", QStringLiteral("%1 %2 %3 %4").arg(whole(box.x()), whole(box.y()), whole(box.width()), whole(box.height())));
    processText(o, out);
    xml.endElement();
}

/// Readers choose the way of a connector themselves: only as a line with corners or curves it keeps its own.
void ODrawToOdf::convertBentConnector(const OfficeArtSpContainer &o, Writer &out)
{
    constexpr int fineness = 10000;
    const bool isCurved = o.shapeProp.rh.recInstance >= FirstCurvedConnector;
    const QPolygonF way = bentWay(o, placementOf(o, out));
    const QPainterPath curve = isCurved ? rounded(way) : QPainterPath();
    // The curve gets its own bounds because it cuts the corners and may not reach as far as the
    // way does.
    const QRectF box = isCurved ? curve.boundingRect() : way.boundingRect();
    // The longer side becomes 10000 units, so that rounding to whole numbers costs little: a box
    // of 200 by 50 has the scale 50 and the view box 0 0 10000 2500. The lower limit prevents a
    // division by zero when all points coincide.
    const double scale = fineness / qMax(1e-9, qMax(box.width(), box.height()));
    const auto inBox = [&](const QPointF &point) {
        return QStringLiteral("%1,%2").arg(qRound((point.x() - box.x()) * scale)).arg(qRound((point.y() - box.y()) * scale));
    };
    QStringList points;
    for (const QPointF &point : way)
        points << inBox(point);
    QStringList curves; // the first point, then three for each curve
    // QPainterPath keeps a cubic curve as three elements after the starting point, so elements 1,
    // 4, 7 and so on begin a curve and get the "C". For a connector with corners the path is empty
    // and the loop does nothing.
    for (int i = 0; i < curve.elementCount(); ++i)
        curves << (i == 0 ? "M" : (i % 3 == 1 ? "C" : "")) + inBox(curve.elementAt(i));

    VyXmlWriter &xml = *out.xmlOut;
    xml.startElement(isCurved ? "draw:path" : "draw:polyline");
    applyGraphicStyle(o, out);
    xml.addAttribute("draw:layer", "layout");
    // The position is that of the points as they lie on the page, already turned and mirrored, so
    // a transform here would turn them twice.
    xml.addAttribute("svg:x", m_client->formatLength(box.x()));
    xml.addAttribute("svg:y", m_client->formatLength(box.y()));
    xml.addAttribute("svg:width", m_client->formatLength(box.width()));
    xml.addAttribute("svg:height", m_client->formatLength(box.height()));
    xml.addAttribute("svg:viewBox", QStringLiteral("0 0 %1 %2").arg(qRound(box.width() * scale)).arg(qRound(box.height() * scale)));
    if (isCurved)
        xml.addAttribute("svg:d", curves.join(' '));
    else
        xml.addAttribute("draw:points", points.join(' '));
    processText(o, out);
    xml.endElement();
}

// Expects ends in page coordinates, as lineOf() gives them, and an element that is still open for
// attributes.
void ODrawToOdf::writeLine(const QLineF &line, Writer &out)
{
    VyXmlWriter &xml = *out.xmlOut;
    xml.addAttribute("draw:layer", "layout");
    xml.addAttribute("svg:x1", m_client->formatLength(line.x1()));
    xml.addAttribute("svg:y1", m_client->formatLength(line.y1()));
    xml.addAttribute("svg:x2", m_client->formatLength(line.x2()));
    xml.addAttribute("svg:y2", m_client->formatLength(line.y2()));
}
