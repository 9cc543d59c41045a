// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class QSpinBox;

namespace Orvanta::Abacon
{
/// Turns the text of the selected cells, and makes columns and rows fit it.
class ABACONCOMMON_EXPORT AngleDialog : public Dialog
{
    Q_OBJECT
public:
    AngleDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();
    void slotDefault();

private:
    Selection *const m_selection;
    QSpinBox *m_angle;
};
}
