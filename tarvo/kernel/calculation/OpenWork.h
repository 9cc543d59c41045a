// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelkernel_export.h"

#include <QtGlobal>

namespace Mondrel
{
class Duration;
class ScheduleManager;
class Task;

/**
 * What a calculation still has to find time for, in the measure of the task's estimate: hours of its people, or how long it lasts.
 *
 * That is the open share of what all of it takes. Dates have no say in it: they decide only where it goes.
 */
MONDRELKERNEL_EXPORT Duration openWork(const Task &task, const ScheduleManager &manager, qint64 now);
/// Whether it takes as long as people need for it, and not just so many hours of a calendar.
MONDRELKERNEL_EXPORT bool isDoneByPeople(const Task &task);
}
