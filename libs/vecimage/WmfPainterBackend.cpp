// SPDX-License-Identifier: LGPL-2.0-or-later
#include "WmfPainterBackend.h"

#include "GdiObjects.h"
#include "MetafileReader.h"

#include <map>

namespace Libwmf
{
namespace
{
// Reads a Windows metafile and replays its records through a DeviceContext onto a QPainter. load()
// strips the headers, keeps the bare records and walks them once to check their sizes; play()
// walks them again, and Player turns each known function number into a handler call. Handlers read
// their parameters from a reader limited to one record, then change the context's state or draw
// with it. Both passes, and the search for a frame, share eachRecord(), so they agree on where
// records begin and end. load() has to come before play() and frame().
constexpr quint32 placeableKey = 0x9AC6CDD7;
constexpr int placeableSize = 22, headerSize = 18, recordHeaderSize = 6;

/// Draws record by record. The numbers of a record stand there last one first.
class Player
{
public:
    // The window starts as the whole frame and the viewport as a unit square, which the transform
    // from WmfPainterBackend::play() stretches to the target size. With a frame of 1000 x 500 at
    // (0, 0) and a target of 200 x 100, the point (500, 250) becomes (0.5, 0.5) and then (100,
    // 50).
    Player(DeviceContext &context, const QRectF &frame)
        : m_context(context)
        , m_state(context.state)
    {
        m_state.mapMode = DeviceContext::Anisotropic;
        m_state.viewportSize = QSizeF(1, 1);
        m_state.windowOrigin = frame.topLeft();
        m_state.windowSize = frame.size();
    }

    void play(quint16 function, MetafileReader &record)
    {
        // Records with a function that is not in the table are passed over, so a file with
        // unsupported records still plays the rest.
        const auto handler = handlers().find(function);
        if (handler != handlers().end())
            (this->*handler->second)(record);
    }

    /// Where records draw, for files that say nowhere how large they are.
    static QRectF bounds(const QByteArray &records);

private:
    using Handler = void (Player::*)(MetafileReader &);
    static const std::map<quint16, Handler> &handlers();

    static QPointF point(MetafileReader &r) ///< y first
    {
        // Read in a statement of its own, because the order in which y and x are taken from the
        // record matters.
        const qreal y = r.i16();
        return {qreal(r.i16()), y};
    }
    static QSizeF size(MetafileReader &r)
    {
        const QPointF p = point(r);
        return {p.x(), p.y()};
    }
    static QRectF box(MetafileReader &r)
    {
        // The bottom right corner stands before the top left one. The result may have negative
        // width or height, so callers that build paths normalize it.
        const QPointF end = point(r);
        return QRectF(point(r), end);
    }
    static QVector<QPointF> points(MetafileReader &r, int count)
    {
        QVector<QPointF> all;
        // The count comes from the file, so the bytes that are left limit it too: a count of 100
        // with 12 bytes left gives three points. A negative count gives none. These points are
        // read with point16(), not with the y-first point().
        for (; count > 0 && r.left() >= 4; --count)
            all.append(r.point16());
        return all;
    }

    void setMapMode(MetafileReader &) { } // the frame alone decides how large everything is
    void setBackgroundMode(MetafileReader &r) { m_state.opaqueBackground = r.u16() == 2; }
    void setFillMode(MetafileReader &r) { m_state.fillRule = r.u16() == 2 ? Qt::WindingFill : Qt::OddEvenFill; }
    void setBackground(MetafileReader &r) { m_state.background = r.color(); }
    void setTextColor(MetafileReader &r) { m_state.textColor = r.color(); }
    void setTextAlign(MetafileReader &r) { m_state.textAlign = r.u16(); }
    void setWindowOrigin(MetafileReader &r) { m_state.windowOrigin = point(r); }
    void offsetWindowOrigin(MetafileReader &r) { m_state.windowOrigin += point(r); }
    void setWindowSize(MetafileReader &r)
    {
        // The window size is a divisor when coordinates are mapped, so a size with a zero in it is
        // ignored and the one before stays. Negative sizes are kept, as they mirror an axis.
        const QSizeF window = size(r);
        if (window.width() != 0 && window.height() != 0)
            m_state.windowSize = window;
    }
    void scaleWindow(MetafileReader &r)
    {
        // Divisors come before factors, and y before x. The values 1, 2, 4, 1 turn a window of
        // 1000 x 500 into one of 250 x 1000. A zero anywhere leaves the window alone: it would
        // divide by zero or make the window empty.
        const qreal yDown = r.i16(), yUp = r.i16(), xDown = r.i16(), xUp = r.i16();
        if (yDown != 0 && yUp != 0 && xDown != 0 && xUp != 0)
            m_state.windowSize = QSizeF(m_state.windowSize.width() * xUp / xDown, m_state.windowSize.height() * yUp / yDown);
    }
    void moveTo(MetafileReader &r) { m_state.position = point(r); }
    void lineTo(MetafileReader &r) { m_context.lineTo(point(r)); }
    void save(MetafileReader &) { m_context.save(); }
    void restore(MetafileReader &r)
    {
        // A negative number says how many levels to go back, so -2 restores two; zero and positive
        // numbers restore one. The int holds the negation even of -32768.
        const int which = r.i16();
        m_context.restore(which < 0 ? -which : 1);
    }

    void rectangle(MetafileReader &r)
    {
        QPainterPath path;
        path.addRect(box(r).normalized());
        m_context.draw(path, true);
    }
    void roundRectangle(MetafileReader &r)
    {
        // The corner's size stands before the box. It measures the whole corner ellipse while Qt
        // wants radii, hence the halves: 40 x 20 gives radii of 20 and 10.
        const QSizeF corner = size(r);
        QPainterPath path;
        path.addRoundedRect(box(r).normalized(), qAbs(corner.width()) / 2, qAbs(corner.height()) / 2);
        m_context.draw(path, true);
    }
    void ellipse(MetafileReader &r)
    {
        QPainterPath path;
        path.addEllipse(box(r).normalized());
        m_context.draw(path, true);
    }
    void drawArc(MetafileReader &r, DeviceContext::ArcKind kind)
    {
        // The end of the arc is stored before its start, and the box comes last. Swapping the two
        // names would draw the other part of the ellipse.
        const QPointF end = point(r), start = point(r);
        m_context.arc(box(r), start, end, kind);
    }
    void arc(MetafileReader &r) { drawArc(r, DeviceContext::OpenArc); }
    void chord(MetafileReader &r) { drawArc(r, DeviceContext::Chord); }
    void pie(MetafileReader &r) { drawArc(r, DeviceContext::Pie); }
    void polygon(MetafileReader &r) { m_context.polygons({points(r, r.i16())}); }
    void polyline(MetafileReader &r) { m_context.polyline(points(r, r.i16())); }
    void polyPolygon(MetafileReader &r)
    {
        // All the counts stand together ahead of all the points, so they must be collected before
        // the first point can be read. Counts of 3 and 4 are followed by seven points in one run.
        QVector<int> counts;
        for (int polygons = r.u16(); polygons > 0 && r.left() > 1; --polygons)
            counts.append(r.u16());
        QVector<QVector<QPointF>> all;
        for (int count : qAsConst(counts))
            all.append(points(r, count));
        m_context.polygons(all);
    }
    void setPixel(MetafileReader &r)
    {
        const QColor color = r.color();
        m_context.pixel(point(r), color);
    }
    void fillPattern(MetafileReader &r)
    {
        // The raster operation comes first, then height and width, then the position. fill() lets
        // the operation and the selected brush decide together what is painted.
        const quint32 operation = r.u32();
        const QSizeF area = size(r);
        fill(operation, QRectF(point(r), area));
    }
    void fill(quint32 operation, const QRectF &area)
    {
        m_context.fillRect(area, GdiObjects::fillOf(operation, m_state.brush));
    }

    void textOut(MetafileReader &r)
    {
        const int length = r.u16();
        const QByteArray text = r.bytes(length);
        // Strings are padded to an even number of bytes. After a text of 5 bytes one more is
        // skipped, or the position behind it would be read from the wrong place.
        r.skip(length & 1);
        m_context.text(point(r), GdiObjects::decode(text, m_state.font.charset));
    }
    void extendedTextOut(MetafileReader &r)
    {
        constexpr int opaque = 2, clipped = 4;
        const QPointF position = point(r);
        const int length = r.u16(), options = r.u16();
        // The rectangle is in the record if either flag is set, so it must be read for both to
        // reach the text behind it. Only the opaque flag paints it. Its corners come top left
        // first, unlike those box() reads.
        if (options & (opaque | clipped)) {
            const QPointF topLeft = r.point16();
            const QRectF area(topLeft, r.point16());
            if (options & opaque)
                m_context.fillRect(area, m_state.background);
        }
        const QByteArray text = r.bytes(length);
        r.skip(length & 1);
        // The distances between characters may follow the text. Only their sum is used: 10, 12 and
        // 8 ask for a text 30 wide. Without them the width stays 0.
        qreal width = 0;
        for (int i = 0; i < length && r.left() >= 2; ++i)
            width += r.i16();
        m_context.text(position, GdiObjects::decode(text, m_state.font.charset), width);
    }

    void bitmap(MetafileReader &r, bool hasUsage, bool scaled)
    {
        // Serves three record layouts. hasUsage tells of an extra word after the operation, and
        // scaled of a source size apart from the target size. Each field has to be consumed in
        // turn, since the picture is whatever is left at the end.
        const quint32 operation = r.u32();
        if (hasUsage)
            r.u16();
        const QSizeF sourceSize = scaled ? size(r) : QSizeF();
        const QPointF source = point(r);
        // Without a picture, one unused word, the size and the position remain, which makes 2 + 4
        // + 4 = 10 bytes. With a picture, more than the 8 bytes of size and position are left.
        if (!scaled && r.left() < 12) { // no picture follows: an area is filled
            r.u16();
            const QSizeF area = size(r);
            fill(operation, QRectF(point(r), area));
            return;
        }
        const QSizeF area = size(r);
        const QPointF target = point(r);
        const QImage image = GdiObjects::combined(GdiObjects::image(r.bytes(r.left())), operation);
        const QRectF part(source, scaled ? sourceSize : area);
        // The source part is passed on only if it lies wholly within the picture; otherwise an
        // empty rectangle goes instead. In a picture of 100 x 80, a part 100 wide that starts at x
        // = 50 is dropped this way. Unscaled records use the target's size for the part.
        m_context.image(QRectF(target, area), image, QRectF(image.rect()).contains(part) ? part : QRectF());
    }
    void drawBitmap(MetafileReader &r) { bitmap(r, false, false); }
    void stretchBitmap(MetafileReader &r) { bitmap(r, false, true); }
    void stretchDib(MetafileReader &r) { bitmap(r, true, true); }

    void intersectClip(MetafileReader &r) { clip(r, DeviceContext::Intersect); }
    void excludeClip(MetafileReader &r) { clip(r, DeviceContext::Exclude); }
    void clip(MetafileReader &r, int mode)
    {
        QPainterPath area;
        area.addRect(box(r).normalized());
        m_context.clipTo(area, mode);
    }

    void createPen(MetafileReader &r)
    {
        const int style = r.u16();
        const qreal width = r.i16();
        // The pen's width is stored as a point, of which only x counts. The y still has to be read
        // to get to the colour.
        r.i16();
        m_objects.add(GdiObjects::pen(style, width, r.color()));
    }
    void createBrush(MetafileReader &r)
    {
        const int style = r.u16();
        const QColor color = r.color();
        m_objects.add(GdiObjects::brush(style, color, r.u16()));
    }
    void createPatternBrush(MetafileReader &r)
    {
        r.u32(); // kind of picture, use of its colours
        m_objects.add(QBrush(GdiObjects::image(r.bytes(r.left()))));
    }
    void createFont(MetafileReader &r)
    {
        const qreal height = r.i16(), width = r.i16();
        // Angles are in tenths of a degree, so 900 means 90. The second angle, read next, is not
        // used, and the rest of the record is left for GdiObjects::font() to read.
        const qreal angle = r.i16() / 10.0;
        r.i16();
        const int weight = r.i16();
        m_objects.add(GdiObjects::font(QSizeF(width, height), angle, weight, r, false));
    }
    // Objects that are not supported still get an entry, because later records select and delete
    // objects by their number in the table.
    void createOther(MetafileReader &) { m_objects.add(GdiObjects::Other()); }
    void selectObject(MetafileReader &r) { m_objects.select(r.u16(), m_context); }
    void deleteObject(MetafileReader &r) { m_objects.remove(r.u16()); }

    DeviceContext &m_context;
    // Refers to the context's own state, so what a handler sets here holds for the context's next
    // drawing call.
    DeviceContext::State &m_state;
    GdiObjects::Table m_objects;
};

// The table is built once, at the first call. bounds() recognizes records by comparing these
// handlers, so a changed entry affects both the drawing and the search for a frame.
const std::map<quint16, Player::Handler> &Player::handlers()
{
    static const std::map<quint16, Handler> table{
        // clang-format off
        {0x0102, &Player::setBackgroundMode}, {0x0103, &Player::setMapMode},        {0x0106, &Player::setFillMode},
        {0x0201, &Player::setBackground},     {0x0209, &Player::setTextColor},      {0x012E, &Player::setTextAlign},
        {0x020B, &Player::setWindowOrigin},   {0x020C, &Player::setWindowSize},     {0x020F, &Player::offsetWindowOrigin},
        {0x0410, &Player::scaleWindow},       {0x0213, &Player::lineTo},            {0x0214, &Player::moveTo},
        {0x001E, &Player::save},              {0x0127, &Player::restore},           {0x0415, &Player::excludeClip},
        {0x0416, &Player::intersectClip},     {0x0817, &Player::arc},               {0x0830, &Player::chord},
        {0x081A, &Player::pie},               {0x0418, &Player::ellipse},           {0x041B, &Player::rectangle},
        {0x061C, &Player::roundRectangle},    {0x0324, &Player::polygon},           {0x0325, &Player::polyline},
        {0x0538, &Player::polyPolygon},       {0x041F, &Player::setPixel},          {0x061D, &Player::fillPattern},
        {0x0521, &Player::textOut},           {0x0A32, &Player::extendedTextOut},   {0x0940, &Player::drawBitmap},
        {0x0B41, &Player::stretchBitmap},     {0x0F43, &Player::stretchDib},        {0x02FA, &Player::createPen},
        {0x02FC, &Player::createBrush},       {0x0142, &Player::createPatternBrush}, {0x02FB, &Player::createFont},
        {0x00F7, &Player::createOther},       {0x01F9, &Player::createOther},       {0x06FF, &Player::createOther},
        {0x012D, &Player::selectObject},      {0x01F0, &Player::deleteObject},
    };
    // clang-format on
    return table;
}

/// Calls `use` with the function and the content of each record; false where a record can't be.
template<class Use> bool eachRecord(const QByteArray &records, Use use)
{
    qint64 at = 0;
    int done = 0;
    while (at + recordHeaderSize <= records.size()) {
        MetafileReader header(records.constData() + at, recordHeaderSize);
        // Sizes count 16-bit words and include the record's header: 5 words are 10 bytes, 4 of
        // them parameters. The product is 64 bits wide because doubling a large 32-bit size would
        // overflow.
        const qint64 size = header.u32() * qint64(2);
        const quint16 function = header.u16();
        if (function == 0)
            return true;
        // A size below the header's own is always an error; with a size of zero the loop would
        // never move on. A record that runs past the end is tolerated if at least one came before
        // it.
        if (size < recordHeaderSize || size > records.size() - at)
            return done > 0 && size >= recordHeaderSize; // cut off: what came before counts
        MetafileReader record(records.constData() + at + recordHeaderSize, size - recordHeaderSize);
        use(function, record);
        at += size;
        ++done;
    }
    return done > 0;
}

QRectF Player::bounds(const QByteArray &records)
{
    QPainterPath all;
    const auto add = [&](const QPointF &point) { all.isEmpty() ? all.moveTo(point) : all.lineTo(point); };
    bool hasWindow = false;
    QPointF origin;
    QSizeF window;
    eachRecord(records, [&](quint16 function, MetafileReader &r) {
        const auto found = handlers().find(function);
        const Handler record = found == handlers().end() ? nullptr : found->second;
        // The first window size without a zero settles the frame, together with the origin set
        // before it. Later window records are ignored here, though they still take effect during
        // play().
        if (record == &Player::setWindowSize && !hasWindow) {
            window = size(r);
            hasWindow = window.width() != 0 && window.height() != 0;
        } else if (record == &Player::setWindowOrigin && !hasWindow) {
            origin = point(r);
        } else if (record == &Player::lineTo || record == &Player::moveTo) {
            add(point(r));
        } else if (record == &Player::rectangle || record == &Player::ellipse) {
            const QRectF area = box(r);
            add(area.topLeft());
            add(area.bottomRight());
        } else if (record == &Player::polygon || record == &Player::polyline) {
            for (const QPointF &p : points(r, r.i16()))
                add(p);
        }
    });
    const QRectF drawn = all.boundingRect();
    return hasWindow ? QRectF(origin, window) : (drawn.isEmpty() ? QRectF(0, 0, 1000, 1000) : drawn);
}
}

WmfPainterBackend::WmfPainterBackend(QPainter *painter, const QSizeF &size)
    : m_painter(painter)
    , m_size(size)
{
}

bool WmfPainterBackend::load(const QByteArray &data)
{
    MetafileReader reader(data);
    // Forgets the frame of a file loaded earlier, since a file without the placeable header sets
    // none.
    m_frame = QRectF();
    if (reader.u32() == placeableKey) {
        reader.u16();
        const QPointF topLeft = reader.point16();
        m_frame = QRectF(topLeft, reader.point16());
        reader.seek(placeableSize);
    } else {
        reader.seek(0);
    }
    // This header is checked by its type, 1 or 2, and by its length, which is given in words: 18
    // bytes are 9. The 4 bytes read so far are taken off the skip that follows.
    const quint16 kind = reader.u16();
    const quint16 headerWords = reader.u16();
    if (!reader.ok() || kind < 1 || kind > 2 || headerWords != headerSize / 2)
        return false;
    reader.skip(headerSize - 4);
    m_records = reader.ok() ? data.mid(int(reader.pos())) : QByteArray();
    return eachRecord(m_records, [](quint16, MetafileReader &) { });
}

QRectF WmfPainterBackend::frame() const
{
    // A frame with negative width or height is accepted, as it only mirrors the picture; a zero in
    // either makes it useless as a window.
    return m_frame.width() != 0 && m_frame.height() != 0 ? m_frame : Player::bounds(m_records);
}

bool WmfPainterBackend::play()
{
    if (m_records.isEmpty() || m_size.isEmpty())
        return false;
    const QRectF frame = this->frame();
    DeviceContext context(m_painter, QTransform::fromScale(m_size.width(), m_size.height()));
    Player player(context, frame);
    return eachRecord(m_records, [&](quint16 function, MetafileReader &record) { player.play(function, record); });
}
}
