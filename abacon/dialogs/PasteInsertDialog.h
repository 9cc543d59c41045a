// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QDialog>

class QRadioButton;

namespace Orvanta::Abacon
{
class Selection;

/// Asks where cells go that make room for those from the clipboard.
class ABACONCOMMON_EXPORT PasteInsertDialog : public QDialog
{
    Q_OBJECT

public:
    PasteInsertDialog(QWidget *parent, Selection *selection);

private Q_SLOTS:
    void slotOk();

private:
    Selection *const m_selection;
    QRadioButton *m_right;
};
}
