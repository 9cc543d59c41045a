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

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    class Sums;
    Sums *const m_sums;
};
}
