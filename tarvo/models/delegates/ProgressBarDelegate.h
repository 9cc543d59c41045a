// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QStyledItemDelegate>

namespace Mondrel
{
/// Draws a number as a bar between Role::Minimum and Role::Maximum, by default 0 and 100.
class MONDRELMODELS_EXPORT ProgressBarDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
};
}
