// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <SchedulerPlugin.h>

#include <QVariant>

/// Offers the slot engine to the planner as one of its schedulers.
class TarvoQuarnPlugin : public Mondrel::SchedulerPlugin
{
    Q_OBJECT
    // Signals are joined by their text, in which the planner writes these names.
    using Project = Mondrel::Project;
    using ScheduleManager = Mondrel::ScheduleManager;

public:
    explicit TarvoQuarnPlugin(QObject *parent = nullptr, const QVariantList & = {});

    QString description() const override;
    int capabilities() const override;
    /// The length of a slot in milliseconds, never less than five minutes.
    unsigned long currentGranularity() const;

    /// A manager that has a job already gets no second one.
    void calculate(Project &project, ScheduleManager *manager, bool nothread = false) override;

public Q_SLOTS:
    void stopAllCalculations();

Q_SIGNALS:
    void sigCalculationStarted(Project *project, ScheduleManager *manager);
    void sigCalculationFinished(Project *project, ScheduleManager *manager);

private:
    void slotFinished(Mondrel::SchedulerThread *job);
};
