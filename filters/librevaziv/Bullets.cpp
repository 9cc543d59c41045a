// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

namespace REVAZIV
{
void DrawingMLReader::readBullet()
{
    Utils::ParagraphBulletProperties &bullet = m_currentBulletProperties;
    const QXmlStreamAttributes attributes = this->attributes();
    const QString value = attributeValueString(attributes, "val");
    if (isElement("a:buNone")) {
        bullet.setBulletChar(QString());
    } else if (isElement("a:buChar")) {
        if (attributes.hasAttribute("char"))
            bullet.setBulletChar(attributeValueString(attributes, "char"));
    } else if (isElement("a:buAutoNum")) {
        setNumbering(attributeValueString(attributes, "type"));
        const QString start = attributeValueString(attributes, "startAt");
        if (!start.isEmpty())
            bullet.setStartValue(start);
    } else if (isElement("a:buFont")) {
        const QString font = attributeValueString(attributes, "typeface");
        if (!font.isEmpty())
            bullet.setBulletFont(font);
    } else if (isElement("a:buSzPct")) {
        if (!value.isEmpty())
            bullet.setBulletRelativeSize(value.endsWith('%') ? value.leftRef(value.size() - 1).toInt() : value.toInt() / 1000);
    } else if (isElement("a:buSzPts")) {
        if (!value.isEmpty())
            bullet.setBulletSizePt(value.toInt() / 100.0);
    } else if (isElement("a:buSzTx")) {
        bullet.setBulletRelativeSize(100);
    } else if (isElement("a:buClrTx")) {
        bullet.setBulletColor(bullet.unused());
    } else if (isElement("a:buClr")) {
        read_buClr();
    } else if (isElement("a:buBlip")) {
        read_buBlip();
    }
}

void DrawingMLReader::setNumbering(const QString &scheme)
{
    struct Format {
        const char *name, *format;
    };
    constexpr Format formats[] = {{"alphaLc", "a"}, {"alphaUc", "A"}, {"arabic", "1"}, {"romanLc", "i"}, {"romanUc", "I"}};
    if (scheme.isEmpty())
        return;
    for (const Format &format : formats) {
        const QString ending = scheme.mid(int(qstrlen(format.name)));
        const bool isKnown = ending == "ParenBoth" || ending == "ParenR" || ending == "Period" || ending == "Plain";
        if (!isKnown || !scheme.startsWith(QLatin1String(format.name)))
            continue;
        if (ending == "ParenBoth")
            m_currentBulletProperties.setPrefix("(");
        if (ending != "Plain")
            m_currentBulletProperties.setSuffix(ending == "Period" ? "." : ")");
        m_currentBulletProperties.setNumFormat(format.format);
        return;
    }
    m_currentBulletProperties.setSuffix(".");
    m_currentBulletProperties.setNumFormat("1");
}

DrawingMLReader::Status DrawingMLReader::read_buClr()
{
    m_currentColor = QColor();
    const Status status = readColorChild("a:buClr");
    if (m_currentColor.isValid()) {
        m_currentBulletProperties.setBulletColor(m_currentColor.name());
        m_levelBulletColors.insert(m_currentListLevel, m_currentThemeColor);
    }
    m_currentColor = QColor();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_buBlip()
{
    const QString shapePicture = m_imagePath;
    m_imagePath.clear();
    const Status status = readElement("a:buBlip", [this] { return isElement("a:blip") ? read_blip() : VyFilter::StatusOk; });
    if (!m_imagePath.isEmpty())
        m_currentBulletProperties.setPicture(m_imagePath, m_pictureSize.isEmpty() ? 1 : qreal(m_pictureSize.width()) / m_pictureSize.height());
    m_imagePath = shapePicture;
    return status;
}
}
