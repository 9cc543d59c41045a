// SPDX-License-Identifier: LGPL-2.0-or-later
#include "GanttViewBase.h"

#include "DateTimeGrid.h"
#include "GanttRowsModel.h"
#include "GanttTreeView.h"
#include "ItemModelBase.h"

#include <KGanttAbstractRowController>
#include <KGanttConstraintModel>
#include <KGanttGraphicsView>
#include <KGanttProxyModel>
#include <QAbstractProxyModel>
#include <QContextMenuEvent>
#include <QDomElement>
#include <QHeaderView>
#include <QScrollBar>
#include <QSplitter>
#include <QWheelEvent>
#include <VyXmlElement.h>

namespace Mondrel
{
namespace
{
// Keeps a tree and a KGantt chart level with each other, with bars only for the rows the tree has
// on screen. Changes in the tree, its model or the grid just start a timer of no delay; updateRows
// then collects the rows into a flat list, hands it to the chart through KGantt's proxy and adds
// the arrows. The row controller answers KGantt's questions about heights from the tree, so both
// sides use the same places. Selection goes from the tree to the chart, while clicks in the chart
// arrive at the tree through the event filter.
constexpr int narrowestTree = 320, widestTree = 480;
// Shared out between tree and chart: a tree of 320 leaves 820 for the chart. QSplitter scales such
// sizes to the room it really has.
constexpr int usualWidth = 1140;
}

/// Rows of the chart stand where the tree has them.
class GanttViewBase::RowController : public KGantt::AbstractRowController
{
public:
    // Keeps references only, so the tree, the rows and the proxy must exist as long as it is
    // asked. In the view, m_rows and m_tree must stay declared before m_controller, whose
    // initializer dereferences them.
    RowController(const GanttTreeView &tree, const GanttRowsModel &rows, const QAbstractItemModel &charted)
        : m_tree(tree)
        , m_rows(rows)
        , m_charted(charted)
    {
    }

    // The viewport begins below frame and header; with a frame of 1 and a header of 30 it stands
    // at 31, and 30 is returned.
    int headerHeight() const override { return m_tree.viewport()->y() - m_tree.frameWidth(); }
    int maximumItemHeight() const override { return m_tree.rowHeight() * 3 / 5; }
    int totalHeight() const override { return m_tree.contentHeight(); }
    bool isRowVisible(const QModelIndex &) const override { return true; }
    bool isRowExpanded(const QModelIndex &) const override { return false; }
    KGantt::Span rowGeometry(const QModelIndex &index) const override
    {
        // The row number leads through the flat list to the tree's row. value() gives an invalid
        // index for a number beyond the list, where at() would assert.
        return KGantt::Span(m_tree.rowTop(m_rows.rows().value(index.row())), m_tree.rowHeight());
    }
    QModelIndex indexAt(int height) const override
    {
        // Searched one by one because the list isn't sorted by height: rows that only an arrow
        // needs are appended at its end. A row at 40 with height 20 takes 40 to 59; 60 is the next
        // one's.
        for (int row = 0; row < m_rows.rowCount(); ++row) {
            const int top = m_tree.rowTop(m_rows.rows().at(row));
            if (height >= top && height < top + m_tree.rowHeight())
                return m_charted.index(row, 0);
        }
        return QModelIndex();
    }
    // Neighbours in the flat list, which need not be neighbours in the tree.
    QModelIndex indexAbove(const QModelIndex &index) const override { return index.sibling(index.row() - 1, 0); }
    QModelIndex indexBelow(const QModelIndex &index) const override { return index.sibling(index.row() + 1, 0); }

private:
    const GanttTreeView &m_tree;
    const GanttRowsModel &m_rows;
    const QAbstractItemModel &m_charted; ///< The same rows, as KGantt speaks of them.
};

GanttViewBase::GanttViewBase(QWidget *parent, GanttItemDelegate *delegate)
    : KGantt::View(parent)
    , m_tree(new GanttTreeView)
    , m_grid(new DateTimeGrid)
    , m_delegate(delegate)
    , m_rows(std::make_unique<GanttRowsModel>())
    , m_controller(std::make_unique<RowController>(*m_tree, *m_rows, *ganttProxyModel()))
{
    m_delegate->setParent(this);
    setLeftView(m_tree);
    // Has to come after setLeftView, which makes the connections that are cut here.
    disconnect(m_tree, nullptr, this, nullptr); // it would look for the tree's branches in the flat list
    setRowController(m_controller.get());
    setGrid(m_grid);
    m_grid->setLetters(palette().color(QPalette::Text));
    setItemDelegate(m_delegate);
    KGantt::GraphicsView *chart = graphicsView();
    chart->setReadOnly(true);
    chart->setConstraintModel(new KGantt::ConstraintModel(this));
    auto *proxy = static_cast<KGantt::ProxyModel *>(ganttProxyModel());
    for (int role = KGantt::StartTimeRole; role <= KGantt::TextPositionRole; ++role) {
        proxy->setColumn(role, 0); // by itself it looks for each in a column of its own
        // Each role is asked for under its own number, so a row's answer for StartTimeRole is what
        // the chart takes as the start.
        proxy->setRole(role, role);
    }
    proxy->setSourceModel(m_rows.get());
    chart->setModel(ganttProxyModel());
    chart->viewport()->installEventFilter(this);
    setTreeWidth(narrowestTree);
    splitter()->setStretchFactor(splitter()->indexOf(m_tree), 0);
    splitter()->setStretchFactor(splitter()->indexOf(chart), 1);
    joinScrollBars();

    // Many signals in a row restart the same timer, so a burst of changes costs one updateRows,
    // run from the event loop.
    m_update.setSingleShot(true);
    m_update.setInterval(0);
    connect(&m_update, &QTimer::timeout, this, &GanttViewBase::updateRows);
    connect(m_tree, &QTreeView::expanded, &m_update, QOverload<>::of(&QTimer::start));
    connect(m_tree, &QTreeView::collapsed, &m_update, QOverload<>::of(&QTimer::start));
    connect(m_grid, &KGantt::AbstractGrid::gridChanged, &m_update, QOverload<>::of(&QTimer::start)); // KGantt moves the bars to places of its own
}

// Defined here because the header only declares GanttRowsModel and RowController, and unique_ptr
// needs the whole types to delete them.
GanttViewBase::~GanttViewBase() = default;

void GanttViewBase::joinScrollBars()
{
    QScrollBar *const left = m_tree->verticalScrollBar();
    QScrollBar *const right = graphicsView()->verticalScrollBar();
    m_tree->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_tree->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOn); // as the chart has one
    graphicsView()->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    // The two bars set each other without end only because setValue emits nothing when the value
    // stays the same.
    connect(left, &QScrollBar::valueChanged, right, &QScrollBar::setValue);
    connect(right, &QScrollBar::valueChanged, left, &QScrollBar::setValue);
    // Scrolling changes which rows are on screen, and so which bars must exist. A new range can do
    // so too, without any change of the value.
    connect(left, &QScrollBar::valueChanged, &m_update, QOverload<>::of(&QTimer::start));
    connect(left, &QScrollBar::rangeChanged, &m_update, QOverload<>::of(&QTimer::start));
}

void GanttViewBase::setTreeModel(QAbstractItemModel *model)
{
    m_tree->setModel(model);
    const auto later = QOverload<>::of(&QTimer::start);
    connect(model, &QAbstractItemModel::dataChanged, &m_update, later);
    connect(model, &QAbstractItemModel::rowsInserted, &m_update, later);
    connect(model, &QAbstractItemModel::rowsRemoved, &m_update, later);
    connect(model, &QAbstractItemModel::rowsMoved, &m_update, later);
    connect(model, &QAbstractItemModel::layoutChanged, &m_update, later);
    connect(model, &QAbstractItemModel::modelReset, &m_update, later);
    // The tree gets a new selection model with setModel, so these connections must follow it. They
    // are queued to run from the event loop, when whatever changed the selection has finished.
    connect(m_tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, &GanttViewBase::showSelection, Qt::QueuedConnection);
    connect(m_tree->selectionModel(), &QItemSelectionModel::currentRowChanged, this, &GanttViewBase::showCurrentBar, Qt::QueuedConnection);
    m_update.start();
}

/// The bars of the tree's selected rows stand out.
void GanttViewBase::showSelection()
{
    // Selected rows that are not in the flat list have no bar and are passed over. For this reason
    // updateRows calls this again whenever it has made a new list.
    QItemSelection selection;
    for (int row = 0; row < m_rows->rowCount(); ++row) {
        const QModelIndex charted = ganttProxyModel()->mapFromSource(m_rows->index(row));
        if (m_tree->selectionModel()->isSelected(m_rows->rows().at(row)))
            selection.select(charted, charted);
    }
    graphicsView()->selectionModel()->select(selection, QItemSelectionModel::ClearAndSelect);
}

/// Brings the start of a bar into view that is too early or too late to be seen.
void GanttViewBase::showCurrentBar()
{
    // A waiting update means that the bars are out of date. It is done at once, and the timer
    // stopped so that it isn't done twice.
    if (m_update.isActive()) { // the chart is as wide as the bars it has
        m_update.stop();
        updateRows();
    }
    const QModelIndex row = m_tree->currentIndex().siblingAtColumn(0);
    const QDateTime start = row.data(Role::StartTime).toDateTime(), end = row.data(Role::EndTime).toDateTime();
    // Also the way out when there is no current row, as an invalid index gives no date.
    if (!start.isValid())
        return;
    constexpr int margin = 40;
    const QRectF seen = graphicsView()->mapToScene(graphicsView()->viewport()->rect()).boundingRect();
    const double left = m_grid->mapFromDateTime(start), right = m_grid->mapFromDateTime(end.isValid() ? end : start);
    QScrollBar *const bar = graphicsView()->horizontalScrollBar();
    // With 1000 to 1800 in view and a bar from 300 to 400, the value changes by 300 - 1000 - 40 =
    // -740, which puts the start 40 from the left edge. A bar that is partly in view moves
    // nothing.
    if (right < seen.left() || left > seen.right())
        bar->setValue(bar->value() + int(left - seen.left()) - margin);
}

void GanttViewBase::fitTree()
{
    m_tree->fitColumns();
    // Columns of 250 in all still get 320, 400 stay 400, and 600 are cut to 480.
    setTreeWidth(qBound(narrowestTree, m_tree->header()->length(), widestTree));
}

void GanttViewBase::setTreeWidth(int width)
{
    QList<int> sizes;
    for (int i = 0; i < splitter()->count(); ++i) // KGantt's own tree is still there, too
        sizes << (splitter()->widget(i) == m_tree ? width : (splitter()->widget(i) == graphicsView() ? usualWidth - width : 0));
    splitter()->setSizes(sizes);
}

void GanttViewBase::setSwitch(const GanttItemDelegate::Switch &which, bool on)
{
    // The switch holds a pointer to a member of the delegate. The rows are made anew because
    // arrows and their colour depend on such switches.
    m_delegate->*which.isOn = on;
    m_update.start();
}

QVector<GanttViewBase::Link> GanttViewBase::links(const QModelIndex &) const
{
    // No arrows unless a derived view overrides this; updateRows asks it for each row on screen
    // while relations are shown.
    return {};
}

void GanttViewBase::updateRows()
{
    QVector<QPersistentModelIndex> rows;
    QHash<QPersistentModelIndex, int> places;
    // Gives a row its number in the new list and appends it if it is not there yet. After A and B,
    // C gets 2, and gets 2 again when asked for later.
    const auto place = [&](const QModelIndex &row) {
        const auto there = places.constFind(row);
        if (there != places.constEnd())
            return *there;
        places.insert(row, rows.count());
        rows.append(row);
        return rows.count() - 1;
    };
    const QModelIndexList onScreen = m_tree->rowsOnScreen();
    for (const QModelIndex &row : onScreen)
        place(row);

    struct Arrow {
        int from, to, type;
        bool critical;
        // Only the ends count: a link reported by both of its rows is drawn once, and of two links
        // between the same rows the first one found stays.
        bool operator==(const Arrow &other) const { return from == other.from && to == other.to; }
    };
    QVector<Arrow> arrows;
    if (m_delegate->showRelations) {
        for (const QModelIndex &row : onScreen) {
            const auto all = links(row);
            for (const Link &link : all) {
                if (m_tree->rowTop(link.from) < 0 || m_tree->rowTop(link.to) < 0)
                    continue; // in a closed branch
                // place() may append a row that is off the screen, since an arrow needs a bar at
                // both ends.
                const Arrow arrow{place(link.from), place(link.to), link.type, link.critical && m_delegate->showCriticalPath};
                if (!arrows.contains(arrow))
                    arrows.append(arrow);
            }
        }
    }

    KGantt::ConstraintModel *const constraints = graphicsView()->constraintModel();
    // The order matters: constraints hold indexes of the chart's rows, so the old ones go before
    // the list is replaced, and new ones are made from the new list.
    constraints->clear();
    m_rows->setRows(rows);
    const auto charted = [this](int row) { return ganttProxyModel()->mapFromSource(m_rows->index(row)); };
    for (const Arrow &arrow : qAsConst(arrows)) {
        // The type is cast as it is, so the numbers links() gives must be those of KGantt's
        // RelationType.
        KGantt::Constraint constraint(charted(arrow.from), charted(arrow.to), KGantt::Constraint::TypeSoft, KGantt::Constraint::RelationType(arrow.type));
        if (arrow.critical)
            constraint.setData(KGantt::Constraint::ValidConstraintPen, QPen(Qt::red, 2));
        constraints->addConstraint(constraint);
    }
    showSelection();
    graphicsView()->updateSceneRect();
    // Comes after the scene has its new size, which may have changed the range of the chart's bar;
    // the tree's position counts.
    graphicsView()->verticalScrollBar()->setValue(m_tree->verticalScrollBar()->value());
}

// Time

void GanttViewBase::beginAt(const QDateTime &start)
{
    // A start on 10 May at 14:00 gives 9 May at 0:00. An invalid start is only refused in the next
    // line.
    const QDateTime begin = start.date().addDays(-1).startOfDay();
    if (start.isValid() && begin != m_grid->startDateTime())
        m_grid->setStartDateTime(begin);
}

void GanttViewBase::fitTime(const QDateTime &start, const QDateTime &end)
{
    if (!start.isValid() || !end.isValid())
        return;
    // From 1 to 11 May there are 10 + 3 = 13 days: one before, the last day itself and one to
    // spare. A viewport of 680 then gives (680 - 160) / 13 = 40 for a day.
    const double days = start.daysTo(end) + 3;
    beginAt(start);
    m_grid->setDayWidth(qBound(8.0, (graphicsView()->viewport()->width() - 160) / days, 60.0)); // room for the last one's name
}

QModelIndex GanttViewBase::rowAt(const QPoint &position) const
{
    // Scene heights and the tree's row tops are the same measure here, so the position is only
    // mapped to the scene.
    const QModelIndex row = m_controller->indexAt(int(graphicsView()->mapToScene(position).y()));
    return row.isValid() ? QModelIndex(m_rows->rows().value(row.row())) : QModelIndex();
}

bool GanttViewBase::eventFilter(QObject *object, QEvent *event)
{
    if (event->type() == QEvent::MouseButtonPress) { // items that can't be moved don't tell of clicks
        const auto *click = static_cast<QMouseEvent *>(event);
        const QModelIndex row = rowAt(click->pos());
        // Making a row current would replace the selection. A right click on a selected row leaves
        // it alone, so that the menu can be for all selected rows.
        const bool opensMenuOfAll = click->button() == Qt::RightButton && m_tree->selectionModel()->isSelected(row);
        if (row.isValid() && !opensMenuOfAll)
            m_tree->setCurrentIndex(row);
    }
    if (event->type() == QEvent::ContextMenu) {
        const auto *menu = static_cast<QContextMenuEvent *>(event);
        const bool byKey = menu->reason() == QContextMenuEvent::Keyboard;
        // The tree's signal is used for the chart as well, so one receiver serves both. A menu
        // opened by key belongs to the current row, wherever the mouse is.
        Q_EMIT m_tree->contextMenuRequested(byKey ? m_tree->currentIndex() : rowAt(menu->pos()), menu->globalPos());
        return true;
    }
    const auto *wheel = event->type() == QEvent::Wheel ? static_cast<QWheelEvent *>(event) : nullptr;
    if (!wheel || !(wheel->modifiers() & Qt::ControlModifier))
        return KGantt::View::eventFilter(object, event);
    // The factors undo each other: 1.25 * 0.8 = 1.
    m_grid->zoom(wheel->angleDelta().y() > 0 ? 1.25 : 0.8);
    Q_EMIT timeScaleChanged();
    return true;
}

bool GanttViewBase::loadContext(const VyXmlElement &settings)
{
    for (const GanttItemDelegate::Switch &each : GanttItemDelegate::switches()) {
        // A missing attribute leaves the switch as it is; any value but 1 turns it off.
        if (settings.hasAttribute(each.name))
            m_delegate->*each.isOn = settings.attribute(each.name) == QLatin1String("1");
    }
    const double width = settings.attribute("day-width").toDouble();
    // False speaks of the width alone: the switches read above stay set. Text that is no number
    // reads as 0.
    if (width < DateTimeGrid::narrowest || width > DateTimeGrid::widest)
        return false;
    m_grid->setDayWidth(width);
    return true;
}

void GanttViewBase::saveContext(QDomElement &settings) const
{
    settings.setAttribute(QStringLiteral("day-width"), m_grid->dayWidth());
    // Written as 1 or 0, which is what loadContext compares with.
    for (const GanttItemDelegate::Switch &each : GanttItemDelegate::switches())
        settings.setAttribute(QLatin1String(each.name), int(m_delegate->*each.isOn));
}
}
