// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ResourceAppointmentsItemModel.h"
#include "TreePage.h"

namespace Mondrel
{
/// Who works on what, day by day.
class MONDRELUI_EXPORT ResourceAppointmentsView : public TreePage
{
    Q_OBJECT
public:
    ResourceAppointmentsView(VyPart *part, VyDocument *document, QWidget *parent);

protected:
    void updateModels() override;

private:
    void showDays(); ///< There are as many columns as days in the plan.

    ResourceAppointmentsItemModel m_appointments;
};

/// The same for each person and task, without the days.
class MONDRELUI_EXPORT ResourceAssignmentView : public TreePage
{
    Q_OBJECT
public:
    ResourceAssignmentView(VyPart *part, VyDocument *document, QWidget *parent);

protected:
    void updateModels() override;

private:
    ResourceAppointmentsItemModel m_appointments;
};
}
