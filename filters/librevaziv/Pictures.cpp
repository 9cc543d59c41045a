// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Duotone.h"
#include "RevaZivImport.h"

#include <QImage>
#include <VyOdf.h>

namespace REVAZIV
{
DrawingMLReader::Status DrawingMLReader::read_blipFill()
{
    static constexpr ElementReader<DrawingMLReader> readers[] = {
        {"a:blip", &DrawingMLReader::read_blip},
        {"a:stretch", &DrawingMLReader::read_stretch},
        {"a:tile", &DrawingMLReader::read_tile},
        {"a:srcRect", &DrawingMLReader::read_srcRect},
    };
    return readElement(qualifiedName().toLatin1(), [this] { readBy(readers); });
}

DrawingMLReader::Status DrawingMLReader::read_blip()
{
    m_imageSourceName.clear();
    m_pictureSize = QSize();
    m_pictureCut = QMarginsF();
    m_currentAlpha = -1;
    const QString source = relationshipTarget(attributeValueString(attributes(), "r:embed"));
    const QString stored = copyPicture(*m_context->import, source);
    if (stored.isEmpty()) {
        const QString linked = relationshipTarget(attributeValueString(attributes(), "r:link")).mid(m_context->path.size() + 1);
        if (!linked.isEmpty() && linked != "NULL")
            m_imagePath = VyOdf::linkToFile(linked);
        return failure();
    }
    m_context->import->imageSize(source, m_pictureSize);
    m_imageSourceName = source;
    m_imagePath = stored;

    const auto addPercent = [this](const char *property, const char *attribute) {
        const QString value = attributeValueString(attributes(), attribute);
        if (!value.isEmpty())
            m_currentDrawStyle->addProperty(property, QString::number(value.toInt() / 1000) + '%');
    };
    int opacity = -1;
    const auto readChild = [&] {
        if (isElement("a:duotone")) {
            read_duotone();
        } else if (isElement("a:alphaModFix") && attributes().hasAttribute("amt")) {
            opacity = qBound(0, attributes().value("amt").toInt() / 1000, 100);
        } else if (isElement("a:biLevel")) {
            m_currentDrawStyle->addProperty("draw:color-mode", "mono");
        } else if (isElement("a:grayscl")) {
            m_currentDrawStyle->addProperty("draw:color-mode", "greyscale");
        } else if (isElement("a:lum")) {
            addPercent("draw:luminance", "bright");
            addPercent("draw:contrast", "contrast");
        }
    };
    const Status read = readElement("a:blip", readChild);
    m_currentAlpha = opacity;
    return read;
}

DrawingMLReader::Status DrawingMLReader::read_stretch()
{
    m_currentDrawStyle->addProperty("style:repeat", "stretch");
    return readElement("a:stretch", [this] {
        if (isElement("a:fillRect"))
            fitPicture();
    });
}

/// The picture fills less than the shape, or reaches over its edges: then it gets an empty border, or loses what nobody sees.
void DrawingMLReader::fitPicture()
{
    const QMarginsF rest = sharesOfSides();
    const double width = 1 - rest.left() - rest.right(), height = 1 - rest.top() - rest.bottom();
    if (rest.isNull() || width <= 0 || height <= 0)
        return;
    const double shownWidth = 1 - m_pictureCut.left() - m_pictureCut.right(), shownHeight = 1 - m_pictureCut.top() - m_pictureCut.bottom();
    m_pictureCut -= QMarginsF(rest.left() / width * shownWidth, rest.top() / height * shownHeight, rest.right() / width * shownWidth, rest.bottom() / height * shownHeight);
    m_imagePath = croppedPicture(m_imageSourceName, m_imagePath, m_pictureCut);
}

QMarginsF DrawingMLReader::sharesOfSides() const
{
    const auto share = [this](const char *side) { return attributes().value(QLatin1String(side)).toDouble() / 100000; };
    return QMarginsF(share("l"), share("t"), share("r"), share("b"));
}

DrawingMLReader::Status DrawingMLReader::read_tile()
{
    static const QHash<QString, const char *> corners{{"t", "top"}, {"tr", "top-right"}, {"l", "left"}, {"ctr", "center"}, {"r", "right"}, {"bl", "bottom-left"}, {"b", "bottom"}, {"br", "bottom-right"}};
    m_currentDrawStyle->addProperty("style:repeat", "repeat");
    m_currentDrawStyle->addProperty("draw:fill-image-ref-point", corners.value(attributeValueString(attributes(), "algn"), "top-left"));
    constexpr double pointsPerPixel = 0.75, whole = 100000;
    const auto scale = [&](const char *property, const char *attribute, int pixels) {
        const double share = attributes().value(QLatin1String(attribute)).toDouble() / whole;
        if (share > 0 && share != 1 && pixels > 0)
            m_currentDrawStyle->addPropertyPt(property, pixels * pointsPerPixel * share);
    };
    scale("draw:fill-image-width", "sx", m_pictureSize.width());
    scale("draw:fill-image-height", "sy", m_pictureSize.height());
    return VyFilter::StatusOk;
}

/// A picture made from another one. Equal keys are equal pictures. Empty when it can't be made: the whole one will do.
QString DrawingMLReader::storeDerivedPicture(const QString &source, const QImage &image, const QString &key, const QString &suffix)
{
    const QString name = m_context->import->nameOfDerivedPicture(source, key, suffix);
    const Status status = m_context->import->createImage(image, name);
    if (status == VyFilter::StatusWriteFailed)
        raiseError(QString(), status);
    if (status != VyFilter::StatusOk)
        return QString();
    addManifestEntryForFile(name);
    return name;
}

DrawingMLReader::Status DrawingMLReader::read_srcRect()
{
    m_pictureCut = sharesOfSides();
    m_imagePath = croppedPicture(m_imageSourceName, m_imagePath, m_pictureCut);
    return failure();
}

QString DrawingMLReader::croppedPicture(const QString &source, const QString &stored, const QMarginsF &shares)
{
    QSize size;
    if (shares.isNull() || source.endsWith("wmf") || source.endsWith("emf") || m_context->import->imageSize(source, size) != VyFilter::StatusOk)
        return stored;

    // Negative shares put an empty border around the picture; more than the picture again on each side is no border.
    const double width = size.width(), height = size.height();
    const bool isSensible = qMin(qMin(shares.left(), shares.right()), qMin(shares.top(), shares.bottom())) >= -1
        && shares.left() + shares.right() < 1 && shares.top() + shares.bottom() < 1;
    const int x = qRound(shares.left() * width), y = qRound(shares.top() * height);
    const QRect part(x, y, qRound(width - shares.right() * width) - x, qRound(height - shares.bottom() * height) - y);
    QImage image;
    if (!isSensible || part.isEmpty() || part == QRect(QPoint(), size) || m_context->import->imageFromFile(source, image) != VyFilter::StatusOk)
        return stored;
    const QString key = QStringLiteral(" cropped %1 %2 %3 %4").arg(part.x()).arg(part.y()).arg(part.width()).arg(part.height());
    const QString suffix = QStringLiteral("_cropped_%1_%2").arg(part.width()).arg(part.height());
    const QString cropped = storeDerivedPicture(source, image.convertToFormat(QImage::Format_ARGB32).copy(part), key, suffix);
    return cropped.isEmpty() ? stored : cropped;
}

DrawingMLReader::Status DrawingMLReader::read_duotone()
{
    QVector<QColor> colors;
    const auto readChild = [&] {
        m_currentColor = QColor();
        read_color();
        colors << m_currentColor;
    };
    const Status status = readElement("a:duotone", readChild);
    m_currentColor = QColor();
    QImage image;
    if (status != VyFilter::StatusOk || m_context->import->imageFromFile(m_imageSourceName, image) != VyFilter::StatusOk)
        return status;
    const Duotone duotone(colors);
    const QString painted = storeDerivedPicture(m_imageSourceName, duotone.painted(image), duotone.suffix(), duotone.suffix());
    if (!painted.isEmpty())
        m_imagePath = painted;
    return failure();
}
}
