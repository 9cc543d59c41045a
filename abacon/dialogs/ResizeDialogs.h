// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class VyUnitDoubleSpinBox;

namespace Orvanta::Abacon
{
class AbstractRegionCommand;

/// One size for all selected lines.
class ABACONCOMMON_EXPORT ResizeDialog : public Dialog
{
    Q_OBJECT
public Q_SLOTS:
    void slotOk();
    void slotDefault();

protected:
    ResizeDialog(QWidget *parent, Selection *selection, const QString &caption, const QString &label, double size, double defaultSize);
    virtual std::unique_ptr<AbstractRegionCommand> resizing(double size) const = 0;

private:
    Selection *const m_selection;
    const double m_initialSize;
    const double m_defaultSize;
    VyUnitDoubleSpinBox *m_size;
};

class ABACONCOMMON_EXPORT ResizeRow : public ResizeDialog
{
    Q_OBJECT
public:
    ResizeRow(QWidget *parent, Selection *selection);

protected:
    std::unique_ptr<AbstractRegionCommand> resizing(double size) const override;
};

class ABACONCOMMON_EXPORT ResizeColumn : public ResizeDialog
{
    Q_OBJECT
public:
    ResizeColumn(QWidget *parent, Selection *selection);

protected:
    std::unique_ptr<AbstractRegionCommand> resizing(double size) const override;
};
}
