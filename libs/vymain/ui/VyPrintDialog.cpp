// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPrintDialog.h"

#include "VyPrintJob.h"

#include <QSpinBox>

// Sets up Qt's print dialog from a job, with the job's printer, options, page limits and option
// pages, and follows the job while it is open when other pages are to be printed.
VyPrintDialog::VyPrintDialog(VyPrintJob *job, QWidget *parent)
    : QPrintDialog(&job->printer(), parent)
{
    setOptions(job->dialogOptions());
    setMinMax(job->firstPage(), job->lastPage());
    setFromTo(job->firstPage(), job->lastPage());
    setOptionTabs(job->optionWidgets());
    connect(job, &VyPrintJob::pagesChanged, this, [this, job] {
        setMinMax(job->firstPage(), job->lastPage());
        for (const char *name : {"from", "to"}) { // which learn their limits only when the dialog opens
            if (auto *const page = findChild<QSpinBox *>(name))
                page->setRange(job->firstPage(), job->lastPage());
        }
        // The range again ends at the last page, even if an earlier one was chosen before.
        if (auto *const last = findChild<QSpinBox *>("to"))
            last->setValue(job->lastPage());
    });
}
