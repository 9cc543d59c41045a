// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeItemModel.h"
#include "ViewBase.h"

#include <QTimer>

class QSplitter;

namespace Mondrel
{
class StatusChart;
class TreeViewBase;
class WeeklyStatusModel;

/// How the project keeps to its plan and its budget, week by week.
class MONDRELUI_EXPORT ProjectStatusView : public ViewBase
{
    Q_OBJECT
public:
    ProjectStatusView(VyPart *part, VyDocument *document, QWidget *parent);

    VyPrintJob *createPrintJob() override;

protected:
    void updateModels() override;
    virtual const Node *shownNode() const; ///< Whose status it is; null for none.
    void updateStatus();
    QSplitter *status() const { return m_content; }
    TreeViewBase *table() const { return m_table; }

private:
    WeeklyStatusModel *m_status;
    StatusChart *m_chart;
    TreeViewBase *m_table;
    QSplitter *m_content; ///< the chart above the table
    QPointer<Project> m_watched;
    QTimer m_update;
};

/// The same for the task selected at the left.
class MONDRELUI_EXPORT PerformanceStatusView : public ProjectStatusView
{
    Q_OBJECT
public:
    PerformanceStatusView(VyPart *part, VyDocument *document, QWidget *parent);

    QList<Node *> selectedNodes() const override;

protected:
    void updateModels() override;
    const Node *shownNode() const override { return currentNode(); }

private:
    NodeItemModel m_nodes;
    TreeViewBase *m_tree;
};
}
