// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "Gradient.h"

#include <VyGenStyles.h>

namespace REVAZIV
{
DrawingMLReader::Status DrawingMLReader::readFill()
{
    Status status = VyFilter::StatusOk;
    if (name().endsWith(QLatin1String("Fill"))) { // the placeholder's is of no use for another fill
        m_currentDrawStyle->removeProperty("draw:opacity");
        m_currentDrawStyle->removeProperty("draw:opacity-name");
    }
    if (isElement("a:solidFill")) {
        m_currentColor = QColor();
        status = read_solidFill();
        if (m_currentColor.isValid()) {
            m_currentDrawStyle->addProperty("draw:fill", "solid");
            m_currentDrawStyle->addProperty("draw:fill-color", m_currentColor.name());
            if (m_currentAlpha >= 0)
                m_currentDrawStyle->addProperty("draw:opacity", QString::number(m_currentAlpha) + '%');
            m_currentColor = QColor();
        }
    } else if (isElement("a:noFill")) {
        m_currentDrawStyle->addProperty("draw:fill", "none");
    } else if (isElement("a:grpFill")) {
        fillLikeGroup();
    } else if (isElement("a:gradFill")) {
        Gradient gradient;
        status = read_gradFill(gradient);
        gradient.fill(*m_currentDrawStyle, *m_mainStyles);
    } else if (isElement("a:blipFill")) {
        m_imagePath.clear();
        status = read_blipFill();
        if (!m_imagePath.isEmpty()) {
            if (m_currentAlpha >= 0)
                m_currentDrawStyle->addProperty("draw:opacity", QString::number(m_currentAlpha) + '%');
            fillWithPicture();
        }
    }
    return status;
}

void DrawingMLReader::fillLikeGroup()
{
    if (m_groupStack.isEmpty())
        return;
    const VyGenStyle &group = m_groupStack.last().style;
    for (const char *property : {"draw:fill", "draw:fill-color", "draw:fill-gradient-name", "draw:fill-image-name", "style:repeat", "draw:opacity", "draw:opacity-name"}) {
        const QString value = group.property(property);
        if (!value.isEmpty())
            m_currentDrawStyle->addProperty(property, value);
    }
}

void DrawingMLReader::fillWithPicture()
{
    VyGenStyle image(VyGenStyle::FillImageStyle);
    image.addAttribute("xlink:href", m_imagePath);
    image.addAttribute("xlink:type", "simple");
    image.addAttribute("xlink:show", "embed");
    image.addAttribute("xlink:actuate", "onLoad");
    m_currentDrawStyle->addProperty("draw:fill", "bitmap");
    m_currentDrawStyle->addProperty("draw:fill-image-name", m_mainStyles->insert(image, "picture"));
    m_imagePath.clear();
}

/// Reads an element whose one child is a colour.
DrawingMLReader::Status DrawingMLReader::readColorChild(const QByteArray &element)
{
    return readElement(element, [this] { return read_color(); });
}

DrawingMLReader::Status DrawingMLReader::read_solidFill()
{
    return readColorChild("a:solidFill");
}

DrawingMLReader::Status DrawingMLReader::read_gsLst(Gradient &gradient)
{
    const auto readStop = [&] {
        if (!isElement("a:gs"))
            return VyFilter::StatusOk;
        const double position = attributes().value("pos").toDouble() / 1000;
        m_currentColor = QColor();
        const Status status = readColorChild("a:gs");
        if (m_currentColor.isValid())
            gradient.addStop(position, m_currentColor);
        return status;
    };
    return readElement("a:gsLst", readStop);
}

DrawingMLReader::Status DrawingMLReader::read_gradFill(Gradient &gradient)
{
    const auto readDirection = [&] {
        gradient.readDirection(name(), attributes());
        return VyFilter::StatusOk;
    };
    const auto readChild = [&] {
        if (isElement("a:gsLst"))
            return read_gsLst(gradient);
        readDirection();
        return isElement("a:path") ? readElement("a:path", readDirection) : VyFilter::StatusOk;
    };
    const Status status = readElement("a:gradFill", readChild);
    m_currentColor = QColor();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_runGradFill()
{
    Gradient gradient;
    const Status status = read_gradFill(gradient);
    m_currentColor = gradient.colorAtMiddle();
    return status;
}
}
