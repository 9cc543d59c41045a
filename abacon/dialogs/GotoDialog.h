// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class QComboBox;

namespace Orvanta::Abacon
{
/// Selects the cells whose reference or name is typed.
class ABACONCOMMON_EXPORT GotoDialog : public Dialog
{
    Q_OBJECT
public:
    GotoDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();
    void textChanged(const QString &text);

private:
    Selection *const m_selection;
    QComboBox *m_entry;
};
}
