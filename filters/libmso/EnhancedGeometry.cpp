// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EnhancedGeometry.h"

#include "LittleEndian.h"
#include "PresetShapes.h"
#include "ShapeStyle.h"
#include "ShapeType.h"
#include "VyXmlWriter.h"
#include "Writer.h"

#include <QDebug>
#include <QPoint>
#include <QtMath>
#include <algorithm>
#include <cmath>
#include <optional>

using namespace MSO;

namespace
{
// Leaves an attribute out when the shape isn't flipped that way, which ODF reads as false. It adds
// to the element that is open, so it has to run before the first child, such as an equation, is
// written.
void writeMirrorFlags(const Placement &place, VyXmlWriter &xml)
{
    if (place.flipV)
        xml.addAttribute("draw:mirror-vertical", "true");
    if (place.flipH)
        xml.addAttribute("draw:mirror-horizontal", "true");
}

// Free-forms

/**
 * What the guides of a shape come to. Each is a formula of three operands, which may be numbers, adjustments,
 * edges of the shape or guides before it.
 */
QVector<double> guideValues(const ShapeStyle &shape)
{
    // clang-format off
    enum Formula { Sum, Product, Middle, Absolute, Minimum, Maximum, If, Length, Angle, Sine, Cosine, CosineOfAngle,
                   SineOfAngle, Root, SumOfAngles, Ellipse, Tangent };
    // clang-format on
    enum Operand {
        // Numbers that an operand can stand for when it is a reference: 0x0140 to 0x0143 are left,
        // top, right and bottom, 0x0147 to 0x014E the eight adjustments, and 0x0400 is the first
        // guide. The arrays below must keep that order.
        Edges = 0x0140,
        Adjustments = 0x0147,
        Guides = 0x0400,
    };
    const int edges[] = {shape.geoLeft(), shape.geoTop(), shape.geoRight(), shape.geoBottom()};
    const int adjustments[] = {shape.adjustValue(), shape.adjust2Value(), shape.adjust3Value(), shape.adjust4Value(),
                               shape.adjust5Value(), shape.adjust6Value(), shape.adjust7Value(), shape.adjust8Value()};
    const auto radians = [](double fixedDegrees) { return qDegreesToRadians(fixedDegrees / 65536); };

    const IMsoArray array = shape.pGuidesArray();
    constexpr int size = 8;
    QVector<double> values;
    // Each guide takes eight bytes: a word for the formula and three for its operands. The loop
    // ends at the announced number or at the end of the data, whichever comes first, and a guide
    // cut short is ignored.
    for (int at = 0; at + size <= array.data.size() && values.size() < array.nElems; at += size) {
        const char *guide = array.data.constData() + at;
        const int formula = Brantel::readU16(guide);
        const auto operand = [&](int n) -> double {
            // Signed, so that plain numbers can be negative: the word 0xFFFF is -1.
            const int number = Brantel::readS16(guide + 2 * n);
            // Bits 13, 14 and 15 of the formula say whether the first, second and third operand
            // are references. The word 0x2001 is a Product whose first operand alone is one: with
            // 0x0147, 1 and 2 it halves the first adjustment, so 5400 gives 2700.
            if (!(formula >> (12 + n) & 1))
                return number;
            if (number >= Edges && number < Edges + 4)
                return edges[number - Edges];
            if (number >= Adjustments && number < Adjustments + 8)
                return adjustments[number - Adjustments];
            // Only guides before this one have a value yet. A reference to itself, to a later
            // guide or to a number that means nothing falls outside the list, and value() gives 0
            // for it.
            return values.value(number - Guides);
        };
        const double a = operand(1), b = operand(2), c = operand(3);
        // An unknown formula leaves 0, which is appended all the same, since later guides and the
        // vertices count by position.
        double value = 0;
        // The lower 13 bits are the number of the formula, which the enumerators above count from
        // 0. Inserting or moving one there would change the meaning of those after it.
        switch (formula & 0x1FFF) {
        case Sum: value = a + b - c; break;
        case Product: value = c != 0 ? a * b / c : 0; break;
        case Middle: value = (a + b) / 2; break;
        case Absolute: value = std::abs(a); break;
        case Minimum: value = std::min(a, b); break;
        case Maximum: value = std::max(a, b); break;
        case If: value = a > 0 ? b : c; break;
        case Length: value = std::sqrt(a * a + b * b + c * c); break;
        // Angles are kept in 1/65536 of a degree: for a = b = 1 this is 45 * 65536 = 2949120. The
        // sines and cosines below undo that scale in radians().
        case Angle: value = qRadiansToDegrees(std::atan2(b, a)) * 65536; break;
        case Sine: value = a * std::sin(radians(b)); break;
        case Cosine: value = a * std::cos(radians(b)); break;
        // The angle comes from the sides b and c: with a = 10, b = 3 and c = 4 this gives 6, and
        // the sine below gives 8.
        case CosineOfAngle: value = a * std::cos(std::atan2(c, b)); break;
        case SineOfAngle: value = a * std::sin(std::atan2(c, b)); break;
        case Root: value = std::sqrt(std::max(a, 0.0)); break;
        // Here a is in 1/65536 of a degree, but b and c are whole degrees.
        case SumOfAngles: value = a + (b - c) * 65536; break;
        // The height of an ellipse at a, with half axes b and c: a = 3, b = 5 and c = 10 give 8.
        // Beyond the ellipse the root would be of a negative number, so it is held at 0.
        case Ellipse: value = b != 0 ? c * std::sqrt(std::max(1 - a / b * a / b, 0.0)) : 0; break;
        case Tangent: value = a * std::tan(radians(b)); break;
        }
        values.append(value);
    }
    return values;
}

/// A coordinate of 0x80000000 and more names a guide.
bool namesGuide(qint32 coordinate)
{
    // The lower seven bits are the guide's number, so 0x80000003 is guide 3. Ordinary negative
    // coordinates don't match: -5 is 0xFFFFFFFB, and the mask leaves 0xFFFFFF80 of it.
    return (quint32(coordinate) & 0xFFFFFF80) == 0x80000000;
}

// One or two bytes are read as unsigned, so only coordinates of four bytes can be negative or name
// a guide.
qint32 coordinate(const char *data, int size)
{
    switch (size) {
    case 1:
        return Brantel::readU8(data);
    case 2:
        return Brantel::readU16(data);
    case 4:
        return qint32(Brantel::readU32(data));
    }
    return 0;
}

// Gives the points as plain numbers, with the guides already worked out. An element size that is
// not two coordinates of 1, 2 or 4 bytes gives no points, and writeFreeformGeometry() then writes
// nothing.
QVector<QPoint> vertices(const ShapeStyle &shape)
{
    const IMsoArray array = shape.pVerticesArray();
    const QVector<double> guides = guideValues(shape);
    const auto value = [&guides](qint32 number) {
        const double guide = namesGuide(number) ? guides.value(number & 0x7F) : number;
        // Guides can come out infinite or beyond the range of int, and converting such a double to
        // int is undefined. Bounds of 2e9 still fit into 32 bits.
        return std::isfinite(guide) ? int(qBound(-2e9, guide, 2e9)) : 0;
    };
    // 0xFFF0 is not a size but a mark for elements cut down to four bytes, that is two coordinates
    // of two bytes.
    const int pointSize = array.cbElem == 0xFFF0 ? 4 : array.cbElem;
    if (pointSize != 2 && pointSize != 4 && pointSize != 8)
        return {};
    QVector<QPoint> points;
    // The announced number can exceed the data: 20 bytes with points of 8 bytes give two points,
    // whatever nElems says.
    const int count = qMin(int(array.nElems), array.data.size() / pointSize);
    points.reserve(count);
    for (int i = 0; i < count; ++i) {
        const char *point = array.data.constData() + i * pointSize;
        points.append(QPoint(value(coordinate(point, pointSize / 2)), value(coordinate(point + pointSize / 2, pointSize / 2))));
    }
    return points;
}

// One entry of the segment list: the letter is written and its points are consumed as often as
// times says.
struct PathCommand {
    char letter; ///< Of ODF's path; 0 when there is none.
    int points;
    int times = 1;
};

// The upper three bits are the kind of segment, the lower 13 a count. 0x2002 is two curves with
// three points each, so it consumes six vertices.
PathCommand pathCommand(quint16 segment)
{
    // A count of 0 still means one. It is used for lines and curves only; the other kinds happen
    // once.
    const int times = qMax(1, segment & 0x1FFF);
    switch (segment >> 13) {
    case 0:
        return {'L', 1, times};
    case 1:
        return {'C', 3, times};
    case 2:
        return {'M', 1};
    case 3:
        return {'Z', 0};
    case 4:
        return {'N', 0};
    case 5: {
        // Arcs and the like, with the number of their points; then how the path is painted.
        static const char letters[] = {0, 0, 0, 'A', 'B', 'W', 'V', 'X', 'Y', 'Q', 'F', 'S'};
        // Here bits 8 to 12 choose the letter and the low byte is the number of points: 0xA604 has
        // kind 6, so it is a V with four points.
        const unsigned kind = segment >> 8 & 0x1F;
        // The number of points is passed on even without a letter, so that enhancedPath() can step
        // over them.
        return {kind < sizeof letters ? letters[kind] : char(0), segment & 0xFF};
    }
    }
    return {0, 0};
}

// Pairs the segments with the vertices: next runs on through the whole list, and each command
// takes up where the one before it stopped. The result therefore depends on every command
// consuming the right number of points.
QString enhancedPath(const QVector<QPoint> &points, const IMsoArray &segments)
{
    QString path;
    int next = 0;
    const int count = qMin(int(segments.nElems), segments.data.size() / 2);
    for (int i = 0; i < count; ++i) {
        const PathCommand command = pathCommand(Brantel::readU16(segments.data.constData() + 2 * i));
        for (int n = 0; n < command.times; ++n) {
            // Compared with what is left, so next never passes the end. When the points run out,
            // the path up to the last complete command is returned.
            if (command.points > points.size() - next) {
                qDebug() << "EnhancedGeometry: index into verticesPoints out of range!";
                return path;
            }
            if (command.letter)
                path += QString(QLatin1Char(command.letter)) + QLatin1Char(' ');
            // Without a letter next still moves on; otherwise all later commands would get the
            // wrong points.
            for (const int end = next + command.points; next < end; ++next) {
                if (command.letter)
                    path += QStringLiteral("%1 %2 ").arg(points[next].x()).arg(points[next].y());
            }
        }
    }
    return path;
}

// Presets

template<class Property> std::optional<int> adjustment(const OfficeArtSpContainer &shape, qint32 Property::*value)
{
    // An adjustment that is missing must stay distinct from one set to 0, since only a missing one
    // is filled in from the preset.
    const auto property = findProperty<Property>(shape);
    return property ? std::optional<int>((*property).*value) : std::nullopt;
}

/// The shape's adjustments, completed by those of the preset, up to the first that neither has.
QStringList modifierList(const PresetShape &preset, const OfficeArtSpContainer &shape)
{
    // The order matters, as the place in this list is also the place in the modifiers.
    const std::optional<int> own[] = {
        adjustment(shape, &AdjustValue::adjustValue),
        adjustment(shape, &Adjust2Value::adjust2Value),
        adjustment(shape, &Adjust3Value::adjust3Value),
        adjustment(shape, &Adjust4Value::adjust4Value),
        adjustment(shape, &Adjust5Value::adjust5Value),
        adjustment(shape, &Adjust6Value::adjust6Value),
        adjustment(shape, &Adjust7Value::adjust7Value),
        adjustment(shape, &Adjust8Value::adjust8Value),
    };
    QStringList modifiers = QString::fromLatin1(preset.modifiers).split(QLatin1Char(' '), Qt::SkipEmptyParts);
    int n = 0;
    for (const std::optional<int> &value : own) {
        // Modifiers count by position, so a gap can't be skipped. With "5400 10800" in the preset,
        // and only the second and third set in the shape to 7000 and 100, the result is "5400 7000
        // 100"; a fourth without a third would be dropped.
        if (!value && n >= modifiers.size())
            break;
        if (n >= modifiers.size())
            modifiers.append(QString());
        if (value)
            modifiers[n] = QString::number(*value);
        ++n;
    }
    return modifiers;
}

/// How many adjustments of a type are angles, which the file keeps in 1/65536 of a degree.
int angleCount(int type)
{
    switch (type) {
    case ShapeType::BlockArc:
        return 1;
    case ShapeType::Arc:
    case ShapeType::CircularArrow:
    case ShapeType::NotchedCircularArrow:
        return 2;
    }
    return 0;
}

QString modifiers(const PresetShape &preset, const OfficeArtSpContainer &shape)
{
    QStringList modifiers = modifierList(preset, shape);
    // Read from the shape again, because only its own values are in 1/65536 of a degree. Those
    // from the preset stay as they are.
    const std::optional<int> angles[] = {adjustment(shape, &AdjustValue::adjustValue),
                                         adjustment(shape, &Adjust2Value::adjust2Value)};
    for (int i = 0; i < angleCount(preset.type); ++i) {
        // The shift keeps whole degrees, also of negative angles: -5898240 becomes -90. The list
        // must reach this far, so if a shape sets only its second angle, the preset has to supply
        // the first.
        if (angles[i])
            modifiers[i] = QString::number(*angles[i] >> 16);
    }
    // The others of an arc say where its centre is, see viewBox().
    if (preset.type == ShapeType::Arc || preset.type == ShapeType::NotchedCircularArrow)
        modifiers = modifiers.mid(0, 2);
    else if (preset.type == ShapeType::CircularArrow)
        modifiers = modifiers.mid(0, 3);
    return modifiers.join(QLatin1Char(' '));
}

QString viewBox(const PresetShape &preset, const OfficeArtSpContainer &shape)
{
    switch (preset.type) {
    case ShapeType::Can:
        return QStringLiteral("0 0 88 21600");
    case ShapeType::Heart:
        return QStringLiteral("0 0 21615 21602");
    case ShapeType::Arc: {
        // The frame holds the part of the circle that is drawn; the circle's own box is twice as fine.
        const ShapeStyle style(nullptr, nullptr, &shape);
        // These are the third and fourth adjustment, which modifiers() cuts off for an arc. When
        // unset, the centre is the lower left corner of the usual frame.
        const int centerX = adjustment(shape, &Adjust3Value::adjust3Value).value_or(0);
        const int centerY = adjustment(shape, &Adjust4Value::adjust4Value).value_or(21600);
        // In 64 bits, as the difference of two ints may not fit into one.
        const auto half = [](qint64 to, qint64 from) { return (to - from) / 2; };
        // With a frame from 0 to 21600 both ways and the centre at 0 and 21600 this gives "10800 0
        // 10800 10800", the upper right quarter of the circle's box.
        return QStringLiteral("%1 %2 %3 %4")
            .arg(10800 + half(style.geoLeft(), centerX))
            .arg(10800 + half(style.geoTop(), centerY))
            .arg(half(style.geoRight(), style.geoLeft()))
            .arg(half(style.geoBottom(), style.geoTop()));
    }
    }
    return QStringLiteral("0 0 21600 21600");
}

void writeEquation(VyXmlWriter &xml, const QString &name, const QString &formula)
{
    xml.startElement("draw:equation");
    xml.addAttribute("draw:name", name);
    xml.addAttribute("draw:formula", formula);
    xml.endElement();
}

/// "$0 top, x 0 10800, switched"
void writeHandle(VyXmlWriter &xml, const QString &handle)
{
    // The first part is the position; each further one is a word that may have numbers after it.
    // In the example "x 0 10800" becomes handle-range-x-minimum 0 and handle-range-x-maximum
    // 10800.
    const QStringList parts = handle.split(QStringLiteral(", "));
    xml.startElement("draw:handle");
    xml.addAttribute("draw:handle-position", parts.first());
    for (const QString &part : parts.mid(1)) {
        const QStringList words = part.split(QLatin1Char(' '));
        if (words[0] == QLatin1String("switched")) {
            xml.addAttribute("draw:handle-switched", "true");
        } else if (words[0] == QLatin1String("polar")) {
            // The centre is that of a view box of 21600 by 21600.
            xml.addAttribute("draw:handle-polar", "10800 10800");
        } else {
            const QByteArray range = words[0] == QLatin1String("radius") ? "draw:handle-radius-range-"
                                                                         : "draw:handle-range-" + words[0].toLatin1() + '-';
            // Anything but "switched" and "polar" needs both a minimum and a maximum after its
            // name, as the words are taken by index.
            xml.addAttribute((range + "minimum").constData(), words[1]);
            xml.addAttribute((range + "maximum").constData(), words[2]);
        }
    }
    xml.endElement();
}

// Empty entries are skipped, so a doubled semicolon leaves no gap: in a list of equations those
// after it would move up one number.
QStringList entries(const char *list)
{
    return QString::fromLatin1(list).split(QLatin1Char(';'), Qt::SkipEmptyParts);
}

void addAttribute(VyXmlWriter &xml, const char *name, const QString &value)
{
    if (!value.isEmpty())
        xml.addAttribute(name, value);
}
}

bool hasOwnPath(const ShapeStyle &shape)
{
    // An outline needs both lists, the points and the segments that join them; one alone doesn't
    // count.
    const IMsoArray points = shape.pVerticesArray();
    if (points.data.isEmpty() || shape.pSegmentInfoArray().data.isEmpty())
        return false;
    // Without a preset for the type there is nothing else to draw. Only elements of 8 bytes hold
    // coordinates of four bytes, which alone can name a guide, so the scan below would find
    // nothing in others.
    if (!presetShape(shape.shapeType()) || points.cbElem != 8)
        return true;
    // Some programs spell out what the type says already. The preset can still be adjusted.
    for (int at = 0; at + 4 <= points.data.size(); at += 4) {
        // A single coordinate that names a guide is enough to leave the shape to its preset.
        if (namesGuide(coordinate(points.data.constData() + at, 4)))
            return false;
    }
    return true;
}

void writeFreeformGeometry(const ShapeStyle &shape, const Placement &place, VyXmlWriter &xml)
{
    const QVector<QPoint> points = vertices(shape);
    const IMsoArray segments = shape.pSegmentInfoArray();
    // Returns before the first attribute, so an unusable outline leaves the element as it was.
    if (points.isEmpty() || segments.data.isEmpty())
        return;
    xml.addAttribute("draw:enhanced-path", enhancedPath(points, segments));
    writeMirrorFlags(place, xml);
    xml.addAttribute("draw:type", "non-primitive");
    // ODF wants left, top, width and height, not the four edges. The width and height are
    // subtracted in 64 bits, as edges far apart would overflow an int.
    xml.addAttribute("svg:viewBox",
                     QStringLiteral("%1 %2 %3 %4")
                         .arg(shape.geoLeft())
                         .arg(shape.geoTop())
                         .arg(qint64(shape.geoRight()) - shape.geoLeft())
                         .arg(qint64(shape.geoBottom()) - shape.geoTop()));
}

void writePresetGeometry(const PresetShape &preset, const OfficeArtSpContainer &shape, const Placement &place,
                         VyXmlWriter &xml)
{
    // All attributes come first: equations and handles are child elements, and once one of them is
    // written the geometry can't take another attribute.
    addAttribute(xml, "draw:glue-points", QString::fromLatin1(preset.gluePoints));
    addAttribute(xml, "draw:modifiers", modifiers(preset, shape));
    if (preset.stretchX)
        xml.addAttribute("draw:path-stretchpoint-x", preset.stretchX);
    if (preset.stretchY)
        xml.addAttribute("draw:path-stretchpoint-y", preset.stretchY);
    xml.addAttribute("svg:viewBox", viewBox(preset, shape));
    xml.addAttribute("draw:enhanced-path", preset.path);
    xml.addAttribute("draw:type", preset.name);
    addAttribute(xml, "draw:text-areas", QString::fromLatin1(preset.textAreas));
    writeMirrorFlags(place, xml);

    const QStringList equations = entries(preset.equations);
    // Equations are named f0, f1 and so on by their place in the list. If it is shorter than
    // equationCount, the rest are written as "0", so that those names exist too.
    for (int i = 0; i < preset.equationCount; ++i)
        writeEquation(xml, QStringLiteral("f%1").arg(i), equations.value(i, QStringLiteral("0")));
    for (const QString &handle : entries(preset.handles))
        writeHandle(xml, handle);
}
