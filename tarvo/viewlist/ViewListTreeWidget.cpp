// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ViewListTreeWidget.h"

#include "ViewListItem.h"

#include <KLocalizedString>
#include <QHeaderView>
#include <QMouseEvent>
#include <QPainter>
#include <QStyledItemDelegate>

namespace Mondrel
{
namespace
{
// Draws and operates the tree of the view selector. A delegate paints top-level rows as push
// buttons with a fold marker and leaves the rows below them to the default painting. A press on a
// category folds or unfolds it, except with the right button, which makes it current and asks for
// a menu. Before a drag, the drop flags are set to suit the kind of row dragged; after an accepted
// drop the row that was current becomes so again and modified() is emitted.
constexpr int categoryHeight = 16;
constexpr int branchSize = 9;

class ViewCategoryDelegate : public QStyledItemDelegate
{
public:
    explicit ViewCategoryDelegate(QTreeView *tree)
        : QStyledItemDelegate(tree)
        , m_tree(tree)
    {
    }

    // Only top-level rows get the minimum height; expandedTo() keeps a larger one that the font
    // asks for.
    QSize sizeHint(const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        const QSize size = QStyledItemDelegate::sizeHint(option, index);
        return index.parent().isValid() ? size : size.expandedTo(QSize(0, categoryHeight));
    }

    void paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const override
    {
        if (index.parent().isValid()) {
            QStyledItemDelegate::paint(painter, option, index);
            return;
        }
        const QRect rect = option.rect;
        QStyle *style = m_tree->style();
        QStyleOptionButton button;
        button.state = option.state;
        button.rect = rect;
        button.palette = option.palette;
        style->drawControl(QStyle::CE_PushButton, &button, painter, m_tree);

        QStyleOption branch;
        // Centres the marker vertically: in a row 16 high it starts (16 - 9) / 2 = 3 below the
        // top. It ends 13 from the left, so the text that starts at 18 clears it.
        branch.rect = QRect(rect.left() + 4, rect.top() + (rect.height() - branchSize) / 2, branchSize, branchSize);
        branch.palette = option.palette;
        // Styles draw the fold marker for items with children, so this is set even for an empty
        // category.
        branch.state = QStyle::State_Children;
        if (m_tree->isExpanded(index))
            branch.state |= QStyle::State_Open;
        style->drawPrimitive(QStyle::PE_IndicatorBranch, &branch, painter, m_tree);

        const QRect textRect(QPoint(rect.left() + 18, rect.top()), QPoint(rect.right() - 4, rect.bottom()));
        const QString text = option.fontMetrics.elidedText(index.data().toString(), Qt::ElideMiddle, textRect.width());
        style->drawItemText(painter, textRect, Qt::AlignLeft | Qt::AlignVCenter, option.palette, m_tree->isEnabled(), text);
    }

private:
    QTreeView *m_tree;
};
}

ViewListTreeWidget::ViewListTreeWidget(QWidget *parent)
    : QTreeWidget(parent)
{
    setWhatsThis(xi18nc("@info:whatsthis",
                        "<para>This is the list of available views and editors.</para>"
                        "<para>You can configure the list by using the context menu:<list>"
                        "<item>Rename categories or views</item>"
                        "<item>Configure. Move, remove, rename or edit tool tip for categories or views</item>"
                        "<item>Insert categories and views</item></list></para>"));
    header()->hide();
    setRootIsDecorated(false);
    setTextElideMode(Qt::ElideMiddle); // some names differ at the end
    // A view doesn't take ownership of its delegate; the tree deletes it as its parent.
    setItemDelegate(new ViewCategoryDelegate(this));
    setItemsExpandable(true);
    setSelectionMode(QAbstractItemView::SingleSelection);
    setDragDropMode(QAbstractItemView::InternalMove);
    // No click or key starts editing, but editItem() still works, and the rename action uses that.
    setEditTriggers(QAbstractItemView::NoEditTriggers);
    connect(this, &QTreeWidget::itemPressed, this, [](QTreeWidgetItem *item) {
        if (!item->parent())
            item->setExpanded(!item->isExpanded());
    });
}

void ViewListTreeWidget::mousePressEvent(QMouseEvent *event)
{
    // For a right press on a category the base class is skipped, because it would emit itemPressed
    // and so fold the category.
    QTreeWidgetItem *item = itemAt(event->pos());
    if (event->button() == Qt::RightButton && item && !item->parent()) {
        setCurrentItem(item); // without folding it
        Q_EMIT customContextMenuRequested(event->pos());
        event->accept();
        return;
    }
    QTreeWidget::mousePressEvent(event);
}

/// Views can only go into categories, categories only between each other.
void ViewListTreeWidget::startDrag(Qt::DropActions supportedActions)
{
    // The flags are set anew for each drag, as they depend on what is dragged. For a view the root
    // refuses drops and the categories take them; for a category it is the other way round.
    const QList<QTreeWidgetItem *> selected = selectedItems();
    if (selected.count() == 1) {
        const bool isView = selected.first()->type() == ViewListItem::View;
        const auto allowDrops = [](QTreeWidgetItem *item, bool allow) {
            item->setFlags(allow ? item->flags() | Qt::ItemIsDropEnabled : item->flags() & ~Qt::ItemIsDropEnabled);
        };
        allowDrops(invisibleRootItem(), !isView);
        for (int i = 0; i < topLevelItemCount(); ++i)
            allowDrops(topLevelItem(i), isView);
    }
    QTreeWidget::startDrag(supportedActions);
}

void ViewListTreeWidget::dropEvent(QDropEvent *event)
{
    // Has to be read before the base class moves the row, since that changes the current item.
    QTreeWidgetItem *shown = currentItem();
    QTreeWidget::dropEvent(event);
    if (!event->isAccepted())
        return;
    setCurrentItem(shown); // moving it made its neighbour current
    Q_EMIT modified();
}
}
