// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "SchedulerThread.h"

namespace Mondrel
{
/// A job of the built-in scheduler.
class MONDRELKERNEL_EXPORT MondrelScheduler : public SchedulerThread
{
    Q_OBJECT
public:
    MondrelScheduler(Project *project, ScheduleManager *manager, QObject *parent = nullptr);
    ~MondrelScheduler() override; ///< Waits for the thread, which may only just begin.

public Q_SLOTS:
    void stopScheduling() override;

protected:
    void run() override;
};
}
