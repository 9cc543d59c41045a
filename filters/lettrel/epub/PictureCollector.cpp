// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PictureCollector.h"

#include "DrawingPainter.h"
#include "FileCollector.h"
#include "OdfParser.h"

#include <MarkupPicture.h>
#include <Metafile.h>
#include <QBuffer>
#include <QDir>
#include <QFileInfo>
#include <QImage>
#include <QMimeDatabase>
#include <QPainter>
#include <QSvgRenderer>
#include <QUrl>
#include <SvgPicture.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

namespace
{
constexpr QSize sizeWithoutFrame(200, 200);
constexpr int largestSide = 2000; // of a drawing that becomes pixels

QByteArray toFile(const QImage &image, const char *format)
{
    constexpr int quality = 90;
    QBuffer file;
    return image.save(&file, format, qstrcmp(format, "JPEG") == 0 ? quality : -1) ? file.data() : QByteArray();
}

QByteArray toPng(const QImage &image)
{
    return toFile(image, "PNG");
}

void collectTitles(const VyXmlElement &element, QStringList &titles)
{
    if (element.is(VyXmlNS::chart, "title") || element.is(VyXmlNS::chart, "subtitle")) {
        titles.append(element.text().simplified());
        return;
    }
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        collectTitles(child, titles);
}

QImage paintSvg(const QByteArray &data, const QSize &size)
{
    QSvgRenderer renderer(data);
    if (!renderer.isValid())
        return QImage();
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    renderer.render(&painter);
    return image;
}
}

PictureCollector::PictureCollector(OdfParser &document, FileCollector &collector, Drawings drawings)
    : m_document(document)
    , m_collector(collector)
    , m_drawings(drawings)
{
}

PictureCollector::~PictureCollector() = default;

StoredPicture PictureCollector::storeDrawing(const QVector<VyXmlElement> &shapes, QSize &frame)
{
    if (!m_painter)
        m_painter = std::make_unique<DrawingPainter>(m_document.store());
    frame = m_painter->load(shapes);
    return storePainted(frame, [this](QPainter &painter) { m_painter->paint(painter); });
}

StoredPicture PictureCollector::storeObject(const VyXmlElement &object, const QSize &frame)
{
    if (object.firstChildElement().isNull()) { // a file of the package, such as a chart
        QSize size;
        StoredPicture picture = storeDrawing({object.parentElement()}, size);
        if (picture.number > 0)
            picture.words = titlesIn(QDir::cleanPath(object.attributeNS(VyXmlNS::xlink, "href")));
        return picture;
    }
    DrawingPainter page(m_document.store(), object.firstChildElement());
    const QSize size = page.loadPage();
    if (size.isEmpty())
        return StoredPicture();
    return storePainted(frame, [&](QPainter &painter) {
        painter.scale(double(frame.width()) / size.width(), double(frame.height()) / size.height());
        page.paint(painter);
    });
}

QString PictureCollector::titlesIn(const QString &chart)
{
    QByteArray content;
    VyXmlDocument document;
    if (!m_document.store().extractFile(chart + "/content.xml", content) || !document.setContent(content))
        return QString();
    QStringList titles;
    collectTitles(document.documentElement(), titles);
    return titles.join(", ");
}

StoredPicture PictureCollector::storePainted(const QSize &size, const std::function<void(QPainter &)> &paint)
{
    QImage image(size, QImage::Format_RGB32);
    if (image.isNull())
        return StoredPicture();
    image.fill(Qt::white);
    const QImage blank = image;
    QPainter painter(&image);
    paint(painter);
    painter.end();
    if (image == blank)
        return StoredPicture();
    if (m_drawings == DrawingsAsPng)
        return storeData(toPng(image), "drawing", size, PictureLook());
    const auto paintAll = [&paint](QPainter &painter) {
        paint(painter);
        return true;
    };
    return storeData(svgPicture(size, "A drawing of the text", paintAll), "drawing", size, PictureLook());
}

StoredPicture PictureCollector::store(const QVector<VyXmlElement> &images, const QSize &frame, const PictureLook &look)
{
    const QSize size = frame.isEmpty() ? sizeWithoutFrame : frame;
    for (const VyXmlElement &image : images) {
        if (image.is(VyXmlNS::draw, "object")) {
            const StoredPicture drawing = storeObject(image, size.boundedTo(size.scaled(largestSide, largestSide, Qt::KeepAspectRatio)));
            if (drawing.number > 0)
                return drawing;
            continue;
        }
        const QString inText = VyXml::namedItemNS(image, VyXmlNS::office, "binary-data").text();
        const QString path = QDir::cleanPath(image.attributeNS(VyXmlNS::xlink, "href"));
        const QString key = (inText.isEmpty() ? path : inText) + look.key();
        if (!m_stored.contains(key))
            m_stored.insert(key, inText.isEmpty() ? storeFile(path, size, look) : storeData(QByteArray::fromBase64(inText.toLatin1()), "picture", size, look));
        if (m_stored[key].number > 0)
            return m_stored[key];
    }
    return StoredPicture();
}

StoredPicture PictureCollector::storeFile(const QString &path, const QSize &frame, const PictureLook &look)
{
    VyStore &package = m_document.store();
    const QString entry = package.hasFile(path) ? path : QUrl::fromPercentEncoding(path.toUtf8());
    QByteArray data;
    if (!package.hasFile(entry) || !package.extractFile(entry, data))
        return StoredPicture(); // somewhere outside, or lost
    return storeData(data, entry, frame, look);
}

StoredPicture PictureCollector::storeData(const QByteArray &data, const QString &path, const QSize &frame, const PictureLook &look)
{
    const Converted picture = convert(data, frame, look);
    if (picture.data.isEmpty())
        return StoredPicture();

    const StoredPicture stored{++m_count, freeName(path, picture.mimeType), QString()};
    m_collector.addFile("image" + QString::number(stored.number), m_collector.storePrefix() + stored.fileName,
                        picture.mimeType, picture.data);
    return stored;
}

PictureCollector::Converted PictureCollector::convert(const QByteArray &data, const QSize &frame, const PictureLook &look) const
{
    const QSize pixels = frame.boundedTo(frame.scaled(largestSide, largestSide, Qt::KeepAspectRatio))
                             .expandedTo(QSize(1, 1));
    if (!look.isPlain()) {
        const QImage seen = MarkupPicture(data).seen(look, pixels);
        const bool isPhoto = data.startsWith("\xff\xd8");
        return isPhoto ? Converted{toFile(seen, "JPEG"), "image/jpeg"} : Converted{toFile(seen, "PNG"), "image/png"};
    }
    if (Metafile::kindOf(data) != Metafile::None) {
        if (m_drawings == DrawingsAsSvg)
            return {Metafile::toSvg(data, frame), "image/svg+xml"};
        return {toPng(Metafile::toImage(data, pixels)), "image/png"};
    }
    const QByteArray content = selfContained(data);
    const QByteArray type = QMimeDatabase().mimeTypeForData(content).name().toLatin1();
    const bool isSvg = type == "image/svg+xml";
    if (type == "image/png" || type == "image/jpeg" || type == "image/gif" || (isSvg && m_drawings == DrawingsAsSvg))
        return {content, type};
    return {toPng(isSvg ? paintSvg(content, pixels) : QImage::fromData(content)), "image/png"};
}

/// The name in the document's package, with nothing in it that a link would have to write otherwise.
QString PictureCollector::freeName(const QString &path, const QByteArray &mimeType)
{
    const QFileInfo file(path);
    QString base = m_collector.picturePrefix();
    for (const QChar letter : file.completeBaseName())
        base += letter.unicode() < 128 && (letter.isLetterOrNumber() || letter == '-') ? letter : QChar('_');
    const QStringList usual = QMimeDatabase().mimeTypeForName(mimeType).suffixes();
    const QString suffix = '.' + (usual.contains(file.suffix().toLower()) ? file.suffix() : usual.value(0));

    QString name = base + suffix;
    for (int i = 2; m_names.contains(name.toLower()); ++i)
        name = base + '-' + QString::number(i) + suffix;
    m_names.insert(name.toLower());
    return name;
}
