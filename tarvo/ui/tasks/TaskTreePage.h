// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeItemModel.h"
#include "TreePage.h"

namespace Mondrel
{
/// A tree of tasks; derived views choose its columns.
class MONDRELUI_EXPORT TaskTreePage : public TreePage
{
    Q_OBJECT
public:
    using TreePage::TreePage;

    QList<Node *> selectedNodes() const override;
    void selectNode(const Node *node);

protected:
    QString popupMenuFor(const QModelIndex &index) const override;

    NodeItemModel m_nodes;
};
}
