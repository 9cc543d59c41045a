// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SubstreamHandler.h"

#include <Charting.h>

#include <memory>
#include <QSet>
#include <vector>

namespace Brantel
{
class GlobalsHandler;
class Workbook;

/**
 * Reads a chart.
 *
 * Records between Begin and End say more about the object before them: a stack keeps whose turn it is.
 * What a series shows stands twice in the file, as cells and as their last values. The values are of use
 * only where there are no cells.
 */
class ChartHandler : public SubstreamHandler
{
public:
    ChartHandler(const Workbook &workbook, const GlobalsHandler &globals, Charting::Chart &chart);
    ~ChartHandler() override;

    void handleRecord(const Record &record) override;

private:
    struct Place {
        Charting::Obj *object = nullptr;
        Charting::Series *series = nullptr;
        bool isGroupDefault = false; ///< Formats count for all series of a kind.
    };

    void handleSeries(const Record &record);
    void handleDataFormat(const Record &record);
    void handleDataLink(const Record &record);
    void handleStoredValue(const Record &record);
    void handleLabels(const Record &record);
    void handleSeriesText(const Record &record);
    void handleParent(const Record &record);
    void handleTrendLine(const Record &record);
    void handleErrorBar(const Record &record);

    void handleKind(const Record &record);
    void setKind(std::unique_ptr<Charting::ChartImpl> kind);
    void makeStocks();
    void setStacking(bool isStacked, bool isPercent);

    void handleFormat(const Record &record);
    void handleLineFormat(const Record &record);
    void handleAreaFormat(const Record &record);
    void handleFill(const Record &record);
    void setGradient(const std::optional<Charting::Gradient> &gradient);
    void handleMarkerFormat(const Record &record);
    void handlePieFormat(const Record &record);

    void handleAxis(const Record &record);
    void handleValueRange(const Record &record);
    QPointF placeOf(double x, double y) const;
    void handlePlace(const Record &record);
    void handleText(const Record &record);
    void handleFont(const Record &record);
    void handleLegend(const Record &record);
    void handleObjectLink(const Record &record);

    template<class T> T *current() const { return dynamic_cast<T *>(m_current.object); }
    void setCurrent(Charting::Obj *object) { m_current = {object, m_current.series, false}; }
    QColor automaticColor(int first, int position) const;
    int positionOfSeries() const; ///< -1 outside any.
    int lookOfSeries() const; ///< Which of the automatic colours and markers it has.
    Charting::ShapeProperties &seriesProperties() const;

    void finishFormats();
    void finishDerived();
    void finishData();
    void finishTitle();
    void finishFrames();
    void finishAxes();

    const Workbook &m_workbook;
    const GlobalsHandler &m_globals;
    Charting::Chart &m_chart;
    Place m_current;
    std::vector<Place> m_stack;
    std::vector<std::unique_ptr<Charting::Obj>> m_loose; ///< Texts that name nothing, and what was replaced.
    std::vector<int> m_groupOfSeries; ///< The number of each series' group of one kind.
    QSet<const Charting::Series *> m_automaticLines;
    QHash<const Charting::Series *, Charting::Series *> m_derived; ///< Trend lines and error bars, which have no data of their own, and whose they are.
    QHash<const Charting::Series *, Charting::TrendLine> m_trendLines;
    QHash<const Charting::Series *, Charting::ErrorBars> m_errorBars; ///< One to each side.
    QHash<const Charting::Series *, QColor> m_markerColors; ///< Those that aren't automatic.
    int m_group = -1;
    int m_storedKind = 0; ///< What the stored values are: 1 values, 2 categories, 3 sizes.
    int m_axisLine = -1;
    quint32 m_labelPosition = 0; ///< Of the text that is read.
    Charting::Labels *m_linkedLabels = nullptr; ///< Whose text is read, if it is that of labels.
    bool m_isDefaultText = false; ///< The next text stands for all others.
    bool m_isSecondaryAxis = false, m_titleIsDeleted = false;
    bool m_hasOwnPlotPlace = false; ///< Else each program finds one for the plot area.
    QRectF m_plotPlace;
    std::optional<QPointF> m_textPlace; ///< Of the text that is read, where it is known.
};
}
