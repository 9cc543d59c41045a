// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <KChartChart>

namespace Mondrel
{
class WeeklyStatusModel;

/// What was scheduled, performed and spent by each week, as lines that follow the model.
class StatusChart : public KChart::Chart
{
    Q_OBJECT
public:
    explicit StatusChart(WeeklyStatusModel *status);
};
}
