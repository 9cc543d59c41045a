// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StyleManagerDialog.h"

#include "AdjustColumnRowManipulator.h"
#include "CarryOut.h"
#include "LayoutDialog.h"
#include "Selection.h"
#include "StyleCommand.h"

#include <CustomStyle.h>
#include <DocBase.h>
#include <Map.h>
#include <Sheet.h>
#include <StyleManager.h>

#include <KLocalizedString>

#include <QComboBox>
#include <QHBoxLayout>
#include <QPushButton>
#include <QTreeWidget>

using namespace Orvanta::Abacon;

// Shows the styles of a StyleManager in a tree, flat or by parent, and edits them there, while
// Apply gives the current one to the marked cells through a StyleCommand. The tree items hold
// style names, not styles: currentStyle looks the name up in the manager, and choose finds the
// item for a style again. New, modify and delete therefore follow one path, which is to change the
// style, report it through stylesChanged and rebuild the tree with slotDisplayMode.
StyleManagerDialog::StyleManagerDialog(QWidget *parent, Selection *selection, StyleManager *manager)
    : Dialog(parent)
    , m_selection(selection)
    , m_manager(manager)
{
    setObjectName("StyleManagerDialog");
    setCaption(i18n("Style Manager"));
    setButtons(Apply | Close);

    m_styles = new QTreeWidget;
    m_styles->setObjectName("styles");
    m_styles->setHeaderLabel(i18n("Style"));
    m_mode = new QComboBox;
    m_mode->setObjectName("mode");
    // The index of an entry is passed on as the mode, so the order must stay that of the Mode
    // enumeration.
    m_mode->addItems({i18n("All Styles"), i18n("Custom Styles"), i18n("Hierarchical")});
    auto *const buttons = new QVBoxLayout;
    const auto add = [&](const char *name, const QString &text, void (StyleManagerDialog::*slot)()) {
        auto *const button = new QPushButton(text);
        button->setObjectName(name);
        // Push buttons in a dialog are auto-default otherwise, and Enter would press the one that
        // has the focus.
        button->setAutoDefault(false);
        buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, slot);
        return button;
    };
    add("new", i18n("&New..."), &StyleManagerDialog::slotNew);
    add("modify", i18n("&Modify..."), &StyleManagerDialog::slotEdit);
    m_remove = add("delete", i18n("&Delete..."), &StyleManagerDialog::slotRemove);
    m_remove->setEnabled(false);
    buttons->addStretch();

    auto *const page = new QWidget;
    auto *const layout = new QHBoxLayout(page);
    layout->setContentsMargins(0, 0, 0, 0);
    auto *const left = new QVBoxLayout;
    left->addWidget(m_styles);
    left->addWidget(m_mode);
    layout->addLayout(left, 1);
    layout->addLayout(buttons);
    setMainWidget(page);
    setTabOrder(button(Close), button(Apply)); // Tab enters at the left one

    connect(m_mode, QOverload<int>::of(&QComboBox::activated), this, &StyleManagerDialog::slotDisplayMode);
    connect(m_styles, &QTreeWidget::currentItemChanged, this, &StyleManagerDialog::selectionChanged);
    connect(m_styles, &QTreeWidget::itemDoubleClicked, this, &StyleManagerDialog::slotEdit);
    connect(this, &KDialog::applyClicked, this, &StyleManagerDialog::slotOk);
    // The first filling has to be asked for, because activated comes only when the user picks an
    // entry. It needs the finished m_remove, which selectionChanged may touch.
    slotDisplayMode(AllStyles);
    m_styles->setCurrentIndex({}); // or the list would choose a style when it gets the keyboard
    m_styles->setFocus();
}

void StyleManagerDialog::slotDisplayMode(int mode)
{
    // Must be read before clear(), which deletes the items that carry the names.
    const CustomStyle *const current = currentStyle();
    m_styles->clear();
    m_styles->setRootIsDecorated(mode == Hierarchical);
    mode == Hierarchical ? fillHierarchy() : fillList(mode);
    choose(current);
}

// Compares the styles themselves and not their names, so a style is found again after it was
// renamed. If the present mode does not list it, the current item stays as it was.
void StyleManagerDialog::choose(const CustomStyle *style)
{
    for (QTreeWidgetItemIterator item(m_styles); *item; ++item) {
        if (m_manager->style((*item)->data(0, Qt::UserRole).toString()) == style)
            m_styles->setCurrentItem(*item);
    }
}

void StyleManagerDialog::fillList(int mode)
{
    const QStringList names = m_manager->styleNames();
    for (const QString &name : names) {
        if (name.isEmpty() || (mode == CustomStyles && m_manager->style(name)->type() != Style::Custom))
            continue;
        // The user may see a translated name, but the real one is kept as data. Lookups must use
        // the data, never the text of the item.
        auto *const item = new QTreeWidgetItem(m_styles, {name == "Default" ? i18n("Default") : name});
        item->setData(0, Qt::UserRole, name);
    }
}

void StyleManagerDialog::fillHierarchy()
{
    QHash<QString, QTreeWidgetItem *> items;
    const QStringList names = m_manager->styleNames();
    // All items are made before any is attached, because a parent may come later in the list than
    // its child.
    for (const QString &name : names) {
        items[name] = new QTreeWidgetItem({name == "Default" ? i18n("Default") : name});
        items[name]->setData(0, Qt::UserRole, name);
    }
    QTreeWidgetItem *const root = items.value("Default");
    m_styles->addTopLevelItem(root);
    for (const QString &name : names) {
        QTreeWidgetItem *const item = items.value(name);
        if (item == root)
            continue;
        const CustomStyle *const parent = m_manager->style(m_manager->style(name)->parentName());
        // A style whose parent is unknown goes directly under the default style.
        QTreeWidgetItem *parentItem = parent ? items.value(parent->name(), root) : root;
        // The parents in a file may form a ring.
        for (const QTreeWidgetItem *above = parentItem; above; above = above->parent()) {
            if (above == item)
                parentItem = root;
        }
        parentItem->addChild(item);
    }
    m_styles->expandAll();
}

CustomStyle *StyleManagerDialog::currentStyle() const
{
    return m_styles->currentItem() ? m_manager->style(m_styles->currentItem()->data(0, Qt::UserRole).toString()) : nullptr;
}

void StyleManagerDialog::selectionChanged()
{
    const CustomStyle *const style = currentStyle();
    m_remove->setEnabled(style && style->type() == Style::Custom);
}

// Returns whether the dialog was accepted, but reports changes by comparing the style before and
// after. What was already written to the style counts even if the dialog is then cancelled.
bool StyleManagerDialog::edit(CustomStyle *style)
{
    // This copy keeps only the Style part of the CustomStyle, so the name has to be remembered
    // separately.
    const Style before = *style;
    const QString nameBefore = style->name();
    CellFormatDialog dialog(this, m_selection, style, m_manager);
    const bool isAccepted = dialog.exec() == QDialog::Accepted;
    // One difference alone would miss a part: an attribute that was taken away shows up in the
    // first, one that was added in the second.
    Style changes = before - *style; // what it no longer says counts as well
    changes.merge(*style - before);
    if (style->name() != nameBefore || !changes.isEmpty())
        stylesChanged(changes);
    return isAccepted;
}

void StyleManagerDialog::stylesChanged(const Style &changes)
{
    Map *const map = m_selection->activeSheet()->map();
    AdjustColumnRowManipulator::followStyles(map, changes);
    if (map->doc())
        map->doc()->setModified();
}

void StyleManagerDialog::slotNew()
{
    const CustomStyle *const parent = currentStyle() ? currentStyle() : m_manager->defaultStyle();
    // Starts above the number of styles and counts on while the name is taken. With four styles it
    // tries style5, then style6.
    int number = m_manager->count() + 1;
    while (m_manager->style(i18n("style%1", number)))
        ++number;
    auto style = std::make_unique<CustomStyle>(i18n("style%1", number), parent);
    // Serves as a mark: if the type is still Tentative after editing, the style was not confirmed
    // and is deleted with its pointer.
    style->setType(Style::Tentative);
    edit(style.get());
    if (style->type() == Style::Tentative)
        return;
    // The manager takes the pointer over in the next line, so this one is kept for finding the
    // style in the rebuilt tree.
    const CustomStyle *const added = style.get();
    m_manager->insertStyle(style.release());
    // Marks the document as modified even if edit() found nothing changed in the new style.
    stylesChanged({});
    slotDisplayMode(m_mode->currentIndex());
    choose(added);
}

// Also runs on a double click. The tree is rebuilt because its item still holds the old name if
// the style was renamed.
void StyleManagerDialog::slotEdit()
{
    if (CustomStyle *const style = currentStyle()) {
        edit(style);
        slotDisplayMode(m_mode->currentIndex());
        choose(style); // which may have got another name
    }
}

void StyleManagerDialog::slotRemove()
{
    CustomStyle *const style = currentStyle();
    // The button is disabled in these cases, but the slot is public and can be called without it.
    if (!style || style->type() != Style::Custom)
        return;
    // Holds the removed style until the end of the slot, since stylesChanged still needs its
    // attributes.
    const std::unique_ptr<CustomStyle> removed = m_selection->activeSheet()->map()->removeStyle(style);
    stylesChanged(*removed);
    slotDisplayMode(m_mode->currentIndex());
}

void StyleManagerDialog::slotOk()
{
    // With no current item the cells stay as they are, and the dialog just closes.
    if (m_styles->currentItem()) {
        const QString name = m_styles->currentItem()->data(0, Qt::UserRole).toString();
        auto command = std::make_unique<StyleCommand>();
        // The default style is not set by name like the others but through a call of its own.
        if (name == "Default")
            command->setDefault();
        else
            command->setParentName(name);
        carryOut(std::move(command), m_selection->marked());
    }
    accept();
}
