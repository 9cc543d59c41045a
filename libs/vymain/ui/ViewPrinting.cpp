// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewPrinting.h"

#include "VyDocument.h"
#include "VyPart.h"
#include "VyPrintJob.h"
#include "VyView.h"

#include <KLocalizedString>
#include <memory>
#include <QDialog>
#include <QPointer>
#include <QPrinter>
#include <QPrintPreviewDialog>

namespace
{
VyPrintJob *createJob(VyView *view)
{
    VyPrintJob *job = view->createPrintJob();
    if (!job && view->part())
        Q_EMIT view->part()->document()->statusMessage(i18n("This view cannot be printed."), 10000);
    return job;
}
}

void printView(VyView *view)
{
    QPointer<VyPrintJob> job = createJob(view);
    if (!job)
        return;
    if (view->part())
        job->printer().setDocName(view->part()->documentName()); // shown in the printer's queue
    // The dialog owns the job's option pages, which are read while it prints.
    const std::unique_ptr<QDialog> dialog(view->createPrintDialog(job, view));
    if (dialog->exec() == QDialog::Accepted && job)
        job->startPrinting(VyPrintJob::DeleteWhenDone);
    else
        delete job;
}

void previewView(VyView *view)
{
    const std::unique_ptr<VyPrintJob> job(createJob(view));
    if (!job)
        return;
    QPrintPreviewDialog dialog(&job->printer(), view);
    // As the context of the connection the job learns who asks.
    QObject::connect(&dialog, &QPrintPreviewDialog::paintRequested, job.get(), [&job] { job->startPrinting(); });
    dialog.exec();
}
