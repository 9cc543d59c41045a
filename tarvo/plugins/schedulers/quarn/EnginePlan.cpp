// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EnginePlan.h"

#include <Project.h>
#include <SchedulerThread.h>
#include <Task.h>

using Mondrel::Schedule;

void EnginePlan::listen()
{
    QObject::connect(&project.messageHandler(), &Quarn::QuarnMessageHandler::message, &project,
                     [this](int type, const QString &message, const Quarn::CoreAttributes *object) {
                         // Both count severities from 0, debugging, to 3, errors.
                         if (const Mondrel::Task *task = plannerTasks.value(object))
                             m_messages.append(Schedule::Log(task, nullptr, type, message));
                         else if (const Mondrel::Resource *resource = plannerResources.value(object).planner)
                             m_messages.append(Schedule::Log(nullptr, resource, type, message));
                         else if (object && !object->getName().isEmpty())
                             m_messages.append(
                                 Schedule::Log(&copy, nullptr, type, QStringLiteral("%1: %2").arg(object->getName(), message)));
                         else
                             m_messages.append(Schedule::Log(&copy, nullptr, type, message));
                     });
}

void EnginePlan::logMessages()
{
    for (const Schedule::Log &message : qAsConst(m_messages))
        job.slotAddLog(message);
    m_messages.clear();
}
