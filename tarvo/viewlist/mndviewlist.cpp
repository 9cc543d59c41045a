// SPDX-License-Identifier: LGPL-2.0-or-later
#include "mndviewlist.h"

#include "ReportView.h"
#include "ScheduleManager.h"
#include "ViewListTreeWidget.h"
#include "mndpart.h"
#include "mndviewlistdialog.h"

#include <KLocalizedString>
#include <QAction>
#include <QComboBox>
#include <QContextMenuEvent>
#include <QDomElement>
#include <QMenu>
#include <QVBoxLayout>
#include <VyAsk.h>

namespace Mondrel
{
namespace
{
// Keeps the tree of the view selector, its menus and the schedule box together. Views enter
// through addView() and insertViewListItem() and leave through takeViewListItem(), which announce
// this to other windows; addViewListItem() and removeViewListItem() only emit modified(). A change
// of the current item arrives in slotActivated(), which passes views on as activated() and
// remembers the last one in m_previousItem. Opening the menu stores the item under the pointer in
// m_contextItem, on which the rename, configure and remove actions then work. Neither pointer may
// be used once its item is deleted.
ViewListItem *toViewListItem(QTreeWidgetItem *item)
{
    return static_cast<ViewListItem *>(item); // there are no others
}

/// Depth first, in order; null if none fits.
template<class Fits>
ViewListItem *firstItem(QTreeWidgetItem *parent, const Fits &fits)
{
    for (int i = 0; i < parent->childCount(); ++i) {
        ViewListItem *child = toViewListItem(parent->child(i));
        if (fits(child))
            return child;
        if (ViewListItem *found = firstItem(child, fits))
            return found;
    }
    return nullptr;
}
}

ViewListWidget::ViewListWidget(Part *, QWidget *parent)
    : QWidget(parent)
    , m_tree(new ViewListTreeWidget(this))
    , m_schedules(new QComboBox)
{
    setObjectName(QStringLiteral("ViewListWidget"));
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_tree);
    layout->addWidget(m_schedules);

    connect(m_tree, &ViewListTreeWidget::modified, this, &ViewListWidget::modified);
    connect(m_tree, &QTreeWidget::currentItemChanged, this, &ViewListWidget::slotActivated);
    // QComboBox::activated comes only from a choice by the user, so setSchedules() and
    // setSelectedSchedule() don't set off selectionChanged().
    connect(m_schedules, QOverload<int>::of(&QComboBox::activated), this,
            [this] { Q_EMIT selectionChanged(m_schedules->currentData().value<ScheduleManager *>()); });
    setupContextMenus();
}

// ---- The list

ViewListItem *ViewListWidget::addCategory(const QString &tag, const QString &name)
{
    // An existing category is returned unchanged, and the given name is ignored.
    if (ViewListItem *there = findCategory(tag))
        return there;
    auto *item = new ViewListItem(m_tree, tag, {name}, ViewListItem::Category);
    item->setExpanded(true);
    item->setFlags(item->flags() | Qt::ItemIsEditable);
    return item;
}

// Completes the item before inserting it, because listeners to viewListItemInserted() get it at
// once. The tag may receive a number on the way, so callers should read it from the item returned.
ViewListItem *ViewListWidget::addView(QTreeWidgetItem *category, const QString &tag, const QString &name, ViewBase *view, VyDocument *document,
                                      const QString &icon, int index)
{
    auto *item = new ViewListItem(uniqueTag(tag), {name}, ViewListItem::View);
    item->setView(view);
    item->setDocument(document);
    if (!icon.isEmpty())
        item->setIcon(0, QIcon::fromTheme(icon));
    // Views can be renamed in place but take no drops, so nothing can be dragged below them.
    item->setFlags((item->flags() | Qt::ItemIsEditable) & ~Qt::ItemIsDropEnabled);
    insertViewListItem(item, category, index);
    // A view's settings are saved with the list, so a change of its options counts as a change of
    // the list.
    connect(view, &ViewBase::optionsModified, this, &ViewListWidget::setModified);
    return item;
}

// Emits modified() first, through addViewListItem(), then viewListItemInserted(). Listeners get
// the index as it was passed in, so -1 for the end stays -1. With a null parent the item goes to
// the top level, and listeners get null as well.
void ViewListWidget::insertViewListItem(ViewListItem *item, QTreeWidgetItem *parent, int index)
{
    addViewListItem(item, parent, index);
    Q_EMIT viewListItemInserted(item, toViewListItem(parent), index);
}

void ViewListWidget::addViewListItem(ViewListItem *item, QTreeWidgetItem *parent, int index)
{
    QTreeWidgetItem *const place = parent ? parent : m_tree->invisibleRootItem();
    // A negative index appends: with three children it becomes 3.
    place->insertChild(index < 0 ? place->childCount() : index, item);
    Q_EMIT modified();
}

// An item that has no parent and isn't at the top level either isn't found; the result is then -1
// and modified() isn't emitted.
int ViewListWidget::removeViewListItem(ViewListItem *item)
{
    QTreeWidgetItem *const place = item->parent() ? item->parent() : m_tree->invisibleRootItem();
    const int index = place->indexOfChild(item);
    if (index >= 0) {
        place->takeChild(index);
        Q_EMIT modified();
    }
    return index;
}

int ViewListWidget::takeViewListItem(ViewListItem *item)
{
    // Each round takes out the first child, so the loop ends when none is left. The children and
    // their views are deleted here, while the item itself and its view are left to the caller.
    while (item->childCount() > 0) {
        ViewListItem *child = toViewListItem(item->child(0));
        takeViewListItem(child);
        delete child->view();
        delete child;
    }
    const int index = removeViewListItem(item);
    if (index < 0)
        return index;
    // The item is out of the tree by now but still exists, so listeners can read its tag.
    Q_EMIT viewListItemRemoved(item);
    // The callers here delete the item next, so it must not stay remembered. If another view is
    // remembered, it becomes current again, whatever row the tree went to when the item was taken
    // out.
    if (m_previousItem == item)
        m_previousItem = nullptr;
    if (m_previousItem)
        m_tree->setCurrentItem(m_previousItem);
    return index;
}

ViewListItem *ViewListWidget::findCategory(const QString &tag) const
{
    for (int i = 0; i < m_tree->topLevelItemCount(); ++i) {
        ViewListItem *item = toViewListItem(m_tree->topLevelItem(i));
        if (item->tag() == tag)
            return item;
    }
    return nullptr;
}

ViewListItem *ViewListWidget::findItem(const QString &tag, QTreeWidgetItem *parent) const
{
    return firstItem(parent ? parent : m_tree->invisibleRootItem(), [&](const ViewListItem *item) { return item->tag() == tag; });
}

ViewListItem *ViewListWidget::findItem(const ViewBase *view, QTreeWidgetItem *parent) const
{
    // A category has no view, so without the check of the type a search for null would stop at the
    // first category.
    return firstItem(parent ? parent : m_tree->invisibleRootItem(),
                     [&](const ViewListItem *item) { return item->type() == ViewListItem::View && item->view() == view; });
}

ViewBase *ViewListWidget::findView(const QString &tag) const
{
    const ViewListItem *item = findItem(tag);
    return item ? item->view() : nullptr;
}

ViewListItem *ViewListWidget::category(const ViewBase *view) const
{
    const ViewListItem *item = findItem(view);
    return item ? toViewListItem(item->parent()) : nullptr;
}

QList<ViewListItem *> ViewListWidget::categories() const
{
    QList<ViewListItem *> items;
    for (int i = 0; i < m_tree->topLevelItemCount(); ++i) {
        if (m_tree->topLevelItem(i)->type() == ViewListItem::Category)
            items.append(toViewListItem(m_tree->topLevelItem(i)));
    }
    return items;
}

/// Each candidate comes from the seed: with "Gantt" and "Gantt-1" taken it is "Gantt-2".
QString ViewListWidget::uniqueTag(const QString &seed) const
{
    // findItem() looks at categories as well as views, so the tag of a category is never given to
    // a view.
    QString tag = seed;
    for (int number = 1; findItem(tag); ++number)
        tag = seed + QLatin1Char('-') + QString::number(number);
    return tag;
}

void ViewListWidget::setReadWrite(bool readWrite)
{
    const QList<ViewListItem *> all = categories();
    for (ViewListItem *category : all) {
        for (int i = 0; i < category->childCount(); ++i)
            toViewListItem(category->child(i))->setReadWrite(readWrite);
    }
}

void ViewListWidget::setModified()
{
    Q_EMIT modified();
}

// Writes one "categories" element with a "category" for each category, in that a "view" for each
// of its views, and in that "settings", which the view fills itself. Without categories nothing is
// written.
void ViewListWidget::save(QDomElement &element) const
{
    const QList<ViewListItem *> all = categories();
    if (all.isEmpty())
        return;
    QDomDocument document = element.ownerDocument();
    QDomElement list = document.createElement(QStringLiteral("categories"));
    element.appendChild(list);
    for (ViewListItem *category : all) {
        QDomElement categoryElement = document.createElement(QStringLiteral("category"));
        list.appendChild(categoryElement);
        // Listeners set the default name and tip during this call, so it has to come before the
        // item is saved.
        Q_EMIT updateViewInfo(category);
        category->save(categoryElement);
        for (int i = 0; i < category->childCount(); ++i) {
            ViewListItem *item = toViewListItem(category->child(i));
            QDomElement viewElement = document.createElement(QStringLiteral("view"));
            categoryElement.appendChild(viewElement);
            Q_EMIT updateViewInfo(item);
            item->save(viewElement);
            QDomElement settings = document.createElement(QStringLiteral("settings"));
            viewElement.appendChild(settings);
            // The view is used without a check, so each view item must still have its view when
            // the list is saved.
            item->view()->saveContext(settings);
        }
    }
}

// ---- What is shown

ViewListItem *ViewListWidget::currentItem() const
{
    return toViewListItem(m_tree->currentItem());
}

void ViewListWidget::setCurrentItem(QTreeWidgetItem *item)
{
    m_tree->setCurrentItem(item);
}

ViewListItem *ViewListWidget::currentCategory() const
{
    ViewListItem *item = currentItem();
    return item && item->type() == ViewListItem::View ? toViewListItem(item->parent()) : item;
}

void ViewListWidget::setSelected(QTreeWidgetItem *item)
{
    // Null takes the highlight off the last view, but m_previousItem stays, so previousViewItem()
    // still returns it.
    if (!item && m_tree->currentItem()) {
        m_tree->currentItem()->setSelected(false);
        if (m_previousItem)
            m_previousItem->setBackground(0, QBrush());
    }
    m_tree->setCurrentItem(item);
}

// Making a category current only takes the yellow off the last view: activated() isn't emitted and
// m_previousItem stays. Going from Gantt to a category and back therefore reports Gantt with the
// category as previous. A null item is passed on, so listeners must expect it.
void ViewListWidget::slotActivated(QTreeWidgetItem *item, QTreeWidgetItem *previous)
{
    if (m_previousItem)
        m_previousItem->setBackground(0, QBrush());
    if (item && item->type() == ViewListItem::Category)
        return;
    Q_EMIT activated(toViewListItem(item), toViewListItem(previous));
    if (item) {
        item->setBackground(0, QBrush(Qt::yellow));
        m_previousItem = toViewListItem(item);
    }
}

// ---- The schedule

void ViewListWidget::setSchedules(const QList<ScheduleManager *> &schedules)
{
    m_schedules->clear();
    for (ScheduleManager *manager : schedules)
        m_schedules->addItem(manager->name(), QVariant::fromValue(manager));
}

void ViewListWidget::setSelectedSchedule(ScheduleManager *manager)
{
    // For a manager that isn't in the box findData() gives -1, which leaves the box without a
    // selection.
    m_schedules->setCurrentIndex(m_schedules->findData(QVariant::fromValue(manager)));
}

// ---- The menu

void ViewListWidget::setupContextMenus()
{
    // The last parameter takes signals as well as slots: "Insert..." is connected straight to
    // createView(), and whoever listens does the work.
    const auto add = [this](QList<QAction *> &list, const QString &text, const char *icon, void (ViewListWidget::*run)()) {
        auto *action = new QAction(QIcon::fromTheme(QLatin1String(icon)), text, this);
        connect(action, &QAction::triggered, this, run);
        list.append(action);
    };
    const auto addSeparator = [this](QList<QAction *> &list) {
        auto *separator = new QAction(this);
        separator->setSeparator(true);
        list.append(separator);
    };
    add(m_viewActions, i18nc("@action:inmenu rename view", "Rename"), "edit-rename", &ViewListWidget::rename);
    add(m_viewActions, i18nc("@action:inmenu configure view", "Configure..."), "configure", &ViewListWidget::slotConfigureItem);
    add(m_viewActions, i18nc("@action:inmenu remove view", "Remove"), "list-remove", &ViewListWidget::slotRemoveView);
    // The separator comes last because contextMenuEvent() appends the view's own actions and the
    // insert action.
    addSeparator(m_viewActions);

    add(m_categoryActions, i18nc("@action:inmenu rename view category", "Rename"), "edit-rename", &ViewListWidget::rename);
    add(m_categoryActions, i18nc("@action:inmenu configure view category", "Configure..."), "configure", &ViewListWidget::slotConfigureItem);
    add(m_categoryActions, i18nc("@action:inmenu Remove view category", "Remove"), "list-remove", &ViewListWidget::slotRemoveCategory);
    addSeparator(m_categoryActions);

    add(m_listActions, i18nc("@action:inmenu Insert View", "Insert..."), "list-add", &ViewListWidget::createView);
}

void ViewListWidget::contextMenuEvent(QContextMenuEvent *event)
{
    // itemAt() expects viewport coordinates, while the event's own position is relative to this
    // widget. Over empty space the item is null and only the insert action is offered.
    m_contextItem = toViewListItem(m_tree->itemAt(m_tree->viewport()->mapFromGlobal(event->globalPos())));
    QList<QAction *> actions;
    if (m_contextItem && m_contextItem->type() == ViewListItem::Category)
        actions = m_categoryActions;
    else if (m_contextItem)
        actions = m_viewActions + m_contextItem->view()->viewlistActionList();
    actions += m_listActions;
    QMenu::exec(actions, event->globalPos(), nullptr, this);
}

void ViewListWidget::rename()
{
    if (!m_contextItem)
        return;
    ViewListItem *const item = m_contextItem;
    const QString former = item->text(0);
    m_tree->editItem(item, 0);
    // Serves a single edit. If it weren't deleted when the editor closes, each later edit would
    // run this handler again.
    auto *connection = new QObject(m_tree); // goes with the editor
    connect(m_tree->itemDelegate(), &QAbstractItemDelegate::closeEditor, connection, [=] {
        // The delegate commits the text before it closes the editor, so text(0) is already the new
        // name. After a cancelled edit it equals the former one, and nothing is reported.
        if (findItem(item->tag()) == item && item->text(0) != former)
            Q_EMIT modified();
        delete connection;
    });
}

void ViewListWidget::slotConfigureItem()
{
    if (!m_contextItem)
        return;
    KDialog *dialog = nullptr;
    if (m_contextItem->type() == ViewListItem::Category)
        dialog = new ViewListEditCategoryDialog(*this, m_contextItem, this);
    else
        dialog = new ViewListEditViewDialog(*this, m_contextItem, this);
    connect(dialog, &QDialog::finished, this, [this, dialog](int result) {
        if (result == QDialog::Accepted)
            Q_EMIT modified();
        // The dialog is still emitting finished() here, so it can't be deleted on the spot.
        dialog->deleteLater();
    });
    dialog->show();
    dialog->raise();
    dialog->activateWindow();
}

void ViewListWidget::slotRemoveView()
{
    if (!m_contextItem)
        return;
    if (qobject_cast<ReportView *>(m_contextItem->view())) {
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.text = i18n("The report \"%1\" exists nowhere else. It will be lost.", m_contextItem->text(0));
        question.parent = this;
        if (VyAsk::ask(question).button != VyAsk::Continue)
            return;
    }
    // Taking the item out comes first, so that other windows hear of it while the item and its
    // view still exist. The view is reached through the item and therefore goes before it.
    takeViewListItem(m_contextItem);
    delete m_contextItem->view();
    delete m_contextItem;
    m_contextItem = nullptr;
    Q_EMIT modified();
}

void ViewListWidget::slotRemoveCategory()
{
    if (!m_contextItem || m_contextItem->type() != ViewListItem::Category)
        return;
    // An empty category goes without a question. Otherwise the question names the reports inside:
    // with "A" and "B" the added line ends in "A, B".
    if (m_contextItem->childCount() > 0) {
        VyAsk::Question question{VyAsk::ContinueCancel};
        question.text = i18n("Removing this category will also remove all its views.");
        QStringList reports;
        for (int i = 0; i < m_contextItem->childCount(); ++i) {
            const auto *item = static_cast<const ViewListItem *>(m_contextItem->child(i));
            if (qobject_cast<ReportView *>(item->view()))
                reports << item->text(0);
        }
        if (!reports.isEmpty())
            question.text += QLatin1Char('\n') + i18n("These reports exist nowhere else and will be lost: %1", reports.join(QStringLiteral(", ")));
        question.parent = this;
        if (VyAsk::ask(question).button != VyAsk::Continue)
            return;
    }
    // This deletes the views and items inside as well, so only the category itself is left to
    // delete.
    takeViewListItem(m_contextItem);
    delete m_contextItem;
    m_contextItem = nullptr;
    Q_EMIT modified();
}
}
