// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <functional>
#include <QImage>
#include <QBrush>
#include <QFont>
#include <QPen>
#include <VyOdfNumberStyles.h>
#include <VyXmlElement.h>

#include <memory>

/// What a style of a chart document says: of the chart's parts, of lines and areas, and of letters.
class ChartStyle
{
public:
    ChartStyle() = default;
    explicit ChartStyle(const VyXmlElement &style);
    /// A point looks like its series but for what it says itself. Its colour is its own in any case.
    ChartStyle(const VyXmlElement &style, const ChartStyle &series);
    bool isNull() const { return m_isNull; } ///< The document gives the part no style at all.

    // By local name; null if the style leaves it open.
    QString chart(const char *property) const { return value(&ChartStyle::m_chart, property); }
    QString graphic(const char *property) const { return value(&ChartStyle::m_graphic, property); }
    QString text(const char *property) const { return value(&ChartStyle::m_text, property); }
    bool is(const char *property) const { return chart(property) == "true"; }
    double number(const char *property, double otherwise) const; ///< Of the chart's; also for percentages.

    void setGradient(const VyXmlElement &gradient) { m_gradient = gradient; }
    void setDash(const VyXmlElement &dash) { m_dash = dash; }
    void setHatch(const VyXmlElement &hatch) { m_hatch = hatch; }
    void setPicture(const QImage &picture);
    void setNumberFormat(const VyOdfNumberStyles::NumericStyleFormat &format);
    /// Numbers look as they do in the cells that the chart shows, unless the style has a format of its own.
    void followCells(const std::function<QString(double)> &textInCells);

    /// The colour is for styles that name none; it may be none itself.
    QBrush brush(const QColor &otherwise = QColor()) const;
    QBrush brush(const QRectF &area, const QColor &otherwise = QColor()) const; ///< Also with a picture, if the area has one.
    QPen pen(const QColor &otherwise = Qt::black) const;
    QFont font(double size) const; ///< In points, as pixels of the painter.
    QColor textColor() const;
    QString numberText(double number) const;

private:
    QString value(VyXmlElement ChartStyle::*properties, const char *name) const;

    std::shared_ptr<const ChartStyle> m_series;
    bool m_isNull = true;
    VyXmlElement m_chart, m_graphic, m_text;
    VyXmlElement m_gradient, m_dash, m_hatch;
    QImage m_picture;
    VyOdfNumberStyles::NumericStyleFormat m_format;
    bool m_hasFormat = false;
    std::function<QString(double)> m_textInCells;
};
