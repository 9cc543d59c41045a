// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "ViewBase.h"

namespace Mondrel
{
class NetworkView;

/// The drawn network of tasks, in which they are linked with the mouse.
class MONDRELUI_EXPORT DependencyEditor : public ViewBase
{
    Q_OBJECT
public:
    DependencyEditor(VyPart *part, VyDocument *document, QWidget *parent);

    QList<Node *> selectedNodes() const override;
    Relation *currentRelation() const override;
    void updateReadWrite(bool readWrite) override;
    VyPrintJob *createPrintJob() override;

Q_SIGNALS:
    void addRelation(Node *predecessor, Node *successor, int type); ///< Type -1: the user is to be asked.
    void modifyRelation(Relation *relation, int type);
    void modifyRelation(Relation *relation);
    void editNode(Node *node);
    void addTask();
    void addMilestone();
    void addSubMilestone();
    void addSubtask();
    void deleteTaskList(QList<Node *> nodes);

protected:
    void updateModels() override;

private:
    void updateActions();

    NetworkView *m_network;
    QList<QAction *> m_alwaysPossible, m_needOneTask;
    QAction *m_delete;
};
}
