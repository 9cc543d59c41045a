// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "abaconcommon_export.h"

#include <QDialog>
#include <QHash>

// Declares a dialog that takes its first values from a sheet and hands the chosen ones to a
// command through fill().
class QCheckBox;
class QComboBox;

namespace Orvanta::Abacon
{
class Sheet;
class SheetPropertiesCommand;

/// How a sheet is shown and typed into.
class ABACONCOMMON_EXPORT SheetPropertiesDialog : public QDialog
{
    Q_OBJECT

public:
    SheetPropertiesDialog(const Sheet *sheet, QWidget *parent);

    void fill(SheetPropertiesCommand *command) const;

public Q_SLOTS:
    void slotDefault();

private:
    QComboBox *const m_direction;
    // Keyed by object name; the boxes themselves belong to the dialog as its child widgets.
    QHash<QString, QCheckBox *> m_boxes;
};
}
