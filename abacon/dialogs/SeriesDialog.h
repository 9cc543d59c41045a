// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class QDoubleSpinBox;
class QRadioButton;

namespace Orvanta::Abacon
{
/// Fills cells, from the cursor on, with numbers that grow by a step or by a factor.
class ABACONCOMMON_EXPORT SeriesDialog : public Dialog
{
    Q_OBJECT
public:
    SeriesDialog(QWidget *parent, Selection *selection);

    /// What is wrong with a series from one value to another; empty if nothing is.
    static QString problem(bool isLinear, double start, double end, double step);

public Q_SLOTS:
    void slotOk();

private:
    Selection *const m_selection;
    QDoubleSpinBox *m_start;
    QDoubleSpinBox *m_stop;
    QDoubleSpinBox *m_step;
    QRadioButton *m_vertical;
    QRadioButton *m_linear;
};
}
