// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Resource.h"

namespace Quarn
{
enum TaskStatus {
    UndefinedStatus = 0,
    NotStarted = 1,
    InProgressLate = 2,
    InProgress = 3,
    OnTime = 4,
    InProgressEarly = 5,
    Finished = 6,
    Late = 7
};

/**
 * What a task has in one scenario: what was specified, and what scheduling made of it.
 *
 * Dates of 0, estimates of 0 and percentages below 0 are not given.
 */
struct TaskScenario {
    Task *task = nullptr;
    int index = 0;

    Time specifiedStart = 0, specifiedEnd = 0;
    Time start = 0, end = 0;
    Time minStart = 0, maxStart = 0, minEnd = 0, maxEnd = 0;
    bool specifiedScheduled = false;
    bool scheduled = false;

    double duration = 0; ///< days of 24 hours
    double length = 0; ///< working days
    double effort = 0; ///< working days of one person
    double startBuffer = -1, endBuffer = -1; ///< percent of the task
    Time startBufferEnd = 0, endBufferStart = 0;
    double startCredit = -1, endCredit = -1;

    double criticalness = 0;
    double pathCriticalness = 0;
    bool isOnCriticalPath = false;
    QVector<Task *> criticalLinks;

    double complete = -1;
    double containerCompletion = -1;
    double calcedCompletionDegree = 0;
    TaskStatus status = UndefinedStatus;
    QString statusNote;

    bool startDetermined = false, endDetermined = false; ///< proven, see Task::checkDetermination

    ResourceList specifiedBookedResources; ///< booked before scheduling
    ResourceList bookedResources;

    bool isStartOk() const { return !(minStart > 0 && start < minStart) && !(maxStart > 0 && start > maxStart); }
    bool isEndOk() const { return !(minEnd > 0 && end < minEnd) && !(maxEnd > 0 && end > maxEnd); }
    int estimateCount() const { return (duration > 0) + (length > 0) + (effort > 0); }
    bool hasEstimate() const { return duration != 0 || length != 0 || effort != 0; }

    void calcCompletionDegree(Time now);
};
}
