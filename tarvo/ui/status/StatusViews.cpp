// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StatusViews.h"

#include "MainSchedule.h"
#include "NodePopup.h"
#include "Project.h"
#include "ScheduleManager.h"
#include "StatusChart.h"
#include "TreePrintingDialog.h"
#include "TreeViewBase.h"
#include "WeeklyStatusModel.h"

#include <QHeaderView>
#include <QPainter>
#include <QPicture>
#include <QPrinter>
#include <QSplitter>
#include <QVBoxLayout>

namespace Mondrel
{
namespace
{
/// The chart has the first page, its numbers follow.
class StatusPrinting : public TreePrintingDialog
{
public:
    // Shows the earned value of a node week by week, as a chart above a table, and prints both.
    // Chart and table read one WeeklyStatusModel, which updateStatus() refills from shownNode().
    // The first view shows the whole project, the second overrides shownNode() with the node
    // picked in its tree. updateModels() moves the watch to the current project, whose changes
    // reach updateStatus() through a timer.
    StatusPrinting(ViewBase *view, StatusChart &chart, const TreeViewBase &table)
        : TreePrintingDialog(view, {&table})
        , m_chart(chart)
    {
    }

    // With 3 pages of table this gives 4, and printPage() hands pages 2 to 4 to the base as 1 to
    // 3.
    int lastPage() const override { return TreePrintingDialog::lastPage() + 1; }

protected:
    void printPage(int page, QPainter &painter) override
    {
        if (page > 1)
            return TreePrintingDialog::printPage(page - 1, painter);
        // Printer dots in 1/96 inch: at 600 dpi it is 6.25, so a paper 4500 dots wide gives a room
        // of 720.
        const double pixel = printer().resolution() / 96.0;
        const QSizeF room = paper().size() / pixel;
        QPicture picture; // painted directly, its letters would be measured for the screen
        QPainter chart(&picture);
        m_chart.print(chart, QRectF(0, 0, room.width(), qMin(room.height(), room.width() * 0.6)).toRect());
        // The recording has to be finished before it can be played.
        chart.end();
        painter.drawPicture(0, 0, picture); // as large on paper
    }

private:
    StatusChart &m_chart;
};
}

// The chart takes the model when it is made, so m_status must stay declared before m_chart.
ProjectStatusView::ProjectStatusView(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
    , m_status(new WeeklyStatusModel(this))
    , m_chart(new StatusChart(m_status))
    , m_table(new TreeViewBase)
    , m_content(new QSplitter(Qt::Vertical))
{
    m_table->setModel(m_status);
    m_table->setRootIsDecorated(false);
    m_table->header()->setStretchLastSection(false);
    m_table->setFrameShape(QFrame::NoFrame);
    m_content->addWidget(m_chart);
    m_content->addWidget(m_table);
    m_content->setSizes({600, 400});
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_content);
    // Fires once control is back in the event loop, so a burst of changes costs one refill.
    m_update.setSingleShot(true);
    m_update.setInterval(0);
    connect(&m_update, &QTimer::timeout, this, &ProjectStatusView::updateStatus);
}

const Node *ProjectStatusView::shownNode() const
{
    return project();
}

void ProjectStatusView::updateModels()
{
    if (m_watched != project()) {
        // Only the link to the timer is cut, other connections of the project stay.
        if (m_watched)
            disconnect(m_watched, nullptr, &m_update, nullptr);
        m_watched = project();
        if (m_watched)
            connect(m_watched, &Project::projectChanged, &m_update, QOverload<>::of(&QTimer::start));
    }
    updateStatus();
}

void ProjectStatusView::updateStatus()
{
    m_status->show(project() ? shownNode() : nullptr, shownSchedule(scheduleManager()));
    m_table->resizeColumnToContents(WeeklyStatusModel::Week);
}

VyPrintJob *ProjectStatusView::createPrintJob()
{
    return new StatusPrinting(this, *m_chart, *m_table);
}

PerformanceStatusView::PerformanceStatusView(VyPart *part, VyDocument *document, QWidget *parent)
    : ProjectStatusView(part, document, parent)
    , m_tree(new TreeViewBase)
{
    m_nodes.setShowProject(true);
    m_tree->setModel(&m_nodes);
    m_tree->setSelectionMode(QAbstractItemView::SingleSelection);
    m_tree->setDefaultColumns({NodeModel::NodeName});
    auto *splitter = new QSplitter(this);
    splitter->addWidget(m_tree);
    // Adding it here takes the base's splitter out of the base's layout, which then gets the outer
    // one instead.
    splitter->addWidget(status());
    splitter->setSizes({300, 700});
    layout()->addWidget(splitter);
    setTabOrder(m_tree, table()); // from left to right
    connect(m_tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, &PerformanceStatusView::updateStatus);
    connect(m_tree, &TreeViewBase::contextMenuRequested, this, [this](const QModelIndex &index, const QPoint &position) {
        if (index.isValid())
            Q_EMIT requestPopupMenu(popupMenuForNode(m_nodes.node(index)), position);
    });
}

QList<Node *> PerformanceStatusView::selectedNodes() const
{
    return m_nodes.nodes(m_tree->selectedRows());
}

void PerformanceStatusView::updateModels()
{
    // A refresh with the same project must not fold the tree or lose the selection.
    if (m_nodes.project() != project()) {
        m_nodes.setProject(project());
        m_tree->expandToDepth(1);
        m_tree->setCurrentIndex(m_nodes.index(project()));
    }
    ProjectStatusView::updateModels();
}
}
