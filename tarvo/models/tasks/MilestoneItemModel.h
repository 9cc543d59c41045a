// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeItemModel.h"

#include <QVector>

namespace Mondrel
{
/// The milestones of a project in one list, whatever they are part of.
class MONDRELMODELS_EXPORT MilestoneItemModel : public NodeItemModel
{
    Q_OBJECT
public:
    using NodeItemModel::NodeItemModel;

protected:
    void connectRows(Project &project) override;
    void resetRows() override;
    int childCount(const QObject *parent) const override;
    QObject *childAt(const QObject *parent, int row) const override;
    QObject *parentOf(const QObject *object) const override;
    int rowOf(const QObject *object) const override;

private:
    void update(const Node *leaving = nullptr);

    QVector<Node *> m_milestones; ///< In the order of the tree.
};
}
