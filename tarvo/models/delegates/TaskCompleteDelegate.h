// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ProgressBarDelegate.h"

namespace Mondrel
{
/// A bar of how much is done, and a box for 0 to 100 to change it.
class MONDRELMODELS_EXPORT TaskCompleteDelegate : public ProgressBarDelegate
{
    Q_OBJECT
public:
    using ProgressBarDelegate::ProgressBarDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override;
};
}
