// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTimeCalendarDelegate.h"

#include <QDateTimeEdit>

namespace Mondrel
{
QWidget *DateTimeCalendarDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const
{
    auto *edit = new QDateTimeEdit(parent);
    edit->setCalendarPopup(true);
    return edit;
}

void DateTimeCalendarDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    const QDateTime time = index.data(Qt::EditRole).toDateTime();
    static_cast<QDateTimeEdit *>(editor)->setDateTime(time.isValid() ? time : QDate::currentDate().startOfDay());
}

void DateTimeCalendarDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    auto *edit = static_cast<QDateTimeEdit *>(editor);
    edit->interpretText();
    model->setData(index, edit->dateTime(), Qt::EditRole);
}
}
