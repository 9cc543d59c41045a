// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"

#include <VyGenStyles.h>

namespace REVAZIV
{
// Reads the fill of a shape or group into the current draw style. readFill() sorts the elements: a
// group fill is copied from the enclosing group, plain fills go through DrawingFill, and a picture
// travels from read_blipFill() to fillWithPicture() in m_imagePath.
DrawingFill DrawingMLReader::readPlainFill()
{
    return DrawingFill::read(*this, theme().colorScheme, m_context->colorMap);
}

DrawingMLReader::Status DrawingMLReader::readFill()
{
    if (name().endsWith(QLatin1String("Fill"))) { // the placeholder's is of no use for another fill
        // Removed before the new fill is written, so that an opacity which the new fill brings is
        // kept.
        m_currentDrawStyle->removeProperty("draw:opacity");
        m_currentDrawStyle->removeProperty("draw:opacity-name");
    }
    if (isElement("a:grpFill"))
        fillLikeGroup();
    if (prefix() == "a" && DrawingFill::isFillElement(name())) {
        readPlainFill().writeStyles(*m_mainStyles, m_currentDrawStyle);
        return failure();
    }
    if (!isElement("a:blipFill"))
        return VyFilter::StatusOk;
    // Emptied first, so a path found afterwards can only come from this element.
    m_imagePath.clear();
    const Status status = read_blipFill();
    if (!m_imagePath.isEmpty()) {
        // A negative alpha means that none was given; 40 is written as "40%".
        if (m_currentAlpha >= 0)
            m_currentDrawStyle->addProperty("draw:opacity", QString::number(m_currentAlpha) + '%');
        fillWithPicture();
    }
    return status;
}

void DrawingMLReader::fillLikeGroup()
{
    if (m_groupStack.isEmpty())
        return;
    // The innermost group. read_grpSpPr() adds a group only after reading its fill, so a group
    // that is itself filled like its group finds the outer one here, and the fill passes down
    // through nested groups.
    const VyGenStyle &group = m_groupStack.last().style;
    for (const char *property : fillProperties) {
        const QString value = group.property(property);
        if (!value.isEmpty())
            m_currentDrawStyle->addProperty(property, value);
    }
}

void DrawingMLReader::fillWithPicture()
{
    m_currentDrawStyle->addProperty("draw:fill", "bitmap");
    m_currentDrawStyle->addProperty("draw:fill-image-name", m_mainStyles->insert(pictureFilling(m_imagePath), "picture"));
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
}
