// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <Charting.h>
#include <QColor>
#include <QList>

class VyGenStyle;
class VyGenStyles;

namespace REVAZIV
{
struct DrawingMLTheme;
}

/**
 * Colours of a chart's parts where the chart itself names none.
 *
 * A workbook gives a palette: 56 colours, of which series take fixed ones. A theme and the chart's style
 * number give a scheme: 6 rows of 8 styles, the first of each row grey, the second colourful, the others
 * shades of one accent.
 */
class ChartColors
{
public:
    ChartColors(const Charting::Chart &chart, const REVAZIV::DrawingMLTheme *theme, const QList<QColor> *palette);

    bool hasPalette() const { return m_palette; }
    QColor seriesFill(int index) const { return paletteColor(firstFill + index); }
    QColor seriesLine(int index) const { return paletteColor(firstLine + index); }
    /// Item `index` of `count` series or slices, by the theme.
    QColor themeFill(int index, int count) const;
    /// Some styles shade it as the theme does.
    void fillLikeTheme(VyGenStyle &style, VyGenStyles &common, const QColor &color) const;
    double themeLineWidth() const; ///< Of series that are lines, in points.
    QColor line() const; ///< Of axes and grids; invalid where the reader's own colour is right.
    QColor text() const; ///< Invalid where the reader's own colour is right.

    /// What a style can only name, such as gradients, goes into `common`.
    void fillChart(VyGenStyle &style, VyGenStyles &common) const;
    void fillPlotArea(VyGenStyle &style, VyGenStyles &common) const;

    /// Whether there is one.
    bool fillWithGradient(const std::optional<Charting::Gradient> &gradient, VyGenStyle &style, VyGenStyles &gradients) const;
    static void setFill(VyGenStyle &style, const QColor &color);
    static void setStroke(VyGenStyle &style, const QColor &color); ///< An invalid colour: no line.
    static void setLine(VyGenStyle &style, const Charting::Fill &line, VyGenStyles &common);
    static void addDash(VyGenStyle &style, const REVAZIV::LineDash &dash, VyGenStyles &common);

private:
    static constexpr int firstFill = 16, firstLine = 24;

    bool followsStyle() const;
    QColor paletteColor(int entry) const;
    QColor schemeColor(const QString &name) const;
    QColor stopColor(const Charting::GradientStop &stop) const;
    static bool fillWithPicture(const std::optional<Charting::Picture> &picture, VyGenStyle &style, VyGenStyles &pictures);

    const Charting::Chart &m_chart;
    const REVAZIV::DrawingMLTheme *m_theme;
    const QList<QColor> *m_palette;
};
