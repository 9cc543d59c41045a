// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartPage.h"
#include "ResourceAppointmentsItemModel.h"

namespace Mondrel
{
/// When people work, and on what; in the error colour where too much is asked of them.
class MONDRELUI_EXPORT ResourceAppointmentsGanttView : public ChartPage
{
    Q_OBJECT
public:
    ResourceAppointmentsGanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite = true);

private:
    void showColumns();

    ResourceAppointmentsItemModel m_appointments;
};
}
