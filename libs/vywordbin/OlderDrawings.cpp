// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OlderDrawings.h"

#include "OlderModifiers.h"
#include "Plc.h"

namespace WordBin
{
namespace
{
// Rewrites drawings made of simple primitives as shape records of the Office drawing format. The
// constructor does the work: it goes through the table of places, flattens a drawing into
// primitives with `collect`, has `shapeOf` write them as shapes and keeps the result with its
// position. Afterwards `places` and `shapes` only join what was kept, the first in the order of
// the text, the second in the order of stacking; the ids written by the constructor connect the
// two. The helpers in front build records from the inside out, as a record's head needs the size
// of its content.
constexpr int containerVersion = 0xF;
constexpr int drawingHeadSize = 10, primitiveHeadSize = 12;

enum PrimitiveKind {
    Group,
    Line,
    TextBox,
    Rectangle,
    Ellipse,
    Arc,
    Polyline,
    Callout,
};

enum RecordType {
    DrawingGroup = 0xF000,
    DrawingOfPart = 0xF002,
    ShapeGroup = 0xF003,
    ShapeContainer = 0xF004,
    DrawingGroupNumbers = 0xF006,
    PictureEntry = 0xF007,
    DrawingNumbers = 0xF008,
    GroupCoordinates = 0xF009,
    ShapeHead = 0xF00A,
    ShapeProperties = 0xF00B,
    ChildAnchor = 0xF00F,
    WindowsMetafile = 0xF01B,
};

enum ShapeFlag {
    IsGroup = 0x001,
    IsChild = 0x002,
    IsOutermost = 0x004,
    FlipHorizontally = 0x040,
    FlipVertically = 0x080,
    HasPlace = 0x200,
};

QByteArray record(int version, int instance, int type, const QByteArray &content)
{
    // Version and instance share a word, so version 2 with instance 20 becomes 0x0142. The size
    // leaves out the 8 bytes of the head.
    return storedNumber(quint32(version | instance << 4), 2) + storedNumber(quint32(type), 2) + storedNumber(quint32(content.size()), 4) + content;
}

QByteArray container(int type, const QByteArray &content)
{
    return record(containerVersion, 0, type, content);
}

QByteArray shapeHead(int type, quint32 id, int flags)
{
    return record(2, type, ShapeHead, storedNumber(id, 4) + storedNumber(quint32(flags), 4));
}

QByteArray rectangle(int x, int y, int width, int height)
{
    // Stored as left, top, right and bottom, not with its size.
    return storedNumber(quint32(x), 4) + storedNumber(quint32(y), 4) + storedNumber(quint32(x + width), 4) + storedNumber(quint32(y + height), 4);
}

/// The properties of one shape.
class Properties
{
public:
    void add(quint16 id, quint32 value)
    {
        m_entries += storedNumber(id, 2) + storedNumber(value, 4);
        ++m_count;
    }
    void addArray(quint16 id, int elementSize, const QByteArray &elements)
    {
        // The entry of an array holds just its length in bytes; the array itself goes behind all
        // entries, in the same order. Three points of 4 bytes make 6 + 12 = 18.
        constexpr quint16 isComplex = 0x8000;
        const QByteArray count = storedNumber(quint32(elements.size() / elementSize), 2);
        const QByteArray array = count + count + storedNumber(quint32(elementSize), 2) + elements;
        add(id | isComplex, quint32(array.size()));
        m_arrays += array;
    }
    // The instance is the number of properties, so this may be asked for only after the last one
    // was added.
    QByteArray stored() const { return record(3, m_count, ShapeProperties, m_entries + m_arrays); }

private:
    QByteArray m_entries, m_arrays;
    int m_count = 0;
};

void addLine(Properties &properties, const Bytes &line)
{
    // A line of 20 twips, which is one point, becomes 12700.
    constexpr int emuPerTwip = 635;
    constexpr quint16 noLine = 5;
    constexpr quint32 drawn = 0x80008, notDrawn = 0x80000;
    const quint16 style = line.u16(6);
    properties.add(0x01C0, line.u32(0) & 0xFFFFFF);
    properties.add(0x01CB, quint32(line.u16(4)) * emuPerTwip);
    if (style > 0 && style < noLine)
        properties.add(0x01CE, style);
    properties.add(0x01FF, style == noLine ? notDrawn : drawn);
}

/// Patterns become a colour between their two.
void addFilling(Properties &properties, const Bytes &filling)
{
    constexpr quint8 percentages[] = {0, 0, 5, 10, 20, 25, 30, 40, 50, 60, 70, 75, 80, 90};
    constexpr quint32 filled = 0x100010, notFilled = 0x100000;
    const quint16 pattern = filling.u16(8);
    // Pattern 3 takes 10 percent of the first colour: 0 over 255 gives (0 * 10 + 255 * 90) / 100 =
    // 229. Patterns beyond the table count as half and half.
    const quint32 foreShare = pattern < std::size(percentages) ? percentages[pattern] : 50;
    quint32 color = 0;
    for (int i = 0; i < 3; ++i)
        color |= (filling.u8(i) * foreShare + filling.u8(4 + i) * (100 - foreShare)) / 100 << 8 * i;
    properties.add(0x0181, color);
    // Patterns 0 and 1 both give the second colour alone, but 0 isn't filled at all.
    properties.add(0x01BF, pattern == 0 ? notFilled : filled);
}

void addArrows(Properties &properties, const Bytes &ends)
{
    for (int end = 0; end < 2; ++end) {
        // Either end has a word of its own; whatever kind its low two bits tell, the same
        // arrowhead is written.
        if (ends.u16(2 * end) & 3)
            properties.add(quint16(0x01D0 + end), 1);
    }
}

void addPath(Properties &properties, const Bytes &polyline, int width, int height)
{
    constexpr int pointsAt = 2, pointSize = 4;
    constexpr quint16 moveTo = 0x4000, closePath = 0x6001, endPath = 0x8000;
    // The lowest bit says that the path is closed, the others count the points: 7 means 3 points,
    // closed. The count is limited to the points really stored.
    const int count = std::min(polyline.u16(0) >> 1, (polyline.size() - pointsAt) / pointSize);
    if (count < 2)
        return;
    // The first point is moved to and the rest are lines, so 3 points give one move and 2 lines.
    QByteArray segments = storedNumber(moveTo, 2) + storedNumber(quint32(count - 1), 2);
    if (polyline.u16(0) & 1)
        segments += storedNumber(closePath, 2);
    // The path's own coordinates span the size of the primitive, so its points can be copied
    // without scaling.
    properties.add(0x0142, quint32(width));
    properties.add(0x0143, quint32(height));
    properties.addArray(0x0145, pointSize, polyline.mid(pointsAt, pointSize * count).bytes());
    properties.addArray(0x0146, 2, segments + storedNumber(endPath, 2));
}
}

/// Takes groups apart: the places of their members count from their own.
void OlderDrawings::collect(const Bytes &stored, int x, int y, std::vector<Primitive> &primitives)
{
    constexpr int calloutHeadSize = primitiveHeadSize + 8;
    for (int at = 0; at + primitiveHeadSize <= stored.size();) {
        // At least the size of a head, so that a stored size of 0 can't keep the loop in place.
        const int size = std::max<int>(stored.u16(at + 2), primitiveHeadSize);
        Bytes primitive = stored.mid(at, size);
        at += size;
        // A group yields no primitive but moves the origin for those behind it: after a group at
        // (100, 50), a line at (10, 5) lies at (110, 55).
        if (primitive.u8(0) == Group) {
            x += primitive.s16(4);
            y += primitive.s16(6);
            continue;
        }
        // A callout has a further primitive behind its longer head, which takes its place here,
        // with its own kind and position.
        if (primitive.u8(0) == Callout)
            primitive = primitive.mid(calloutHeadSize);
        primitives.push_back({primitive, x + primitive.s16(4), y + primitive.s16(6)});
    }
}

QByteArray OlderDrawings::shapeOf(const Primitive &primitive, quint32 id, const QByteArray &anchor)
{
    // Indexed by PrimitiveKind, so the order of both has to agree.
    constexpr int shapeTypes[] = {0, 20, 202, 1, 3, 19, 0}, roundRectangle = 2;
    constexpr int lineSize = 8, fillingSize = 10, shadowSize = 6, endsSize = 4;
    const int kind = primitive.stored.u8(0);
    const Bytes body = primitive.stored.mid(primitiveHeadSize);
    // Kinds other than Line begin with line, filling and shadow; a Line has its two points in
    // front instead, and no filling.
    const Bytes behindFilling = body.mid(lineSize + fillingSize), behindShadow = behindFilling.mid(shadowSize);
    int type = kind < int(std::size(shapeTypes)) ? shapeTypes[kind] : 0;
    // Without an anchor the shape stands alone; a member of a group brings one and is marked as a
    // child.
    int flags = anchor.isEmpty() ? HasPlace : HasPlace | IsChild;
    const auto flip = [&flags](bool horizontally, bool vertically) { flags |= (horizontally ? FlipHorizontally : 0) | (vertically ? FlipVertically : 0); };

    Properties properties;
    if (kind == TextBox) {
        constexpr int emuPerTwip = 635;
        // The counter runs on from drawing to drawing, so the numbers follow the order in which
        // shapes are made.
        properties.add(0x0080, ++m_textBoxes << 16);
        for (quint16 side = 0x0081; side <= 0x0084; ++side)
            properties.add(side, quint32(behindShadow.u16(2)) * emuPerTwip);
    } else if (kind == Polyline) {
        addPath(properties, behindFilling.mid(endsSize + shadowSize), primitive.stored.u16(8), primitive.stored.u16(10));
    }
    if (kind == Line) {
        // A shape knows only its box, so the direction becomes flips: from (0, 100) to (200, 0) is
        // flipped vertically only.
        flip(body.u16(0) > body.u16(4), body.u16(2) > body.u16(6));
        addLine(properties, body.mid(8));
        addArrows(properties, body.mid(8 + lineSize));
    } else {
        addFilling(properties, body.mid(lineSize));
        addLine(properties, body);
        if (kind == Polyline)
            addArrows(properties, behindFilling);
    }
    if (kind == Rectangle && behindShadow.u16(0) & 1)
        type = roundRectangle;
    if (kind == Arc)
        flip(behindShadow.u8(0), !behindShadow.u8(1));
    return container(ShapeContainer, shapeHead(type, id, flags) + properties.stored() + anchor);
}

OlderDrawings::OlderDrawings(const Bytes &stream, const Bytes &places, bool isHeader)
    : m_firstId(isHeader ? 0x10000 : 1024)
{
    constexpr int recordSize = 6;
    constexpr quint16 inFront = 0x2000;
    constexpr quint16 besideNothing = 3 << 5, belowText = 0x4000;
    const Plc table = Plc::withoutOverlaps(places, recordSize);
    quint32 id = m_firstId;
    qint64 left = stream.size(); // drawings that lie on each other could unfold a small file without end
    for (int i = 0; i < table.count(); ++i) {
        const quint32 offset = table.record(i).u32(0);
        // The drawing's length stands in its second word and includes the head.
        const Bytes drawing = stream.mid(offset, stream.u16(qint64(offset) + 2));
        left -= drawing.size();
        // In a stream of 1000 bytes, a second drawing of 600 ends the loop; the first is kept.
        if (left < 0)
            break;
        std::vector<Primitive> primitives;
        collect(drawing.mid(drawingHeadSize), 0, 0, primitives);
        if (primitives.empty())
            continue;

        const Bytes outer = drawing.mid(drawingHeadSize, primitiveHeadSize); // of a group, or the only one
        const int x = outer.s16(4), y = outer.s16(6), width = outer.u16(8), height = outer.u16(10);
        // Counted up first, because `shapes` gives m_firstId itself to the outermost group.
        const quint32 ownId = ++id;
        QByteArray shape;
        if (outer.u8(0) != Group) {
            shape = shapeOf(primitives.front(), ownId, {});
        } else {
            // The group's coordinates equal its place, so members can keep the positions that
            // `collect` added up.
            shape = container(ShapeContainer, record(1, 0, GroupCoordinates, rectangle(x, y, width, height)) + shapeHead(0, ownId, IsGroup | HasPlace));
            for (const Primitive &primitive : primitives) {
                const QByteArray place = rectangle(primitive.x, primitive.y, primitive.stored.u16(8), primitive.stored.u16(10));
                shape += shapeOf(primitive, ++id, record(0, 0, ChildAnchor, place));
            }
            shape = container(ShapeGroup, shape);
        }

        const quint16 order = drawing.u16(6);
        // The layout that `shapePlaces` takes apart: bytes 1 and 2 without the bit for the front
        // give 0x4072.
        const int flags = (drawing.u8(4) & 3) << 1 | (drawing.u8(5) & 3) << 3 | besideNothing | (order & inFront ? 0 : belowText);
        const QByteArray place = storedNumber(ownId, 4) + rectangle(x, y, width, height) + storedNumber(quint32(flags), 2) + storedNumber(0, 4);
        m_drawings.push_back({table.position(i), order, place, shape});
    }
}

QByteArray OlderDrawings::places() const
{
    QByteArray positions, records;
    for (const Drawing &drawing : m_drawings) {
        positions += storedNumber(drawing.cp, 4);
        records += drawing.place;
    }
    // One position more than records, as a Plc needs an end for the last; without drawings there
    // is no table at all.
    return isEmpty() ? QByteArray() : positions + storedNumber(m_drawings.back().cp + 1, 4) + records;
}

QByteArray OlderDrawings::shapes() const
{
    // Pointers are sorted, not the drawings, because `places` relies on their order in the text.
    std::vector<const Drawing *> sorted;
    for (const Drawing &drawing : m_drawings)
        sorted.push_back(&drawing);
    // Stable, so drawings of equal order stay as they follow in the text. The bit for the front
    // takes part: 0x2001 comes after 0x0005.
    std::stable_sort(sorted.begin(), sorted.end(), [](const Drawing *a, const Drawing *b) { return a->order < b->order; });

    QByteArray all = container(ShapeContainer, record(1, 0, GroupCoordinates, rectangle(0, 0, 0, 0)) + shapeHead(0, m_firstId, IsGroup | IsOutermost));
    for (const Drawing *drawing : sorted)
        all += drawing->shape;
    const QByteArray numbers = storedNumber(quint32(m_drawings.size() + 1), 4) + storedNumber(m_firstId, 4);
    return container(DrawingOfPart, record(0, 1, DrawingNumbers, numbers) + container(ShapeGroup, all));
}

QByteArray drawingGroup()
{
    constexpr quint32 mostShapes = 3072, clusters = 3, shapes = 2, drawings = 2;
    const QByteArray numbers = storedNumber(mostShapes, 4) + storedNumber(clusters, 4) + storedNumber(shapes, 4) + storedNumber(drawings, 4);
    const QByteArray used = storedNumber(1, 4) + storedNumber(1, 4) + storedNumber(2, 4) + storedNumber(1, 4);
    return container(DrawingGroup, record(0, 0, DrawingGroupNumbers, numbers + used));
}

QByteArray pictureRecords(const QByteArray &metafile)
{
    constexpr int pictureFrame = 75, metafileKind = 3, metafileInstance = 0x216, idSize = 16, placeSize = 24;
    constexpr quint16 shownPicture = 0x4104;
    constexpr char notCompressed = char(0xFE);
    Properties properties;
    // Pictures are counted from 1, so this shows the single entry written behind the shape.
    properties.add(shownPicture, 1);
    const QByteArray size = storedNumber(quint32(metafile.size()), 4);
    // Both sizes are equal because the metafile is stored uncompressed; 50 bytes stand in front of
    // it.
    const QByteArray picture = record(0, metafileInstance, WindowsMetafile,
                                      QByteArray(idSize, 0) + size + QByteArray(placeSize, 0) + size + notCompressed + notCompressed + metafile);
    // The size includes the picture's own record head: a metafile of 1000 bytes gives 8 + 50 +
    // 1000 = 1058.
    const QByteArray entry = QByteArray(2, metafileKind) + QByteArray(idSize, 0) + storedNumber(0, 2) + storedNumber(quint32(picture.size()), 4)
        + storedNumber(1, 4) + QByteArray(8, 0);
    return container(ShapeContainer, shapeHead(pictureFrame, 0, HasPlace) + properties.stored()) + record(2, metafileKind, PictureEntry, entry + picture);
}
}
