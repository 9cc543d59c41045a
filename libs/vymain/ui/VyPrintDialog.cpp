// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPrintDialog.h"

#include "VyPrintJob.h"

VyPrintDialog::VyPrintDialog(VyPrintJob *job, QWidget *parent)
    : QPrintDialog(&job->printer(), parent)
{
    setOptions(job->dialogOptions());
    setMinMax(job->firstPage(), job->lastPage());
    setOptionTabs(job->optionWidgets());
}
