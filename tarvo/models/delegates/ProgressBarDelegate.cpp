// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ProgressBarDelegate.h"

#include "ItemModelBase.h"

#include <QApplication>

namespace Mondrel
{
// Paints a cell's number as a progress bar with its percentage, in the style of the view's widget
// or else the application's. A cell without a value is painted like any other.
void ProgressBarDelegate::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const QVariant value = index.data(Qt::EditRole);
    if (!value.isValid()) {
        QStyledItemDelegate::paint(painter, option, index);
        return;
    }
    const QStyle *style = option.widget ? option.widget->style() : QApplication::style();
    // The cell's background, with its selection, goes beneath the bar.
    style->drawPrimitive(QStyle::PE_PanelItemViewItem, &option, painter, option.widget);

    const QVariant minimum = index.data(Role::Minimum);
    const QVariant maximum = index.data(Role::Maximum);
    QStyleOptionProgressBar bar;
    bar.rect = option.rect.adjusted(2, 2, -2, -2);
    bar.state = option.state | QStyle::State_Horizontal;
    bar.palette = option.palette;
    bar.fontMetrics = option.fontMetrics;
    bar.direction = option.direction;
    bar.minimum = minimum.toInt();
    // At least one above the minimum, else the percentage would divide by zero.
    bar.maximum = qMax(bar.minimum + 1, maximum.isValid() ? maximum.toInt() : 100);
    bar.progress = qBound(bar.minimum, value.toInt(), bar.maximum);
    // The share of the range, rounded down: 30 between 20 and 70 gives 100 * 10 / 50 = 20%.
    bar.text = QStringLiteral("%1%").arg(100 * (bar.progress - bar.minimum) / (bar.maximum - bar.minimum));
    bar.textVisible = true;
    bar.textAlignment = Qt::AlignCenter;
    style->drawControl(QStyle::CE_ProgressBar, &bar, painter, option.widget);
}
}
