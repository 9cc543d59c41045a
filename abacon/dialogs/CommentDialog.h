// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class QPlainTextEdit;

namespace Orvanta::Abacon
{
/// One comment for all selected cells.
class ABACONCOMMON_EXPORT CommentDialog : public Dialog
{
    Q_OBJECT
public:
    CommentDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void slotOk();
    void slotTextChanged();

private:
    Selection *const m_selection;
    QPlainTextEdit *m_comment;
};
}
