// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"

namespace REVAZIV
{
// Turns the shadow, theme references and text highlight of a shape into properties of its draw or
// text style. Values from the theme yield to those that the style already holds, so the shape's
// own fill and effects have to be read before read_fillRef() and read_effectRef(). Readers that
// use a colour at once empty m_currentColor before and after, which keeps it from passing to
// another element.
DrawingMLReader::Status DrawingMLReader::read_effectLst()
{
    // Set before the children are read, so even an empty list leaves the property filled and
    // read_effectRef() then skips the theme's shadow.
    m_currentDrawStyle->addProperty("draw:shadow", "hidden"); // whatever the theme has
    return readElement("a:effectLst", [this] { return isElement("a:outerShdw") ? read_outerShdw() : VyFilter::StatusOk; });
}

DrawingMLReader::Status DrawingMLReader::read_outerShdw()
{
    const DrawingMLShadow shadow(attributes());
    m_currentColor = QColor();
    const Status status = readColorChild("a:outerShdw");
    shadow.writeStyles(*m_currentDrawStyle, m_currentColor);
    m_currentColor = QColor();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_effectRef()
{
    const auto &shadows = theme().formatScheme.shadows;
    // A missing or unreadable idx becomes 0 and is looked up like any other number.
    const auto shadow = shadows.constFind(attributes().value("idx").toInt());
    m_currentColor = QColor();
    const Status status = readColorChild("a:effectRef");
    if (shadow != shadows.constEnd() && m_currentDrawStyle->property("draw:shadow").isEmpty())
        shadow->first.writeStyles(*m_currentDrawStyle, shadow->second.resolve(theme().colorScheme, m_currentColor));
    m_currentColor = QColor();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_fillRef()
{
    if (!m_currentDrawStyle->property("draw:fill").isEmpty())
        return VyFilter::StatusOk;
    const int index = attributes().value("idx").toInt();
    m_currentColor = QColor();
    const Status status = readColorChild("a:fillRef");
    // An index that the theme lacks gives a null pointer, and the style then stays without a fill.
    const QSharedPointer<DrawingMLFillBase> fill = theme().formatScheme.fillStyles.value(index);
    if (fill)
        fill->writeStyles(*m_mainStyles, m_currentDrawStyle, m_currentColor);
    m_currentColor = QColor();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_fontRef()
{
    const QString index = attributeValueString(attributes(), "idx");
    // The index is a word here; one with neither start leaves m_referredFontName as it was.
    if (index.startsWith("major"))
        m_referredFontName = theme().fontScheme.major.latin;
    else if (index.startsWith("minor"))
        m_referredFontName = theme().fontScheme.minor.latin;
    return readColorChild("a:fontRef");
}

DrawingMLReader::Status DrawingMLReader::read_DrawingML_highlight()
{
    m_currentColor = QColor();
    const Status status = readColorChild("a:highlight");
    if (m_currentColor.isValid())
        m_currentTextStyle.addProperty("fo:background-color", m_currentColor.name());
    m_currentColor = QColor();
    return status;
}
}
