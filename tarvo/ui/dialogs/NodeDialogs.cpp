// SPDX-License-Identifier: LGPL-2.0-or-later
#include "NodeDialogs.h"

#include "MacroCommand.h"
#include "NodeModel.h"
#include "Project.h"
#include "PropertyForm.h"
#include "Task.h"
#include "TaskPages.h"

#include <KLocalizedString>
#include <QFormLayout>
#include <QLabel>
#include <QTextEdit>
#include <QVBoxLayout>

namespace Mondrel
{
using Nodes = NodeModel;

// Builds small dialogs around one node: a form for some properties, if there are any, and its
// description below. A change in either part turns Ok on, and buildCommand gathers the commands of
// both into one macro. The derived dialogs only choose the caption, the properties, the undo text
// and whether the description is read-only.
NodeDialog::NodeDialog(const QString &caption, Node &node, const QList<int> &properties, bool readOnly, const QString &undoText, QWidget *parent)
    : EditingDialog(caption, parent)
    , m_description(new DescriptionPage(node, readOnly))
    , m_undoText(undoText)
{
    auto *page = new QWidget(this);
    auto *layout = new QVBoxLayout(page);
    if (!properties.isEmpty()) {
        m_form = formFor(node, properties);
        layout->addWidget(m_form);
        auto *label = new QLabel(i18n("Description:"));
        // The editor stands outside the form's layout, so the label, added as the form's last row,
        // must be tied to it by hand.
        label->setBuddy(m_description->findChild<QTextEdit *>());
        // Relies on PropertyForm having a QFormLayout.
        static_cast<QFormLayout *>(m_form->layout())->addRow(label);
    }
    layout->addWidget(m_description);
    setMainWidget(page);
    connect(m_description, &DescriptionPage::changed, this, &NodeDialog::setChanged);
    watch(node);
}

MacroCommand *NodeDialog::buildCommand()
{
    auto macro = std::make_unique<MacroCommand>(m_undoText);
    // There is no form when the list of properties was empty, as for TaskDescriptionDialog.
    if (m_form)
        m_form->addCommands(*macro);
    m_description->addCommands(*macro);
    return orNull(std::move(macro));
}

SummaryTaskDialog::SummaryTaskDialog(Task &task, QWidget *parent)
    : NodeDialog(i18n("Summary Task Settings"), task, {Nodes::NodeName, Nodes::NodeResponsible}, false, i18nc("(qtundo-format)", "Modify summary task"), parent)
{
}

MainProjectDialog::MainProjectDialog(Project &project, QWidget *parent)
    : NodeDialog(i18n("Project Settings"), project, {Nodes::NodeName, Nodes::NodeResponsible, Nodes::NodeConstraintStart, Nodes::NodeConstraintEnd}, false,
                 i18nc("(qtundo-format)", "Modify main project"), parent)
{
}

TaskDescriptionDialog::TaskDescriptionDialog(Task &task, bool readOnly, QWidget *parent)
    : NodeDialog(i18n("Task Description"), task, {}, readOnly, i18nc("(qtundo-format)", "Modify task description"), parent)
{
}
}
