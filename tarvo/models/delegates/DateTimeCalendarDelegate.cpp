// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTimeCalendarDelegate.h"

#include "DateTimeField.h"

namespace Mondrel
{
namespace
{
bool isDay(const QModelIndex &index)
{
    return index.data(Qt::EditRole).type() == QVariant::Date;
}
}

QWidget *DateTimeCalendarDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    if (isDay(index))
        return new DateTimeField(TimeParts::Date, parent);
    auto *field = new DateTimeField(TimeParts::DateAndTime, parent);
    field->setOptional();
    return field;
}

void DateTimeCalendarDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    static_cast<DateTimeField *>(editor)->setDateTime(index.data(Qt::EditRole).toDateTime());
}

void DateTimeCalendarDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    const QDateTime time = static_cast<const DateTimeField *>(editor)->dateTime();
    model->setData(index, isDay(index) ? QVariant(time.date()) : time, Qt::EditRole);
}

/// Wide enough for the text and its button, however narrow the column is.
void DateTimeCalendarDelegate::updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    QStyledItemDelegate::updateEditorGeometry(editor, option, index);
    editor->resize(qMax(editor->width(), editor->sizeHint().width()), editor->height());
}
}
