// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "TaskTreePage.h"

#include <QUrl>

namespace Mondrel
{
/// Where a plan is typed in: tasks, who does them, how much work they are.
class MONDRELUI_EXPORT TaskEditor : public TaskTreePage
{
    Q_OBJECT
public:
    TaskEditor(VyPart *part, VyDocument *document, QWidget *parent);

    void setTaskModules(const QStringList &files); ///< Small projects that can be inserted.

Q_SIGNALS:
    void addTask();
    void addMilestone();
    void addSubtask();
    void addSubMilestone();
    void deleteTaskList(QList<Node *> nodes);
    void moveTaskUp();
    void moveTaskDown();
    void indentTask();
    void unindentTask();
    void saveTaskModule(const QUrl &url, Project *project); ///< The project is a copy, which goes after the signal.
    void removeTaskModule(const QUrl &url);
    void insertTaskModule(const QUrl &module, Node *parent, Node *after);

protected:
    void updateActions() override;

private:
    void saveModule();

    QList<QAction *> m_alwaysPossible, m_needOneTask;
    QAction *m_delete, *m_indent, *m_unindent, *m_moveUp, *m_moveDown;
    QAction *m_insertModule;
    QMenu *m_modules;
};
}
