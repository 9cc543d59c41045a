// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ChartPage.h"
#include "MilestoneItemModel.h"

namespace Mondrel
{
/// Tasks as bars over time, with what they wait for. The tree at the left can be edited.
class MONDRELUI_EXPORT GanttView : public ChartPage
{
    Q_OBJECT
public:
    GanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite = true);

    QList<Node *> selectedNodes() const override;

protected:
    QString popupMenuFor(const QModelIndex &index) const override;

private:
    NodeItemModel m_nodes;
};

/// Milestones alone, one below the other.
class MONDRELUI_EXPORT MilestoneGanttView : public ChartPage
{
    Q_OBJECT
public:
    MilestoneGanttView(VyPart *part, VyDocument *document, QWidget *parent, bool readWrite = true);

    QList<Node *> selectedNodes() const override;

protected:
    QString popupMenuFor(const QModelIndex &index) const override;

private:
    MilestoneItemModel m_milestones;
};
}
