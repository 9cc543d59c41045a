// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mndviewlistdialog.h"

#include "mndview.h"
#include "mndviewlist.h"

#include <KComboBox>
#include <KLocalizedString>
#include <QFormLayout>
#include <QLineEdit>

namespace Mondrel
{
// Builds the dialogs that put a view, a report or a category into the view selector, or rename and
// move one. The base class lays out the fields and keeps the After list in step with the category;
// each derived class fills the fields and does its work in ok(), which slotButtonClicked() calls.
// A position in the After list is also one among the siblings in the tree: Top is 0, the entry
// after it 1. Derived constructors set their texts before addNameFields(), which connects the
// fields to changed(); Ok would otherwise be enabled before the user has changed a thing.
ViewListItemDialog::ViewListItemDialog(const QString &caption, ViewListWidget &views, QWidget *parent)
    : KDialog(parent)
    , m_views(views)
    , m_insertAfter(new KComboBox)
    , m_name(new QLineEdit)
    , m_tip(new QLineEdit)
{
    setCaption(caption);
    setButtons(Ok | Cancel);
    setDefaultButton(Ok);
    enableButtonOk(false);
    auto *page = new QWidget(this);
    page->setMinimumWidth(400);
    auto *form = new QFormLayout(page);
    form->setContentsMargins(0, 0, 0, 0);
    setMainWidget(page);
    m_insertAfter->setObjectName(QStringLiteral("insertAfter"));
    m_name->setObjectName(QStringLiteral("viewname"));
    m_tip->setObjectName(QStringLiteral("tooltip"));
    connect(&views, &ViewListWidget::viewListItemRemoved, this, &QDialog::reject);
}

void ViewListItemDialog::addField(const QString &label, QWidget *field)
{
    static_cast<QFormLayout *>(mainWidget()->layout())->addRow(label, field);
}

void ViewListItemDialog::addCategoryFields(ViewListItem *placed)
{
    // Set before fillAfter() runs, which leaves this view out of the list and finds its place by
    // it.
    m_placed = placed;
    const QList<ViewListItem *> categories = m_views.categories();
    for (ViewListItem *category : categories)
        m_categories.insert(category->text(0), category);
    if (placed) // others may have the same name as its own
        m_categories.insert(placed->parent()->text(0), static_cast<ViewListItem *>(placed->parent()));
    m_category = new KComboBox(true);
    m_category->setObjectName(QStringLiteral("category"));
    // A completer would fill in an existing name while the user types the beginning of a new one.
    m_category->setCompleter(nullptr);
    m_category->addItems(m_categories.keys());
    if (const QTreeWidgetItem *own = placed ? placed->parent() : m_views.currentCategory())
        m_category->setCurrentIndex(m_category->findText(own->text(0)));
    addField(i18n("Category:"), m_category);
    addField(i18n("After"), m_insertAfter);
    // Called by hand, because the signal is connected only afterwards. A name that isn't in the
    // map gives null and so an empty list.
    fillAfter(m_categories.value(m_category->currentText()));
    connect(m_category, &QComboBox::editTextChanged, this, [this](const QString &name) {
        fillAfter(m_categories.value(name));
        changed();
    });
}

void ViewListItemDialog::addNameFields()
{
    addField(i18n("Name:"), m_name);
    addField(i18n("Tip:"), m_tip);
    m_name->setFocus(); // Return accepts from here; Cancel would have the focus otherwise
    m_name->selectAll();
    connect(m_name, &QLineEdit::textChanged, this, &ViewListItemDialog::changed);
    connect(m_tip, &QLineEdit::textChanged, this, &ViewListItemDialog::changed);
    connect(m_insertAfter, QOverload<int>::of(&QComboBox::currentIndexChanged), this, &ViewListItemDialog::changed);
}

// With the children A, B and C and B as the placed view, the list reads Top, A, C. B's index 1
// then selects A, the view before it. For a current item in a category that lacks the placed view
// nothing is left out, so B selects entry 2, its own name. If neither applies, Top stays selected,
// as a combo box selects the first entry it gets.
void ViewListItemDialog::fillAfter(const ViewListItem *category)
{
    m_insertAfter->clear();
    if (!category)
        return;
    m_insertAfter->addItem(i18n("Top"));
    for (int i = 0; i < category->childCount(); ++i) {
        if (category->child(i) != m_placed)
            m_insertAfter->addItem(category->child(i)->text(0));
    }
    ViewListItem *const current = m_views.currentItem();
    if (m_placed && m_placed->parent() == category)
        m_insertAfter->setCurrentIndex(category->indexOfChild(m_placed)); // where it is
    else if (current && current->parent() == category)
        m_insertAfter->setCurrentIndex(category->indexOfChild(current) + 1);
}

void ViewListItemDialog::changed()
{
    enableButtonOk(!m_name->text().isEmpty() && !(m_category && m_category->currentText().isEmpty()));
}

// Adds the category at once if the name is new, but doesn't enter it in m_categories, so call this
// once and only when the dialog is being accepted.
ViewListItem *ViewListItemDialog::chosenCategory()
{
    const QString name = m_category->currentText();
    ViewListItem *category = m_categories.value(name);
    return category ? category : m_views.addCategory(m_views.uniqueTag(name), name);
}

void ViewListItemDialog::slotButtonClicked(int button)
{
    // Ok is kept from the base class, so that the dialog closes only after ok() has returned true.
    if (button != Ok)
        KDialog::slotButtonClicked(button);
    else if (ok())
        accept();
}

// ---- Adding

ViewListDialog::ViewListDialog(View *view, ViewListWidget &views, QWidget *parent)
    : ViewListDialog(i18nc("@title:window", "Add View"), view->addableViews(), view, views, parent)
{
}

ViewListDialog::ViewListDialog(const QString &caption, const QList<AddableView> &types, View *view, ViewListWidget &views, QWidget *parent)
    : ViewListItemDialog(caption, views, parent)
    , m_view(view)
    , m_type(new KComboBox)
{
    m_type->setObjectName(QStringLiteral("viewtype"));
    for (const AddableView &type : types)
        m_type->addItem(type.text, type.type);
    addCategoryFields();
    addField(i18n("View type:"), m_type);
    viewtypeChanged();
    addNameFields();
    connect(m_type, QOverload<int>::of(&QComboBox::currentIndexChanged), this, &ViewListDialog::viewtypeChanged);
    // textEdited comes only from typing, not from setText(), so the texts that viewtypeChanged()
    // sets don't count as the user's. Emptying a field lets it follow the type again.
    connect(m_name, &QLineEdit::textEdited, this, [this](const QString &text) { m_nameEdited = !text.isEmpty(); });
    connect(m_tip, &QLineEdit::textEdited, this, [this](const QString &text) { m_tipEdited = !text.isEmpty(); });
}

void ViewListDialog::viewtypeChanged()
{
    const ViewInfo info = m_view->defaultViewInfo(m_type->currentData().toString());
    if (!m_nameEdited)
        m_name->setText(info.name);
    if (!m_tipEdited)
        m_tip->setText(info.tip);
}

bool ViewListDialog::ok()
{
    const QString type = m_type->currentData().toString();
    const int index = m_insertAfter->currentIndex(); // -1 in a new category
    Q_EMIT viewCreated(m_view->createView(chosenCategory(), type, type, m_name->text(), m_tip->text(), index));
    return true;
}

ViewListReportsDialog::ViewListReportsDialog(View *view, ViewListWidget &views, QWidget *parent)
    : ViewListDialog(i18nc("@title:window", "Add Report"), {{QStringLiteral("ReportView"), i18n("Report")}}, view, views, parent)
{
    // There is only one type to choose, so the user may accept without changing anything first.
    enableButtonOk(true);
}

// ---- Changing

ViewListEditViewDialog::ViewListEditViewDialog(ViewListWidget &views, ViewListItem *item, QWidget *parent)
    : ViewListItemDialog(i18nc("@title:window", "Configure View"), views, parent)
    , m_item(item)
{
    m_name->setText(item->text(0));
    m_tip->setText(item->toolTip(0));
    addCategoryFields(item);
    addNameFields();
}

bool ViewListEditViewDialog::ok()
{
    ViewListItem *const shown = m_views.currentItem();
    ViewListItem *category = chosenCategory();
    m_item->setText(0, m_name->text());
    m_item->setToolTip(0, m_tip->text());
    // A new category has an empty list with index -1, which becomes 0.
    const int index = qMax(0, m_insertAfter->currentIndex());
    m_views.removeViewListItem(m_item);
    // The list was made without this item, so its positions fit only after the removal: moving B
    // of A, B, C after C gives 2, and with two children left that is the end.
    m_views.addViewListItem(m_item, category, qMin(index, category->childCount()));
    m_views.setCurrentItem(shown); // taking the item out has made its neighbour current
    return true;
}

ViewListEditCategoryDialog::ViewListEditCategoryDialog(ViewListWidget &views, ViewListItem *category, QWidget *parent)
    : ViewListItemDialog(i18nc("@title:window", "Configure Category"), views, parent)
    , m_item(category)
{
    m_name->setText(category->text(0));
    m_tip->setText(category->toolTip(0));
    const QList<ViewListItem *> categories = views.categories();
    m_insertAfter->addItem(i18n("Top"));
    for (const ViewListItem *other : categories) {
        if (other != category)
            m_insertAfter->addItem(other->text(0));
    }
    // The list leaves out the category itself, so its own index points at the one before it, or at
    // Top for the first.
    m_insertAfter->setCurrentIndex(categories.indexOf(category));
    addField(i18n("After"), m_insertAfter);
    addNameFields();
}

bool ViewListEditCategoryDialog::ok()
{
    ViewListItem *const shown = m_views.currentItem();
    m_item->setText(0, m_name->text());
    m_item->setToolTip(0, m_tip->text());
    // Read before the removal, since a tree item loses this state when it leaves its tree.
    const bool expanded = m_item->isExpanded();
    m_views.removeViewListItem(m_item);
    m_views.addViewListItem(m_item, nullptr, m_insertAfter->currentIndex());
    m_item->setExpanded(expanded);
    m_views.setCurrentItem(shown);
    return true;
}
}
