// SPDX-License-Identifier: LGPL-2.0-or-later
#include "TaskDialog.h"

#include "Accounts.h"
#include "NodeModel.h"
#include "Project.h"
#include "PropertyForm.h"
#include "TaskCommands.h"
#include "TaskPages.h"

#include <KLocalizedString>
#include <QTabWidget>

namespace Mondrel
{
// Gathers all that can be planned of a task on five tabs and turns the changes into one macro.
// Each form and page keeps its own entries and adds its own commands, so TaskDialog only passes
// the macro round. TaskAddDialog puts a command in front that adds the new task, and
// SubTaskAddDialog replaces just that command. The new task belongs to the dialog until
// buildCommand has run.
TaskDialog::TaskDialog(Project &project, Task &task, Accounts &, QWidget *parent)
    : EditingDialog(i18n("Task Settings"), parent)
    , m_project(project)
    , m_task(task)
    , m_requests(new RequestsPage(project, task))
    , m_documents(new DocumentsPage(task))
    , m_description(new DescriptionPage(task))
{
    using N = NodeModel;
    // clang-format off
    m_forms << formFor(task, {N::NodeName, N::NodeResponsible, N::NodeEstimateType, N::NodeEstimate, N::NodeEstimateCalendar, N::NodeOptimisticRatio,
                              N::NodePessimisticRatio, N::NodeConstraint, N::NodeConstraintStart, N::NodeConstraintEnd});
    // clang-format on
    m_forms << formFor(task, {N::NodeCostAccount, N::NodeStartCost, N::NodeStartCostAccount, N::NodeEndCost, N::NodeEndCostAccount});

    auto *pages = new QTabWidget(this);
    // Keys are given to what is seen. Without one of its own, a page would get one that is taken on another page.
    pages->addTab(m_forms.first(), i18n("&General"));
    pages->addTab(m_requests, i18n("Reso&urces"));
    pages->addTab(m_documents, i18n("&Documents"));
    pages->addTab(m_forms.last(), i18n("Co&st"));
    pages->addTab(m_description, i18n("Descri&ption"));
    pages->setMinimumWidth(540);
    setMainWidget(pages);
    connect(m_requests, &RequestsPage::changed, this, &TaskDialog::setChanged);
    connect(m_documents, &DocumentsPage::changed, this, &TaskDialog::setChanged);
    connect(m_description, &DescriptionPage::changed, this, &TaskDialog::setChanged);
    // A task that is still to be added is in no project and so isn't watched; TaskAddDialog looks
    // after the project itself.
    if (task.isInProject())
        watch(task);
}

void TaskDialog::addCommands(MacroCommand &macro) const
{
    for (const PropertyForm *form : m_forms)
        form->addCommands(macro);
    m_requests->addCommands(macro);
    m_documents->addCommands(macro);
    m_description->addCommands(macro);
}

MacroCommand *TaskDialog::buildCommand()
{
    auto macro = std::make_unique<MacroCommand>(i18nc("(qtundo-format)", "Modify task"));
    addCommands(*macro);
    return orNull(std::move(macro));
}

TaskAddDialog::TaskAddDialog(Project &project, Task &task, Node *current, Accounts &accounts, QWidget *parent)
    : TaskDialog(project, task, accounts, parent)
    , m_current(current)
{
    setCaption(task.type() == Node::Type_Milestone ? i18n("Add Milestone") : i18n("Add Task"));
    enableButtonOk(true); // the task itself is what is new
    // The commands are built from the project, so the dialog must not stay open without it.
    connect(&project, &QObject::destroyed, this, &QDialog::reject);
}

TaskAddDialog::~TaskAddDialog()
{
    // Once the command is built, the task goes with it, even if the dialog is closed right after.
    if (!m_built)
        delete &m_task;
}

Node *TaskAddDialog::current() const
{
    // Two things can happen to the node while the dialog is open. If it is deleted, the QPointer
    // is null; if it was only taken out of the project and still exists, isInProject() tells.
    return m_current && m_current->isInProject() ? m_current.data() : nullptr;
}

VyUndoCommand *TaskAddDialog::addingCommand() const
{
    return new TaskAddCmd(&m_project, &m_task, current());
}

VyUndoCommand *SubTaskAddDialog::addingCommand() const
{
    return new SubtaskAddCmd(&m_project, &m_task, current());
}

MacroCommand *TaskAddDialog::buildCommand()
{
    auto *macro = new MacroCommand(i18nc("(qtundo-format)", "Add task"));
    // The task comes first in the macro, followed by the commands that set its values.
    macro->addCommand(addingCommand());
    addCommands(*macro);
    m_built = true;
    return macro;
}
}
