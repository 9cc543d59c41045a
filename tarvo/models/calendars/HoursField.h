// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TypedField.h"

#include <QStyledItemDelegate>

namespace Mondrel
{
/// The working hours of a day. Without a text other calendars say them, or those of the week.
class MONDRELMODELS_EXPORT HoursField : public TypedField
{
    Q_OBJECT
public:
    explicit HoursField(QWidget *parent = nullptr);

    bool canRead(const QString &text) const override;
    QString hint() const override;
};

class MONDRELMODELS_EXPORT HoursDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &option, const QModelIndex &index) const override;
};
}
