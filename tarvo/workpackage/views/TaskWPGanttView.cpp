// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskWPGanttView.h"

#include "DateTimeGrid.h"
#include "GanttTreeView.h"
#include "GanttViewBase.h"
#include "ItemViewSettupDialog.h"
#include "Node.h"
#include "StateDelegate.h"
#include "TarvoWorkSettings.h"
#include "TaskWorkPackageModel.h"

#include <KLocalizedString>
#include <QAction>
#include <QDomElement>
#include <QHeaderView>
#include <QPointer>
#include <QVBoxLayout>
#include <VyXmlElement.h>

using Model = MondrelWork::TaskWorkPackageModel;

namespace MondrelWork
{
namespace
{
// Shows the tasks of work packages in a Gantt chart beside a tree, both fed by the item model of
// the base view. Changes in that model move the start of the time grid, and new rows also refit
// the tree and may set a current row. User changes to columns or time scale go through
// saveContext() into the settings as XML, from which loadContext() restores them. The tree's
// indexes are passed to the item model unmapped, so the chart must show that very model.
QString contextType()
{
    return QStringLiteral("TaskWPGanttView");
}
}

TaskWPGanttView::TaskWPGanttView(Part *part, QWidget *parent)
    : AbstractView(part, parent)
    , m_chart(new Mondrel::GanttViewBase(this, new StateDelegate))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_chart);
    m_chart->setTreeModel(itemModel());
    Mondrel::GanttTreeView *tree = m_chart->treeView();
    tree->setDefaultColumns({Model::NodeName, Model::NodeDescription});
    tree->header()->setStretchLastSection(true);
    m_chart->timeGrid()->setDayWidth(30);
    setFocusProxy(tree);
    // Rows that the model already holds emit no rowsInserted, so the grid is placed once by hand.
    updateDateTimeGrid();
    setupGui();

    connect(itemModel(), &QAbstractItemModel::rowsInserted, this, &TaskWPGanttView::updateDateTimeGrid);
    // Queued, so that it runs from the event loop, after the direct receivers of rowsInserted have
    // dealt with the new row. An existing selection is kept.
    connect(itemModel(), &QAbstractItemModel::rowsInserted, this, [this, tree] {
        m_chart->fitTree();
        if (!tree->selectionModel()->hasSelection()) // as in the list
            tree->setCurrentIndex(tree->model()->index(0, 0)); }, Qt::QueuedConnection);
    connect(itemModel(), &QAbstractItemModel::rowsRemoved, this, &TaskWPGanttView::updateDateTimeGrid);
    connect(itemModel(), &QAbstractItemModel::dataChanged, this, &TaskWPGanttView::updateDateTimeGrid);
    connect(tree, &Mondrel::TreeViewBase::contextMenuRequested, this, &TaskWPGanttView::showMenu);
    // A header has no item, so the menu gets an invalid index.
    connect(tree, &Mondrel::TreeViewBase::headerContextMenuRequested, this, [this](const QPoint &position) { showMenu(QModelIndex(), position); });
    connect(tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, &AbstractView::selectionChanged);
    connect(tree, &Mondrel::TreeViewBase::columnsDragged, this, &AbstractView::saveContext);
    connect(m_chart, &Mondrel::GanttViewBase::timeScaleChanged, this, &AbstractView::saveContext);
}

void TaskWPGanttView::setupGui()
{
    auto *configure = new QAction(QIcon::fromTheme(QStringLiteral("configure")), i18n("Configure View..."), this);
    connect(configure, &QAction::triggered, this, [this] {
        const QPointer<QDialog> dialog = new Mondrel::ItemViewSettupDialog(nullptr, m_chart->treeView(), true, this);
        dialog->exec();
        delete dialog;
        saveContext();
    });
    addContextAction(configure);
}

void TaskWPGanttView::updateDateTimeGrid()
{
    // Recomputed over the top-level rows, which are tasks; invalid starts are passed over. Starts
    // of 9 March 14:00, none, and 7 March 08:00 give the beginning of 7 March. Without a valid
    // start, today is taken.
    QDateTime first;
    for (int row = 0; row < itemModel()->rowCount(); ++row) {
        const QDateTime start = itemModel()->nodeForIndex(itemModel()->index(row, 0))->startTime();
        if (start.isValid() && (!first.isValid() || start < first))
            first = start;
    }
    const QDateTime start = (first.isValid() ? first.date() : QDate::currentDate()).startOfDay();
    // dataChanged comes for other columns too, so the grid is touched only when the day differs.
    if (m_chart->timeGrid()->startDateTime() != start)
        m_chart->timeGrid()->setStartDateTime(start);
}

Mondrel::Node *TaskWPGanttView::currentNode() const
{
    return itemModel()->nodeForIndex(m_chart->treeView()->currentIndex());
}

Mondrel::Document *TaskWPGanttView::currentDocument() const
{
    return itemModel()->documentForIndex(m_chart->treeView()->currentIndex());
}

QList<Mondrel::Node *> TaskWPGanttView::selectedNodes() const
{
    QList<Mondrel::Node *> nodes;
    const QModelIndexList rows = m_chart->treeView()->selectedRows();
    for (const QModelIndex &row : rows) {
        // Document rows give null here and are left out.
        if (Mondrel::Node *node = itemModel()->nodeForIndex(row))
            nodes.append(node);
    }
    return nodes;
}

bool TaskWPGanttView::loadContext()
{
    const VyXmlElement settings = parseContext(TarvoWorkSettings::taskWPGanttView(), contextType());
    // Nothing usable was stored: the columns set in the constructor stay.
    if (settings.isNull())
        return false;
    m_chart->treeView()->loadContext(itemModel()->columnMap(), settings.firstChildElement(QStringLiteral("itemview")));
    m_chart->loadContext(settings.firstChildElement(QStringLiteral("ganttview")));
    return true;
}

void TaskWPGanttView::saveContext()
{
    // The element names must match those in loadContext(), or that part of the layout is not found
    // again.
    TarvoWorkSettings::setTaskWPGanttView(contextText(contextType(), [this](QDomElement &settings) {
        QDomElement tree = settings.ownerDocument().createElement(QStringLiteral("itemview"));
        settings.appendChild(tree);
        m_chart->treeView()->saveContext(itemModel()->columnMap(), tree);
        QDomElement chart = settings.ownerDocument().createElement(QStringLiteral("ganttview"));
        settings.appendChild(chart);
        m_chart->saveContext(chart);
    }));
    TarvoWorkSettings::self()->save();
}
}
