// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "mondrelmodels_export.h"

#include <QMetaEnum>
#include <QObject>
#include <QPointer>
#include <QVariant>

class QAbstractItemDelegate;
class VyUndoCommand;

namespace Mondrel
{
class Node;
class Project;
class ScheduleManager;

/// All that is shown of a task or project, by property.
class MONDRELMODELS_EXPORT NodeModel : public QObject
{
    Q_OBJECT
public:
    /// Scripts and settings know the names, other models the numbers.
    enum Properties {
        // clang-format off
        NodeName = 0, NodeType, NodeResponsible, NodeAllocation,
        NodeEstimateType, NodeEstimateCalendar, NodeEstimate, NodeOptimisticRatio, NodePessimisticRatio, NodePertEstimate,
        NodeConstraint, NodeConstraintStart, NodeConstraintEnd,
        NodeCostAccount, NodeStartCostAccount, NodeStartCost, NodeEndCostAccount, NodeEndCost,
        NodeDescription, NodeWBSCode, NodeLevel, NodeDuration, NodeNotScheduled,
        NodeStartTime, NodeEndTime, NodeEarlyStart, NodeEarlyFinish, NodeLateStart, NodeLateFinish,
        NodeFreeFloat, NodePositiveFloat, NodeNegativeFloat, NodeCritical, NodeErrors,
        NodeAssignments, NodeStatus, NodeBCWS, NodeBCWP, NodeACWP, NodePerformanceIndex,
        NodeCompleted, NodePlannedEffort, NodeActualEffort, NodeRemainingEffort, NodePlannedCost, NodeActualCost,
        NodeActualStart, NodeStarted, NodeActualFinish, NodeFinished, NodeStatusNote,
        NodeOwner, NodePackageStatus, NodePackageTime,
    };
    // clang-format on
    Q_ENUM(Properties)

    enum Origin {
        Plan, ///< What people want.
        Result, ///< What follows from it.
        Report, ///< What has been done.
    };
    static QList<int> properties(Origin origin); ///< In their order.

    explicit NodeModel(QObject *parent = nullptr);
    ~NodeModel() override;

    void setProject(Project *project);
    void setManager(ScheduleManager *manager);
    long id() const; ///< Of the schedule shown.

    static const QMetaEnum columnMap();
    QVariant data(const Node *node, int property, int role) const;
    static QVariant headerData(int property, int role);

    QVariant startedTime(const Node *node, int role) const;
    QVariant finishedTime(const Node *node, int role) const;
    QVariant status(const Node *node, int role) const;

    static bool isEditable(const Node *node, int property); ///< Whether such a value can be entered, now.
    VyUndoCommand *setData(Node *node, int property, const QVariant &value, int role) const; ///< Null if nothing changes.
    static QAbstractItemDelegate *createDelegate(int property, QWidget *parent);

private:
    QPointer<Project> m_project;
    QPointer<ScheduleManager> m_manager;
};
}
