// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EmfParser.h"

#include "GdiObjects.h"
#include "MetafileReader.h"

#include <map>

namespace Libemf
{
namespace
{
constexpr int recordHeaderSize = 8;
constexpr quint32 endOfFile = 14;

class Player
{
public:
    explicit Player(DeviceContext &context)
        : m_context(context)
        , m_state(context.state)
    {
    }

    void play(quint32 type, const char *record, qint64 size)
    {
        const auto handler = handlers().find(type);
        if (handler == handlers().end())
            return;
        MetafileReader reader(record, size);
        reader.skip(recordHeaderSize);
        (this->*handler->second)(reader);
    }

private:
    using Handler = void (Player::*)(MetafileReader &);
    static const std::map<quint32, Handler> &handlers();
    static constexpr int boundsSize = 16;

    // Points of 16 bits have records of their own, alike but for the width.
    using Point = QPointF (MetafileReader::*)();
    static QVector<QPointF> points(MetafileReader &r, qint64 count, Point point)
    {
        QVector<QPointF> all;
        for (; count > 0 && r.left() >= (point == &MetafileReader::point16 ? 4 : 8); --count)
            all.append((r.*point)());
        return all;
    }
    template<Point point> static QVector<QPointF> polygon(MetafileReader &r)
    {
        r.skip(boundsSize);
        return points(r, r.u32(), point);
    }
    template<Point point> static QVector<QVector<QPointF>> polygons(MetafileReader &r)
    {
        r.skip(boundsSize);
        const quint32 polygons = r.u32();
        r.u32();
        QVector<quint32> counts;
        while (quint32(counts.size()) < polygons && r.left() >= 4)
            counts.append(r.u32());
        QVector<QVector<QPointF>> all;
        for (quint32 count : qAsConst(counts))
            all.append(points(r, count, point));
        return all;
    }
    template<Point point> void polyBezier(MetafileReader &r) { m_context.bezier(polygon<point>(r), false); }
    template<Point point> void polyBezierTo(MetafileReader &r) { m_context.bezier(polygon<point>(r), true); }
    template<Point point> void drawPolygon(MetafileReader &r) { m_context.polygons({polygon<point>(r)}); }
    template<Point point> void polyline(MetafileReader &r) { m_context.polyline(polygon<point>(r)); }
    template<Point point> void polylineTo(MetafileReader &r)
    {
        for (const QPointF &p : polygon<point>(r))
            m_context.lineTo(p);
    }
    template<Point point> void polyPolyline(MetafileReader &r)
    {
        for (const QVector<QPointF> &line : polygons<point>(r))
            m_context.polyline(line);
    }
    template<Point point> void polyPolygon(MetafileReader &r) { m_context.polygons(polygons<point>(r)); }

    static QSizeF size(MetafileReader &r)
    {
        const QPointF p = r.point32();
        return {p.x(), p.y()};
    }
    void setWindowSize(MetafileReader &r) { setSize(m_state.windowSize, size(r)); }
    void setViewportSize(MetafileReader &r) { setSize(m_state.viewportSize, size(r)); }
    static void setSize(QSizeF &where, const QSizeF &size)
    {
        if (size.width() != 0 && size.height() != 0)
            where = size;
    }
    void scaleWindow(MetafileReader &r) { scale(m_state.windowSize, r); }
    void scaleViewport(MetafileReader &r) { scale(m_state.viewportSize, r); }
    static void scale(QSizeF &where, MetafileReader &r)
    {
        const qreal xUp = r.i32(), xDown = r.i32(), yUp = r.i32(), yDown = r.i32();
        if (xUp != 0 && xDown != 0 && yUp != 0 && yDown != 0)
            where = QSizeF(where.width() * xUp / xDown, where.height() * yUp / yDown);
    }
    void setWindowOrigin(MetafileReader &r) { m_state.windowOrigin = r.point32(); }
    void setViewportOrigin(MetafileReader &r) { m_state.viewportOrigin = r.point32(); }
    void setMapMode(MetafileReader &r) { m_state.mapMode = int(r.u32() & 0xF); }
    void setBackgroundMode(MetafileReader &r) { m_state.opaqueBackground = r.u32() == 2; }
    void setFillMode(MetafileReader &r) { m_state.fillRule = r.u32() == 2 ? Qt::WindingFill : Qt::OddEvenFill; }
    void setTextAlign(MetafileReader &r) { m_state.textAlign = int(r.u32() & 0x1F); }
    void setTextColor(MetafileReader &r) { m_state.textColor = r.color(); }
    void setBackground(MetafileReader &r) { m_state.background = r.color(); }
    void setArcDirection(MetafileReader &r) { m_clockwise = r.u32() == 2; }

    static QTransform matrix(MetafileReader &r)
    {
        const qreal m11 = r.f32(), m12 = r.f32(), m21 = r.f32(), m22 = r.f32(), dx = r.f32();
        return QTransform(m11, m12, m21, m22, dx, r.f32());
    }
    void setWorld(MetafileReader &r) { m_state.world = matrix(r); }
    void modifyWorld(MetafileReader &r)
    {
        const QTransform change = matrix(r);
        const quint32 mode = r.u32();
        if (mode == 1)
            m_state.world.reset();
        else
            m_state.world = mode == 2 ? change * m_state.world : (mode == 3 ? m_state.world * change : change);
    }

    void save(MetafileReader &) { m_context.save(); }
    void restore(MetafileReader &r)
    {
        const int which = r.i32();
        m_context.restore(which < 0 ? -qMax(which, -100000) : 1);
    }
    void moveTo(MetafileReader &r) { m_state.position = r.point32(); }
    void lineTo(MetafileReader &r) { m_context.lineTo(r.point32()); }
    void setPixel(MetafileReader &r)
    {
        const QPointF point = r.point32();
        m_context.pixel(point, r.color());
    }

    void rectangle(MetafileReader &r)
    {
        QPainterPath path;
        path.addRect(r.rect32().normalized());
        m_context.draw(path, true);
    }
    void roundRectangle(MetafileReader &r)
    {
        const QRectF box = r.rect32().normalized();
        const QSizeF corner = size(r);
        QPainterPath path;
        path.addRoundedRect(box, qAbs(corner.width()) / 2, qAbs(corner.height()) / 2);
        m_context.draw(path, true);
    }
    void ellipse(MetafileReader &r)
    {
        QPainterPath path;
        path.addEllipse(r.rect32().normalized());
        m_context.draw(path, true);
    }
    template<DeviceContext::ArcKind kind> void arc(MetafileReader &r)
    {
        const QRectF box = r.rect32();
        const QPointF start = r.point32();
        m_context.arc(box, start, r.point32(), kind, m_clockwise);
    }
    void arcTo(MetafileReader &r)
    {
        const QRectF box = r.rect32();
        const QPointF start = r.point32(), end = r.point32();
        m_context.arc(box, start, end, DeviceContext::OpenArc, m_clockwise);
        m_state.position = end;
    }
    void angleArc(MetafileReader &r)
    {
        const QPointF centre = r.point32();
        const qreal radius = r.u32(), start = r.f32(), sweep = r.f32();
        QPainterPath path(m_state.position);
        path.arcTo(QRectF(centre - QPointF(radius, radius), QSizeF(2 * radius, 2 * radius)), start, sweep);
        m_context.draw(path, false);
        m_state.position = path.currentPosition();
    }

    void beginPath(MetafileReader &) { m_context.beginPath(); }
    void endPath(MetafileReader &) { m_context.endPath(); }
    void closeFigure(MetafileReader &) { m_context.closeFigure(); }
    void fillPath(MetafileReader &) { m_context.drawPath(true, false); }
    void strokeAndFillPath(MetafileReader &) { m_context.drawPath(true, true); }
    void strokePath(MetafileReader &) { m_context.drawPath(false, true); }
    void clipToPath(MetafileReader &r) { m_context.clipToPath(int(r.u32() % 6)); }

    void intersectClip(MetafileReader &r) { clip(r, DeviceContext::Intersect); }
    void excludeClip(MetafileReader &r) { clip(r, DeviceContext::Exclude); }
    void clip(MetafileReader &r, int mode)
    {
        QPainterPath area;
        area.addRect(r.rect32().normalized());
        m_context.clipTo(area, mode);
    }
    void selectClipRegion(MetafileReader &r)
    {
        const quint32 size = r.u32();
        const int mode = int(r.u32() % 6);
        if (size == 0) {
            m_context.resetClip();
            return;
        }
        r.skip(8);
        quint32 count = r.u32();
        r.skip(20);
        QPainterPath area;
        for (; count > 0 && r.left() >= 16 && area.elementCount() < 10000; --count)
            area.addRect(r.rect32().normalized());
        m_context.clipTo(area, mode);
    }

    template<bool wide> void extendedText(MetafileReader &r)
    {
        constexpr quint32 opaque = 2;
        r.skip(boundsSize + 12);
        const QPointF position = r.point32();
        const qint64 length = r.u32(), textOffset = r.u32();
        const quint32 options = r.u32();
        const QRectF area = r.rect32();
        const qint64 widthOffset = r.u32();
        if (options & opaque && !area.isEmpty())
            m_context.fillRect(area, m_state.background);
        if (length == 0)
            return;
        r.seek(textOffset);
        const QString text = readText(r, length, wide);
        qreal width = 0;
        if (widthOffset > 0) {
            r.seek(widthOffset);
            for (qint64 i = 0; i < length && r.left() >= 4; ++i)
                width += r.i32();
        }
        m_context.text(position, text, width);
    }
    void smallText(MetafileReader &r)
    {
        constexpr quint32 noRectangle = 0x100, narrow = 0x200;
        const QPointF position = r.point32();
        const quint32 length = r.u32(), options = r.u32();
        r.skip(12 + (options & noRectangle ? 0 : boundsSize));
        m_context.text(position, readText(r, length, !(options & narrow)));
    }
    QString readText(MetafileReader &r, qint64 length, bool wide) const
    {
        if (!wide)
            return GdiObjects::decode(r.bytes(length), m_state.font.charset);
        QString text;
        for (; length > 0 && r.left() >= 2; --length)
            text += QChar(r.u16());
        return text;
    }

    struct Picture {
        qint64 information, informationSize, bits, bitsSize;
    };
    static Picture picture(MetafileReader &r)
    {
        const qint64 information = r.u32(), informationSize = r.u32(), bits = r.u32();
        return {information, informationSize, bits, r.u32()};
    }
    static QImage image(MetafileReader &r, const Picture &where, bool translucent = false)
    {
        r.seek(where.information);
        const QByteArray information = r.bytes(where.informationSize);
        r.seek(where.bits);
        const QByteArray bits = r.bytes(where.bitsSize);
        if (!r.ok())
            return QImage();
        return translucent ? GdiObjects::translucentImage(information, bits) : GdiObjects::image(information, bits);
    }
    void stretchDib(MetafileReader &r)
    {
        r.skip(boundsSize);
        const QPointF target = r.point32(), source = r.point32();
        const QSizeF sourceSize = size(r);
        const Picture where = picture(r);
        r.skip(4);
        const quint32 operation = r.u32();
        const QSizeF targetSize = size(r);
        drawImage(QRectF(target, targetSize), GdiObjects::combined(image(r, where), operation), QRectF(source, sourceSize));
    }
    void dibToDevice(MetafileReader &r)
    {
        r.skip(boundsSize);
        const QPointF target = r.point32(), source = r.point32();
        const QSizeF area = size(r);
        const Picture where = picture(r);
        drawImage(QRectF(target, area), image(r, where), QRectF(source, area));
    }
    enum BitmapRecord {
        SameSize,
        Scaled,
        Blended,
        Transparent,
    };
    template<BitmapRecord record> void bitmap(MetafileReader &r)
    {
        r.skip(boundsSize);
        const QPointF target = r.point32();
        const QSizeF area = size(r);
        MetafileReader color = r; // stands there in place of an operation
        const quint32 operation = r.u32();
        const QPointF source = r.point32();
        r.skip(24 + 8);
        const Picture where = picture(r);
        const QSizeF sourceSize = record == SameSize ? area : size(r);
        if (where.informationSize > 0) {
            QImage picture = image(r, where, record == Blended && operation >> 24 == 1);
            if (record == Transparent)
                picture = GdiObjects::withoutColor(picture, color.color());
            else if (record != Blended)
                picture = GdiObjects::combined(picture, operation);
            drawImage(QRectF(target, area), picture, QRectF(source, sourceSize));
            return;
        }
        constexpr quint32 nothing = 0xAA0029;
        if (operation != nothing)
            m_context.fillRect(QRectF(target, area), GdiObjects::fillOf(operation, m_state.brush));
    }
    void drawImage(const QRectF &target, const QImage &image, const QRectF &source)
    {
        m_context.image(target, image, QRectF(image.rect()).contains(source) ? source : QRectF());
    }

    void createPen(MetafileReader &r)
    {
        const quint32 index = r.u32();
        const int style = int(r.u32() & 0xFFFF);
        const qreal width = r.i32();
        r.i32();
        m_objects.set(index, GdiObjects::pen(style, width, r.color()));
    }
    void createExtendedPen(MetafileReader &r)
    {
        const quint32 index = r.u32();
        r.skip(16);
        const quint32 style = r.u32();
        const qreal width = r.u32();
        r.u32();
        const bool cosmetic = !(style & 0x10000); // as thin as can be
        m_objects.set(index, GdiObjects::pen(int(style & 0xFFFF), cosmetic ? 0 : width, r.color()));
    }
    void createBrush(MetafileReader &r)
    {
        const quint32 index = r.u32();
        const int style = int(r.u32() & 0xFF);
        const QColor color = r.color();
        m_objects.set(index, GdiObjects::brush(style, color, int(r.u32() & 0xFF)));
    }
    void createPatternBrush(MetafileReader &r)
    {
        const quint32 index = r.u32();
        r.u32();
        m_objects.set(index, QBrush(image(r, picture(r))));
    }
    void createFont(MetafileReader &r)
    {
        const quint32 index = r.u32();
        const qreal height = r.i32(), width = r.i32();
        const qreal angle = r.i32() / 10.0;
        r.i32();
        const int weight = r.i32();
        m_objects.set(index, GdiObjects::font(QSizeF(width, height), angle, weight, r, true));
    }
    void createOther(MetafileReader &r) { m_objects.set(r.u32(), GdiObjects::Other()); }
    void selectObject(MetafileReader &r) { m_objects.select(r.u32(), m_context); }
    void deleteObject(MetafileReader &r) { m_objects.remove(r.u32()); }

    DeviceContext &m_context;
    DeviceContext::State &m_state;
    GdiObjects::Table m_objects;
    bool m_clockwise = false;
};

const std::map<quint32, Player::Handler> &Player::handlers()
{
    constexpr Point narrow = &MetafileReader::point16, wide = &MetafileReader::point32;
    static const std::map<quint32, Handler> table{
        // clang-format off
        {2, &Player::polyBezier<wide>},     {3, &Player::drawPolygon<wide>},       {4, &Player::polyline<wide>},
        {5, &Player::polyBezierTo<wide>},   {6, &Player::polylineTo<wide>},        {7, &Player::polyPolyline<wide>},
        {8, &Player::polyPolygon<wide>},    {9, &Player::setWindowSize},           {10, &Player::setWindowOrigin},
        {11, &Player::setViewportSize},     {12, &Player::setViewportOrigin},      {15, &Player::setPixel},
        {17, &Player::setMapMode},          {18, &Player::setBackgroundMode},      {19, &Player::setFillMode},
        {22, &Player::setTextAlign},        {24, &Player::setTextColor},           {25, &Player::setBackground},
        {27, &Player::moveTo},              {29, &Player::excludeClip},            {30, &Player::intersectClip},
        {31, &Player::scaleViewport},       {32, &Player::scaleWindow},            {33, &Player::save},
        {34, &Player::restore},             {35, &Player::setWorld},               {36, &Player::modifyWorld},
        {37, &Player::selectObject},        {38, &Player::createPen},              {39, &Player::createBrush},
        {40, &Player::deleteObject},        {41, &Player::angleArc},               {42, &Player::ellipse},
        {43, &Player::rectangle},           {44, &Player::roundRectangle},         {45, &Player::arc<DeviceContext::OpenArc>},
        {46, &Player::arc<DeviceContext::Chord>}, {47, &Player::arc<DeviceContext::Pie>}, {49, &Player::createOther},
        {54, &Player::lineTo},              {55, &Player::arcTo},                  {57, &Player::setArcDirection},
        {59, &Player::beginPath},           {60, &Player::endPath},                {61, &Player::closeFigure},
        {62, &Player::fillPath},            {63, &Player::strokeAndFillPath},      {64, &Player::strokePath},
        {67, &Player::clipToPath},          {68, &Player::endPath},                {75, &Player::selectClipRegion},
        {76, &Player::bitmap<SameSize>},    {77, &Player::bitmap<Scaled>},         {78, &Player::bitmap<SameSize>},
        {80, &Player::dibToDevice},         {81, &Player::stretchDib},             {82, &Player::createFont},
        {83, &Player::extendedText<false>}, {84, &Player::extendedText<true>},     {85, &Player::polyBezier<narrow>},
        {86, &Player::drawPolygon<narrow>}, {87, &Player::polyline<narrow>},       {88, &Player::polyBezierTo<narrow>},
        {89, &Player::polylineTo<narrow>},  {90, &Player::polyPolyline<narrow>},   {91, &Player::polyPolygon<narrow>},
        {93, &Player::createPatternBrush},  {94, &Player::createPatternBrush},     {95, &Player::createExtendedPen},
        {108, &Player::smallText},          {114, &Player::bitmap<Blended>},       {116, &Player::bitmap<Transparent>},
    };
    // clang-format on
    return table;
}
}

OutputPainterStrategy::OutputPainterStrategy(QPainter &painter, QSize &size, bool keepAspectRatio)
    : m_painter(painter)
    , m_size(size)
    , m_keepAspectRatio(keepAspectRatio)
{
}

bool Parser::load(const QByteArray &data)
{
    constexpr quint32 signature = 0x464D4520;
    MetafileReader header(data);
    const quint32 type = header.u32();
    const qint64 headerSize = header.u32();
    const QRectF bounds = header.rect32();
    QRectF frame = header.rect32(); // hundredths of a millimetre
    if (type != 1 || header.u32() != signature || headerSize < 88 || !m_output || m_output->m_size.isEmpty())
        return false;
    header.seek(72);
    const QPointF pixels = header.point32(), millimetres = header.point32();
    if (!header.ok())
        return false;
    const bool measured = pixels.x() > 0 && pixels.y() > 0 && millimetres.x() > 0 && millimetres.y() > 0;
    const QSizeF density = measured ? QSizeF(pixels.x() / millimetres.x(), pixels.y() / millimetres.y()) : QSizeF(4, 4);
    frame = QRectF(frame.x() / 100 * density.width(), frame.y() / 100 * density.height(),
                   frame.width() / 100 * density.width(), frame.height() / 100 * density.height());
    if (frame.isEmpty())
        frame = bounds.isEmpty() ? QRectF(0, 0, 1000, 1000) : bounds;

    QSizeF scale(m_output->m_size.width() / frame.width(), m_output->m_size.height() / frame.height());
    QPointF margin;
    if (m_output->m_keepAspectRatio) {
        const qreal smaller = qMin(scale.width(), scale.height());
        scale = QSizeF(smaller, smaller);
        margin = QPointF(m_output->m_size.width() - frame.width() * smaller, m_output->m_size.height() - frame.height() * smaller) / 2;
    }
    // clang-format off
    DeviceContext context(&m_output->m_painter, QTransform::fromTranslate(-frame.x(), -frame.y())
                              * QTransform::fromScale(scale.width(), scale.height())
                              * QTransform::fromTranslate(margin.x(), margin.y()));
    // clang-format on
    context.pixelsPerMillimetre = density;

    Player player(context);
    qint64 at = headerSize;
    while (at + recordHeaderSize <= data.size()) {
        MetafileReader record(data.constData() + at, recordHeaderSize);
        const quint32 recordType = record.u32();
        const qint64 size = record.u32();
        if (recordType == endOfFile)
            return true;
        if (size < recordHeaderSize || size > data.size() - at)
            return size >= recordHeaderSize && context.drawn; // cut off: what came before counts
        player.play(recordType, data.constData() + at, size);
        at += size;
    }
    return context.drawn;
}
}
