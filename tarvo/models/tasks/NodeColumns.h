// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Cell.h"
#include "Node.h"
#include "NodeModel.h"

namespace Mondrel
{
/// What a property of NodeModel says, and of which nodes.
struct NodeColumn {
    enum Scope {
        All,
        Tasks, ///< Not the project.
        Leaves, ///< Not summary tasks either.
    };

    NodeModel::Properties property;
    NodeModel::Origin origin;
    Scope scope;
    ColumnOf<Node> column;

    bool appliesTo(const Node &node) const
    {
        return scope == All || (node.type() != Node::Type_Project && (scope == Tasks || node.type() != Node::Type_Summarytask));
    }
};

MONDRELMODELS_EXPORT const QVector<NodeColumn> &nodeColumns(); ///< By property.
}
