// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QDialog>

class QListWidget;

namespace Orvanta::Abacon
{
class Selection;

/// Brings hidden sheets back, all that are chosen in one step.
class ABACONCOMMON_EXPORT ShowDialog : public QDialog
{
    Q_OBJECT
public:
    ShowDialog(QWidget *parent, Selection *selection);

public Q_SLOTS:
    void accept() override;

private:
    Selection *const m_selection;
    QListWidget *const m_sheets;
};
}
