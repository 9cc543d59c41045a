// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

class QWidget;

namespace Mondrel
{
class WeeklyStatusModel;

/// What was scheduled, performed and spent by each week, as lines that follow the model.
QWidget *newStatusChart(WeeklyStatusModel *status);
}
