// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TaskTreePage.h"

namespace Mondrel
{
/// What became of the tasks; progress can be entered here.
class MONDRELUI_EXPORT TaskStatusView : public TaskTreePage
{
    Q_OBJECT
public:
    TaskStatusView(VyPart *part, VyDocument *document, QWidget *parent);

protected:
    TaskStatusView(VyPart *part, VyDocument *document, QWidget *parent, const QList<int> &moreColumns);
    QString popupMenuFor(const QModelIndex &index) const override;
};

/// The same tasks, and the packages in which people get them and send them back.
class MONDRELUI_EXPORT TaskWorkPackageView : public TaskStatusView
{
    Q_OBJECT
public:
    TaskWorkPackageView(VyPart *part, VyDocument *document, QWidget *parent);

Q_SIGNALS:
    void mailWorkpackage(Node *node, Resource *resource);
    void mailWorkpackages(QList<Node *> &nodes, Resource *resource);
    void checkForWorkPackages();

protected:
    void updateActions() override;

private:
    void mailSelected(); ///< To everybody who is asked to do one of the selected tasks.

    QAction *m_mail, *m_check;
};

/// A short look at all tasks.
class MONDRELUI_EXPORT TaskView : public TaskTreePage
{
    Q_OBJECT
public:
    TaskView(VyPart *part, VyDocument *document, QWidget *parent);
};
}
