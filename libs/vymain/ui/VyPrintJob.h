// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "vymainui_export.h"

#include <QAbstractPrintDialog>
#include <QObject>

class QPrinter;

/// Something that can be printed: the pages of a view's document.
class VYMAINUI_EXPORT VyPrintJob : public QObject
{
    Q_OBJECT
public:
    enum RemovePolicy {
        DeleteWhenDone,
        DoNotDelete,
    };

    explicit VyPrintJob(QObject *parent = nullptr);

    virtual QPrinter &printer() = 0;
    /// Pages of the print dialog, which takes them over; their window titles name them.
    virtual QList<QWidget *> optionWidgets() const;
    virtual int firstPage() const = 0;
    virtual int lastPage() const = 0;
    virtual QAbstractPrintDialog::PrintDialogOptions dialogOptions() const;

Q_SIGNALS:
    void pagesChanged(); ///< Others are to be printed: there may be more of them, or less.

public Q_SLOTS:
    virtual void startPrinting(RemovePolicy removePolicy = DoNotDelete) = 0;
};
