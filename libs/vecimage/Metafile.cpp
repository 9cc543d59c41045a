// SPDX-License-Identifier: LGPL-2.0-or-later
#include "Metafile.h"

#include "EmfParser.h"
#include "MetafileReader.h"
#include "SvgPicture.h"
#include "SvmParser.h"
#include "WmfPainterBackend.h"

#include <QImage>
#include <QPainter>
#include <QtEndian>

namespace
{
// Recognises a metafile by its first bytes and plays it into a painter, an SVG or an image. All
// three outputs go through play(), which picks the player by kindOf(), so a new kind needs a
// branch in both. sizeOf() stands apart: it only finds the frame and converts it to points.
const char *nameOf(Metafile::Kind kind)
{
    return kind == Metafile::Svm ? "svm" : (kind == Metafile::Emf ? "EMF" : "WMF");
}

bool play(const QByteArray &data, QPainter &painter, QSize size)
{
    switch (Metafile::kindOf(data)) {
    case Metafile::Svm: {
        Libsvm::SvmPainterBackend output(&painter, size);
        Libsvm::SvmParser parser;
        parser.setBackend(&output);
        return parser.parse(data);
    }
    case Metafile::Emf: {
        // The parser holds just a pointer to this, so it must live until load() returns.
        Libemf::OutputPainterStrategy output(painter, size, true);
        Libemf::Parser parser;
        parser.setOutput(&output);
        return parser.load(data);
    }
    case Metafile::Wmf: {
        Libwmf::WmfPainterBackend player(&painter, size);
        // Playing starts only after a successful load.
        return player.load(data) && player.play();
    }
    case Metafile::None:
        break;
    }
    return false;
}
}

Metafile::Kind Metafile::kindOf(const QByteArray &data)
{
    if (data.startsWith("VCLMTF"))
        return Svm;
    if (data.size() > 44 && qFromLittleEndian<quint32>(data.constData()) == 1 && data.mid(40, 4) == " EMF")
        return Emf;
    const QByteArray start = data.left(4);
    const bool isWmf = start == QByteArray("\xD7\xCD\xC6\x9A", 4) || start == QByteArray("\1\0\x09\0", 4)
        || start == QByteArray("\2\0\x09\0", 4);
    return data.size() > 9 && isWmf ? Wmf : None;
}

QSizeF Metafile::sizeOf(const QByteArray &data)
{
    MetafileReader reader(data);
    QRectF frame;
    qreal unitsPerInch = 0;
    if (kindOf(data) == Emf) {
        reader.skip(24);
        // The frame is in hundredths of a millimetre, 2540 to the inch, so a width of 5080 becomes
        // 144 points.
        frame = reader.rect32();
        unitsPerInch = 2540;
    } else if (kindOf(data) == Wmf && data.startsWith('\xD7')) {
        reader.skip(6);
        const QPointF topLeft = reader.point16();
        frame = QRectF(topLeft, reader.point16());
        // This header brings its own scale; a 0 here ends in an empty size instead of a division
        // by zero.
        unitsPerInch = reader.u16();
    } else if (Libwmf::WmfPainterBackend file(nullptr, QSizeF()); kindOf(data) == Wmf && file.load(data)) {
        frame = file.frame();
        unitsPerInch = 96; // readers take them for pixels
    }
    // Normalizing keeps the size positive when the edges are swapped.
    return reader.ok() && unitsPerInch > 0 ? frame.normalized().size() / unitsPerInch * 72 : QSizeF();
}

bool Metafile::paint(QPainter &painter, const QByteArray &data, const QRectF &rect)
{
    constexpr qreal fineness = 16; // the players' areas have whole numbers
    painter.save();
    painter.translate(rect.topLeft());
    painter.scale(1 / fineness, 1 / fineness);
    // A width of 10.3 is played as 165 units and scaled back to 10.3125, where plain rounding
    // would give 10.
    const bool isPlayed = play(data, painter, (rect.size() * fineness).toSize());
    painter.restore();
    return isPlayed;
}

QByteArray Metafile::toSvg(const QByteArray &data, const QSize &size)
{
    const QString description = QString("This is an svg image that is converted from %1 by Orvanta").arg(nameOf(kindOf(data)));
    return svgPicture(size, description, [&](QPainter &painter) { return play(data, painter, size); });
}

QImage Metafile::toImage(const QByteArray &data, const QSize &size)
{
    QImage image(size, QImage::Format_RGB32);
    // A new QImage has undefined pixels, and whatever the file leaves unpainted stays white.
    image.fill(Qt::white);
    QPainter painter(&image);
    return play(data, painter, size) ? image : QImage();
}
