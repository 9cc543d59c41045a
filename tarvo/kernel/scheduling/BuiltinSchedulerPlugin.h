// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SchedulerPlugin.h"

namespace Mondrel
{
/// The scheduler that is always there, under the key "Built-in".
class MONDRELKERNEL_EXPORT BuiltinSchedulerPlugin : public SchedulerPlugin
{
    Q_OBJECT
public:
    explicit BuiltinSchedulerPlugin(QObject *parent);

    QString description() const override;
    void calculate(Project &project, ScheduleManager *manager, bool nothread = false) override;

Q_SIGNALS:
    void sigCalculationStarted(Project *project, ScheduleManager *manager);
    void sigCalculationFinished(Project *project, ScheduleManager *manager);

protected Q_SLOTS:
    void slotStarted(SchedulerThread *job);
    void slotFinished(SchedulerThread *job);
};
}
