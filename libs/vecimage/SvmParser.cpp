// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SvmParser.h"

#include "DeviceContext.h"
#include "GdiObjects.h"
#include "MetafileReader.h"

#include <map>

namespace Libsvm
{
namespace
{
// What readHeader() found: the version picks which optional fields a handler reads, and the end
// lets a caller jump past fields it doesn't know.
struct Header {
    int version;
    // An absolute position in the same reader, so it can be handed to seek() as it is.
    qint64 end; // of what it stands in front of
};

/// Everything that may grow in later versions begins with its version and its length.
Header readHeader(MetafileReader &r)
{
    // Version and length are read in statements of their own, because the end counts from behind
    // both. A header at position 0 with length 20 ends at 26: two bytes of version, four of
    // length, then the content.
    const int version = r.u16();
    const qint64 length = r.u32();
    return {version, r.pos() + length};
}

/// How coordinates are meant: moved by the origin, then scaled.
struct MapMode {
    int unit;
    QPointF origin;
    QSizeF scale;

    static constexpr int relative = 13; ///< To the mode before.
    qreal unitSize() const ///< In hundredths of a millimetre; those of the screen count as one.
    {
        // The index is the unit's number in the file. Unit 1 gives 10 hundredths, a tenth of a
        // millimetre, and unit 4 gives 2.54, a thousandth of an inch. Numbers past the table fall
        // back to 1, so the result is positive and may be divided by.
        constexpr qreal sizes[] = {1, 10, 100, 1000, 2.54, 25.4, 254, 2540, 2540.0 / 72, 2540.0 / 1440};
        return unit < int(std::size(sizes)) ? sizes[unit] : 1;
    }
    QTransform transform() const
    {
        // Qt applies the left factor first, so a point is moved and then scaled. Swapping the
        // factors would scale the origin's move no longer.
        return QTransform::fromTranslate(origin.x(), origin.y()) * QTransform::fromScale(scale.width(), scale.height());
    }
};

MapMode readMapMode(MetafileReader &r)
{
    // A fraction with a zero in it counts as 1. That keeps the scale from being zero, which
    // matters because mapMode() divides by the scale of the header's mode.
    const auto fraction = [&r] {
        const qreal numerator = r.i32(), denominator = r.i32();
        return numerator != 0 && denominator != 0 ? numerator / denominator : 1;
    };
    const Header header = readHeader(r);
    // The braces guarantee evaluation from left to right, so the unit is read before the origin. A
    // call with round brackets would leave that order open.
    MapMode mode{r.u16(), r.point32(), {}};
    mode.scale.setWidth(fraction());
    mode.scale.setHeight(fraction());
    // Whatever the mode holds behind its fractions is passed over here, so the next read starts
    // right behind it.
    r.seek(header.end);
    return mode;
}

// Carries out one action after another. State such as pen, brush, font and world transform is kept
// in the DeviceContext between actions, so the order of play() calls matters: a font action, for
// instance, decides how later strings are decoded.
class Player
{
public:
    /// `mode` is what the size of the whole picture is meant in.
    Player(DeviceContext &context, const MapMode &mode)
        : m_context(context)
        , m_state(context.state)
        , m_mode(mode)
    {
        m_state.opaqueBackground = false;
        // Only the origin goes in here. The scale of the header's mode is left out because parse()
        // already maps the extent, given in that mode, to the target size.
        m_state.world = QTransform::fromTranslate(mode.origin.x(), mode.origin.y());
    }

    // An action without a handler is ignored, and a handler may leave part of its record unread:
    // parse() moves on by the record's length, not by what was consumed here.
    void play(quint16 action, int version, MetafileReader &reader)
    {
        const auto handler = handlers().find(action);
        if (handler != handlers().end())
            (this->*handler->second)(reader, version);
    }

private:
    using Handler = void (Player::*)(MetafileReader &, int version);
    static const std::map<quint16, Handler> &handlers();

    // Red is in bits 16 to 23, so 0xFF0000 is red, unlike in WMF and EMF, where the same number is
    // blue. The top byte is overwritten to make the colour opaque.
    static QColor color(MetafileReader &r) { return QColor::fromRgb(r.u32() | 0xFF000000); }
    static QSizeF size(MetafileReader &r)
    {
        const QPointF p = r.point32();
        return {p.x(), p.y()};
    }

    /// Flags tell which points only bend the line: 2 is such a point.
    struct Polygon {
        QVector<QPointF> points;
        QVector<quint8> flags;

        void addTo(QPainterPath &path, bool close) const
        {
            for (int i = 0; i < points.size(); ++i) {
                if (i == 0) {
                    path.moveTo(points[0]);
                } else if (flags.value(i) == 2 && i + 2 < points.size()) {
                    path.cubicTo(points[i], points[i + 1], points[i + 2]);
                    i += 2;
                } else {
                    path.lineTo(points[i]);
                }
            }
            if (close && !points.isEmpty())
                path.closeSubpath();
        }
    };
    static Polygon polygon(MetafileReader &r)
    {
        Polygon result;
        // The count comes from the file, so the bytes left limit the loop too: a point takes
        // eight, and a count of 65535 in a short record ends with the data.
        for (int count = r.u16(); count > 0 && r.left() >= 8; --count)
            result.points.append(r.point32());
        return result;
    }
    static Polygon polygonWithFlags(MetafileReader &r)
    {
        // The points come first, then one byte that tells whether flags follow, then one flag for
        // each point.
        Polygon result = polygon(r);
        if (r.u8()) {
            for (int i = 0; i < result.points.size() && r.left() > 0; ++i)
                result.flags.append(r.u8());
        }
        return result;
    }
    QPainterPath polyPolygon(MetafileReader &r, int version) const
    {
        QVector<Polygon> all;
        for (int count = r.u16(); count > 0 && r.left() > 1; --count)
            all.append(polygon(r));
        if (version > 1) { // those with curves stand there once more
            for (int count = r.u16(); count > 0 && r.left() > 1; --count) {
                // The index names the polygon of the first list that the curved one replaces. The
                // curved one is read before the index is checked, so that an index out of range
                // still leaves the reader at the next entry.
                const int index = r.u16();
                const Polygon curved = polygonWithFlags(r);
                if (index < all.size())
                    all[index] = curved;
            }
        }
        QPainterPath path;
        for (const Polygon &one : qAsConst(all))
            one.addTo(path, true);
        return path;
    }

    void readLineInfo(MetafileReader &r)
    {
        const Header header = readHeader(r);
        const int style = r.u16();
        const qreal width = r.i32();
        // A line info that is cut off leaves the pen as it was. Otherwise style 0 or a
        // switched-off line colour means no line, 2 means dashes and other styles a solid line.
        if (r.ok()) {
            m_state.pen.setWidthF(qMax(0.0, width));
            m_state.pen.setStyle(!m_hasLine || style == 0 ? Qt::NoPen : (style == 2 ? Qt::DashLine : Qt::SolidLine));
        }
        r.seek(header.end);
    }
    // Line infos hold for a single action. The handlers that read one call this after drawing, or
    // the next shape would inherit its width and dashes.
    void resetLine()
    {
        m_state.pen.setWidthF(0);
        m_state.pen.setStyle(m_hasLine ? Qt::SolidLine : Qt::NoPen);
    }

    void pixel(MetafileReader &r, int)
    {
        // The point gets its own statement because C++ doesn't fix the order in which arguments
        // are evaluated, and the colour stands behind it. Other handlers split their reads for the
        // same reason.
        const QPointF point = r.point32();
        m_context.pixel(point, color(r));
    }
    void point(MetafileReader &r, int) { m_context.pixel(r.point32(), m_state.pen.color()); }
    void line(MetafileReader &r, int version)
    {
        const QPointF start = r.point32(), end = r.point32();
        if (version > 1)
            readLineInfo(r);
        m_context.polyline({start, end});
        resetLine();
    }
    void rectangle(MetafileReader &r, int)
    {
        QPainterPath path;
        path.addRect(r.rect32().normalized());
        m_context.draw(path, true);
    }
    void roundRectangle(MetafileReader &r, int)
    {
        const QRectF box = r.rect32().normalized();
        const QSizeF corner = size(r);
        QPainterPath path;
        // The corner's numbers serve as horizontal and vertical radius in the picture's units, not
        // as percentages.
        path.addRoundedRect(box, corner.width(), corner.height());
        m_context.draw(path, true);
    }
    void ellipse(MetafileReader &r, int)
    {
        QPainterPath path;
        path.addEllipse(r.rect32().normalized());
        m_context.draw(path, true);
    }
    // Open arcs, pies and chords share one record layout: a box, the start and the end. The
    // template argument gives each its own entry in the handler table.
    template<DeviceContext::ArcKind kind> void arc(MetafileReader &r, int)
    {
        const QRectF box = r.rect32();
        const QPointF start = r.point32();
        m_context.arc(box, start, r.point32(), kind);
    }
    void polyline(MetafileReader &r, int version)
    {
        Polygon line = polygon(r);
        if (version > 1)
            readLineInfo(r);
        if (version > 2 && r.u8())
            line = polygonWithFlags(r);
        QPainterPath path;
        line.addTo(path, false);
        m_context.draw(path, false);
        resetLine();
    }
    void drawPolygon(MetafileReader &r, int version)
    {
        Polygon shape = polygon(r);
        if (version > 1 && r.u8())
            shape = polygonWithFlags(r);
        QPainterPath path;
        shape.addTo(path, true);
        m_context.draw(path, true);
    }
    void drawPolyPolygon(MetafileReader &r, int version) { m_context.draw(polyPolygon(r, version), true); }
    void transparent(MetafileReader &r, int)
    {
        // The polygons have their own versions of points; the share of transparency follows them.
        const QPainterPath path = polyPolygon(r, 1);
        // The brush is put back at the end, as the transparency belongs to this action alone. A
        // share of 25 gives an alpha of 0.75; shares above 100 count as 100.
        const QBrush brush = m_state.brush;
        QColor color = brush.color();
        color.setAlphaF(1 - qBound(0, int(r.u16()), 100) / 100.0);
        m_state.brush.setColor(color);
        m_context.draw(path, true);
        m_state.brush = brush;
    }

    static QString narrowString(MetafileReader &r) { return GdiObjects::decode(r.bytes(r.u16()), 0); }
    static QString wideString(MetafileReader &r) { return letters(r, r.u16()); }
    static QString letters(MetafileReader &r, quint32 length)
    {
        QString text;
        for (; length > 0 && r.left() >= 2; --length)
            text += QChar(r.u16());
        return text;
    }
    /// Texts are written in the character set of their font.
    QString string(MetafileReader &r) const
    {
        constexpr int unicode = 0xFFFF;
        // Unicode fonts have a 32-bit count of UTF-16 units before their text, others a 16-bit
        // count of bytes. The wrong branch would misplace the fields behind the text as well.
        return m_state.font.charset == unicode ? letters(r, r.u32()) : narrowString(r);
    }
    void drawText(const QPointF &position, const QString &text, int index, int length, qreal width = 0)
    {
        // A length of 0xFFFF means up to the end, which mid() expresses as -1.
        m_context.text(position, text.mid(index, length == 0xFFFF ? -1 : length), width);
    }
    void text(MetafileReader &r, int version)
    {
        const QPointF position = r.point32();
        // The first string has to be read even if version 2 replaces it, because index and length
        // stand between the two. They then apply to the replacement.
        QString text = string(r);
        const int index = r.u16(), length = r.u16();
        if (version > 1)
            text = wideString(r);
        drawText(position, text, index, length);
    }
    void textArray(MetafileReader &r, int version)
    {
        const QPointF position = r.point32();
        QString text = string(r);
        const int index = r.u16(), length = r.u16();
        qreal width = 0; // each number is where a letter ends
        // Only the farthest end is kept, as the width of the whole text: ends at 200, 450 and 700
        // give 700. Negative numbers don't count, since the search starts at 0.
        for (quint32 count = r.u32(); count > 0 && r.left() >= 4; --count)
            width = qMax(width, qreal(r.i32()));
        if (version > 1)
            text = wideString(r);
        drawText(position, text, index, length, width);
    }
    void stretchedText(MetafileReader &r, int version)
    {
        const QPointF position = r.point32();
        QString text = string(r);
        const qreal width = r.u32();
        const int index = r.u16(), length = r.u16();
        if (version > 1)
            text = wideString(r);
        drawText(position, text, index, length, width);
    }
    void textInRectangle(MetafileReader &r, int version)
    {
        const QRectF box = r.rect32();
        QString text = string(r);
        // This field isn't used, but it must be consumed for the wide string to start in the right
        // place.
        r.u16();
        if (version > 1)
            text = wideString(r);
        m_context.text(box.topLeft(), text);
    }

    /// A whole bitmap file, of which only its own header tells the length; with a mask, that is a second one.
    static QImage bitmap(MetafileReader &r, bool extended)
    {
        const auto read = [&] {
            // The length is read from bytes 2 to 5 of the bitmap's file header, then the reader
            // goes back to the start, because Qt needs the file with that header.
            const qint64 start = r.pos();
            r.skip(2);
            const qint64 length = r.u32();
            r.seek(start);
            return QImage::fromData(r.bytes(length), "BMP");
        };
        QImage image = read();
        constexpr quint32 mark = 0x25091962;
        // Without `extended` the mark isn't read at all, so a plain bitmap leaves the reader right
        // behind its file, where the position follows.
        if (!extended || r.u32() != mark)
            return image;
        r.u32();
        const int transparency = r.u8();
        if (transparency == 1) {
            r.u32();
        } else if (transparency == 2) {
            QImage mask = read();
            if (!mask.isNull() && !image.isNull()) {
                // An alpha channel must be as large as its image, hence the scaling. The mask is
                // inverted because its black marks what is shown: 0 becomes alpha 255, and white
                // becomes 0.
                mask = mask.convertToFormat(QImage::Format_Grayscale8).scaled(image.size());
                mask.invertPixels();
                image.setAlphaChannel(mask);
            }
        }
        return image;
    }
    template<bool extended> void drawBitmap(MetafileReader &r, int)
    {
        const QImage image = bitmap(r, extended);
        // Unscaled bitmaps take one unit of the picture for each pixel.
        m_context.image(QRectF(r.point32(), image.size()), image);
    }
    template<bool extended> void scaledBitmap(MetafileReader &r, int)
    {
        const QImage image = bitmap(r, extended);
        const QPointF position = r.point32();
        m_context.image(QRectF(position, size(r)), image);
    }
    template<bool extended> void partOfBitmap(MetafileReader &r, int)
    {
        const QImage image = bitmap(r, extended);
        const QPointF position = r.point32();
        const QSizeF area = size(r);
        const QPointF source = r.point32();
        // The source is cut to the image's own area, so that no pixels outside it are asked for.
        m_context.image(QRectF(position, area), image, QRectF(source, size(r)) & QRectF(image.rect()));
    }

    void intersectClip(MetafileReader &r, int)
    {
        QPainterPath area;
        area.addRect(r.rect32().normalized());
        m_context.clipTo(area, DeviceContext::Intersect);
    }
    void lineColor(MetafileReader &r, int)
    {
        m_state.pen.setColor(color(r));
        // Remembered apart from the pen, because a later line info sets the style anew and must
        // not bring back a line that was switched off.
        m_hasLine = r.u8();
        resetLine();
    }
    void fillColor(MetafileReader &r, int)
    {
        const QColor fill = color(r);
        m_state.brush = r.u8() ? QBrush(fill) : QBrush(Qt::NoBrush);
    }
    void textColor(MetafileReader &r, int) { m_state.textColor = color(r); }
    void textFillColor(MetafileReader &r, int)
    {
        m_state.background = color(r);
        m_state.opaqueBackground = r.u8();
    }
    void textAlign(MetafileReader &r, int)
    {
        constexpr int aligns[] = {0, DeviceContext::Baseline, DeviceContext::Bottom};
        // The remainder keeps the index within the table: 0, 1 and 2 stand for themselves, and 3
        // is treated as 0.
        m_state.textAlign = aligns[r.u16() % 3];
    }
    void mapMode(MetafileReader &r, int)
    {
        MapMode mode = readMapMode(r);
        if (mode.unit == MapMode::relative) {
            // The new mode stands on the left, so points go through it first and then through what
            // held before. Moves by (-700, 300) and then (700, -300) cancel out.
            m_state.world = mode.transform() * m_state.world;
            return;
        }
        // An absolute mode replaces the world transform, expressed relative to the header's mode,
        // in which the extent is given. With a header of unit 0 and scale 1, unit 1 at scale 1/10
        // gives 10 / 1 * 0.1 = 1: nothing changes.
        mode.scale *= mode.unitSize() / m_mode.unitSize();
        mode.scale = QSizeF(mode.scale.width() / m_mode.scale.width(), mode.scale.height() / m_mode.scale.height());
        m_state.world = mode.transform();
    }
    void font(MetafileReader &r, int)
    {
        // The end isn't needed: the font is the last thing read from a record that has its own
        // reader.
        readHeader(r);
        const QString family = narrowString(r);
        narrowString(r);
        r.i32();
        DeviceContext::Font font;
        // The height is made negative whatever its sign in the file.
        font.height = -qAbs(qreal(r.i32()));
        font.charset = r.u16();
        r.skip(4); // family, pitch
        const int weight = r.u16();
        font.font.setUnderline(r.u16() > 1);
        font.font.setStrikeOut(r.u16() > 1);
        font.font.setItalic(r.u16() > 0);
        r.skip(4);
        // The file counts in tenths of a degree: 2700 becomes 270.
        font.angle = r.i16() / 10.0;
        font.font.setBold(weight >= 7 && weight <= 10);
        // The name may be a list divided by semicolons, of which the first entry is taken.
        font.font.setFamily(family.section(';', 0, 0));
        // A font that is cut off is dropped whole, so the earlier font and its character set stay
        // in force.
        if (r.ok())
            m_state.font = font;
    }
    void save(MetafileReader &, int) { m_context.save(); }
    void restore(MetafileReader &, int) { m_context.restore(); }

    DeviceContext &m_context;
    // Refers to the context's own state, so that changes made here hold for its next drawing call.
    // The context must outlive the player.
    DeviceContext::State &m_state;
    const MapMode m_mode;
    bool m_hasLine = true;
};

const std::map<quint16, Player::Handler> &Player::handlers()
{
    // Built at the first call and shared by all players. Handlers have one signature, so those
    // that don't depend on the version leave that parameter unnamed.
    static const std::map<quint16, Handler> table{
        {100, &Player::pixel},
        {101, &Player::point},
        {102, &Player::line},
        {103, &Player::rectangle},
        {104, &Player::roundRectangle},
        {105, &Player::ellipse},
        {106, &Player::arc<DeviceContext::OpenArc>},
        {107, &Player::arc<DeviceContext::Pie>},
        {108, &Player::arc<DeviceContext::Chord>},
        {109, &Player::polyline},
        {110, &Player::drawPolygon},
        {111, &Player::drawPolyPolygon},
        {112, &Player::text},
        {113, &Player::textArray},
        {114, &Player::stretchedText},
        {115, &Player::textInRectangle},
        {116, &Player::drawBitmap<false>},
        {117, &Player::scaledBitmap<false>},
        {118, &Player::partOfBitmap<false>},
        {119, &Player::drawBitmap<true>},
        {120, &Player::scaledBitmap<true>},
        {121, &Player::partOfBitmap<true>},
        {129, &Player::intersectClip},
        {132, &Player::lineColor},
        {133, &Player::fillColor},
        {134, &Player::textColor},
        {135, &Player::textFillColor},
        {136, &Player::textAlign},
        {137, &Player::mapMode},
        {138, &Player::font},
        {139, &Player::save},
        {140, &Player::restore},
        {142, &Player::transparent},
    };
    return table;
}
}

bool SvmParser::parse(const QByteArray &data)
{
    // The checks come before anything is painted: six letters open the file, and a backend with a
    // non-empty size must have been set.
    if (!data.startsWith("VCLMTF") || !m_backend || m_backend->m_size.isEmpty())
        return false;
    MetafileReader reader(data);
    reader.skip(6);
    const Header header = readHeader(reader);
    reader.u32();
    const MapMode mode = readMapMode(reader);
    const QPointF extent = reader.point32();
    quint32 actions = reader.u32();
    // Both extents are divisors below, so zero and negative ones end here.
    if (!reader.ok() || extent.x() <= 0 || extent.y() <= 0)
        return false;
    reader.seek(header.end);

    DeviceContext context(m_backend->m_painter,
                          QTransform::fromScale(m_backend->m_size.width() / extent.x(), m_backend->m_size.height() / extent.y()));
    Player player(context, mode);
    // Ends at the announced number of actions or when no further action number fits into the data,
    // whichever comes first.
    for (; actions > 0 && reader.left() >= 2; --actions) {
        const quint16 action = reader.u16();
        const Header content = readHeader(reader);
        if (!reader.ok() || content.end > data.size())
            return context.drawn; // cut off: what came before counts
        // Each action gets a reader of its own that ends with its record, so a wrong count inside
        // can't run into the next action. Positions within it start at 0 again.
        MetafileReader record(data.constData() + reader.pos(), content.end - reader.pos());
        player.play(action, content.version, record);
        reader.seek(content.end);
    }
    return reader.ok();
}
}
