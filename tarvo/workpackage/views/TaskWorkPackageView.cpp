// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskWorkPackageView.h"

#include "DoubleTreeViewBase.h"
#include "SplitItemViewSettupDialog.h"
#include "TarvoWorkSettings.h"
#include "TaskWorkPackageModel.h"
#include "ValueOrder.h"

#include <KLocalizedString>
#include <QAction>
#include <QHeaderView>
#include <QPointer>
#include <QSortFilterProxyModel>
#include <QVBoxLayout>
#include <VyXmlElement.h>

using Model = MondrelWork::TaskWorkPackageModel;

namespace MondrelWork
{
namespace
{
// Lists tasks and their documents in a tree split into two halves, with a sorting proxy between
// the item model and the tree. Indexes from the tree belong to the proxy and go through
// mapToSource() before the item model is asked, for current and selected nodes as well as for the
// context menu. Sorting can be started from the header of either half, but the proxy holds one
// sort column for both. The layout travels through saveContext() and loadContext() to the settings
// and back.
QString contextType()
{
    return QStringLiteral("TaskWorkPackageView");
}

/// By dates, efforts and percentages, not by their texts.
class SortedPackages : public QSortFilterProxyModel
{
public:
    using QSortFilterProxyModel::QSortFilterProxyModel;

protected:
    bool lessThan(const QModelIndex &left, const QModelIndex &right) const override
    {
        // The model's EditRole gives the present moment for an actual start or finish not yet set,
        // so emptiness is judged by the displayed text.
        const bool isTime = left.column() == Model::NodeActualStart || left.column() == Model::NodeActualFinish;
        const bool isOpen = left.data().toString().isEmpty();
        // For a descending sort Qt calls this with the operands swapped, so the lesser value comes
        // later. An empty left cell therefore counts as less only when descending: empty, 3 May
        // and 5 May become 3, 5, empty in ascending order and 5, 3, empty in descending order.
        if (isTime && isOpen != right.data().toString().isEmpty()) // what editing would begin with is no time of theirs
            return isOpen == (sortOrder() == Qt::DescendingOrder); // so they come last
        // Documents, recognised by their valid parent, have no EditRole data in the model, so
        // their displayed text is compared.
        const bool isNamed = left.column() == Model::NodeType || left.column() == Model::NodeStatus || left.parent().isValid();
        const int role = isNamed ? Qt::DisplayRole : Qt::EditRole; // numbers stand for names there
        return Mondrel::compareValues(left.data(role), right.data(role)) < 0;
    }
};
}

TaskWorkPackageView::TaskWorkPackageView(Part *part, QWidget *parent)
    : AbstractView(part, parent)
    , m_sorted(new SortedPackages(this))
    , m_tree(new Mondrel::DoubleTreeViewBase(this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_tree);
    m_sorted->setSourceModel(itemModel());
    m_tree->setModel(m_sorted);
    m_tree->setSelectionMode(QAbstractItemView::SingleSelection);
    m_tree->setStretchLastSection(false);
    // Delegates come from the item model, which defines createDelegate(); the proxy rearranges
    // rows, not columns, so the column numbers fit.
    m_tree->createItemDelegates(itemModel());
    showColumns();
    setFocusProxy(m_tree->masterView());

    setupGui();
    loadContext();
    connect(m_tree, &Mondrel::DoubleTreeViewBase::contextMenuRequested, this,
            [this](const QModelIndex &index, const QPoint &position) { showMenu(m_sorted->mapToSource(index), position); });
    connect(m_tree, &Mondrel::DoubleTreeViewBase::headerContextMenuRequested, this, [this](const QPoint &position) { showMenu(QModelIndex(), position); });
    connect(m_tree, &Mondrel::DoubleTreeViewBase::selectionChanged, this, &AbstractView::selectionChanged);
    connect(m_tree, &Mondrel::DoubleTreeViewBase::columnsDragged, this, &AbstractView::saveContext);
    // Queued, so that both halves have taken in the new row before columns are fitted and a row is
    // chosen. Row 0 is the first in sorted order.
    connect(m_sorted, &QAbstractItemModel::rowsInserted, this, [this] {
        m_tree->masterView()->fitColumns();
        m_tree->slaveView()->fitColumns();
        if (!m_tree->selectionModel()->hasSelection()) // who opens a package wants to do something with it
            m_tree->masterView()->setCurrentIndex(m_sorted->index(0, 0)); }, Qt::QueuedConnection);
}

void TaskWorkPackageView::showColumns()
{
    m_tree->masterView()->setDefaultColumns({Model::NodeName, Model::NodeType});
    m_tree->slaveView()->setDefaultColumns({Model::NodeCompleted, Model::NodeActualEffort, Model::NodeRemainingEffort, Model::NodePlannedEffort,
                                            Model::NodeStartTime, Model::NodeActualStart, Model::NodeEndTime, Model::NodeActualFinish,
                                            Model::ProjectName, Model::ProjectManager});
    const QList<Mondrel::TreeViewBase *> trees{m_tree->masterView(), m_tree->slaveView()};
    for (Mondrel::TreeViewBase *tree : trees) {
        tree->header()->setSortIndicatorShown(true);
        tree->header()->setSectionsClickable(true);
        QHeaderView *other = (tree == trees.first() ? trees.last() : trees.first())->header();
        connect(tree->header(), &QHeaderView::sortIndicatorChanged, m_sorted, [this, other](int column, Qt::SortOrder order) {
            m_sorted->sort(column, order);
            // Without the blocker, setting -1 in the other header would emit sortIndicatorChanged
            // from there, and the proxy would be sorted by column -1, which undoes the sorting
            // just made.
            const QSignalBlocker blocker(other);
            other->setSortIndicator(-1, order);
            other->viewport()->update();
        });
    }
    // Set after the connections are made, since its signal does the first sort.
    m_tree->masterView()->header()->setSortIndicator(Model::NodeType, Qt::AscendingOrder);
}

void TaskWorkPackageView::setupGui()
{
    connect(m_tree->actionSplitView(), &QAction::triggered, this, &AbstractView::saveContext);
    addContextAction(m_tree->actionSplitView());
    auto *configure = new QAction(QIcon::fromTheme(QStringLiteral("configure")), i18n("Configure View..."), this);
    connect(configure, &QAction::triggered, this, [this] {
        const QPointer<QDialog> dialog = new Mondrel::SplitItemViewSettupDialog(nullptr, m_tree, this);
        dialog->exec();
        delete dialog;
        saveContext();
    });
    addContextAction(configure);
}

void TaskWorkPackageView::updateReadWrite(bool readWrite)
{
    itemModel()->setReadWrite(readWrite);
    m_tree->setReadWrite(readWrite);
}

QModelIndex TaskWorkPackageView::currentIndex() const
{
    return m_sorted->mapToSource(m_tree->selectionModel()->currentIndex());
}

Mondrel::Node *TaskWorkPackageView::currentNode() const
{
    return itemModel()->nodeForIndex(currentIndex());
}

Mondrel::Document *TaskWorkPackageView::currentDocument() const
{
    return itemModel()->documentForIndex(currentIndex());
}

QList<Mondrel::Node *> TaskWorkPackageView::selectedNodes() const
{
    QList<Mondrel::Node *> nodes;
    const QModelIndexList indexes = m_tree->selectionModel()->selectedIndexes();
    for (const QModelIndex &index : indexes) {
        Mondrel::Node *node = itemModel()->nodeForIndex(m_sorted->mapToSource(index));
        // selectedIndexes() has one entry per cell, so a row with twelve selected cells would
        // otherwise give its node twelve times. Documents give null.
        if (node && !nodes.contains(node))
            nodes.append(node);
    }
    return nodes;
}

bool TaskWorkPackageView::loadContext()
{
    const VyXmlElement settings = parseContext(TarvoWorkSettings::taskWorkPackageView(), contextType());
    // False if nothing usable was stored, or if the tree reports that it could not restore it.
    return !settings.isNull() && m_tree->loadContext(itemModel()->columnMap(), settings);
}

void TaskWorkPackageView::saveContext()
{
    TarvoWorkSettings::setTaskWorkPackageView(
        contextText(contextType(), [this](QDomElement &settings) { m_tree->saveContext(itemModel()->columnMap(), settings); }));
    TarvoWorkSettings::self()->save();
}
}
