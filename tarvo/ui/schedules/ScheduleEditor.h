// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ScheduleItemModel.h"
#include "TreePage.h"

namespace Mondrel
{
/// The schedules of a project, and how each is calculated.
class MONDRELUI_EXPORT ScheduleEditor : public TreePage
{
    Q_OBJECT
public:
    ScheduleEditor(VyPart *part, VyDocument *document, QWidget *parent);

    ScheduleManager *selectedManager() const;

Q_SIGNALS:
    void addScheduleManager(Project *project);
    void deleteScheduleManager(Project *project, ScheduleManager *manager);
    void moveScheduleManager(ScheduleManager *manager, ScheduleManager *newParent, int index);
    void calculateSchedule(Project *project, ScheduleManager *manager);
    void baselineSchedule(Project *project, ScheduleManager *manager); ///< Or no longer, if it is.
    void scheduleSelected(ScheduleManager *manager); ///< Null for none or several.

protected:
    void updateModels() override;
    void updateActions() override;

private:
    void moveManager(ScheduleManager *manager, ScheduleManager *parent, int place);
    void moveBy(int places);
    void calculateOrStop();

    ScheduleItemModel m_schedules;
    QAction *m_add, *m_delete, *m_moveUp, *m_moveDown, *m_moveIn, *m_moveOut, *m_calculate, *m_baseline;
};
}
