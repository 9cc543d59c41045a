// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DrawingMLReader.h"

#include "DrawingMLTheme.h"
#include "Units.h"

#include <cmath>

namespace REVAZIV
{
DrawingMLReader::Status DrawingMLReader::read_effectLst()
{
    return readElement("a:effectLst", [this] { return isElement("a:outerShdw") ? read_outerShdw() : VyFilter::StatusOk; });
}

DrawingMLReader::Status DrawingMLReader::read_outerShdw()
{
    const qreal direction = attributes().value("dir").toDouble() / degree * M_PI / 180;
    const qreal distance = attributes().value("dist").toInt() / 2 / emuPerCm;
    const auto centimetres = [](qreal length) { return QString::number(length, 'f', 6) + "cm"; };
    m_currentDrawStyle->addProperty("draw:shadow-offset-x", centimetres(std::cos(direction) * distance));
    m_currentDrawStyle->addProperty("draw:shadow-offset-y", centimetres(std::sin(direction) * distance));

    m_currentColor = QColor();
    const Status status = readColorChild("a:outerShdw");
    if (m_currentColor.isValid()) {
        m_currentDrawStyle->addProperty("draw:shadow", "visible");
        m_currentDrawStyle->addProperty("draw:shadow-color", m_currentColor.name());
        if (m_currentAlpha >= 0)
            m_currentDrawStyle->addProperty("draw:shadow-opacity", QString::number(m_currentAlpha) + '%');
        m_currentColor = QColor();
    }
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_lnRef()
{
    const int index = attributes().value("idx").toInt();
    m_currentColor = QColor();
    const Status status = readColorChild("a:lnRef");
    const QColor color = m_currentColor;
    m_currentColor = QColor();
    const QList<VyGenStyle> &lines = theme().formatScheme.lineStyles;
    if (index < 1) // no line
        return status;

    const auto addMissing = [this](const char *property, const QString &value) {
        if (!value.isEmpty() && m_currentDrawStyle->property(property).isEmpty())
            m_currentDrawStyle->addProperty(property, value);
    };
    if (color.isValid())
        addMissing("svg:stroke-color", color.name());
    if (lines.isEmpty())
        return status;
    const VyGenStyle &line = lines[qMin(index, lines.size()) - 1];
    const auto valueOr = [&](const char *property, const char *otherwise) {
        const QString value = line.property(property);
        return value.isEmpty() ? QString::fromLatin1(otherwise) : value;
    };
    addMissing("draw:stroke", valueOr("draw:stroke", "none"));
    addMissing("svg:stroke-width", valueOr("svg:stroke-width", "0pt"));
    addMissing("svg:stroke-color", valueOr("svg:stroke-color", ""));
    addMissing("draw:stroke-linejoin", valueOr("draw:stroke-linejoin", "round"));
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_fillRef()
{
    if (!m_currentDrawStyle->property("draw:fill").isEmpty())
        return skipElement("a:fillRef");
    const int index = attributes().value("idx").toInt();
    m_currentColor = QColor();
    const Status status = readColorChild("a:fillRef");
    const QSharedPointer<DrawingMLFillBase> fill = theme().formatScheme.fillStyles.value(index);
    if (fill)
        fill->writeStyles(*m_mainStyles, m_currentDrawStyle, m_currentColor);
    m_currentColor = QColor();
    return status;
}

DrawingMLReader::Status DrawingMLReader::read_fontRef()
{
    const QString index = attributeValueString(attributes(), "idx");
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
