// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ItemModelBase.h"

namespace Mondrel
{
class Node;

/**
 * A flat model of what belongs to one node.
 *
 * The project tells of such things when they have come or gone, so derived
 * classes keep a list of their own, in step with the announced rows.
 */
class MONDRELMODELS_EXPORT NodeListModel : public ItemModelBase
{
    Q_OBJECT
public:
    using ItemModelBase::ItemModelBase;

    Node *node() const { return m_node; }
    void setNode(Node *node); ///< Null once it leaves the project.

    QModelIndex index(int row, int column, const QModelIndex &parent = QModelIndex()) const override;
    QModelIndex parent(const QModelIndex &) const override { return QModelIndex(); }
    using QObject::parent;
    int rowCount(const QModelIndex &parent = QModelIndex()) const override;

protected:
    void connectProject(Project &project) override;
    void resetRows() override;
    virtual int count() const = 0;
    virtual void readNode(const Node *node) = 0; ///< Makes the list anew; the node may be null.

private:
    Node *m_node = nullptr;
};
}
