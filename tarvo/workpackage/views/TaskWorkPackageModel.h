// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ItemModelBase.h"
#include "NodeModel.h"
#include "tarvoworkfactory_export.h"

namespace Mondrel
{
class Document;
}

namespace MondrelWork
{
class Part;
class WorkPackage;

/**
 * The tasks of all packages, and below each its documents.
 *
 * The model keeps its own list of rows: the document tells of packages and
 * attachments when they have already come or gone.
 */
class TARVOWORKFACTORY_EXPORT TaskWorkPackageModel : public Mondrel::ItemModelBase
{
    Q_OBJECT
public:
    enum Properties {
        // clang-format off
        NodeName = 0, NodeType, NodeResponsible, NodeDescription, NodeStartTime, NodeEndTime, NodeAssignments,
        NodeCompleted, NodeActualEffort, NodeRemainingEffort, NodePlannedEffort,
        NodeActualStart, NodeStarted, NodeActualFinish, NodeFinished, NodeStatus, NodeStatusNote,
        ProjectName, ProjectManager,
    };
    // clang-format on
    Q_ENUM(Properties)

    explicit TaskWorkPackageModel(Part *part, QObject *parent = nullptr);

    WorkPackage *workPackage(const QModelIndex &index) const; ///< Of a task or one of its documents.
    Mondrel::Node *nodeForIndex(const QModelIndex &index) const; ///< Null for documents.
    Mondrel::Document *documentForIndex(const QModelIndex &index) const;
    QModelIndex indexForNode(const Mondrel::Node *node) const;

    const QMetaEnum columnMap() const override;
    QAbstractItemDelegate *createDelegate(int column, QWidget *parent) const override;
    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex &index) const override;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;
    bool setData(const QModelIndex &index, const QVariant &value, int role = Qt::EditRole) override;
    QVariant headerData(int section, Qt::Orientation orientation, int role = Qt::DisplayRole) const override;

protected:
    bool isEditable(const QModelIndex &index) const override;

private:
    struct Row {
        WorkPackage *package;
        int documents;
    };
    void addWorkPackage(WorkPackage *package);
    void removeWorkPackage(const WorkPackage *package);
    int rowOf(const WorkPackage *package) const;
    void watchProject(WorkPackage *package);
    void rowChanged(const QModelIndex &index);
    QVariant documentData(const Mondrel::Document &document, int column, int role) const;

    QList<Row> m_rows;
    Mondrel::NodeModel m_nodes;
};
}
