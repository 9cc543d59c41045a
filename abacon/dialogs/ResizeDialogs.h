// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

// Declares a shared dialog for the size of lines and its two variants for rows and columns. The
// variants add only a constructor, which looks up the sizes; input and buttons are handled in the
// base class.
class VyUnitDoubleSpinBox;

namespace Orvanta::Abacon
{

/// One size for all selected lines.
class ABACONCOMMON_EXPORT ResizeDialog : public Dialog
{
    Q_OBJECT
public Q_SLOTS:
    void slotOk();
    void slotDefault();

protected:
    // Protected, so the dialog is created through a subclass whose orientation and sizes match.
    ResizeDialog(QWidget *parent, Selection *selection, Qt::Orientation lines, const QString &caption, const QString &label, double size, double defaultSize);

private:
    Selection *const m_selection;
    const Qt::Orientation m_lines;
    // Kept to tell on OK whether the size was edited.
    const double m_initialSize;
    const double m_defaultSize;
    VyUnitDoubleSpinBox *m_size;
};

class ABACONCOMMON_EXPORT ResizeRow : public ResizeDialog
{
    Q_OBJECT
public:
    ResizeRow(QWidget *parent, Selection *selection);
};

class ABACONCOMMON_EXPORT ResizeColumn : public ResizeDialog
{
    Q_OBJECT
public:
    ResizeColumn(QWidget *parent, Selection *selection);
};
}
