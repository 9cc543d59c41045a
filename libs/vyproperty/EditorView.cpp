// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EditorView.h"

#include "PropertyDelegate.h"
#include "PropertyItem.h"
#include "Set.h"
#include "VyAsk.h"
#include "readPicture.h"

#include <KFontChooserDialog>
#include <KLocalizedString>

#include <QFile>
#include <QImageReader>
#include <QKeyEvent>
#include <QPixmap>

namespace VyProperty
{
namespace
{
/// Fonts and pictures are too large to be chosen in their row.
bool opensDialog(const PropertyItem &item)
{
    return item.kind() == PropertyItem::Kind::Font || item.kind() == PropertyItem::Kind::Picture;
}
}

EditorView::EditorView(QWidget *parent)
    : QTreeWidget(parent)
{
    setHeaderLabels({i18n("Property"), i18n("Value")});
    setItemDelegate(new PropertyDelegate(this));
    setAlternatingRowColors(true);
    setUniformRowHeights(true);
    setEditTriggers(DoubleClicked | EditKeyPressed | AnyKeyPressed);
    // A single click on a value starts editing in the row. Fonts and pictures are left out, so
    // that merely selecting such a row does not bring up a dialog; they wait for a double click or
    // the edit key.
    connect(this, &QTreeWidget::itemClicked, this, [this](QTreeWidgetItem *item, int column) {
        if (column == PropertyItem::ValueColumn && !opensDialog(*static_cast<PropertyItem *>(item)))
            edit(indexFromItem(item), EditKeyPressed, nullptr);
    });
}

void EditorView::setPropertySet(Set *set)
{
    // The pointer turns null when the set dies, so passing null afterwards ends here; the rows
    // were already cleared by the connection to destroyed().
    if (m_set == set)
        return;
    // Without this the old set would go on changing the rows of the new one, and a set shown a
    // second time would be connected twice.
    if (m_set)
        m_set->disconnect(this);
    clear();
    m_set = set;
    if (!set)
        return;

    for (Property *property : set->properties())
        add(property);
    resizeColumnToContents(PropertyItem::NameColumn);
    connect(set, &Set::propertyChanged, this, [this](Set &, Property &property) { showAgain(&property); });
    connect(set, &Set::propertyLooksChanged, this, &EditorView::showAgain);
    connect(set, &Set::propertyAdded, this, &EditorView::add);
    connect(set, &Set::propertyRemoved, this, &EditorView::remove);
    // The rows refer to properties of the set, so they must not stay when it goes.
    connect(set, &QObject::destroyed, this, &QTreeWidget::clear);
}

void EditorView::add(Property *property)
{
    addTopLevelItem(new PropertyItem(*property));
}

PropertyItem *EditorView::itemOf(const Property *property) const
{
    // The iterator wants a view that is not const, though nothing is changed here. Only addresses
    // are compared and `property` is never looked into, so the pointer may belong to a property
    // that has been deleted meanwhile; setChosen() relies on that.
    for (QTreeWidgetItemIterator item(const_cast<EditorView *>(this)); *item; ++item) {
        const auto propertyItem = static_cast<PropertyItem *>(*item);
        if (&propertyItem->property() == property)
            return propertyItem; // the halves of a pair come after it
    }
    return nullptr;
}

void EditorView::showAgain(Property *property)
{
    PropertyItem *const item = itemOf(property);
    if (!item)
        return;
    item->showAgain();
    // The rows directly below can depend on the same value, so they are refreshed along with it.
    for (int i = 0; i < item->childCount(); ++i)
        static_cast<PropertyItem *>(item->child(i))->showAgain();
}

void EditorView::remove(Property *property)
{
    // Deleting an item takes it out of the tree together with the rows below it; without an item
    // this does nothing. The signal comes from the destructor of the property, so nothing should
    // be read from it here.
    delete itemOf(property);
}

bool EditorView::edit(const QModelIndex &index, EditTrigger trigger, QEvent *event)
{
    // Typing a letter is another trigger and opens no dialog.
    if (trigger == DoubleClicked || trigger == EditKeyPressed) {
        const auto item = static_cast<const PropertyItem *>(itemFromIndex(index));
        if (item && opensDialog(*item)) {
            // The dialog lets events through, so the item may be gone when this returns and must
            // not be used after it. Returning true reports the edit as started, and no editor is
            // opened in the row.
            item->kind() == PropertyItem::Kind::Font ? chooseFont(*item) : choosePicture(*item);
            return true;
        }
    }
    // Wherever the user is in the row, the value is meant.
    return QTreeWidget::edit(index.siblingAtColumn(PropertyItem::ValueColumn), trigger, event);
}

void EditorView::closeEditor(QWidget *editor, QAbstractItemDelegate::EndEditHint hint)
{
    // This hint means that the user gave up, as with Escape. It does not say which row was edited,
    // so the row is found by the centre of the editor, which shares the coordinates of the
    // viewport with indexAt(). It has to happen before the base class lets go of the editor.
    if (hint == QAbstractItemDelegate::RevertModelCache)
        static_cast<PropertyDelegate *>(itemDelegate())->revert(editor, indexAt(editor->geometry().center()));
    QTreeWidget::closeEditor(editor, hint);
}

void EditorView::keyPressEvent(QKeyEvent *event)
{
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    auto *const item = static_cast<PropertyItem *>(currentItem());
    // There may be no current item, for instance in an empty view.
    if (event->key() == Qt::Key_Delete && item && item->kind() == PropertyItem::Kind::Picture)
        item->setValue(QPixmap()); // no file stands for none
    else if (isReturn && currentIndex().isValid())
        edit(currentIndex(), EditKeyPressed, event); // and not the default button of a dialog
    else
        QTreeWidget::keyPressEvent(event);
}

void EditorView::chooseFont(const PropertyItem &item)
{
    // The property is remembered instead of the item, because the row may be deleted while the
    // dialog is open. The pointer then serves only to look for the row again.
    const Property *const property = &item.property();
    QFont font = item.value().value<QFont>();
    if (KFontChooserDialog::getFont(font, KFontChooser::NoDisplayFlags, this) == QDialog::Accepted)
        setChosen(property, font);
}

void EditorView::choosePicture(const PropertyItem &item)
{
    const Property *const property = &item.property();
    VyAsk::Question question{VyAsk::OpenFile};
    question.caption = i18nc("@title:window", "Choose Picture");
    question.parent = this;
    // Offers just the formats that the installed image plug-ins can read.
    for (const QByteArray &type : QImageReader::supportedMimeTypes())
        question.mimeTypes << type;
    const VyAsk::Answer answer = VyAsk::ask(question);
    if (answer.button != VyAsk::Ok)
        return;

    QFile file(answer.text);
    const QPixmap picture = QPixmap::fromImage(readPicture(file));
    // A null picture is also what the Delete key sets to mean "none", so an unreadable file must
    // not get through as a value. The old picture stays.
    if (picture.isNull())
        VyAsk::ask({VyAsk::Sorry, i18n("The picture \"%1\" cannot be read.", answer.text), question.caption, {}, {}, {}, this});
    else
        setChosen(property, picture);
}

void EditorView::setChosen(const Property *property, const QVariant &value)
{
    // The dialog took its time: the property may be gone.
    if (PropertyItem *const item = itemOf(property))
        item->setValue(value);
}
}
