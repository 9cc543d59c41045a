// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KChartChart>

namespace Mondrel
{
class WeeklyStatusModel;

/// What was scheduled, performed and spent by each week, as lines that follow the model with as many points as there is room for.
class StatusChart : public KChart::Chart
{
    Q_OBJECT
public:
    explicit StatusChart(WeeklyStatusModel *status);

    /// On paper letters are black, also if the window is dark.
    void print(QPainter &painter, const QRect &place);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    class Sums;

    void setLetters(const QColor &color);

    Sums *const m_sums;
};
}
