// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyReportItemImage.h"

#include "OROPrimitives.h"
#include "readPicture.h"

#include <KLocalizedString>

#include <QBuffer>
#include <QDomDocument>
#include <QFile>
#include <QPixmap>

namespace
{
// In characters; a full line holds 57 bytes of the picture, as four characters stand for three
// bytes.
constexpr int base64LineLength = 76;

// Takes a copy because `QBuffer` needs an array that it may modify and that lives as long as it
// does.
QImage decode(QByteArray data)
{
    QBuffer buffer(&data);
    return VyProperty::readPicture(buffer);
}
}

VyReportItemImage::VyReportItemImage()
    : VyReportItemBase("Image")
{
    addPlace();
    m_source = addStored({}, "item-data-source", QStringList(), QStringList(), QString(), i18n("Data Source"));
    // Two different defaults: a new item clips, but a definition without the attribute is read as
    // "stretch".
    m_resizeMode = addStored("stretch", "resize-mode", QStringList{"clip", "stretch"}, QStringList{i18n("Clip"), i18n("Stretch")}, "clip",
                             i18n("Resize Mode"));
    // Not stored as an attribute; `read` and `write` keep the picture in a child element.
    m_staticImage = addProperty("static-image", QPixmap(), i18n("Static Image"));
}

VyReportItemImage::VyReportItemImage(const QDomNode &element)
    : VyReportItemImage()
{
    read(element.toElement());
}

void VyReportItemImage::read(const QDomElement &element)
{
    VyReportItemBase::read(element);
    const QDomElement data = element.firstChildElement("report:inline-image-data");
    if (!data.isNull())
        setImageData(data.text().toLatin1());
}

// A picture of its own counts before the data source, so the attribute that the base class has
// just written is taken out again. This has to come after the base class's `write`.
void VyReportItemImage::write(QDomElement &element) const
{
    VyReportItemBase::write(element);
    if (!hasInlineImage())
        return;
    QDomDocument document = element.ownerDocument();
    QDomElement data = document.createElement("report:inline-image-data");
    data.appendChild(document.createTextNode(QString::fromLatin1(inlineImageText())));
    element.appendChild(data);
    element.removeAttribute("report:item-data-source");
}

QString VyReportItemImage::itemDataSource() const
{
    return m_source->value().toString();
}

void VyReportItemImage::setItemDataSource(const QString &source)
{
    m_source->setValue(source);
}

QString VyReportItemImage::resizeMode() const
{
    return m_resizeMode->value().toString();
}

void VyReportItemImage::setResizeMode(const QString &mode)
{
    m_resizeMode->setValue(mode);
}

bool VyReportItemImage::hasInlineImage() const
{
    return !m_staticImage->value().value<QPixmap>().isNull();
}

// Converting the pixmap is done once and repeated only when its cache key changes, that is when
// the property holds another picture. The copies returned share their pixels. A null pixmap has
// the key 0, which matches the initial `m_imageKey`, and gives the null image.
QImage VyReportItemImage::staticImage() const
{
    const auto pixmap = m_staticImage->value().value<QPixmap>();
    if (pixmap.cacheKey() != m_imageKey) {
        m_image = pixmap.toImage();
        m_imageKey = pixmap.cacheKey();
    }
    return m_image;
}

QByteArray VyReportItemImage::inlineImageText() const
{
    if (!hasInlineImage())
        return {};
    QBuffer buffer;
    staticImage().save(&buffer, "PNG");
    const QByteArray base64 = buffer.data().toBase64();
    QByteArray lines;
    // Room for the text and its line ends: 200 characters give lines of 76, 76 and 48, each with a
    // line end, thus 203 = 200 + 2 + 1.
    lines.reserve(base64.size() + base64.size() / base64LineLength + 1);
    for (int i = 0; i < base64.size(); i += base64LineLength)
        lines += base64.mid(i, base64LineLength) + '\n';
    return lines;
}

// The line ends that `inlineImageText` adds do no harm, since `fromBase64` skips characters
// outside its alphabet. If the text yields no picture, the pixmap is null and the item counts as
// one without a picture of its own, so `render` turns to the data. A file that can't be read
// leaves a white pixel instead.
void VyReportItemImage::setImageData(const QByteArray &base64, const QString &fileName)
{
    if (fileName.isEmpty()) {
        m_staticImage->setValue(QPixmap::fromImage(decode(QByteArray::fromBase64(base64))));
        return;
    }
    QFile file(fileName);
    QPixmap picture = QPixmap::fromImage(VyProperty::readPicture(file));
    if (picture.isNull()) {
        picture = QPixmap(1, 1); // the item remains one with a picture of its own
        picture.fill(Qt::white);
    }
    m_staticImage->setValue(picture);
}

// Stretching keeps the proportions, so a picture of another shape than the item doesn't fill it.
// For clipping, the scaling settings of `OROImage` stay as they are.
std::unique_ptr<OROImage> VyReportItemImage::createImage(const QImage &picture, const QSizeF &size) const
{
    auto image = std::make_unique<OROImage>();
    image->setImage(picture);
    image->setSize(size);
    if (isStretched()) {
        image->setScaled(true);
        image->setAspectRatioMode(Qt::KeepAspectRatio);
        image->setTransformationMode(Qt::SmoothTransformation);
    }
    return image;
}

int VyReportItemImage::render(OROPage *page, OROSection *section, const QPointF &offset, const QVariant &value, ZpScriptHandler *)
{
    if (!page && !section)
        return 0;
    // A field's value is taken as the bytes of an encoded picture, not as Base64 like the text in
    // a definition. It isn't looked at if the item has its own.
    std::unique_ptr<OROImage> image = createImage(hasInlineImage() ? staticImage() : decode(value.toByteArray()), size().toScene());
    image->setPosition(position().toScene() + offset);
    addToSection(section, *image);
    addToPage(page, std::move(image));
    return 0;
}
