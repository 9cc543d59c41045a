// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertyForm.h"

#include "DateTimeField.h"
#include "DurationSpinBox.h"
#include "MacroCommand.h"

#include <QAction>
#include <QCheckBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QMetaProperty>
#include <QStyledItemDelegate>

namespace Mondrel
{
// Shows properties of one object as a form whose editors come from item delegates, and keeps what
// the user enters apart from the object. PropertyForm gives each editor a row of PropertyValues, a
// small model that answers with the entered value if there is one and otherwise asks the read
// function. An edit goes from the editor through a QAction and the delegate into that model, whose
// dataChanged becomes the form's changed signal. Commands are asked for only in addCommands,
// through the write function.
PropertyValues::PropertyValues(const Read &read, const QList<int> &properties)
    : m_read(read)
    , m_properties(properties)
{
}

int PropertyValues::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_properties.count();
}

QVariant PropertyValues::data(const QModelIndex &index, int role) const
{
    // Other roles still come from the object, even after an entry.
    if (role == Qt::EditRole && m_entered.contains(index.row()))
        return m_entered.value(index.row());
    return index.isValid() ? m_read(m_properties.at(index.row()), role) : QVariant();
}

bool PropertyValues::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (role != Qt::EditRole || value == data(index, role))
        return false;
    // An entry stays even if it leads back to the start: with 5 in the object, entering 7 and then
    // 5 leaves 5 in m_entered. Whether that needs a command is left to the write function.
    m_entered.insert(index.row(), value);
    Q_EMIT dataChanged(index, index);
    return true;
}

namespace
{
/// The usual editor of texts is as wide as they are: right for a cell, not for a form.
class LineDelegate : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const override { return new QLineEdit(parent); }
};
}

PropertyForm::PropertyForm(const Source &source, const QList<int> &properties, QWidget *parent)
    : QWidget(parent)
    , m_source(source)
    , m_properties(properties)
    , m_values(source.read, properties)
{
    auto *layout = new QFormLayout(this);
    for (int row = 0; row < properties.count(); ++row)
        layout->addRow(source.label(properties.at(row)) + QLatin1Char(':'), createEditor(row, properties.at(row)));
    connect(&m_values, &QAbstractItemModel::dataChanged, this, &PropertyForm::changed);
}

QWidget *PropertyForm::createEditor(int row, int property)
{
    QAbstractItemDelegate *delegate = m_source.delegate(property, this);
    if (!delegate)
        delegate = new LineDelegate(this);
    const QModelIndex index = m_values.index(row);
    QWidget *const editor = delegate->createEditor(this, QStyleOptionViewItem(), index);
    delegate->setEditorData(editor, index);
    editor->setProperty("frame", true); // in cells they have none
    editor->setAutoFillBackground(false);

    // What the user changes is what the editor says of itself that it edits.
    auto *take = new QAction(this);
    // The index can be kept because the rows never change after construction. The editor is filled
    // before this, so filling it is no entry.
    connect(take, &QAction::triggered, this, [this, delegate, editor, index] { delegate->setModelData(editor, &m_values, index); });
    const QMetaMethod notify = editor->metaObject()->userProperty().notifySignal();
    // The notify signal is known only at run time, as a QMetaMethod, and that can be connected to
    // a slot but not to a lambda. The action's trigger() serves as this slot.
    connect(editor, notify, take, take->metaObject()->method(take->metaObject()->indexOfSlot("trigger()")));
    if (auto *duration = qobject_cast<DurationSpinBox *>(editor))
        connect(duration, &DurationSpinBox::unitChanged, take, &QAction::trigger);
    auto *time = qobject_cast<DateTimeField *>(editor);
    return time ? withSwitch(time, index, take) : editor;
}

QWidget *PropertyForm::withSwitch(DateTimeField *time, const QModelIndex &index, QAction *take)
{
    auto *row = new QWidget(this);
    auto *isSet = new QCheckBox;
    isSet->setChecked(index.data(Qt::EditRole).toDateTime().isValid());
    time->setEnabled(isSet->isChecked());
    auto *layout = new QHBoxLayout(row);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(isSet);
    layout->addWidget(time, 1);
    setTabOrder(isSet, time);
    row->setFocusPolicy(Qt::ClickFocus); // for the key of its label; Tab finds both by itself
    row->setFocusProxy(isSet->isChecked() ? static_cast<QWidget *>(time) : isSet);
    connect(isSet, &QCheckBox::toggled, time, [this, row, isSet, time, index, take](bool set) {
        time->setEnabled(set);
        row->setFocusProxy(set ? static_cast<QWidget *>(time) : isSet);
        if (set && !time->dateTime().isValid())
            time->setDateTime(QDate::currentDate().startOfDay());
        // A field that kept a valid time reports nothing when it is enabled again, so its time is
        // taken here. If setDateTime has just had it taken, setData finds an equal value and does
        // nothing.
        if (set)
            take->trigger();
        else
            m_values.setData(index, QDateTime(), Qt::EditRole);
    });
    return row;
}

QVariant PropertyForm::value(int property) const
{
    // A property that the form doesn't show has the position -1, which gives an invalid index and
    // so an invalid QVariant.
    return m_values.data(m_values.index(m_properties.indexOf(property)), Qt::EditRole);
}

void PropertyForm::addCommands(MacroCommand &macro) const
{
    for (int row = 0; row < m_properties.count(); ++row) {
        if (!m_values.entered().contains(row))
            continue;
        if (VyUndoCommand *command = m_source.write(m_properties.at(row), m_values.entered().value(row)))
            macro.addCommand(command);
    }
}
}
