// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ConfigBase.h"
#include "tarvoprivate_export.h"

namespace Mondrel
{
/// Answers what projects ask for with the user's settings, as they are at that moment.
class TARVOPRIVATE_EXPORT Config : public ConfigBase
{
    Q_OBJECT
public:
    Config();

    void applyTaskDefaults(Task &task) const override;
    int minimumDurationUnit() const override;
    int maximumDurationUnit() const override;
    bool summaryTaskLevelColorsEnabled() const override;
    QBrush summaryTaskDefaultColor() const override;
    QBrush summaryTaskLevelColor_1() const override;
    QBrush summaryTaskLevelColor_2() const override;
    QBrush summaryTaskLevelColor_3() const override;
    QBrush summaryTaskLevelColor_4() const override;
    QBrush taskNormalColor() const override;
    QBrush taskErrorColor() const override;
    QBrush taskCriticalColor() const override;
    QBrush taskFinishedColor() const override;
    QBrush milestoneNormalColor() const override;
    QBrush milestoneErrorColor() const override;
    QBrush milestoneCriticalColor() const override;
    QBrush milestoneFinishedColor() const override;
    bool checkForWorkPackages() const override;
    QUrl retrieveUrl() const override;
};
}
