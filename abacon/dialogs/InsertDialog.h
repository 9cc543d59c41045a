// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QDialog>

class QRadioButton;

namespace Orvanta::Abacon
{
class Selection;

/// Asks how cells give way to new ones, or close the gap of those that go.
class ABACONCOMMON_EXPORT InsertDialog : public QDialog
{
    Q_OBJECT

public:
    enum Mode {
        InsertCells = 0,
        RemoveCells = 1,
    };

    InsertDialog(QWidget *parent, Selection *selection, Mode mode);

private Q_SLOTS:
    void slotOk();

private:
    Selection *const m_selection;
    const Mode m_mode;
    QRadioButton *m_sideways;
    QRadioButton *m_vertically;
    QRadioButton *m_rows;
    QRadioButton *m_columns;
};
}
