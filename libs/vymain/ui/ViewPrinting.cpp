// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewPrinting.h"

#include "VyDocument.h"
#include "VyPart.h"
#include "VyPrintJob.h"
#include "VyView.h"

#include <KLocalizedString>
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

// Dialogs and jobs go with their view: a script may close the window while somebody looks at them.

void printView(VyView *view)
{
    const QPointer<VyPrintJob> job = createJob(view);
    if (!job)
        return;
    if (view->part())
        job->printer().setDocName(view->part()->documentName()); // shown in the printer's queue
    // It owns the job's option pages, which are read while it prints.
    const QPointer<QDialog> dialog = view->createPrintDialog(job, view);
    if (dialog->exec() == QDialog::Accepted && job)
        job->startPrinting(VyPrintJob::DeleteWhenDone);
    else
        delete job;
    delete dialog;
}

void previewView(VyView *view)
{
    const QPointer<VyPrintJob> job = createJob(view);
    if (!job)
        return;
    const QPointer<QDialog> dialog = new QPrintPreviewDialog(&job->printer(), view);
    // As the context of the connection the job learns who asks.
    QObject::connect(static_cast<QPrintPreviewDialog *>(dialog.data()), &QPrintPreviewDialog::paintRequested, job, [job] { job->startPrinting(); });
    dialog->exec();
    delete dialog;
    delete job;
}
