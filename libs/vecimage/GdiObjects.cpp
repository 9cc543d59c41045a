// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GdiObjects.h"

#include "MetafileReader.h"

#include <CodePage.h>
#include <QTextCodec>

namespace GdiObjects
{
namespace
{
// Turns the values of metafile records into Qt pens, brushes, fonts and pictures. Drawing objects
// are stored in a Table under the numbers by which records refer to them, and selecting a number
// copies its object into the state of a DeviceContext. Pictures don't pass through the table:
// their bytes are wrapped as a BMP for Qt to decode, and a raster operation may then make one
// colour transparent.
constexpr std::size_t mostObjects = 65536;
constexpr int largestSide = 20000;

/// The objects that every system has: brushes, pens, fonts.
Object stockObject(quint32 number)
{
    constexpr QRgb greys[] = {0xFFFFFF, 0xC0C0C0, 0x808080, 0x404040, 0x000000};
    // QColor ignores the missing alpha of these values, so the brushes are opaque.
    if (number < 5)
        return QBrush(QColor(greys[number]));
    if (number == 5)
        return QBrush(Qt::NoBrush);
    // 6 is white, 7 black, 8 draws nothing. Width 0 makes a cosmetic pen, one pixel wide at any
    // scale.
    if (number <= 8)
        return number == 8 ? QPen(Qt::NoPen) : QPen(number == 6 ? Qt::white : Qt::black, 0);
    return DeviceContext::Font();
}
}

void Table::add(const Object &object)
{
    // Only empty slots count as free; Other keeps its number taken. With slots 0 and 2 in use the
    // new object gets 1, and with none free the search ends at size(), so set() appends.
    const auto free = std::find_if(m_objects.begin(), m_objects.end(),
                                   [](const Object &o) { return std::holds_alternative<std::monostate>(o); });
    set(quint32(free - m_objects.begin()), object);
}

void Table::set(quint32 index, const Object &object)
{
    // Bounds the memory that a number from the file can claim; 65535 is the last index kept.
    if (index >= mostObjects)
        return;
    // Slots skipped by the growth are empty, so add() can hand them out later.
    if (index >= m_objects.size())
        m_objects.resize(index + 1);
    m_objects[index] = object;
}

void Table::select(quint32 index, DeviceContext &context) const
{
    // The top bit marks a stock object, which needs no slot: 0x80000005 gives number 5, the empty
    // brush.
    const bool stock = index & 0x80000000;
    if (!stock && index >= m_objects.size())
        return;
    const Object object = stock ? stockObject(index & 0xFF) : m_objects[index];
    // An empty slot or Other matches no branch and leaves the context as it was.
    if (const auto *pen = std::get_if<QPen>(&object))
        context.state.pen = *pen;
    else if (const auto *brush = std::get_if<QBrush>(&object))
        context.state.brush = *brush;
    else if (const auto *font = std::get_if<DeviceContext::Font>(&object))
        context.state.font = *font;
}

void Table::remove(quint32 index)
{
    // The slot is emptied, not erased, so that later objects keep their numbers.
    if (index < m_objects.size())
        m_objects[index] = std::monostate();
}

QPen pen(int style, qreal width, const QColor &color)
{
    constexpr Qt::PenStyle styles[] = {Qt::SolidLine, Qt::DashLine, Qt::DotLine, Qt::DashDotLine, Qt::DashDotDotLine, Qt::NoPen};
    constexpr Qt::PenCapStyle caps[] = {Qt::RoundCap, Qt::SquareCap, Qt::FlatCap};
    constexpr Qt::PenJoinStyle joins[] = {Qt::RoundJoin, Qt::BevelJoin, Qt::MiterJoin};
    const int line = style & 0xF;
    // Line, cap and join are separate bit fields: 0x1201 gives a dashed line, flat caps and bevel
    // joins. The remainder keeps the cap and join indexes inside their arrays.
    return QPen(color, qMax(0.0, width), line < 6 ? styles[line] : Qt::SolidLine, caps[(style >> 8 & 0xF) % 3],
                joins[(style >> 12 & 0xF) % 3]);
}

QBrush brush(int style, const QColor &color, int hatch)
{
    constexpr Qt::BrushStyle hatches[] = {Qt::HorPattern, Qt::VerPattern, Qt::FDiagPattern, Qt::BDiagPattern, Qt::CrossPattern,
                                          Qt::DiagCrossPattern};
    if (style == 1)
        return QBrush(Qt::NoBrush);
    return QBrush(color, style == 2 && hatch >= 0 && hatch < 6 ? hatches[hatch] : Qt::SolidPattern);
}

DeviceContext::Font font(const QSizeF &size, qreal angle, int weight, MetafileReader &rest, bool wide)
{
    DeviceContext::Font result;
    result.height = size.height();
    result.width = qAbs(size.width());
    result.angle = angle;
    result.font.setBold(weight >= 600);
    // The reads must keep this order, as each takes the next byte of the record.
    result.font.setItalic(rest.u8());
    result.font.setUnderline(rest.u8());
    result.font.setStrikeOut(rest.u8());
    result.charset = rest.u8();
    rest.skip(4);
    QString name;
    if (wide) {
        // Ends at the terminator or at the end of the record, where the reader returns 0.
        while (ushort letter = rest.u16())
            name += QChar(letter);
    } else {
        QByteArray letters;
        while (char letter = char(rest.u8()))
            letters += letter;
        name = QString::fromLatin1(letters);
    }
    if (!name.isEmpty())
        result.font.setFamily(name.left(32));
    return result;
}

QString decode(const QByteArray &text, int charset)
{
    return codecForCharset(charset)->toUnicode(text);
}

QImage image(const QByteArray &information, const QByteArray &bits)
{
    MetafileReader reader(information);
    const quint32 headerSize = reader.u32();
    if (headerSize < 12)
        return QImage();
    // The 12-byte header has 16-bit sizes, no compression or colour count, and palette entries of
    // 3 bytes instead of 4.
    const bool old = headerSize == 12;
    const qint64 width = old ? reader.u16() : reader.i32();
    const qint64 height = old ? reader.u16() : reader.i32();
    reader.u16();
    const int depth = reader.u16();
    const quint32 compression = old ? 0 : reader.u32();
    reader.skip(old ? 0 : 12);
    quint32 colors = old ? 0 : reader.u32();
    if (!reader.ok() || qAbs(width) > largestSide || qAbs(height) > largestSide)
        return QImage();
    // A count of 0 stands for the full palette, 256 colours at 8 bits.
    if (colors == 0 && depth <= 8)
        colors = 1u << depth;
    const quint32 masks = compression == 3 && headerSize == 40 ? 12 : 0;
    // In one piece, the pixels follow header, masks and palette: 40 + 0 + 256 * 4 = 1064 for 8
    // bits. The cap on colours keeps the product from overflowing.
    const quint32 offset = bits.isEmpty() ? headerSize + masks + qMin(colors, 65536u) * (old ? 3 : 4)
                                          : quint32(information.size());

    QByteArray file("BM");
    const auto append = [&](quint32 value) {
        const quint32 little = qToLittleEndian(value);
        file.append(reinterpret_cast<const char *>(&little), 4);
    };
    append(quint32(14 + information.size() + bits.size()));
    append(0);
    append(14 + offset);
    return QImage::fromData(file + information + bits, "BMP");
}

QImage translucentImage(const QByteArray &information, const QByteArray &bits)
{
    const QImage opaque = image(information, bits);
    constexpr int depthAt = 14, heightAt = 8;
    // The size check ensures that bits holds every row, because the image below reads that memory
    // directly.
    if (opaque.isNull() || information.size() < 40 || information[depthAt] != 32 || opaque.sizeInBytes() > bits.size())
        return opaque;
    const QImage rows(reinterpret_cast<const uchar *>(bits.constData()), opaque.width(), opaque.height(),
                      QImage::Format_ARGB32_Premultiplied);
    const bool bottomUp = qFromLittleEndian<qint32>(information.constData() + heightAt) > 0;
    // A positive height means that the bottom row comes first. Either call makes a deep copy,
    // which the result needs to outlive bits.
    return bottomUp ? rows.mirrored() : rows.copy();
}

QImage combined(const QImage &image, quint32 operation)
{
    constexpr quint32 sourceAnd = 0x8800C6, sourcePaint = 0xEE0086, sourceInvert = 0x660046;
    // AND with white changes nothing on the target, just as OR or XOR with black does, so that
    // colour becomes transparent.
    if (operation == sourceAnd)
        return withoutColor(image, Qt::white);
    return operation == sourcePaint || operation == sourceInvert ? withoutColor(image, Qt::black) : image;
}

QBrush fillOf(quint32 operation, const QBrush &current)
{
    constexpr quint32 black = 0x42, white = 0xFF0062;
    return operation == black ? QBrush(Qt::black) : (operation == white ? QBrush(Qt::white) : current);
}

QImage withoutColor(const QImage &image, const QColor &color)
{
    QImage result = image.convertToFormat(QImage::Format_ARGB32);
    for (int y = 0; y < result.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(result.scanLine(y));
        // Compares whole pixels including alpha, so only fully opaque ones of this colour are
        // cleared.
        std::replace(line, line + result.width(), color.rgb(), QRgb(0));
    }
    return result;
}
}
