// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"
#include "ThemeColor.h"

namespace REVAZIV
{
bool DrawingMLReader::isColorElement() const
{
    return isStartElement() && prefix() == "a" && ThemeColor::isColorElement(name());
}

DrawingMLReader::Status DrawingMLReader::read_color()
{
    if (!isColorElement())
        return VyFilter::StatusOk;
    if (name() == "schemeClr")
        return read_schemeClr();
    return readThemeColor();
}

DrawingMLReader::Status DrawingMLReader::read_schemeClr()
{
    return readThemeColor();
}

DrawingMLReader::Status DrawingMLReader::readThemeColor()
{
    m_currentThemeColor = ThemeColor::read(*this, m_context->colorMap);
    m_currentColor = m_currentThemeColor.resolve(theme().colorScheme);
    m_currentAlpha = m_currentColor.isValid() && m_currentColor.alpha() < 255 ? qRound(m_currentColor.alphaF() * 100) : -1;
    return failure();
}
}
