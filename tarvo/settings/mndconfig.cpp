// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mndconfig.h"

#include "MondrelSettings.h"
#include "Task.h"
#include "tarvoDbg.h"

#include <QBrush>
#include <QUrl>
#include <kdebug.h>

namespace Mondrel
{
namespace
{
// Turns stored settings into what the rest of the planner works with: brushes for charts, and
// leader, constraint and estimate for a task. Config keeps no copies in the methods here; each
// asks MondrelSettings when it is called, so a changed setting shows at the next call. The colour
// methods all pass through brush(), which applies the chosen gradient.
QBrush brush(const QColor &color)
{
    return MondrelSettings::colorGradientType() == MondrelSettings::EnumColorGradientType::Linear ? ConfigBase::gradientBrush(color) : QBrush(color);
}

DateTime constraintTime(int usage, const QDateTime &specified)
{
    switch (usage) {
    case MondrelSettings::EnumStartTimeUsage::CurrentdateTime:
        // Cut to the full minute: at 14:30:45 this gives 14:30:00.
        return QDateTime(QDate::currentDate(), QTime(QTime::currentTime().hour(), QTime::currentTime().minute()));
    case MondrelSettings::EnumStartTimeUsage::CurrentDate:
        // A stored 3 May 2010, 14:30 becomes today at 14:30.
        return DateTime(QDate::currentDate(), specified.time());
    // Any other value uses the stored moment unchanged, both day and time.
    default:
        return specified;
    }
}
}

Config::Config()
{
    kDebug(tarvoDbg()) << "Leader:" << MondrelSettings::leader();
}

// Overwrites these properties of the task, whatever they were before. Times that depend on the
// clock are worked out now, not when the setting was made.
void Config::applyTaskDefaults(Task &task) const
{
    task.setLeader(MondrelSettings::leader());
    task.setDescription(MondrelSettings::description());
    task.setConstraint(MondrelSettings::constraintType());
    task.setConstraintStartTime(constraintTime(MondrelSettings::startTimeUsage(), MondrelSettings::constraintStartTime()));
    // The usage of the end is judged by the values of EnumStartTimeUsage, so both settings must
    // number their choices alike.
    task.setConstraintEndTime(constraintTime(MondrelSettings::endTimeUsage(), MondrelSettings::constraintEndTime()));
    Estimate *estimate = task.estimate();
    estimate->setType(MondrelSettings::estimateType());
    // Number and unit are stored apart: "2 weeks" is the unit week and the number 2.0.
    estimate->setUnit(MondrelSettings::unit());
    estimate->setExpectedEstimate(MondrelSettings::expectedEstimate());
    estimate->setPessimisticRatio(MondrelSettings::pessimisticRatio());
    estimate->setOptimisticRatio(MondrelSettings::optimisticRatio());
}

int Config::minimumDurationUnit() const
{
    return MondrelSettings::minimumDurationUnit();
}

int Config::maximumDurationUnit() const
{
    return MondrelSettings::maximumDurationUnit();
}

// The level colours below are returned whether or not this is on; the caller has to ask here
// first.
bool Config::summaryTaskLevelColorsEnabled() const
{
    return MondrelSettings::summaryTaskLevelColorsEnabled();
}

QBrush Config::summaryTaskDefaultColor() const
{
    return brush(MondrelSettings::summaryTaskDefaultColor());
}

QBrush Config::summaryTaskLevelColor_1() const
{
    return brush(MondrelSettings::summaryTaskLevelColor_1());
}

QBrush Config::summaryTaskLevelColor_2() const
{
    return brush(MondrelSettings::summaryTaskLevelColor_2());
}

QBrush Config::summaryTaskLevelColor_3() const
{
    return brush(MondrelSettings::summaryTaskLevelColor_3());
}

QBrush Config::summaryTaskLevelColor_4() const
{
    return brush(MondrelSettings::summaryTaskLevelColor_4());
}

// For tasks and milestones alike, each state has a key of its own, named as the method is.
QBrush Config::taskNormalColor() const
{
    return brush(MondrelSettings::taskNormalColor());
}

QBrush Config::taskErrorColor() const
{
    return brush(MondrelSettings::taskErrorColor());
}

QBrush Config::taskCriticalColor() const
{
    return brush(MondrelSettings::taskCriticalColor());
}

QBrush Config::taskFinishedColor() const
{
    return brush(MondrelSettings::taskFinishedColor());
}

QBrush Config::milestoneNormalColor() const
{
    return brush(MondrelSettings::milestoneNormalColor());
}

QBrush Config::milestoneErrorColor() const
{
    return brush(MondrelSettings::milestoneErrorColor());
}

QBrush Config::milestoneCriticalColor() const
{
    return brush(MondrelSettings::milestoneCriticalColor());
}

QBrush Config::milestoneFinishedColor() const
{
    return brush(MondrelSettings::milestoneFinishedColor());
}

bool Config::checkForWorkPackages() const
{
    return MondrelSettings::checkForWorkPackages();
}

QUrl Config::retrieveUrl() const
{
    return MondrelSettings::retrieveUrl();
}
}
