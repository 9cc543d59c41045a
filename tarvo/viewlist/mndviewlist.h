// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewListItem.h"

#include <QWidget>

class QComboBox;

namespace Mondrel
{
class Part;
class ScheduleManager;
class ViewListTreeWidget;

/**
 * The view selector: categories with views in them, and the schedule that the views show.
 *
 * The main view fills it and shows what is activated here. It owns its items,
 * but of the views only those that the user removes.
 */
class TARVOPRIVATE_EXPORT ViewListWidget : public QWidget
{
    Q_OBJECT
public:
    ViewListWidget(Part *document, QWidget *parent);

    ViewListItem *addCategory(const QString &tag, const QString &name); ///< Or the one that has that tag.
    ViewListItem *addView(QTreeWidgetItem *category, const QString &tag, const QString &name, ViewBase *view, VyDocument *document,
                          const QString &icon = QString(), int index = -1);
    void insertViewListItem(ViewListItem *item, QTreeWidgetItem *parent, int index);
    void addViewListItem(ViewListItem *item, QTreeWidgetItem *parent, int index); ///< The same without a word to other windows.
    int removeViewListItem(ViewListItem *item); ///< Its index, or -1. The caller owns it from then on.
    int takeViewListItem(ViewListItem *item); ///< The same, telling other windows; children go first.

    ViewListItem *findCategory(const QString &tag) const;
    ViewListItem *findItem(const QString &tag, QTreeWidgetItem *parent = nullptr) const;
    ViewListItem *findItem(const ViewBase *view, QTreeWidgetItem *parent = nullptr) const;
    ViewBase *findView(const QString &tag) const;
    ViewListItem *category(const ViewBase *view) const;
    QList<ViewListItem *> categories() const;

    ViewListItem *currentItem() const;
    void setCurrentItem(QTreeWidgetItem *item);
    ViewListItem *currentCategory() const;
    ViewListItem *previousViewItem() const { return m_previousItem; } ///< The view activated last.
    void setSelected(QTreeWidgetItem *item); ///< Null: nothing is selected.
    QString uniqueTag(const QString &seed) const;

    void setSchedules(const QList<ScheduleManager *> &schedules); ///< To choose from.
    void setSelectedSchedule(ScheduleManager *manager);
    void setReadWrite(bool readWrite);
    void save(QDomElement &element) const;

public Q_SLOTS:
    void setModified();

Q_SIGNALS:
    void activated(ViewListItem *item, ViewListItem *previous);
    void createView();
    void viewListItemRemoved(ViewListItem *item);
    void viewListItemInserted(ViewListItem *item, ViewListItem *parent, int index);
    void selectionChanged(ScheduleManager *manager); ///< The user has chosen another schedule.
    void updateViewInfo(ViewListItem *item) const; ///< Whoever hears it sets the item's default name and tip at once.
    void modified();

protected:
    void contextMenuEvent(QContextMenuEvent *event) override;

private:
    void setupContextMenus();
    void slotActivated(QTreeWidgetItem *item, QTreeWidgetItem *previous);
    void rename();
    void slotConfigureItem();
    void slotRemoveView();
    void slotRemoveCategory();

    ViewListTreeWidget *m_tree;
    QComboBox *m_schedules;
    ViewListItem *m_previousItem = nullptr;
    ViewListItem *m_contextItem = nullptr; ///< Under the pointer when the menu was opened.
    QList<QAction *> m_viewActions, m_categoryActions, m_listActions;
};
}
