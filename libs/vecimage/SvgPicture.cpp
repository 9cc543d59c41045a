// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SvgPicture.h"

#include <KCompressionDevice>
#include <QBuffer>
#include <QPainter>
#include <QRegularExpression>
#include <QSvgGenerator>
#include <QXmlStreamWriter>

namespace
{
constexpr qint64 mostMarkup = 1 << 28; // a few packed bytes may hold any amount

/// Read as Qt will: no look at the first bytes knows all codings, blanks and comments that may stand there.
bool isMarkup(const QByteArray &data)
{
    QXmlStreamReader reader(data);
    reader.setNamespaceProcessing(false);
    return reader.readNextStartElement();
}

QByteArray unpacked(const QByteArray &data)
{
    if (!data.startsWith("\x1f\x8b"))
        return data;
    auto *const packed = new QBuffer;
    packed->setData(data);
    KCompressionDevice device(packed, true, KCompressionDevice::GZip);
    return device.open(QIODevice::ReadOnly) ? device.read(mostMarkup) : QByteArray();
}

/// Null if it leads out of the picture.
QString addressWithin(const QString &address)
{
    if (address.startsWith('#'))
        return address;
    const QString base64 = ";base64,";
    const int start = address.indexOf(base64) + base64.size();
    if (!address.startsWith("data:") || start < base64.size())
        return QString();
    return address.left(start) + selfContained(QByteArray::fromBase64(address.mid(start).toLatin1())).toBase64();
}

QXmlStreamAttributes attributesWithin(const QXmlStreamAttributes &attributes)
{
    QXmlStreamAttributes within;
    for (const QXmlStreamAttribute &attribute : attributes) {
        const QString name = attribute.qualifiedName().toString();
        const bool isAddress = name == "href" || name.endsWith(":href");
        const QString value = isAddress ? addressWithin(attribute.value().trimmed().toString()) : attribute.value().toString();
        if (!isAddress || !value.isNull())
            within.append(name, value);
    }
    return within;
}
}

/// Copies elements and texts alone: instructions may name style sheets, and entities are written out.
QByteArray selfContained(const QByteArray &picture)
{
    const QByteArray markup = unpacked(picture);
    if (!isMarkup(markup))
        return picture;
    QByteArray result;
    QXmlStreamReader reader(markup);
    reader.setNamespaceProcessing(false);
    QXmlStreamWriter writer(&result);
    writer.writeStartDocument();
    while (!reader.atEnd()) {
        switch (reader.readNext()) {
        case QXmlStreamReader::StartElement:
            writer.writeStartElement(reader.qualifiedName().toString());
            writer.writeAttributes(attributesWithin(reader.attributes()));
            break;
        case QXmlStreamReader::EndElement:
            writer.writeEndElement();
            break;
        case QXmlStreamReader::Characters:
            writer.writeCharacters(reader.text().toString());
            break;
        default:
            break;
        }
    }
    return reader.hasError() ? QByteArray() : result;
}

QByteArray svgPicture(const QSize &size, const QString &description, const std::function<bool(QPainter &painter)> &paint)
{
    QByteArray svg;
    QBuffer buffer(&svg);
    QSvgGenerator generator;
    generator.setOutputDevice(&buffer);
    generator.setResolution(96);
    generator.setSize(size);
    generator.setViewBox(QRect(QPoint(0, 0), size));
    generator.setTitle("Svg image");
    generator.setDescription(description);
    QPainter painter;
    if (!painter.begin(&generator) || !paint(painter))
        return QByteArray();
    painter.end();
    // Qt begins a group with each change of its pen, and leaves most of them empty.
    svg = QString::fromUtf8(svg).remove(QRegularExpression("<g [^>]*>\\s*</g>\\s*")).toUtf8();
    // Qt announces SVG 1.2, which books may not hold, and uses nothing of it but this attribute.
    return svg
        .replace("version=\"1.2\" baseProfile=\"tiny\"", "version=\"1.1\"")
        .replace(" vector-effect=\"none\"", "")
        .replace(" vector-effect=\"non-scaling-stroke\"", "");
}
