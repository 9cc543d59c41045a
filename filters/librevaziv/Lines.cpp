// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"

namespace REVAZIV
{
DrawingLine DrawingMLReader::readLine()
{
    return DrawingLine::read(*this, theme().colorScheme, m_context->colorMap);
}

DrawingMLReader::Status DrawingMLReader::read_ln()
{
    m_line = readLine();
    m_line.write(*m_currentDrawStyle, *m_mainStyles);
    return failure();
}

/// What the shape leaves to the theme.
DrawingMLReader::Status DrawingMLReader::read_lnRef()
{
    const int index = attributes().value("idx").toInt();
    m_currentColor = QColor();
    const Status status = readColorChild("a:lnRef");
    const QColor color = m_currentColor;
    m_currentColor = QColor();
    const QList<DrawingLine> &lines = theme().formatScheme.lineStyles;
    if (index < 1) // no line
        return status;

    const DrawingLine line = lines.isEmpty() ? DrawingLine() : lines[qMin(index, lines.size()) - 1];
    VyGenStyle themed(VyGenStyle::GraphicAutoStyle, "graphic");
    if (color.isValid())
        themed.addProperty("svg:stroke-color", color.name());
    if (!lines.isEmpty()) {
        themed.addProperty("draw:stroke", "solid");
        themed.addProperty("draw:stroke-linejoin", "round");
        line.write(themed, *m_mainStyles, color);
    }
    for (const char *property : {"draw:stroke", "svg:stroke-width", "svg:stroke-color", "draw:stroke-linejoin"}) {
        if (m_currentDrawStyle->property(property).isEmpty() && !themed.property(property).isEmpty())
            m_currentDrawStyle->addProperty(property, themed.property(property));
    }
    m_line.writeDashes(*m_currentDrawStyle, *m_mainStyles, line);
    return status;
}
}
