// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "GanttItemDelegate.h"

namespace MondrelWork
{
/// Colours bars by how the tasks stand, and tells more of them in tool tips.
class StateDelegate : public Mondrel::GanttItemDelegate
{
    Q_OBJECT
public:
    explicit StateDelegate(QObject *parent = nullptr);

    QString toolTip(const QModelIndex &index) const override;

protected:
    QBrush barBrush(const QModelIndex &index) const override;
    int percentFinished(const QModelIndex &index) const override;
};
}
