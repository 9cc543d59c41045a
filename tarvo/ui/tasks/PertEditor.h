// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "NodeItemModel.h"
#include "RelationItemModel.h"
#include "ViewBase.h"

namespace Mondrel
{
class TreeViewBase;

/// Tasks at the left, and at the right what the selected one waits for.
class MONDRELUI_EXPORT PertEditor : public ViewBase
{
    Q_OBJECT
public:
    PertEditor(VyPart *part, VyDocument *document, QWidget *parent);

    QList<Node *> selectedNodes() const override;
    Relation *currentRelation() const override;
    void updateReadWrite(bool readWrite) override;
    VyPrintJob *createPrintJob() override; ///< Of all dependencies.

protected:
    void updateModels() override;

private:
    void addPredecessor();
    void updateActions();

    NodeItemModel m_nodes;
    RelationItemModel m_relations;
    TreeViewBase *m_tasks, *m_relationView;
    QAction *m_add, *m_remove;
};
}
