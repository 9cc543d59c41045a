// SPDX-License-Identifier: LGPL-2.0-or-later
#include "MarkupPainter.h"

#include "DimensionLine.h"
#include "Dom.h"
#include "DrawingGeometry.h"
#include "MarkupLabel.h"
#include "MarkupOutline.h"
#include "MarkupStyle.h"
#include "MarkupText.h"
#include "PageMarkup.h"

#include <KLocalizedString>
#include <QPainter>
#include <QXmlStreamReader>
#include <VyOdfGraphicStyles.h>
#include <VyUnit.h>

#include <cmath>
#include <QtMath>

namespace
{
// At four bytes a pixel, this keeps a tile's image to 64 million bytes. A larger tile is painted
// coarser and stretched to its size.
constexpr int mostPixels = 4000; // of one tile, along each side

/// "30deg"; older files have tenths of a degree.
qreal degrees(const QString &angle)
{
    // "30deg" and "300" both give 30. Text that is no number gives 0.
    return angle.endsWith("deg") ? angle.chopped(3).toDouble() : angle.toDouble() / 10;
}

qreal portion(const QString &percent)
{
    // Anything without a percent sign counts as opaque, so a property that is left out hides
    // nothing. "150%" is held to 1 and "-5%" to 0.
    return percent.endsWith('%') ? qBound(0.0, percent.chopped(1).toDouble() / 100, 1.0) : 1;
}

/// `shades` says where the colours lie.
QBrush gradientBrush(const QDomElement &shades, const QColor &start, const QColor &end, const QRectF &rect)
{
    const QString style = Dom::attribute(shades, "draw:style");
    if (style != "linear" && style != "axial") { // from the edges to the middle
        // Half the diagonal as the radius puts the start colour right at the corners: a box of 20
        // × 20 has a radius of about 14.1.
        QRadialGradient gradient(rect.center(), std::hypot(rect.width(), rect.height()) / 2);
        gradient.setColorAt(0, end);
        gradient.setColorAt(1, start);
        return gradient;
    }
    const qreal angle = qDegreesToRadians(degrees(Dom::attribute(shades, "draw:angle")));
    // Half of what the box measures along the gradient's direction, so that the two end colours
    // touch its outermost corners. At 0 degrees this is half the height and the start lies at the
    // top; at 90 degrees it is half the width and the start lies on the left.
    const qreal reach = (std::abs(rect.width() * std::sin(angle)) + std::abs(rect.height() * std::cos(angle))) / 2;
    const QPointF towardsStart(-reach * std::sin(angle), -reach * std::cos(angle));
    QLinearGradient gradient(rect.center() + towardsStart, rect.center() - towardsStart);
    gradient.setInterpolationMode(QGradient::ComponentInterpolation); // what can't be seen at one end has its colour in the middle
    // An axial gradient has its end colour at both edges, and its start colour comes into the
    // middle below.
    gradient.setColorAt(0, style == "axial" ? end : start);
    gradient.setColorAt(1, end);
    if (style == "axial")
        gradient.setColorAt(0.5, start);
    return gradient;
}

/// What lies behind the letters.
QColor groundOf(const QBrush &filling, const QColor &paper)
{
    QVector<QColor> colours;
    // A gradient counts as the mean of its first and last colour, a plain brush as its one colour.
    // With no brush the list stays empty and the paper itself is the answer.
    if (filling.gradient()) {
        const QGradientStops stops = filling.gradient()->stops();
        colours = {stops.first().second, stops.last().second};
    } else if (filling.style() != Qt::NoBrush) {
        colours = {filling.color()};
    }
    // Each colour is laid over the paper by its own opacity before the mean is taken. Black fading
    // to nothing on white paper gives (0 + 1) / 2 = 0.5 for each part. With an empty list this
    // would divide by zero, so the return below asks about that first.
    const auto mean = [&](qreal (QColor::*part)() const) {
        qreal sum = 0;
        for (const QColor &colour : qAsConst(colours))
            sum += (paper.*part)() * (1 - colour.alphaF()) + (colour.*part)() * colour.alphaF();
        return sum / colours.size();
    };
    return colours.isEmpty() ? paper : QColor::fromRgbF(mean(&QColor::redF), mean(&QColor::greenF), mean(&QColor::blueF));
}

/// In widths of the line.
QVector<qreal> dashes(const QDomElement &style, qreal width)
{
    // QPen counts dashes in widths of the line, so "200%" gives 2, and so does 6pt on a line of
    // 3pt. A length that is missing, zero or negative gives way to `otherwise`. `width` must not
    // be 0; pen() passes at least 1.
    const auto length = [&](const char *name, qreal otherwise) {
        const QString text = Dom::attribute(style, name);
        const qreal widths = text.endsWith('%') ? text.chopped(1).toDouble() / 100 : VyUnit::parseValue(text) / width;
        return widths > 0 ? widths : otherwise;
    };
    // The counts come from the document, and a huge one would make the pattern grow without end.
    constexpr int mostDots = 20;
    const qreal gap = length("draw:distance", 1);
    QVector<qreal> pattern;
    // Each dot brings its gap along, which keeps the number of entries even, as QPen needs. One
    // dot of 300% and two of 100% with gaps of 100% give 3 1 1 1 1 1. A missing count is 0 and
    // adds nothing.
    for (const auto &[count, size] : {std::pair("draw:dots1", "draw:dots1-length"), std::pair("draw:dots2", "draw:dots2-length")}) {
        for (int dot = 0; dot < qMin(Dom::attribute(style, count).toInt(), mostDots); ++dot)
            pattern << length(size, 1) << gap;
    }
    return pattern.isEmpty() ? QVector<qreal>{3, 1} : pattern;
}

/// At least as wide as a dot of the device: smoothing would leave little of the colour of a thinner line.
QPen withWidthFor(const QPainter &painter, QPen pen)
{
    // The root of the determinant is the mean scale, and turning the painter does not change it:
    // at a zoom of 2 the determinant is 4 and the result is 2. A line of 0.5 is then just wide
    // enough to stay as it is.
    const qreal dotsPerPoint = std::sqrt(std::abs(painter.combinedTransform().determinant()));
    if (pen.style() == Qt::NoPen || pen.widthF() * dotsPerPoint >= 1)
        return pen;
    // A pen of width 0 is one dot wide at any zoom, and its dashes are measured in dots too. For
    // lines of up to a point, pen() had the pattern made in points, so at two dots per point a
    // dash of 3 becomes 6.
    if (pen.style() == Qt::CustomDashLine) { // now they count in dots
        QVector<qreal> pattern = pen.dashPattern();
        for (qreal &length : pattern)
            length *= dotsPerPoint;
        pen.setDashPattern(pattern);
    }
    // paintShape() recognises such a hairline by this width of 0.
    pen.setWidth(0);
    return pen;
}

/// Whether all of it is level or upright, on the device as well.
bool isStraight(const QPainter &painter, const QPainterPath &path)
{
    // Looked at after the transformation, since a level line may be slanting once the drawing is
    // turned. A quarter turn leaves it straight.
    const QPainterPath seen = painter.combinedTransform().map(path);
    for (int i = 1; i < seen.elementCount(); ++i) {
        // The jump from one subpath to the next counts as a way as well. If it is slanting the
        // answer is false, and the path merely stays smoothed.
        const QPointF way = QPointF(seen.elementAt(i)) - QPointF(seen.elementAt(i - 1));
        if (seen.elementAt(i).isCurveTo() || (std::abs(way.x()) > 0.01 && std::abs(way.y()) > 0.01))
            return false;
    }
    return true;
}

/// Where a line ends that has an arrow head: inside it, or its blunt end stands out at the tip.
QPointF endInside(const QPainterPath &head, const QPointF &tip, const QPointF &from)
{
    // Without a head there is nothing to hide the end in, and two equal points have no direction
    // from which to make a unit vector.
    if (head.isEmpty() || tip == from)
        return tip;
    const QPointF towardsLine = QLineF(tip, from).unitVector().p2() - tip;
    qreal length = 0;
    // The head's length is how far its farthest point lies from the tip, measured along the line.
    // A head of 6 moves the end of a line of 20 back by 3. A line of 2 under the same head moves
    // back by 2, no farther than `from`.
    for (int i = 0; i < head.elementCount(); ++i)
        length = qMax(length, QPointF::dotProduct(head.elementAt(i) - tip, towardsLine));
    return tip + towardsLine * qMin(length / 2, QLineF(tip, from).length());
}

/// How far connectors lead round their ends, and callouts point out of their box.
qreal detour(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles)
{
    // Drawings that are given by their end points are measured from the box of these points.
    const QRectF box = Dom::hasAttribute(drawing, "svg:x1") ? DrawingGeometry::box(drawing) : rect;
    const QRectF way = DimensionLine::isOne(drawing) ? DimensionLine(drawing, styles).guides().boundingRect() : MarkupOutline::path(drawing, rect).boundingRect();
    // The largest of the four sides counts. It is negative if the path keeps clear of the box's
    // edge on every side.
    return qMax(qMax(box.left() - way.left(), way.right() - box.right()), qMax(box.top() - way.top(), way.bottom() - box.bottom()));
}

// Keeps the first match and lets later ones pass. Without a match the result is a null element,
// whose attributes and text read as empty, so callers may ask it without a check.
QDomElement firstCalled(const QDomElement &element, const QString &name)
{
    QDomElement found;
    Dom::forEachElement(element, [&](const QDomElement &candidate) {
        if (found.isNull() && Dom::name(candidate) == name)
            found = candidate;
    });
    return found;
}

/// Why a chart can't be seen; empty for the kinds that are painted where there is a sheet.
QString kindNotShown(const QStringRef &chartClass)
{
    // Only the end is compared, as the value has a prefix: "chart:radar" and "chart:filled-radar"
    // both match.
    if (chartClass.endsWith(QLatin1String("radar")))
        return i18n("Net charts are not shown here.");
    if (chartClass.endsWith(QLatin1String("surface")))
        return i18n("Surface charts are not shown here.");
    return QString();
}

/// Its title, and what else there is to say in its place.
QString labelOfChart(const QByteArray &content)
{
    QStringList lines;
    QXmlStreamReader reader(content);
    // Broken markup ends the loop too, since the reader is at its end after an error. Lines
    // gathered until then are kept, and empty content gives an empty label.
    while (!reader.atEnd()) {
        if (reader.readNext() != QXmlStreamReader::StartElement || reader.namespaceUri() != VyXmlNS::chart)
            continue;
        if (reader.name() == "chart")
            lines.append(kindNotShown(reader.attributes().value(VyXmlNS::chart, "class")));
        if (reader.name() == "title") {
            // The title's text is in paragraphs inside it, hence the child elements. It goes
            // before the reason that the enclosing chart element has already added. The walk stops
            // here because axes may have titles of their own.
            lines.prepend(reader.readElementText(QXmlStreamReader::IncludeChildElements).simplified());
            break;
        }
    }
    // Kinds that can be shown, and blank titles, have left empty lines behind.
    lines.removeAll(QString());
    return lines.join('\n');
}
}

// `parts` must not be null, and `paintObject` must be callable: paint() calls it for every object
// it meets, without a check.
MarkupPainter::MarkupPainter(const std::shared_ptr<KeptParts> &parts, const PaintObject &paintObject)
    : m_parts(parts)
    , m_paintObject(paintObject)
{
}

// A page has its background painted, a group is taken apart by calling this again, and any other
// drawing is shown by the first way that works: its linked document, a readable picture, a label,
// a dimension line or a shape.
void MarkupPainter::paint(QPainter &painter, const QDomElement &drawing, const QRectF &box, int pageNumber)
{
    if (PageMarkup::isPage(drawing))
        return paintBackground(painter, drawing, box);
    // Asked before groups are opened, so that an invisible one hides its members too.
    if (MarkupOutline::isInvisible(drawing))
        return;
    if (MarkupOutline::isGroup(drawing)) {
        // Members are painted in document order, later ones on top. Titles, descriptions and the
        // like belong to other namespaces and are passed over.
        for (QDomElement child = drawing.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
            if (child.namespaceURI() == VyXmlNS::draw)
                paint(painter, child, box, pageNumber);
        }
        return;
    }

    painter.save();
    // Added to the transformation that the painter has. `rect` is in the coordinates before it,
    // and so is what the methods below get.
    painter.setTransform(MarkupOutline::transformation(drawing), true);
    const QRectF rect = MarkupOutline::rect(drawing, box);
    const QDomElement object = firstCalled(drawing, "draw:object");
    const QString link = Dom::attribute(object, "xlink:href");
    // If the linked document can't be painted, the drawing is shown by the other means, as if it
    // had no object.
    if (object.isNull() || !m_paintObject(painter, link, rect)) {
        if (const MarkupPicture *picture = firstPicture(drawing))
            paintPicture(painter, drawing, *picture, rect);
        else if (Dom::name(drawing) == "draw:frame" && !MarkupText::isPossible(drawing))
            paintLabel(painter, drawing, link, rect);
        else if (DimensionLine::isOne(drawing))
            paintDimension(painter, drawing, pageNumber);
        else
            paintShape(painter, drawing, rect, pageNumber);
    }
    // Also takes back the pens and brushes set on the way, and the shift to the text's place that
    // paintDimension() leaves behind.
    painter.restore();
}

void MarkupPainter::paintPicture(QPainter &painter, const QDomElement &frame, const MarkupPicture &picture, const QRectF &rect) const
{
    const MarkupStyle styles(*m_parts);
    const PictureLook look = PictureLook::read(styles.ownGraphic(frame, "fo:clip"), styles.ownGraphic(frame, "style:mirror"), styles.ownGraphic(frame, "draw:color-mode"));
    picture.paint(painter, rect, look);
    // A frame without a word about its stroke has no line. pen() would give it one, for it leaves
    // the line out only for "none", so the empty value is caught here.
    const QString stroke = styles.ownGraphic(frame, "draw:stroke");
    const bool isTable = !firstCalled(frame, "table:table").isNull(); // its cells have the lines
    if (isTable || stroke.isEmpty() || stroke == "none")
        return;
    painter.setPen(withWidthFor(painter, pen(frame, styles)));
    painter.setBrush(Qt::NoBrush);
    // The line runs along the middle of the edge, so half its width covers the picture: 6pt of a
    // line of 12pt. It therefore has to come after the picture.
    painter.drawRect(rect);
}

void MarkupPainter::paintBackground(QPainter &painter, const QDomElement &page, const QRectF &rect)
{
    const MarkupStyle styles(*m_parts);
    QPainterPath path;
    path.addRect(rect);
    // The bitmap and the brush below don't get in each other's way, as brush() gives none for this
    // kind of filling.
    if (styles.graphic(page, "draw:fill") == "bitmap")
        paintFilling(painter, page, path, styles);
    painter.fillPath(path, brush(page, rect, styles));
}

/// Frames offer the same content in several forms, the best one first.
const MarkupPicture *MarkupPainter::firstPicture(const QDomElement &drawing)
{
    // The pointer stays good while further pictures are loaded, because a std::map does not move
    // its entries. Another container for m_pictures might.
    const MarkupPicture *first = nullptr;
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        // Pictures that can't be read are passed over, so a later form takes their place. The
        // second call finds the picture that the first has stored.
        if (!first && Dom::name(element) == "draw:image" && !picture(element).isNull())
            first = &picture(element);
    });
    return first;
}

/// The picture that an element links to, or has inside.
const MarkupPicture &MarkupPainter::picture(const QDomElement &image)
{
    const QString link = Dom::attribute(image, "xlink:href");
    const QString inside = link.isEmpty() ? firstCalled(image, "office:binary-data").text() : QString();
    // Linked pictures are kept under their link, embedded ones under their whole encoded text.
    // Those that can't be read are kept as well and not tried again. Fill images come through here
    // too.
    auto picture = m_pictures.find(link + inside);
    if (picture == m_pictures.end()) {
        const QByteArray data = link.isEmpty() ? QByteArray::fromBase64(inside.toLatin1()) : m_parts->file(link);
        picture = m_pictures.emplace(link + inside, MarkupPicture(data)).first;
    }
    return picture->second;
}

/// Charts from some programs come without any picture of themselves, and so do films.
void MarkupPainter::paintLabel(QPainter &painter, const QDomElement &frame, const QString &link, const QRectF &rect)
{
    auto label = m_labels.find(link);
    // The chart's content is read once for each link; painting again finds the finished text.
    if (label == m_labels.end())
        label = m_labels.insert(link, labelOfChart(m_parts->fileIn(link, "content.xml")));
    painter.setPen(QPen(Qt::gray, 0));
    painter.drawRect(rect);
    MarkupLabel::paint(painter, label->isEmpty() ? Dom::attribute(frame, "draw:name") : *label, rect);
}

// The order matters: shadow, bitmap, parts with their lines, hatch and then text, each over the
// one before. `path` is the whole outline, for shadow, clipping and hatch, while the parts are
// painted singly.
void MarkupPainter::paintShape(QPainter &painter, const QDomElement &drawing, const QRectF &rect, int pageNumber)
{
    const MarkupStyle styles(*m_parts);
    const bool isWordArt = MarkupOutline::isWordArt(drawing);
    const QPainterPath path = isWordArt ? MarkupLabel::letters(drawing, rect, styles) : MarkupOutline::path(drawing, rect);
    const bool isOpen = MarkupOutline::isOpen(drawing);
    const QPen pen = this->pen(drawing, styles);
    if (!isOpen && styles.graphic(drawing, "draw:shadow") == "visible" && styles.graphic(drawing, "draw:fill") != "none")
        paintShadow(painter, drawing, path, styles);
    if (!isOpen && styles.graphic(drawing, "draw:fill") == "bitmap")
        paintFilling(painter, drawing, path, styles);
    const QBrush filling = isOpen ? QBrush(Qt::NoBrush) : brush(drawing, rect, styles);
    // Also true of bitmaps and of hatches without a ground, which have no brush. A line round a
    // filled shape keeps its colour; others have theirs checked against the paper.
    const bool isOnPaper = filling.style() == Qt::NoBrush;
    QPen line = withWidthFor(painter, pen);
    if (isOnPaper)
        line.setColor(VyOdfGraphicStyles::visibleColor(pen.color(), m_paper));
    // Remembered because hatch and text, which follow, need the smoothing back.
    const bool isSmooth = painter.testRenderHint(QPainter::Antialiasing);
    if (line.widthF() == 0 && isStraight(painter, path))
        painter.setRenderHint(QPainter::Antialiasing, false); // else it may fall between two rows of dots, and be grey in both
    painter.setPen(line);
    // Asked here because arrow heads are filled rather than stroked: paintLine() would paint them
    // even with a pen that draws nothing.
    if (isOpen && pen.style() != Qt::NoPen)
        paintLine(painter, drawing, path, styles);
    const auto parts = isOpen ? QVector<VyEnhancedPath::Part>() : (isWordArt ? QVector<VyEnhancedPath::Part>{{path}} : MarkupOutline::parts(drawing, rect));
    // Filled one by one, so that a part on top of another covers it. As a single path, the overlap
    // could come out as a hole.
    for (const VyEnhancedPath::Part &part : parts) {
        painter.setPen(part.isStroked ? line : QPen(Qt::NoPen));
        painter.setBrush(part.isFilled ? filling : QBrush(Qt::NoBrush));
        painter.drawPath(part.path);
    }
    painter.setRenderHint(QPainter::Antialiasing, isSmooth);
    // Comes after the parts, or a hatch with a solid ground would vanish under its colour.
    if (!isOpen && styles.graphic(drawing, "draw:fill") == "hatch")
        paintHatch(painter, m_parts->style({"hatch", styles.graphic(drawing, "draw:fill-hatch-name")}), path);
    // Word art is left out, as its letters have been painted as the shape itself.
    if (!isWordArt)
        MarkupLabel::paint(painter, drawing, MarkupOutline::textArea(drawing, rect), styles, {groundOf(filling, m_paper), isOnPaper}, pageNumber);
}

// Relies on paint() to save and restore the painter, whose transformation it changes for the text.
void MarkupPainter::paintDimension(QPainter &painter, const QDomElement &drawing, int pageNumber) const
{
    const MarkupStyle styles(*m_parts);
    const DimensionLine dimension(drawing, styles);
    QPen line = withWidthFor(painter, pen(drawing, styles));
    line.setColor(VyOdfGraphicStyles::visibleColor(line.color(), m_paper));
    painter.setPen(line);
    painter.setBrush(Qt::NoBrush);
    if (painter.pen().style() != Qt::NoPen) {
        painter.drawPath(dimension.guides());
        paintLine(painter, drawing, dimension.line(), styles);
    }
    const qreal height = MarkupLabel::height(drawing, styles);
    // From here on, the origin is the start of the text and x runs along the line. Text above the
    // line gets a box that ends at 0: with a height of 12, it reaches from -12 to 0.
    painter.setTransform(dimension.textPlace(), true);
    MarkupLabel::paint(painter, drawing, {0, dimension.isTextAbove() ? -height : 0, dimension.length(), height}, styles, {m_paper, true}, pageNumber);
}

void MarkupPainter::paintShadow(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles) const
{
    QColor colour(styles.graphic(drawing, "draw:shadow-color"));
    if (!colour.isValid())
        colour = Qt::gray;
    colour.setAlphaF(opacity(drawing, "draw:shadow-opacity", styles));
    // It falls to the same side however the drawing is turned.
    const QTransform upright = MarkupOutline::transformation(drawing).inverted();
    const QPointF offset(VyUnit::parseValue(styles.graphic(drawing, "draw:shadow-offset-x")), VyUnit::parseValue(styles.graphic(drawing, "draw:shadow-offset-y")));
    // The offset is turned back by the drawing's transformation, which the painter then applies
    // again. Turned by 90 degrees, an offset of (3, 0) becomes (0, -3) here and (3, 0) on the
    // page. Taking away the mapped origin removes any shift and leaves the direction.
    painter.fillPath(path.translated(upright.map(offset) - upright.map(QPointF())), colour);
}

/// The picture covers the shape once, or as often as it fits.
void MarkupPainter::paintFilling(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles)
{
    const MarkupPicture &filling = picture(m_parts->style({"fill-image", styles.graphic(drawing, "draw:fill-image-name")}));
    if (filling.isNull())
        return;
    const QRectF whole = path.boundingRect();
    QSizeF tile(VyUnit::parseValue(styles.graphic(drawing, "draw:fill-image-width")), VyUnit::parseValue(styles.graphic(drawing, "draw:fill-image-height")));
    // One missing or zero side is enough to fall back on the picture's own size.
    if (tile.isEmpty())
        tile = filling.size();
    painter.save();
    painter.setOpacity(painter.opacity() * opacity(drawing, "draw:opacity", styles));
    painter.setClipPath(path, Qt::IntersectClip);
    if (styles.graphic(drawing, "style:repeat") == "stretch" || tile.isEmpty()) {
        filling.paint(painter, whole);
    } else {
        // The tile is made in the device's own dots, to be sharp at any zoom: 10pt at a zoom of 2
        // give 20 pixels. The hypotenuses give the scale along each side even if the painter is
        // turned.
        const QTransform device = painter.deviceTransform();
        const QSizeF pixels(tile.width() * std::hypot(device.m11(), device.m12()), tile.height() * std::hypot(device.m21(), device.m22()));
        // At least one pixel each way, since an empty image can't be painted on and its size is
        // divided by below.
        QImage image(pixels.toSize().expandedTo({1, 1}).boundedTo({mostPixels, mostPixels}), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::transparent);
        QPainter imagePainter(&image);
        filling.paint(imagePainter, image.rect());
        imagePainter.end();
        QBrush tiles(image);
        // Puts the first tile into the upper left corner and scales from pixels back to the wanted
        // size, which also makes up for rounding and for the limit on pixels.
        tiles.setTransform(QTransform::fromTranslate(whole.x(), whole.y()).scale(tile.width() / image.width(), tile.height() / image.height()));
        painter.fillRect(whole, tiles);
    }
    painter.restore();
}

void MarkupPainter::paintHatch(QPainter &painter, const QDomElement &hatch, const QPainterPath &path) const
{
    const QRectF whole = path.boundingRect();
    // Half the diagonal: lines of this reach cover the box however they are turned about its
    // centre.
    const qreal reach = std::hypot(whole.width(), whole.height()) / 2;
    // Keeps it to about 2000 lines in one direction, however small the distance in the file. For
    // an empty path both values may be 0, and the loop below would not end.
    const qreal distance = qMax(VyUnit::parseValue(Dom::attribute(hatch, "draw:distance")), reach / 1000);
    if (distance <= 0)
        return;
    const QString style = Dom::attribute(hatch, "draw:style");
    const int directions = style == "triple" ? 3 : (style == "double" ? 2 : 1);
    painter.save();
    painter.setClipPath(path, Qt::IntersectClip);
    painter.setPen(QPen(QColor(Dom::attribute(hatch, "draw:color")), 0));
    painter.translate(whole.center());
    // The markup's angles run against the clock, QPainter's with it.
    painter.rotate(-degrees(Dom::attribute(hatch, "draw:rotation")));
    for (int direction = 0; direction < directions; ++direction) {
        for (qreal y = -reach; y < reach; y += distance)
            painter.drawLine(QPointF(-reach, y), QPointF(reach, y));
        // The second set stands upright on the first, and the third lies between them, at 90 + 45
        // = 135 degrees.
        painter.rotate(direction == 0 ? 90 : 45);
    }
    painter.restore();
}

qreal MarkupPainter::opacity(const QDomElement &drawing, const char *property, const MarkupStyle &styles) const
{
    return portion(styles.graphic(drawing, property));
}

// A stroke that isn't mentioned is drawn, black unless a colour is given. Without a width it is 0,
// which withWidthFor() leaves as a hairline.
QPen MarkupPainter::pen(const QDomElement &drawing, const MarkupStyle &styles) const
{
    if (styles.graphic(drawing, "draw:stroke") == "none")
        return Qt::NoPen;
    QColor colour(styles.graphic(drawing, "svg:stroke-color"));
    if (!colour.isValid())
        colour = Qt::black;
    colour.setAlphaF(opacity(drawing, "svg:stroke-opacity", styles));
    QPen pen(colour, VyUnit::parseValue(styles.graphic(drawing, "svg:stroke-width")));
    // QPen's own square caps would lengthen line and dashes by half a width at each end and eat
    // into the gaps.
    pen.setCapStyle(Qt::FlatCap);
    if (styles.graphic(drawing, "draw:stroke") == "dash")
        pen.setDashPattern(dashes(m_parts->style({"stroke-dash", styles.graphic(drawing, "draw:stroke-dash")}), qMax(pen.widthF(), 1.0)));
    return pen;
}

// A gradient comes first, then the fillings without a brush, then the plain colour, which a named
// opacity may turn into a gradient of its own. A gradient whose style has no start colour goes on
// to the plain colour.
QBrush MarkupPainter::brush(const QDomElement &drawing, const QRectF &rect, const MarkupStyle &styles) const
{
    const QString fill = styles.graphic(drawing, "draw:fill");
    QColor colour(styles.graphic(drawing, "draw:fill-color"));
    if (colour.isValid())
        colour.setAlphaF(opacity(drawing, "draw:opacity", styles));
    const QDomElement veil = m_parts->style({"opacity", styles.graphic(drawing, "draw:opacity-name")});
    const QDomElement shades = m_parts->style({"gradient", styles.graphic(drawing, "draw:fill-gradient-name")});
    if (fill == "gradient" && Dom::hasAttribute(shades, "draw:start-color")) {
        QColor start(Dom::attribute(shades, "draw:start-color")), end(Dom::attribute(shades, "draw:end-color"));
        // A named opacity has a value for each end and replaces the single one of the drawing.
        start.setAlphaF(veil.isNull() ? opacity(drawing, "draw:opacity", styles) : portion(Dom::attribute(veil, "draw:start")));
        end.setAlphaF(veil.isNull() ? opacity(drawing, "draw:opacity", styles) : portion(Dom::attribute(veil, "draw:end")));
        return gradientBrush(shades, start, end, rect);
    }
    // What is painted elsewhere, or not at all. A hatch keeps its colour as a ground only where
    // the style asks for that.
    const bool isHollow = fill == "none" || fill == "bitmap" || (fill == "hatch" && styles.graphic(drawing, "draw:fill-hatch-solid") != "true");
    if (isHollow || !colour.isValid())
        return Qt::NoBrush;
    if (veil.isNull())
        return colour;
    // The same colour at both ends, differing only in how much it lets through.
    QColor start = colour;
    QColor end = colour;
    start.setAlphaF(portion(Dom::attribute(veil, "draw:start")));
    end.setAlphaF(portion(Dom::attribute(veil, "draw:end")));
    return gradientBrush(veil, start, end, rect);
}

// The painter must have its pen already: the shaft is drawn with it, and the heads take its
// colour.
void MarkupPainter::paintLine(QPainter &painter, const QDomElement &drawing, const QPainterPath &path, const MarkupStyle &styles) const
{
    const int last = path.elementCount() - 1;
    // A single point has no direction in which a head could look.
    if (last < 1)
        return;
    const auto head = [&](const QString &end, const QPointF &tip, const QPointF &from) {
        const QDomElement marker = m_parts->style({"marker", styles.graphic(drawing, "draw:marker-" + end)});
        return MarkupOutline::arrowHead(marker, VyUnit::parseValue(styles.graphic(drawing, "draw:marker-" + end + "-width")), tip, from);
    };
    // The neighbouring element gives the direction. On a curve this is a control point, so the
    // head follows the curve's tangent at its end.
    const QPainterPath start = head("start", path.elementAt(0), path.elementAt(1));
    const QPainterPath end = head("end", path.elementAt(last), path.elementAt(last - 1));

    // Only the copy is shortened. Directions and tips come from the path as it was, or moving one
    // end could turn the other.
    QPainterPath shaft = path;
    const QPointF first = endInside(start, path.elementAt(0), path.elementAt(1));
    const QPointF second = endInside(end, path.elementAt(last), path.elementAt(last - 1));
    shaft.setElementPositionAt(0, first.x(), first.y());
    shaft.setElementPositionAt(last, second.x(), second.y());
    painter.drawPath(shaft);
    painter.fillPath(start, painter.pen().color());
    painter.fillPath(end, painter.pen().color());
}

// Half the widest line or arrow head, plus the farthest that an outline and its text reach out.
// Members of a group are looked at as well.
qreal MarkupPainter::overhang(const QDomElement &drawing, const QRectF &box) const
{
    const MarkupStyle styles(*m_parts);
    qreal widest = 0;
    qreal farthest = 0;
    Dom::forEachElement(drawing, [&](const QDomElement &element) {
        if (MarkupText::isPossible(element)) {
            const QRectF rect = MarkupOutline::rect(element, box);
            farthest = qMax(farthest, detour(element, rect, styles) + MarkupLabel::overhang(element, MarkupOutline::textArea(element, rect), styles));
        }
        if (!Dom::hasAttribute(element, "draw:style-name"))
            return;
        for (const char *width : {"svg:stroke-width", "draw:marker-start-width", "draw:marker-end-width"})
            widest = qMax(widest, VyUnit::parseValue(styles.graphic(element, width)));
        for (const char *offset : {"draw:shadow-offset-x", "draw:shadow-offset-y"}) {
            // Doubled since the result is halved at the end: an offset of 5 counts as 10 and gives
            // back 5, while a line of 12 gives 6.
            if (styles.graphic(element, "draw:shadow") == "visible")
                widest = qMax(widest, 2 * qAbs(VyUnit::parseValue(styles.graphic(element, offset))));
        }
    });
    return widest / 2 + farthest;
}

QSizeF MarkupPainter::grownSize(const QDomElement &drawing, const QRectF &box) const
{
    const QRectF rect = MarkupOutline::rect(drawing, box);
    const QRectF area = MarkupOutline::textArea(drawing, rect);
    // What surrounds the text stays the same. With a box of 100 × 40 and a text area of 90 × 30
    // that grows to 90 × 50, the result is 100 × 60.
    return rect.size() + MarkupLabel::grownSize(drawing, area, MarkupStyle(*m_parts)) - area.size();
}
