// SPDX-License-Identifier: LGPL-2.0-or-later
#include "OldDrawing.h"

#include "GlobalsHandler.h"
#include "records/RecordTable.h"

#include <algorithm>
#include <QCryptographicHash>

namespace Brantel
{
namespace
{
// Rebuilds the objects of an older sheet as nested drawing records of the later format. addShape
// reads one object, appends a finished Shape record to m_shapes and, for a picture, remembers
// where its number stands. addPicture then adds the image to the workbook's store and writes the
// number at that place, so it has to come before the next addShape. At the end container wraps the
// shapes of the sheet, and pictureContainer wraps the store that the sheets of a workbook share.
enum ObjectKind {
    Line = 1,
    Rectangle,
    Oval,
    Arc,
    Chart,
    TextBox,
    Button,
    Picture,
    Label = 14,
};
struct ShapeOfObject {
    quint32 object;
    int shape;
};
// Object types that are not listed here are refused by addShape. The second number becomes the
// instance of the ShapeKind record.
constexpr ShapeOfObject shapes[] = {{Line, 20}, {Rectangle, 1}, {Oval, 3}, {Arc, 19}, {Chart, 201}, {TextBox, 202}, {Button, 202}, {Picture, 75}, {Label, 202}};

enum ArtRecord {
    // clang-format off
    DrawingGroup = 0xF000, PictureStore, Drawing, Group, Shape, DrawingGroupBlock = 0xF006, StoreEntry, DrawingBlock, Coordinates, ShapeKind,
    Properties, Anchor = 0xF010, ClientData, MetafileBlip = 0xF01B, BitmapBlip = 0xF01F
};
// clang-format on
constexpr int whole = 0xF; // the version of records that hold others
// The group that stands for the sheet itself has this number; shapes get higher ones.
constexpr quint32 firstShape = 1024;

// Writes the lowest byte first: 0x0142 in two bytes becomes 42 01.
QByteArray number(quint32 value, int bytes = 4)
{
    QByteArray stored;
    for (int i = 0; i < bytes; ++i)
        stored += char(value >> 8 * i);
    return stored;
}

// The header takes eight bytes: version in the lowest 4 bits and instance above it, then type,
// then the length of the body without the header. Version 2 with instance 20 gives 0x0142.
QByteArray artRecord(int type, const QByteArray &body, int version = 0, int instance = 0)
{
    return number(quint32(version | instance << 4), 2) + number(quint32(type), 2) + number(quint32(body.size())) + body;
}

// Takes six bytes, from which addShape works out how many properties there are.
QByteArray property(int id, quint32 value)
{
    return number(quint32(id), 2) + number(value);
}

// Red goes into the lowest byte, so pure red is 0x0000FF and pure blue 0xFF0000.
QByteArray colorProperty(int id, const QColor &color)
{
    return property(id, quint32(color.red() | color.green() << 8 | color.blue() << 16));
}

QByteArray fillProperties(const ObjRecord &object, const Workbook &workbook)
{
    enum {
        FillColor = 0x0181,
        Flags = 0x01BF,
        Solid = 1,
        IsFilled = 0x100010,
        IsEmpty = 0x100000,
    };
    if (object.objectType == Line || (!object.hasAutomaticFill && object.fillPattern == 0))
        return property(Flags, IsEmpty);
    // Patterns are not carried over: a solid one gives its own colour, any other just the colour
    // behind it.
    const quint32 color = object.fillPattern == Solid ? object.fillColor : object.fillBackColor;
    return colorProperty(FillColor, object.hasAutomaticFill ? QColor(Qt::white) : workbook.color(int(color))) + property(Flags, IsFilled);
}

QByteArray lineProperties(const ObjRecord &object, const Workbook &workbook)
{
    enum {
        LineColor = 0x01C0,
        Width = 0x01CB,
        Dashes = 0x01CE,
        StartArrow = 0x01D0,
        EndArrow,
        Flags = 0x01FF,
        HasLine = 0x80008,
        HasNone = 0x80000,
    };
    enum Arrow {
        OpenArrow = 1,
        FilledArrow,
        OpenArrows,
        FilledArrows,
    };
    constexpr quint32 lastDashes = 4, hairline = 1270, emuPerWeight = 9525, triangle = 1, openHead = 5;
    // An automatic line is drawn whatever its style says.
    if (object.lineStyle > lastDashes && !object.hasAutomaticLine)
        return property(Flags, HasNone);
    // Weight 0 would give no width at all, so it becomes 1270; weight 2 gives 2 * 9525 = 19050.
    QByteArray properties = colorProperty(LineColor, object.hasAutomaticLine ? QColor(Qt::black) : workbook.color(int(object.lineColor)))
        + property(Width, std::max(hairline, object.lineWeight * emuPerWeight)) + property(Dashes, object.hasAutomaticLine ? 0 : object.lineStyle);
    const quint32 head = object.arrow == FilledArrow || object.arrow == FilledArrows ? triangle : openHead;
    // Kinds 3 and 4 have a head at both ends, 1 and 2 just at the end, and others have none.
    if (object.arrow == OpenArrows || object.arrow == FilledArrows)
        properties += property(StartArrow, head);
    if (object.arrow >= OpenArrow && object.arrow <= FilledArrows)
        properties += property(EndArrow, head);
    return properties + property(Flags, HasLine);
}

/// Behind the fields come a name, a macro, the text and its fonts. Only from the end one can tell where each begins.
void readText(const Record &record, const ObjRecord &stored, DrawingObject &object)
{
    // A text of odd length is followed by a filling byte: 5 characters and 16 bytes of runs take 5
    // + 1 + 16 = 22 bytes at the end of the record.
    const quint32 behindFields = stored.textLength + stored.textLength % 2 + stored.runBytes;
    // Has to be checked before the subtraction below, which is unsigned and would wrap around.
    if (stored.textLength == 0 || behindFields > record.size)
        return;
    RecordReader in(record, record.size - behindFields);
    object.text.text = in.byteText(stored.textLength).replace('\r', '\n');
    in.skip(stored.textLength % 2);
    object.text.runs = fontRuns(in.bytes(stored.runBytes), 8);
    object.horizontalAlignment = int(stored.hAlign);
    object.verticalAlignment = int(stored.vAlign);
}
}

OldDrawing::OldDrawing(Workbook &workbook)
    : m_workbook(workbook)
{
}

bool OldDrawing::addShape(const Record &record, DrawingObject &object)
{
    enum {
        PictureNumber = 0x4104,
        HasAnchorAndKind = 0xA00,
        FlipH = 0x40,
        FlipV = 0x80,
    };
    constexpr quint32 leastSize = 42; // of this older form
    // Corner 1 mirrors the line from left to right, 2 in both directions, 3 from top to bottom.
    constexpr quint32 flips[] = {0, FlipH, FlipH | FlipV, FlipV}; // by the corner where a line begins
    const auto stored = read<ObjRecord>(record);
    const auto shape = std::find_if(std::begin(shapes), std::end(shapes), [&](const ShapeOfObject &shape) { return shape.object == stored.objectType; });
    // Reset before anything can return, so that a picture behind a refused object is not given to
    // an earlier shape.
    m_pictureNumberAt = -1;
    if (record.size < leastSize || stored.isHidden || shape == std::end(shapes))
        return false;
    if (stored.objectType == Button || stored.objectType == Chart)
        object.kind = int(stored.objectType);
    object.isPrinted = stored.isOnPaper;
    if (stored.objectType == TextBox || stored.objectType == Button || stored.objectType == Label)
        readText(record, stored, object);

    const quint32 flags = HasAnchorAndKind | (stored.objectType == Line ? flips[stored.firstCorner & 3] : 0);
    // The picture number has to stay the first property, since its place is computed from that
    // below. The 0 is replaced by addPicture.
    QByteArray properties = stored.objectType == Picture ? property(PictureNumber, 0) : QByteArray();
    properties += fillProperties(stored, m_workbook) + lineProperties(stored, m_workbook);
    constexpr int propertySize = 6, headSize = 8;
    // The bytes gathered so far serve as a counter. The numbers have gaps, but no two shapes of a
    // sheet share one; the first gets 1025.
    const QByteArray kind = artRecord(ShapeKind, number(firstShape + 1 + quint32(m_shapes.size())) + number(flags), 2, shape->shape);
    // Has to be taken before the shape is appended. Behind the present end come the Shape header
    // with 8 bytes, the kind with 16, the header of the properties with 8 and the property's id
    // with 2, so the number stands 34 bytes further on.
    if (stored.objectType == Picture)
        m_pictureNumberAt = m_shapes.size() + headSize + kind.size() + headSize + 2;
    // clang-format off
    m_shapes += artRecord(Shape, kind + artRecord(Properties, properties, 3, properties.size() / propertySize)
                                     + artRecord(Anchor, number(0, 2) + stored.anchor) + artRecord(ClientData, QByteArray()),
                          whole);
    // clang-format on
    return true;
}

void OldDrawing::addPicture(const Record &record)
{
    enum Format {
        Metafile = 2,
        Bitmap = 9,
    };
    enum {
        Uncompressed = 0xFE,
        MetafileInstance = 0x216,
        BitmapInstance = 0x7A8,
    };
    const auto stored = read<PictureRecord>(record);
    QByteArray data = stored.picture;
    if (m_pictureNumberAt < 0 || (stored.format != Metafile && stored.format != Bitmap))
        return;
    // Taken before the front of a metafile is cut off, so the id covers the picture as it was
    // stored.
    const QByteArray id = QCryptographicHash::hash(data, QCryptographicHash::Md5);
    QByteArray blip;
    if (stored.format == Bitmap) {
        blip = artRecord(BitmapBlip, id + '\xFF' + data, 0, BitmapInstance);
    } else {
        data.remove(0, 8); // how large it wants to be shown
        // clang-format off
        blip = artRecord(MetafileBlip, id + number(quint32(data.size())) + QByteArray(24, 0) + number(quint32(data.size()))
                                           + char(Uncompressed) + char(Uncompressed) + data, 0, MetafileInstance);
    }
    // The entry and the raised count belong together: the shape refers to its picture by that
    // count.
    m_workbook.oldPictures += artRecord(StoreEntry, QByteArray(2, 0) + id + number(0xFF, 2) + number(quint32(blip.size())) + number(1) + number(0)
                                                        + number(0) + blip, 2);
    // clang-format on
    m_shapes.replace(m_pictureNumberAt, 4, number(quint32(++m_workbook.oldPictureCount)));
    // A second picture record for the same shape is ignored from here on.
    m_pictureNumberAt = -1;
}

QByteArray OldDrawing::container() const
{
    if (m_shapes.isEmpty())
        return QByteArray();
    constexpr quint32 isGroup = 0x5;
    // The group needs a shape for the sheet itself before all others.
    const QByteArray sheet = artRecord(Shape, artRecord(Coordinates, QByteArray(16, 0), 1) + artRecord(ShapeKind, number(firstShape) + number(isGroup), 2), whole);
    return artRecord(Drawing, artRecord(DrawingBlock, number(1) + number(firstShape), 0, 1) + artRecord(Group, sheet + m_shapes, whole), whole);
}

// Expects whole StoreEntry records in a row, as addPicture appends them to oldPictures.
QByteArray OldDrawing::pictureContainer(const QByteArray &pictures)
{
    const QByteArray block = artRecord(DrawingGroupBlock, number(2 * firstShape) + number(1) + number(1) + number(1));
    return artRecord(DrawingGroup, block + artRecord(PictureStore, pictures, whole), whole);
}
}
