// SPDX-License-Identifier: LGPL-2.0-or-later
#include "EditingDialog.h"

#include "NodeModel.h"
#include "Project.h"
#include "PropertyForm.h"
#include "Resource.h"
#include "ResourceGroup.h"
#include "TypedText.h"

#include <QApplication>
#include <QLineEdit>
#include <QTabWidget>

namespace Mondrel
{
// Keeps Ok off until something is typed or changed, and closes the dialog when what it edits
// leaves the project. Typing is noticed by following the focus: a line edit that receives it
// inside the dialog is connected to setChanged. Derived dialogs set a main widget, call watch for
// their subject and return their work from buildCommand.
EditingDialog::EditingDialog(const QString &caption, QWidget *parent)
    : KDialog(parent)
{
    setCaption(caption);
    setButtons(Ok | Cancel);
    setDefaultButton(Ok);
    enableButtonOk(false);
    // What is typed counts when the field is left. Until then, nobody could get from it to a button that is off.
    connect(qApp, &QApplication::focusChanged, this, [this](const QWidget *, QWidget *field) {
        if (!field || !isAncestorOf(field))
            return;
        auto *line = qobject_cast<QLineEdit *>(field);
        // A spin box takes the focus itself, so the line edit it contains has to be looked for.
        if (!line && qobject_cast<QAbstractSpinBox *>(field))
            line = field->findChild<QLineEdit *>();
        if (line)
            connect(line, &QLineEdit::textEdited, this, &EditingDialog::setChanged, Qt::UniqueConnection);
    });
}

MacroCommand *EditingDialog::buildCommand()
{
    return nullptr;
}

void EditingDialog::accept()
{
    // While something typed can't be finished, the dialog stays open.
    if (finishTyping(*this))
        KDialog::accept();
}

/// Begins with the first field. By itself the focus would be on Cancel, which is older than the fields.
void EditingDialog::showEvent(QShowEvent *event)
{
    const auto *pages = qobject_cast<QTabWidget *>(mainWidget());
    QWidget *field = pages ? pages->currentWidget() : mainWidget();
    // The focus chain is a ring, so this ends only if the window has an enabled widget that Tab
    // can reach.
    while (!(field->focusPolicy() & Qt::TabFocus) || !field->isEnabled())
        field = field->nextInFocusChain();
    field->setFocus();
    KDialog::showEvent(event);
}

void EditingDialog::watch(const Node &node)
{
    const Project *project = node.projectNode();
    if (!project)
        return;
    connect(project, &QObject::destroyed, this, &QDialog::reject);
    connect(project, &Project::nodeRemoved, this, [this, &node] {
        // The signal comes for other nodes too, so the node itself is asked. It is held by
        // reference and must still exist then.
        if (!node.isInProject())
            reject();
    });
}

void EditingDialog::watch(const Resource &resource)
{
    const Project *project = resource.project();
    if (!project)
        return;
    // One test for both signals, as a resource may also leave together with its group.
    const auto leave = [this, &resource] {
        if (!resource.project())
            reject();
    };
    connect(project, &QObject::destroyed, this, &QDialog::reject);
    connect(project, &Project::resourceRemoved, this, leave);
    connect(project, &Project::resourceGroupRemoved, this, leave);
}

PropertyForm *EditingDialog::formFor(Node &node, const QList<int> &properties)
{
    // The form's functions keep this pointer and a reference to the node, so the model belongs to
    // the dialog and the node must outlast the form's use.
    auto *nodes = new NodeModel(this);
    nodes->setProject(node.projectNode()); // whose currency is shown
    auto *form = new PropertyForm({[nodes, &node](int property, int role) { return nodes->data(&node, property, role); },
                                   [](int property) { return NodeModel::headerData(property, Qt::DisplayRole).toString(); },
                                   &NodeModel::createDelegate,
                                   [nodes, &node](int property, const QVariant &value) { return nodes->setData(&node, property, value, Qt::EditRole); }},
                                  properties);
    connect(form, &PropertyForm::changed, this, &EditingDialog::setChanged);
    return form;
}

MacroCommand *EditingDialog::orNull(std::unique_ptr<MacroCommand> macro)
{
    // An empty macro is deleted here; any other passes to the caller.
    return macro->isEmpty() ? nullptr : macro.release();
}
}
