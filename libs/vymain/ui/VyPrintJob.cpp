// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyPrintJob.h"

// Gives print jobs their defaults: no option pages, and a dialog that offers printing to a file, a
// page range, collated copies and the paper size.
VyPrintJob::VyPrintJob(QObject *parent)
    : QObject(parent)
{
}

QList<QWidget *> VyPrintJob::optionWidgets() const
{
    return {};
}

QAbstractPrintDialog::PrintDialogOptions VyPrintJob::dialogOptions() const
{
    return QAbstractPrintDialog::PrintToFile | QAbstractPrintDialog::PrintPageRange | QAbstractPrintDialog::PrintCollateCopies
        | QAbstractPrintDialog::PrintShowPageSize;
}
