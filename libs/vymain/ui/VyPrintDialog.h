// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include <QPrintDialog>

class VyPrintJob;

/// The print dialog of a job, with its pages and its options.
class VyPrintDialog : public QPrintDialog
{
    Q_OBJECT
public:
    VyPrintDialog(VyPrintJob *job, QWidget *parent);
};
