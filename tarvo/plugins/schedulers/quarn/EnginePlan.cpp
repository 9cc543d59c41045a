// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EnginePlan.h"

#include <Project.h>
#include <SchedulerThread.h>
#include <Task.h>

using Mondrel::Schedule;

void EnginePlan::relayMessages()
{
    QObject::connect(&project.messageHandler(), &Quarn::QuarnMessageHandler::message, &project,
        [this](int type, const QString &message, const Quarn::CoreAttributes *object) {
            // Both count severities from 0, debugging, to 3, errors.
            if (const Mondrel::Task *task = plannerTasks.value(object))
                job.slotAddLog(Schedule::Log(task, nullptr, type, message));
            else if (const Mondrel::Resource *resource = plannerResources.value(object))
                job.slotAddLog(Schedule::Log(nullptr, resource, type, message));
            else if (object && !object->getName().isEmpty())
                job.slotAddLog(
                    Schedule::Log(&copy, nullptr, type, QStringLiteral("%1: %2").arg(object->getName(), message)));
            else
                job.slotAddLog(Schedule::Log(&copy, nullptr, type, message));
        });
}
