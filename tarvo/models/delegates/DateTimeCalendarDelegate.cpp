// SPDX-License-Identifier: LGPL-2.0-or-later
#include "DateTimeCalendarDelegate.h"

#include "DateTimeField.h"

#include <QKeyEvent>

namespace Mondrel
{
namespace
{
/// The text of a time that the cell itself doesn't have yet.
constexpr const char *offer = "offer";

// Edits a cell's time in a DateTimeField and writes it back in the kind the cell had. If the cell
// displays nothing, setEditorData remembers the text it put into the field as an offer. While the
// text still equals that offer, eventFilter lets Tab close the editor without a commit, so
// setModelData isn't reached.
bool isDay(const QModelIndex &index)
{
    return index.data(Qt::EditRole).type() == QVariant::Date;
}
}

QWidget *DateTimeCalendarDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    // A cell with a plain date gets a field that isn't optional, so an emptied text falls back to
    // the last good date.
    if (isDay(index))
        return new DateTimeField(TimeParts::Date, parent);
    auto *field = new DateTimeField(TimeParts::DateAndTime, parent);
    field->setOptional();
    return field;
}

void DateTimeCalendarDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    static_cast<DateTimeField *>(editor)->setDateTime(index.data(Qt::EditRole).toDateTime());
    if (index.data().toString().isEmpty())
        editor->setProperty(offer, static_cast<DateTimeField *>(editor)->text());
}

bool DateTimeCalendarDelegate::eventFilter(QObject *editor, QEvent *event)
{
    const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent *>(event)->key() : 0;
    auto *const field = qobject_cast<DateTimeField *>(editor);
    if (!field || (key != Qt::Key_Tab && key != Qt::Key_Backtab) || field->property(offer) != field->text())
        return QStyledItemDelegate::eventFilter(editor, event);
    // Without commitData before it, the view moves on and the model keeps its value.
    emit closeEditor(field, key == Qt::Key_Tab ? EditNextItem : EditPreviousItem);
    return true;
}

void DateTimeCalendarDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    const QDateTime time = static_cast<const DateTimeField *>(editor)->dateTime();
    // A date goes back as a date, else isDay would choose another editor the next time.
    model->setData(index, isDay(index) ? QVariant(time.date()) : time, Qt::EditRole);
}

/// Wide enough for the text and its button, however narrow the column is.
void DateTimeCalendarDelegate::updateEditorGeometry(QWidget *editor, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    QStyledItemDelegate::updateEditorGeometry(editor, option, index);
    editor->resize(qMax(editor->width(), editor->sizeHint().width()), editor->height());
}
}
