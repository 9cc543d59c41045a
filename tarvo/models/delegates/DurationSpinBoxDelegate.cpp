// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DurationSpinBoxDelegate.h"

#include "Duration.h"
#include "DurationSpinBox.h"
#include "ItemModelBase.h"

#include <memory>

namespace Mondrel
{
// Edits an amount with its unit in a DurationSpinBox that takes its limits and scales from the
// cell. A cell without them leaves the box its own, which start at 0. setModelData uses
// createEditor and setEditorData again to learn what the box showed before anybody touched it.
QWidget *DurationSpinBoxDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    auto *box = new DurationSpinBox(parent);
    box->fitIntoCell();
    const QVariant minimum = index.data(Role::Minimum);
    if (minimum.isValid())
        box->setMinimum(minimum.toDouble());
    const QVariant maximum = index.data(Role::Maximum);
    if (maximum.isValid())
        box->setMaximum(maximum.toDouble());
    QList<double> scales;
    const QVariantList factors = index.data(Role::DurationScales).toList();
    for (const QVariant &factor : factors)
        scales << factor.toDouble();
    if (!scales.isEmpty())
        box->setScales(scales);
    return box;
}

void DurationSpinBoxDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    auto *box = static_cast<DurationSpinBox *>(editor);
    const QVariant value = index.data(Qt::EditRole);
    const QVariant unit = index.data(Role::DurationUnit);
    const bool hasUnit = value.type() == QVariant::List;
    // A list carries its unit at place 1 and its number at place 0. A bare number takes the unit
    // from the role, or hours if there is none.
    box->setUnit(hasUnit ? value.toList().value(1).toInt() : (unit.isValid() ? unit.toInt() : int(Duration::Unit_Hour)));
    box->setValue(hasUnit ? value.toList().value(0).toDouble() : value.toDouble());
}

void DurationSpinBoxDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    const auto *box = static_cast<const DurationSpinBox *>(editor);
    // 13.333 in the cell is 13.33 in both boxes, so the rounding isn't taken for an edit. It has
    // no parent, so the pointer must delete it.
    const std::unique_ptr<QWidget> untouched(createEditor(nullptr, {}, index)); // rounds as this one does
    setEditorData(untouched.get(), index);
    const auto *shown = static_cast<const DurationSpinBox *>(untouched.get());
    // Typing the same amount again still counts as an answer and is written.
    if (!box->isTyped() && box->value() == shown->value() && box->unit() == shown->unit())
        return; // whoever only goes through the row has said nothing
    model->setData(index, QVariantList{box->value(), box->unit()}, Qt::EditRole);
}
}
