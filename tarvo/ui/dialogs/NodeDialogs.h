// SPDX-License-Identifier: LGPL-2.0-or-later
// Small dialogs for a summary task, the project and descriptions
#pragma once

#include "EditingDialog.h"

namespace Mondrel
{
// Declares a dialog that edits a node through a form and its description, and three kinds of it
// for a summary task, the main project and a task's description alone. The derived classes add
// only constructors and share the inherited buildCommand.
class DescriptionPage;
class Task;

/// Some properties of a node, and its description.
class MONDRELUI_EXPORT NodeDialog : public EditingDialog
{
    Q_OBJECT
public:
    MacroCommand *buildCommand() override;

protected:
    NodeDialog(const QString &caption, Node &node, const QList<int> &properties, bool readOnly, const QString &undoText, QWidget *parent);

private:
    // Null when no properties were asked for, so it must be tested before use.
    PropertyForm *m_form = nullptr;
    DescriptionPage *m_description;
    QString m_undoText;
};

class MONDRELUI_EXPORT SummaryTaskDialog : public NodeDialog
{
    Q_OBJECT
public:
    explicit SummaryTaskDialog(Task &task, QWidget *parent = nullptr);
};

class MONDRELUI_EXPORT MainProjectDialog : public NodeDialog
{
    Q_OBJECT
public:
    explicit MainProjectDialog(Project &project, QWidget *parent = nullptr);
};

class MONDRELUI_EXPORT TaskDescriptionDialog : public NodeDialog
{
    Q_OBJECT
public:
    explicit TaskDescriptionDialog(Task &task, bool readOnly = false, QWidget *parent = nullptr);
};
}
