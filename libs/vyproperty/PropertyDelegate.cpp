// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PropertyDelegate.h"

#include "EditorView.h"
#include "Property.h"
#include "PropertyItem.h"
#include "VyUnitDoubleSpinBox.h"

#include <KColorCombo>

#include <QComboBox>
#include <QLineEdit>

namespace VyProperty
{
namespace
{
/// What the editor has shown since the value was put into it.
constexpr char untouched[] = "untouchedValue";
/// The property's value when the editor was opened.
constexpr char original[] = "originalValue";

// Gives the editor's current content in the form in which it goes into the property.
// `setEditorData` and `setModelData` both compare through it, so what it returns must fit what
// `write` has put in.
QVariant read(const QWidget *editor)
{
    if (const auto line = qobject_cast<const QLineEdit *>(editor))
        return line->text();
    if (const auto number = qobject_cast<const QSpinBox *>(editor))
        return number->value();
    if (const auto number = qobject_cast<const QDoubleSpinBox *>(editor))
        return number->value();
    // Has to come before QComboBox: a KColorCombo is one too, and would be read as a list of
    // texts.
    if (const auto color = qobject_cast<const KColorCombo *>(editor))
        return color->color();
    const auto choice = qobject_cast<const QComboBox *>(editor);
    // Goes by the text rather than by the current index, because in an editable box the index can
    // lag behind what was typed. A typed "Field A" gives the key "a" of that item; "Field A+1" is
    // no item's text and is returned as it stands.
    const int place = choice->findText(choice->currentText(), Qt::MatchExactly);
    return place < 0 ? choice->currentText() : choice->itemData(place);
}

// The counterpart of `read`, with the same order of casts for the same reason. The caller blocks
// the editor's signals.
void write(QWidget *editor, const QVariant &value)
{
    if (const auto line = qobject_cast<QLineEdit *>(editor)) {
        line->setText(value.toString());
    } else if (const auto number = qobject_cast<QSpinBox *>(editor)) {
        number->setValue(value.toInt());
    } else if (const auto number = qobject_cast<QDoubleSpinBox *>(editor)) {
        number->setValue(value.toDouble());
    } else if (const auto color = qobject_cast<KColorCombo *>(editor)) {
        color->setColor(value.value<QColor>());
    } else if (const auto choice = qobject_cast<QComboBox *>(editor)) {
        // The items carry their keys as strings, so a number has to be looked up as text: line
        // style 2 is found as "2".
        choice->setCurrentIndex(choice->findData(value.toString()));
        // A value outside the list leaves no item current, and only an editable box can still show
        // it.
        if (choice->isEditable() && choice->currentIndex() < 0)
            choice->setEditText(value.toString());
    }
}
}

PropertyDelegate::PropertyDelegate(EditorView *view)
    : QStyledItemDelegate(view)
    , m_view(view)
{
}

PropertyItem *PropertyDelegate::itemAt(const QModelIndex &index) const
{
    // The cast is unchecked: every row of the view must be a PropertyItem. A null item stays null.
    return static_cast<PropertyItem *>(m_view->itemFromIndex(index));
}

QWidget *PropertyDelegate::createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &index) const
{
    QWidget *const editor = createEditor(*itemAt(index), parent);
    if (editor)
        editor->setAutoFillBackground(true); // or the selected row shines through
    return editor;
}

QWidget *PropertyDelegate::createEditor(const PropertyItem &item, QWidget *parent) const
{
    // Kinds without an editor get null. Of these, YesNo is switched by its check box, and a Pair
    // is edited in the two rows below it.
    switch (item.kind()) {
    case PropertyItem::Kind::Text:
        return createTextEditor(item, parent);
    case PropertyItem::Kind::Integer:
    case PropertyItem::Kind::Number:
        return createNumberEditor(item, parent);
    case PropertyItem::Kind::Choice:
        return createChoiceEditor(item, parent);
    case PropertyItem::Kind::Color:
        return createColorEditor(parent);
    default:
        return nullptr;
    }
}

// Lets the view write the editor's value whenever `signal` comes, without closing the editor.
// Sender and editor can differ, as with the line edit inside a combo box. With the editor as
// context, the connection ends when the editor is deleted.
template<class Sender, class Signal> void PropertyDelegate::commitAt(Sender *sender, Signal signal, QWidget *editor) const
{
    // Qt declares `createEditor` const, but `commitData` is a signal that is not.
    const auto self = const_cast<PropertyDelegate *>(this);
    connect(sender, signal, editor, [self, editor] { emit self->commitData(editor); });
}

QWidget *PropertyDelegate::createTextEditor(const PropertyItem &item, QWidget *parent) const
{
    const auto line = new QLineEdit(parent);
    line->setFrame(false);
    // Without auto sync the text is written only when the editing ends, otherwise at each key.
    if (item.property().autoSync() != 0)
        commitAt(line, &QLineEdit::textEdited, line);
    return line;
}

QWidget *PropertyDelegate::createNumberEditor(const PropertyItem &item, QWidget *parent) const
{
    // Shared by all three spin boxes; `Value` is int for QSpinBox and double for the others.
    const auto prepare = [&](auto *box) {
        using Value = decltype(box->value());
        constexpr Value limit = 1000000;
        const QVariant minimum = item.property().option("min");
        const QVariant maximum = item.property().option("max");
        // Qt's own range ends below 100 and would cut off larger values. A missing bound is
        // replaced alone: with only "min" set to 0, the range is 0 to 1000000.
        box->setRange(minimum.isValid() ? minimum.value<Value>() : -limit, maximum.isValid() ? maximum.value<Value>() : limit);
        box->setFrame(false);
        // Otherwise typing 2.54 would write 2 and 2.5 on the way.
        box->setKeyboardTracking(false);
        commitAt(box, qOverload<Value>(&std::remove_pointer_t<decltype(box)>::valueChanged), box);
        return box;
    };
    if (item.kind() == PropertyItem::Kind::Integer) {
        const auto box = prepare(new QSpinBox(parent));
        box->setSuffix(item.suffix());
        return box;
    }
    if (const auto unit = item.lengthUnit()) {
        const auto box = prepare(new VyUnitDoubleSpinBox(parent));
        box->setUnit(*unit);
        // One step is 1 point or 1 mm, but 0.1 of any other unit, converted to points: 0.1 inch
        // becomes 7.2.
        box->setLineStep(unit->fromUserValue(unit->type() == VyUnit::Point || unit->type() == VyUnit::Millimeter ? 1 : 0.1));
        return box;
    }
    const auto box = prepare(new QDoubleSpinBox(parent));
    box->setSuffix(item.suffix());
    return box;
}

QWidget *PropertyDelegate::createChoiceEditor(const PropertyItem &item, QWidget *parent) const
{
    const auto box = new QComboBox(parent);
    box->setFrame(false);
    const QStringList keys = item.keys();
    const QStringList names = item.names();
    // A key without a name is shown itself.
    for (int i = 0; i < keys.size(); ++i)
        box->addItem(names.value(i, keys.at(i)), keys.at(i));
    if (item.property().option("extraValueAllowed").toBool()) {
        // Creates the line edit that is connected below, so it must come first.
        box->setEditable(true);
        // Otherwise Return could add the typed text as an item without a key, and `read` would
        // then find that item and return no value.
        box->setInsertPolicy(QComboBox::NoInsert);
        commitAt(box->lineEdit(), &QLineEdit::textEdited, box);
    }
    // Comes only when the user chooses, not when `write` sets the index.
    commitAt(box, qOverload<int>(&QComboBox::activated), box);
    return box;
}

QWidget *PropertyDelegate::createColorEditor(QWidget *parent) const
{
    const auto box = new KColorCombo(parent);
    commitAt(box, &KColorCombo::activated, box);
    return box;
}

void PropertyDelegate::setEditorData(QWidget *editor, const QModelIndex &index) const
{
    const QVariant value = itemAt(index)->value();
    // The first call finds no `untouched` and always fills the editor. Later ones leave it alone
    // if it already holds the value, since writing would move the cursor.
    if (editor->property(untouched).isValid() && read(editor) == value)
        return; // the user is typing just this
    // Set only once, so that later changes don't alter what `revert` goes back to.
    if (!editor->property(original).isValid())
        editor->setProperty(original, value);
    // A spin box would otherwise report the new value as a change and have it written back.
    const QSignalBlocker blocker(editor);
    write(editor, value);
    // Read back instead of storing `value`, as the editor may round: a plain QDoubleSpinBox turns
    // 1.23456 into 1.23. Only a departure from 1.23 then counts as the user's change.
    editor->setProperty(untouched, read(editor));
}

void PropertyDelegate::setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const
{
    const QVariant value = read(editor);
    if (value == editor->property(untouched))
        return;
    // The same value is thus not written again when the editor commits once more on closing.
    editor->setProperty(untouched, value);
    model->setData(index, value, Qt::EditRole);
}

void PropertyDelegate::revert(QWidget *editor, const QModelIndex &index) const
{
    PropertyItem *const item = itemAt(index);
    const QVariant value = editor->property(original);
    // Compares first, so that closing an unchanged editor sets nothing. The value goes directly to
    // the item, past the comparison in `setModelData`.
    if (item && item->value() != value)
        item->setValue(value);
}

QSize PropertyDelegate::sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    // High enough for the editors.
    const QSize size = QStyledItemDelegate::sizeHint(option, index);
    // One and a half lines of text: a font height of 17 gives 25, as the division drops the half.
    return {size.width(), std::max(size.height(), option.fontMetrics.height() * 3 / 2)};
}
}
