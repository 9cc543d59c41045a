// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "EditingDialog.h"

#include <QPointer>

class VyUndoCommand;

namespace Mondrel
{
class Accounts;
class DescriptionPage;
class DocumentsPage;
class RequestsPage;
class Task;

/// Everything that is planned of a task.
class MONDRELUI_EXPORT TaskDialog : public EditingDialog
{
    Q_OBJECT
public:
    TaskDialog(Project &project, Task &task, Accounts &accounts, QWidget *parent = nullptr);

    MacroCommand *buildCommand() override;

protected:
    void addCommands(MacroCommand &macro) const;

    Project &m_project;
    Task &m_task;

private:
    QList<PropertyForm *> m_forms;
    RequestsPage *m_requests;
    DocumentsPage *m_documents;
    DescriptionPage *m_description;
};

/// For a task that isn't in the project yet; it goes with the dialog unless its command was built.
class MONDRELUI_EXPORT TaskAddDialog : public TaskDialog
{
    Q_OBJECT
public:
    /// Behind the current node; without one, or with the project, at the top level.
    TaskAddDialog(Project &project, Task &task, Node *current, Accounts &accounts, QWidget *parent = nullptr);
    ~TaskAddDialog() override;

    MacroCommand *buildCommand() override;

protected:
    Node *current() const; ///< Null if it has left the project meanwhile.
    virtual VyUndoCommand *addingCommand() const;

private:
    QPointer<Node> m_current;
    bool m_built = false;
};

/// Below the current node.
class MONDRELUI_EXPORT SubTaskAddDialog : public TaskAddDialog
{
    Q_OBJECT
public:
    using TaskAddDialog::TaskAddDialog;

protected:
    VyUndoCommand *addingCommand() const override;
};
}
