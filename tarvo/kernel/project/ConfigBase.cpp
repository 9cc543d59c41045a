// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ConfigBase.h"

#include "Task.h"

#include <KLocale>
#include <QLinearGradient>

namespace Mondrel
{
namespace
{
// Supplies the settings a project uses unless a derived class overrides them: colours, duration
// units, locale and the first values of a task. Most getters are virtual and return a fixed value,
// with the colours going through gradientBrush(). The template task and a locale that was set are
// owned here.
const QColor blue(0x00, 0x00, 0xff);
const QColor green(0x00, 0xff, 0x00);
const QColor red(0xff, 0x00, 0x00);
const QColor grey(0xa0, 0xa0, 0xa0);
const QColor yellow(0xff, 0xff, 0x00);
}

ConfigBase::ConfigBase()
    : m_taskDefaults(std::make_unique<Task>())
{
}

// Defined here because unique_ptr needs the full types of KLocale and Task to delete them, and the
// header just declares them.
ConfigBase::~ConfigBase() = default;

KLocale *ConfigBase::locale() const
{
    return m_locale ? m_locale.get() : KLocale::global();
}

void ConfigBase::setLocale(KLocale *locale)
{
    // Deletes the locale set before; null leads back to the global one.
    m_locale.reset(locale);
}

Task &ConfigBase::taskDefaults() const
{
    // Runs at each call, so what a caller changed in these fields is gone the next time. An
    // override decides which values come in.
    applyTaskDefaults(*m_taskDefaults);
    return *m_taskDefaults;
}

void ConfigBase::applyTaskDefaults(Task &task) const
{
    // Read once, so that both constraint times are equal.
    const DateTime now = QDateTime::currentDateTime();
    task.setLeader(QString());
    task.setDescription(QString());
    task.setConstraint(Node::AsSoonAsPossible);
    task.setConstraintStartTime(now);
    task.setConstraintEndTime(now);
    *task.estimate() = Estimate();
}

QPair<int, int> ConfigBase::durationUnitRange() const
{
    // Asks the virtual getters, so overriding one of them changes the range too.
    return {maximumDurationUnit(), minimumDurationUnit()};
}

int ConfigBase::minimumDurationUnit() const
{
    return Duration::Unit_Hour;
}

int ConfigBase::maximumDurationUnit() const
{
    return Duration::Unit_Month;
}

bool ConfigBase::summaryTaskLevelColorsEnabled() const
{
    // The level colours below all equal the default blue, so turning them on calls for overriding
    // them as well.
    return false;
}

QBrush ConfigBase::summaryTaskDefaultColor() const
{
    return gradientBrush(blue);
}

QBrush ConfigBase::summaryTaskLevelColor_1() const
{
    return gradientBrush(blue);
}

QBrush ConfigBase::summaryTaskLevelColor_2() const
{
    return gradientBrush(blue);
}

QBrush ConfigBase::summaryTaskLevelColor_3() const
{
    return gradientBrush(blue);
}

QBrush ConfigBase::summaryTaskLevelColor_4() const
{
    return gradientBrush(blue);
}

QBrush ConfigBase::taskNormalColor() const
{
    return gradientBrush(green);
}

QBrush ConfigBase::taskErrorColor() const
{
    return gradientBrush(yellow);
}

QBrush ConfigBase::taskCriticalColor() const
{
    return gradientBrush(red);
}

QBrush ConfigBase::taskFinishedColor() const
{
    return gradientBrush(grey);
}

QBrush ConfigBase::milestoneNormalColor() const
{
    return gradientBrush(blue);
}

QBrush ConfigBase::milestoneErrorColor() const
{
    return gradientBrush(yellow);
}

QBrush ConfigBase::milestoneCriticalColor() const
{
    return gradientBrush(red);
}

QBrush ConfigBase::milestoneFinishedColor() const
{
    return gradientBrush(grey);
}

bool ConfigBase::checkForWorkPackages() const
{
    return true;
}

QUrl ConfigBase::retrieveUrl() const
{
    return QUrl();
}

QBrush ConfigBase::gradientBrush(const QColor &color)
{
    QLinearGradient gradient(0, 0, 0, 1);
    // Coordinates from 0 to 1 span the painted shape, so one brush fits any size.
    gradient.setCoordinateMode(QGradient::ObjectBoundingMode);
    // 190 means 1.9 times as bright. Grey at 160 would reach 304 and is capped at 255, so its
    // gradient starts from white.
    gradient.setColorAt(0, color.lighter(190));
    gradient.setColorAt(1, color);
    return gradient;
}
}
