// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PictureCollector.h"

#include "DrawingPainter.h"
#include "FileCollector.h"
#include "OdfParser.h"

#include <algorithm>
#include <KLocalizedString>
#include <MarkupPicture.h>
#include <Metafile.h>
#include <QBuffer>
#include <QDir>
#include <QFileInfo>
#include <QImage>
#include <QImageReader>
#include <QMimeDatabase>
#include <QPainter>
#include <QRegularExpression>
#include <QSvgRenderer>
#include <QUrl>
#include <SvgPicture.h>
#include <VyXml.h>
#include <VyXmlDocument.h>
#include <VyXmlNS.h>

namespace
{
// Stands in for an empty frame in `store` and `convert`, where something without pixels of its own
// needs a size to be drawn at.
constexpr QSize sizeWithoutFrame(200, 200);
constexpr int largestSide = 2000; // of a drawing that becomes pixels

// `save` opens the buffer by itself. An image that can't be written, such as a null one, gives an
// empty array, which `storeData` takes for a failed conversion.
QByteArray toFile(const QImage &image, const char *format)
{
    constexpr int quality = 90;
    QBuffer file;
    return image.save(&file, format, qstrcmp(format, "JPEG") == 0 ? quality : -1) ? file.data() : QByteArray();
}

// Compares the height the picture would have at the frame's width with the frame's height. A
// picture of 400x300 in a frame of 200x160 would be 150 high; the 10 missing exceed 4.8, so it is
// stretched. In 200x153 the difference of 3 stays below 4.59. An empty size on either side means
// no.
bool isStretched(const QSize &picture, const QSize &frame)
{
    constexpr double unseen = 0.03;
    if (picture.isEmpty() || frame.isEmpty())
        return false;
    const double height = double(frame.width()) * picture.height() / picture.width();
    return qAbs(height - frame.height()) > qMax(2.0, unseen * frame.height());
}

/// With the proportions of the frame, and no fewer pixels than the picture has on either side.
QSize stretched(const QSize &picture, const QSize &frame)
{
    // A picture of 400x300 in a square frame becomes 400x400. The second step only makes sizes
    // smaller, and the last keeps very flat frames from rounding to a side of 0.
    const QSize size = frame.scaled(picture, Qt::KeepAspectRatioByExpanding);
    return size.boundedTo(size.scaled(largestSide, largestSide, Qt::KeepAspectRatio)).expandedTo(QSize(1, 1));
}

QSize sizeOf(const QByteArray &pixels)
{
    QBuffer buffer;
    buffer.setData(pixels);
    return QImageReader(&buffer).size();
}

// `tag` comes without its closing bracket, so the attribute can go at the end. An older one has to
// leave first, since XML forbids the same attribute twice. The space in the pattern keeps "width"
// from matching inside "stroke-width". `value` is written as it is, without escaping.
QString withAttribute(QString tag, const QString &name, const QString &value)
{
    tag.remove(QRegularExpression("\\s" + name + "=\"[^\"]*\""));
    return tag + ' ' + name + "=\"" + value + '"';
}

void collectTitles(const VyXmlElement &element, QStringList &titles)
{
    // `text()` already holds what is nested in the title, so there is no need to go deeper.
    if (element.is(VyXmlNS::chart, "title") || element.is(VyXmlNS::chart, "subtitle")) {
        titles.append(element.text().simplified());
        return;
    }
    for (VyXmlElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        collectTitles(child, titles);
}

/// As EPUB allows it: others may announce a version that it doesn't know.
QByteArray svgOfBook(const QByteArray &svg, const QSize &frame, QSize &size)
{
    // Passes over the XML declaration and the doctype, and stops before ">" or "/>", so that
    // attributes can be appended to the match.
    static const QRegularExpression firstTag("<[^?!][^>]*[^>/]");
    const QString text = QString::fromUtf8(svg);
    const QRegularExpressionMatch root = firstTag.match(text);
    QString tag = withAttribute(root.captured().remove(" baseProfile=\"tiny\""), "version", "1.1");
    const QSvgRenderer renderer(svg);
    size = renderer.defaultSize();
    if (isStretched(size, frame)) {
        // Without a viewBox, another width and height would only change the visible area and not
        // scale the content. So the original one is written down before the sides change, and
        // "none" then allows both directions to scale differently.
        const QRectF box = renderer.viewBoxF();
        if (!tag.contains(" viewBox="))
            tag = withAttribute(tag, "viewBox", QString("%1 %2 %3 %4").arg(box.x()).arg(box.y()).arg(box.width()).arg(box.height()));
        tag = withAttribute(withAttribute(tag, "width", QString::number(frame.width())), "height", QString::number(frame.height()));
        tag = withAttribute(tag, "preserveAspectRatio", "none");
        size = frame;
    }
    return (text.left(root.capturedStart()) + tag + text.mid(root.capturedEnd())).toUtf8();
}

QImage paintSvg(const QByteArray &data, const QSize &size)
{
    QSvgRenderer renderer(data);
    if (!renderer.isValid())
        return QImage();
    QImage image(size, QImage::Format_RGB32);
    // A new image holds arbitrary pixels, and this format has no transparency, so what the drawing
    // leaves open becomes white.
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
    // Created with the first drawing and used again for later ones. `load` has to come before
    // `paint` and `topLeft`, which speak of the shapes loaded last. The caller gets the size of
    // the drawing in `frame`.
    if (!m_painter)
        m_painter = std::make_unique<DrawingPainter>(m_document.store());
    frame = m_painter->load(shapes);
    StoredPicture picture = storePainted(frame, [this](QPainter &painter) { m_painter->paint(painter); });
    picture.topLeft = m_painter->topLeft();
    return picture;
}

StoredPicture PictureCollector::storeObject(const VyXmlElement &object, const QSize &frame)
{
    // Here the surrounding frame is drawn as a shape, in the size the painter finds, and `frame`
    // is not used. An object written inside the document has a child element instead, and is
    // painted as a page below.
    if (object.firstChildElement().isNull()) { // a file of the package, such as a chart
        QSize size;
        StoredPicture picture = storeDrawing({object.parentElement()}, size);
        // A number above 0 marks a picture that was stored. `cleanPath` turns "./Object 1" into
        // "Object 1", to which `titlesIn` adds the name of the content file.
        if (picture.number > 0)
            picture.words = titlesIn(QDir::cleanPath(object.attributeNS(VyXmlNS::xlink, "href")));
        return picture;
    }
    DrawingPainter page(m_document.store(), object.firstChildElement());
    const QSize size = page.loadPage();
    if (size.isEmpty())
        return StoredPicture();
    return storePainted(frame, [&](QPainter &painter) {
        // Fills the frame with the whole page: one of 400x200 in a frame of 200x100 is scaled by
        // 0.5 both ways. The check for an empty size above keeps this from dividing by zero.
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
    // Shares its pixels with `image` until the painter changes them. If nothing differs from white
    // afterwards, there is nothing to see and no file is written.
    const QImage blank = image;
    QPainter painter(&image);
    paint(painter);
    painter.end();
    if (image == blank)
        return StoredPicture();
    if (m_drawings == DrawingsAsPng)
        return storeData(toFile(image, "PNG"), "drawing", size, PictureLook());
    // The SVG is made from `paint` itself and not from the pixels, so `paint` must be able to run
    // more than once with the same result.
    const auto paintAll = [&paint](QPainter &painter) {
        paint(painter);
        return true;
    };
    return storeData(svgPicture(size, "A drawing of the text", paintAll), "drawing", size, PictureLook());
}

// Tries the forms in their order and returns the first that can be stored. Pictures are remembered
// in `m_stored`, objects are drawn anew for each call.
StoredPicture PictureCollector::store(const QVector<VyXmlElement> &images, const QSize &frame, const PictureLook &look)
{
    const QSize shape = shapeOf(frame);
    bool isPicture = false;
    for (const VyXmlElement &image : images) {
        if (image.is(VyXmlNS::draw, "object")) {
            const QSize size = frame.isEmpty() ? sizeWithoutFrame : frame;
            // Shrinks large frames and leaves small ones: 4000x1000 becomes 2000x500, while
            // 200x100 stays.
            const StoredPicture drawing = storeObject(image, size.boundedTo(size.scaled(largestSide, largestSide, Qt::KeepAspectRatio)));
            if (drawing.number > 0)
                return drawing;
            continue;
        }
        isPicture = true;
        const QString inText = VyXml::namedItemNS(image, VyXmlNS::office, "binary-data").text();
        const QString path = QDir::cleanPath(image.attributeNS(VyXmlNS::xlink, "href"));
        // One picture may need several files, one for each proportion. With a picture of 400x200,
        // a frame of 600x300 finds the first form again, but 200x200 adds another. `forms` refers
        // into `m_stored`, so what is called below must not change that container.
        QVector<StoredPicture> &forms = m_stored[(inText.isEmpty() ? path : inText) + look.key()];
        auto fitting = std::find_if(forms.begin(), forms.end(), [&shape](const StoredPicture &form) { return !isStretched(form.size, shape); });
        if (fitting == forms.end()) {
            forms.append(inText.isEmpty() ? storeFile(path, frame, look) : storeData(QByteArray::fromBase64(inText.toLatin1()), "picture", frame, look));
            fitting = forms.end() - 1;
        }
        if (fitting->number > 0)
            return *fitting;
    }
    // Adds one at most, however many forms failed, and nothing if there were only objects.
    m_missing += isPicture;
    return StoredPicture();
}

QString PictureCollector::loss() const
{
    return m_missing == 0 ? QString() : i18np("A picture cannot be read, and is missing.", "%1 pictures cannot be read, and are missing.", m_missing);
}

StoredPicture PictureCollector::storeFile(const QString &path, const QSize &frame, const PictureLook &look)
{
    VyStore &package = m_document.store();
    // Links may write "a%20b.png" for an entry called "a b.png". The name as written goes first,
    // because an entry may have a percent sign of its own.
    const QString entry = package.hasFile(path) ? path : QUrl::fromPercentEncoding(path.toUtf8());
    QByteArray data;
    if (!package.hasFile(entry) || !package.extractFile(entry, data))
        return StoredPicture(); // somewhere outside, or lost
    return storeData(data, entry, frame, look);
}

StoredPicture PictureCollector::storeData(const QByteArray &data, const QString &path, const QSize &frame, const PictureLook &look)
{
    // Comes before the count goes up, so a picture that fails uses up neither a number nor a name.
    const Converted picture = convert(data, frame, look);
    if (picture.data.isEmpty())
        return StoredPicture();

    const StoredPicture stored{++m_count, freeName(path, picture), picture.size, QString(), QPoint()};
    m_collector.addFile("image" + QString::number(stored.number), m_collector.storePrefix() + stored.fileName,
                        picture.mimeType, picture.data);
    return stored;
}

/// Documents stretch pictures to the proportions of their frames. Pages know a picture's width alone, old readers both sides.
QSize PictureCollector::shapeOf(const QSize &frame) const
{
    // The empty size makes `isStretched` false, which switches off stretching in `store` and
    // `convert`.
    return m_drawings == DrawingsAsSvg ? frame : QSize();
}

// The order matters: a look requires new pixels whatever the format, metafiles are recognized
// before the MIME type is asked for, and files that can stay as they are come before the general
// way through `QImage`.
PictureCollector::Converted PictureCollector::convert(const QByteArray &data, const QSize &frame, const PictureLook &look) const
{
    const QSize shape = shapeOf(frame);
    const QSize room = frame.isEmpty() ? sizeWithoutFrame : frame;
    // Keeps the proportions within the limit, and at least one pixel: 6000x1 would shrink to
    // 2000x0, and becomes 2000x1.
    const QSize pixels = room.boundedTo(room.scaled(largestSide, largestSide, Qt::KeepAspectRatio)).expandedTo(QSize(1, 1));
    const auto converted = [&shape](const QImage &image, bool isPhoto) {
        const QImage seen = isStretched(image.size(), shape) ? image.scaled(stretched(image.size(), shape), Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : image;
        // Photos stay JPEG, and the rest becomes PNG, which loses nothing and keeps transparency.
        return isPhoto ? Converted{toFile(seen, "JPEG"), "image/jpeg", seen.size()} : Converted{toFile(seen, "PNG"), "image/png", seen.size()};
    };
    const bool isPhoto = data.startsWith("\xff\xd8");
    if (!look.isPlain())
        return converted(MarkupPicture(data).seen(look, pixels), isPhoto);
    if (Metafile::kindOf(data) != Metafile::None) {
        if (m_drawings == DrawingsAsSvg)
            return {Metafile::toSvg(data, room), "image/svg+xml", room};
        return converted(Metafile::toImage(data, pixels), false);
    }
    const QByteArray content = selfContained(data);
    const QByteArray type = QMimeDatabase().mimeTypeForData(content).name().toLatin1();
    if (type == "image/svg+xml" && m_drawings == DrawingsAsSvg) {
        QSize size;
        const QByteArray svg = svgOfBook(content, frame, size);
        return {svg, type, size};
    }
    if (type == "image/svg+xml")
        return converted(paintSvg(content, pixels), false);
    // These keep their bytes, and so their quality and any animation, unless the frame changes
    // their proportions.
    if (type == "image/png" || type == "image/jpeg" || type == "image/gif") {
        const QSize size = sizeOf(content);
        if (!isStretched(size, shape))
            return {content, type, size};
    }
    // Also takes what is no picture at all: the null image gives empty data, and `storeData` drops
    // it.
    return converted(QImage::fromData(content), isPhoto);
}

/// The name in the document's package, with nothing in it that a link would have to write otherwise.
QString PictureCollector::freeName(const QString &path, const Converted &picture)
{
    const QFileInfo file(path);
    QString base = m_collector.namePrefix();
    // Dots are replaced too: "Pictures/my photo.v2.png" gives "my_photo_v2" after the prefix.
    for (const QChar letter : file.completeBaseName())
        base += letter.unicode() < 128 && (letter.isLetterOrNumber() || letter == '-') ? letter : QChar('_');
    const QStringList usual = QMimeDatabase().mimeTypeForName(picture.mimeType).suffixes();
    // A suffix that suits the type stays as written. After a conversion it no longer does, so
    // "plan.wmf" stored as SVG ends in ".svg", and "drawing" gets its first suffix here.
    const QString suffix = '.' + (usual.contains(file.suffix().toLower()) ? file.suffix() : usual.value(0));

    QString name = base + suffix;
    // Compares in lower case, since some file systems take "A.png" and "a.png" for the same file.
    // The second "a.png" becomes "a-2.png".
    for (int i = 2; m_names.contains(name.toLower()) || m_collector.isTaken(name, picture.data); ++i)
        name = base + '-' + QString::number(i) + suffix;
    m_names.insert(name.toLower());
    return name;
}
