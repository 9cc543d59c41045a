// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StatusChart.h"

#include "WeeklyStatusModel.h"

#include <KChartCartesianAxis>
#include <KChartCartesianCoordinatePlane>
#include <KChartDataValueAttributes>
#include <KChartFrameAttributes>
#include <KChartGridAttributes>
#include <KChartLegend>
#include <KChartLineDiagram>
#include <KChartMarkerAttributes>
#include <KChartMeasure>
#include <KChartTextAttributes>

#include <QPen>
#include <QSortFilterProxyModel>

#include <algorithm>

namespace Mondrel
{
namespace
{
constexpr int pointWidth = 5;

/// Whoever plans for centuries has more weeks than the chart has room for. The first and the last one always show.
int weeksForAPoint(int weeks, int width)
{
    return 1 + weeks * pointWidth / std::max(width, pointWidth);
}
}

/// The sums alone, as numbers: charts take a number from what others show as text.
class StatusChart::Sums : public QSortFilterProxyModel
{
public:
    using QSortFilterProxyModel::QSortFilterProxyModel;

    void setWidth(int width)
    {
        const int weeks = sourceModel()->rowCount();
        const bool changes = weeksForAPoint(weeks, width) != weeksForAPoint(weeks, m_width);
        m_width = width;
        if (!changes)
            return;
        beginResetModel(); // at once: the chart would follow each week that goes
        blockSignals(true);
        invalidate();
        blockSignals(false);
        endResetModel();
    }

    QVariant data(const QModelIndex &index, int role) const override
    {
        return QSortFilterProxyModel::data(index, role == Qt::DisplayRole ? int(Qt::EditRole) : role);
    }

protected:
    bool filterAcceptsColumn(int column, const QModelIndex &) const override
    {
        return column >= WeeklyStatusModel::Scheduled && column <= WeeklyStatusModel::Actual;
    }
    bool filterAcceptsRow(int row, const QModelIndex &) const override
    {
        const int weeks = sourceModel()->rowCount();
        return row == 0 || (weeks - 1 - row) % weeksForAPoint(weeks, m_width) == 0;
    }

private:
    int m_width = 640;
};

namespace
{
/// A project of one week is only a point.
void showPoints(KChart::LineDiagram *diagram)
{
    KChart::DataValueAttributes values = diagram->dataValueAttributes();
    KChart::TextAttributes text = values.textAttributes();
    text.setVisible(false);
    values.setTextAttributes(text);
    KChart::MarkerAttributes points = values.markerAttributes();
    points.setMarkerStyle(KChart::MarkerAttributes::MarkerCircle);
    points.setMarkerSize({pointWidth, pointWidth});
    points.setVisible(true);
    values.setMarkerAttributes(points);
    values.setVisible(true);
    diagram->setDataValueAttributes(values);
}

/// Where there is no week, the axis would write a number.
class WeekAxis : public KChart::CartesianAxis
{
public:
    using CartesianAxis::CartesianAxis;

    const QString customizedLabel(const QString &label) const override
    {
        bool isNumber = false;
        label.toDouble(&isNumber);
        return isNumber ? QString() : label;
    }
};

/// From 0 to the highest sum.
QPair<qreal, qreal> rangeOf(const WeeklyStatusModel &status)
{
    qreal lowest = 0, highest = 0;
    for (int week = 0; week < status.rowCount(); ++week) {
        for (int column = WeeklyStatusModel::Scheduled; column <= WeeklyStatusModel::Actual; ++column) {
            const qreal sum = status.index(week, column).data(Qt::EditRole).toDouble();
            lowest = qMin(lowest, sum);
            highest = qMax(highest, sum);
        }
    }
    return {lowest, highest > lowest ? highest : lowest + 1};
}

/// By themselves letters are black, also in a dark window, and shrink with the chart until nobody can read them.
template<class Labelled>
void adoptLetters(Labelled *labelled, const QFont &font, const QColor &color)
{
    KChart::TextAttributes text = labelled->textAttributes();
    text.setPen(color);
    text.setFont(font);
    text.setFontSize(KChart::Measure(0.85 * QFontInfo(font).pointSizeF(), KChartEnums::MeasureCalculationModeAbsolute));
    labelled->setTextAttributes(text);
}

void addAxis(KChart::LineDiagram *diagram, KChart::CartesianAxis *axis, KChart::CartesianAxis::Position position)
{
    axis->setPosition(position);
    diagram->addAxis(axis);
}
}

StatusChart::StatusChart(WeeklyStatusModel *status)
    : m_sums(new Sums(this))
{
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
    setGlobalLeading(8, 8, 32, 8); // the last date stands half behind the end
    setMinimumHeight(10 * fontMetrics().height()); // lines between the letters
    m_sums->setSourceModel(status);

    auto *diagram = new KChart::LineDiagram;
    diagram->setModel(m_sums);
    const QColor colors[] = {{31, 119, 180}, {44, 160, 44}, {214, 39, 40}};
    for (int line = 0; line < 3; ++line) {
        diagram->setPen(line, QPen(colors[line], 2));
        diagram->setBrush(line, colors[line]); // of the points
    }
    showPoints(diagram);
    addAxis(diagram, new WeekAxis(diagram), KChart::CartesianAxis::Bottom);
    addAxis(diagram, new KChart::CartesianAxis(diagram), KChart::CartesianAxis::Left);
    coordinatePlane()->replaceDiagram(diagram);
    KChart::GridAttributes grid = coordinatePlane()->globalGridAttributes();
    const QColor faint(128, 128, 128, 128); // on any background
    grid.setGridPen(faint);
    grid.setZeroLinePen(faint);
    grid.setSubGridVisible(false);
    coordinatePlane()->setGlobalGridAttributes(grid);

    // A single week has no width of its own, nor have equal sums a height, and nothing would be drawn.
    auto *plane = static_cast<KChart::CartesianCoordinatePlane *>(coordinatePlane());
    connect(status, &QAbstractItemModel::modelReset, this, [=] {
        plane->setVerticalRange(rangeOf(*status));
        plane->setHorizontalRange(status->rowCount() == 1 ? QPair<qreal, qreal>(-1, 1) : QPair<qreal, qreal>());
    });

    auto *legend = new KChart::Legend(diagram, this);
    legend->setPosition(KChart::Position::North);
    legend->setOrientation(Qt::Horizontal);
    legend->setLegendStyle(KChart::Legend::LinesOnly);
    legend->setTitleText(QString());
    KChart::FrameAttributes frame = legend->frameAttributes();
    frame.setVisible(false);
    legend->setFrameAttributes(frame);
    addLegend(legend);
    setLetters(palette().color(QPalette::Text));
}

void StatusChart::setLetters(const QColor &color)
{
    const auto axes = static_cast<KChart::LineDiagram *>(coordinatePlane()->diagram())->axes();
    for (KChart::CartesianAxis *axis : axes)
        adoptLetters(axis, font(), color);
    adoptLetters(legend(), font(), color);
}

void StatusChart::print(QPainter &painter, const QRect &place)
{
    setLetters(Qt::black);
    paint(&painter, place);
    setLetters(palette().color(QPalette::Text));
}

void StatusChart::resizeEvent(QResizeEvent *event)
{
    m_sums->setWidth(width());
    KChart::Chart::resizeEvent(event);
}
}
