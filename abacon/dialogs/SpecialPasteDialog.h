// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class QButtonGroup;
class QGroupBox;

namespace Orvanta::Abacon
{
/// Pastes only a part of what was copied, or calculates with it and what is there.
class ABACONCOMMON_EXPORT SpecialPasteDialog : public Dialog
{
    Q_OBJECT
public:
    SpecialPasteDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();
    void slotToggled();

private:
    struct Choice {
        const char *name;
        QString text;
        int value;
    };
    QGroupBox *addGroup(const QString &title, const QList<Choice> &choices, QButtonGroup *group);

    Selection *const m_selection;
    QButtonGroup *m_modes;
    QButtonGroup *m_operations;
};
}
