// SPDX-License-Identifier: LGPL-2.0-or-later
#include "StateDelegate.h"

#include "Node.h"
#include "TaskWorkPackageModel.h"

#include <QApplication>
#include <QFontMetrics>

using Model = MondrelWork::TaskWorkPackageModel;
using Mondrel::Node;

namespace MondrelWork
{
namespace
{
QVariant value(const QModelIndex &row, int column, int role)
{
    return row.sibling(row.row(), column).data(role);
}

QBrush gradient(const QColor &top, const QColor &bottom)
{
    QLinearGradient gradient(0, 0, 0, QFontMetrics(QApplication::font()).height());
    gradient.setColorAt(0, top);
    gradient.setColorAt(1, bottom);
    return gradient;
}
}

StateDelegate::StateDelegate(QObject *parent)
    : GanttItemDelegate(parent)
{
    for (const Switch &each : switches())
        this->*each.isOn = false;
    showItemText = true;
    showCompletion = true;
}

QBrush StateDelegate::barBrush(const QModelIndex &index) const
{
    struct Colors {
        int state;
        Qt::GlobalColor top, bottom;
    };
    static const Colors colors[] = {
        // the first that applies
        {Node::State_NotScheduled, Qt::white, Qt::white},
        {Node::State_Finished, Qt::gray, Qt::darkGray},
        {Node::State_Behind | Node::State_Error, Qt::red, Qt::darkRed},
        {Node::State_Blocked, Qt::white, Qt::gray},
        {Node::State_Overdue, Qt::red, Qt::darkRed},
    };
    const int state = value(treeIndex(index), Model::NodeStatus, Qt::EditRole).toInt();
    for (const Colors &each : colors) {
        if (state & each.state)
            return gradient(each.top, each.bottom);
    }
    return gradient(Qt::green, Qt::darkGreen);
}

int StateDelegate::percentFinished(const QModelIndex &index) const
{
    return value(treeIndex(index), Model::NodeCompleted, Qt::EditRole).toInt();
}

QString StateDelegate::toolTip(const QModelIndex &index) const
{
    const QModelIndex row = treeIndex(index);
    if (!row.isValid())
        return QString();
    const auto text = [&](int column) { return value(row, column, Qt::DisplayRole).toString(); };
    if (value(row, Model::NodeFinished, Qt::EditRole).toBool())
        return xi18nc("@info:tooltip", "Task: %1<nl/>Actual finish: %2<nl/>Planned finish: %3<nl/>Status: %4<nl/>Project: %5", text(Model::NodeName),
                      text(Model::NodeActualFinish), text(Model::NodeEndTime), text(Model::NodeStatus), text(Model::ProjectName));
    if (value(row, Model::NodeStarted, Qt::EditRole).toBool())
        return xi18nc("@info:tooltip", "Task: %1<nl/>Completion: %2 %<nl/>Actual start: %3<nl/>Planned: %4 - %5<nl/>Status: %6<nl/>Project: %7",
                      text(Model::NodeName), text(Model::NodeCompleted), text(Model::NodeActualStart), text(Model::NodeStartTime), text(Model::NodeEndTime),
                      text(Model::NodeStatus), text(Model::ProjectName));
    if (value(row, Model::NodeType, Qt::EditRole).toInt() == Node::Type_Task)
        return xi18nc("@info:tooltip", "Task: %1<nl/>Planned: %2 - %3<nl/>Status: %4<nl/>Project: %5", text(Model::NodeName), text(Model::NodeStartTime),
                      text(Model::NodeEndTime), text(Model::NodeStatus), text(Model::ProjectName));
    return QString();
}
}
