// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "GanttItemDelegate.h"

#include <KGanttView>
#include <QPersistentModelIndex>
#include <QTimer>

#include <memory>

class QDomElement;
class VyXmlElement;

namespace Mondrel
{
class DateTimeGrid;
class GanttRowsModel;
class GanttTreeView;

/**
 * A tree with bars over time beside it.
 *
 * The tree shows the whole model; the bars are made for what is on screen.
 * Rows answer Role::ItemType, StartTime and EndTime in column 0.
 */
class MONDRELUI_EXPORT GanttViewBase : public KGantt::View
{
    Q_OBJECT
public:
    /// The delegate passes into the hands of the view.
    explicit GanttViewBase(QWidget *parent = nullptr, GanttItemDelegate *delegate = new GanttItemDelegate);
    ~GanttViewBase() override;

    GanttTreeView *treeView() const { return m_tree; }
    DateTimeGrid *timeGrid() const { return m_grid; }
    GanttItemDelegate *ganttDelegate() const { return m_delegate; }

    void fitTree(); ///< Gives the tree's columns the room they need.
    void setSwitch(const GanttItemDelegate::Switch &which, bool on);
    void setTreeModel(QAbstractItemModel *model);
    void refresh() { m_update.start(); } ///< Draws the bars anew when the event loop runs again.
    void beginAt(const QDateTime &start); ///< With a day before it.
    void fitTime(const QDateTime &start, const QDateTime &end); ///< Shows all that lies between, if days stay wide enough.

    virtual bool loadContext(const VyXmlElement &settings);
    virtual void saveContext(QDomElement &settings) const;

    struct Link {
        QModelIndex from, to; ///< Rows of the tree's model.
        int type; ///< Of Relation.
        bool critical = false;
    };
    virtual QVector<Link> links(const QModelIndex &row) const; ///< Of a row with others.

Q_SIGNALS:
    void timeScaleChanged(); ///< By the user.

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    class RowController;
    void updateRows();
    void showSelection();
    void showCurrentBar();
    QModelIndex rowAt(const QPoint &position) const; ///< Of the tree, by a place in the chart's window.
    void joinScrollBars();
    void setTreeWidth(int width);

    GanttTreeView *m_tree;
    DateTimeGrid *m_grid;
    GanttItemDelegate *m_delegate;
    std::unique_ptr<GanttRowsModel> m_rows;
    std::unique_ptr<RowController> m_controller;
    QTimer m_update;
};
}
