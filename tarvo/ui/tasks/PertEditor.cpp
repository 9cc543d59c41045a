// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PertEditor.h"

#include "PredecessorDialog.h"
#include "Project.h"
#include "RelationCommands.h"
#include "TreePrintingDialog.h"
#include "TreeViewBase.h"

#include <KLocalizedString>
#include <QAction>
#include <QLabel>
#include <QSplitter>
#include <QVBoxLayout>
#include <VyDocument.h>

namespace Mondrel
{
// Edits the dependencies of tasks: the selection in the task tree decides which node's relations
// the table shows, and the selection in the table decides which of them can be removed. The two
// actions hand their changes to the document as commands. updateActions() has to run after
// whatever changes the project, a selection, the rows or the write access, since the actions rely
// on it for their preconditions.
PertEditor::PertEditor(VyPart *part, VyDocument *document, QWidget *parent)
    : ViewBase(part, document, parent)
{
    m_tasks = new TreeViewBase;
    m_tasks->setModel(&m_nodes);
    m_tasks->setSelectionMode(QAbstractItemView::SingleSelection);
    m_tasks->setDefaultColumns({NodeModel::NodeName, NodeModel::NodeWBSCode});
    m_tasks->setColumnWidth(NodeModel::NodeName, 240);
    m_relationView = new TreeViewBase;
    m_relationView->setModel(&m_relations);
    m_relationView->setRootIsDecorated(false);
    m_relationView->createItemDelegates(&m_relations);
    m_relationView->setColumnWidth(RelationItemModel::Predecessor, 200);
    m_relationView->setColumnWidth(RelationItemModel::Successor, 200);
    m_relationView->setColumnWidth(RelationItemModel::Lag, 80);
    useModel(&m_relations);

    auto *right = new QWidget;
    auto *rightLayout = new QVBoxLayout(right);
    auto *heading = new QLabel(i18n("What the selected task waits for, and what waits for it:"));
    heading->setWordWrap(true); // or it would leave the names no room on a small screen
    rightLayout->addWidget(heading);
    rightLayout->addWidget(m_relationView);
    auto *splitter = new QSplitter(this);
    splitter->addWidget(m_tasks);
    splitter->addWidget(right);
    splitter->setSizes({400, 600});
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(splitter);

    m_add = addViewAction(i18n("Add Predecessor"), QStringLiteral("list-add"), [this] { addPredecessor(); });
    m_remove = addViewAction(i18n("Remove Predecessor"), QStringLiteral("list-remove"), [this] {
        // Needs this->, as the constructor's parameter hides document().
        this->document()->addCommand(new DeleteRelationCmd(project(), currentRelation(), i18nc("(qtundo-format)", "Delete task dependency")));
    });
    connect(m_tasks->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] {
        // First the new rows, then the actions, which depend on what is selected among them.
        m_relations.setNode(currentNode());
        updateActions();
    });
    connect(m_relationView->selectionModel(), &QItemSelectionModel::selectionChanged, this, &PertEditor::updateActions);
    connect(&m_relations, &QAbstractItemModel::rowsRemoved, this, &PertEditor::updateActions);
    // A reset drops the selection without selectionChanged, so it needs a connection of its own.
    connect(&m_relations, &QAbstractItemModel::modelReset, this, &PertEditor::updateActions);
    updateActions();
}

QList<Node *> PertEditor::selectedNodes() const
{
    return m_nodes.nodes(m_tasks->selectedRows());
}

Relation *PertEditor::currentRelation() const
{
    const QModelIndexList rows = m_relationView->selectedRows();
    // Exactly one row counts; with none or several, Remove stays off.
    return rows.count() == 1 ? m_relations.relation(rows.first()) : nullptr;
}

void PertEditor::updateModels()
{
    m_nodes.setProject(project());
    m_relations.setProject(project());
    // Expands only rows that exist, so the project has to be set first.
    m_tasks->expandAll();
    updateActions();
}

void PertEditor::updateReadWrite(bool readWrite)
{
    ViewBase::updateReadWrite(readWrite);
    m_relations.setReadWrite(readWrite);
    m_relationView->setReadWrite(readWrite);
    updateActions();
}

VyPrintJob *PertEditor::createPrintJob()
{
    // A table of its own, so that printing leaves the one on screen and its node alone. It owns
    // the model and goes with the job, or with the view if that ends earlier.
    auto *table = new TreeViewBase(this);
    auto *relations = new RelationItemModel(table);
    relations->setProject(project());
    relations->setNode(project());
    table->setModel(relations);
    auto *job = new TreePrintingDialog(this, {table});
    connect(job, &QObject::destroyed, table, &QObject::deleteLater);
    return job;
}

void PertEditor::updateActions()
{
    m_add->setEnabled(project() && isReadWrite() && currentNode());
    m_remove->setEnabled(project() && isReadWrite() && currentRelation());
}

void PertEditor::addPredecessor()
{
    // Project and node are dereferenced below, which holds because Add is enabled only with both.
    // The successor is fixed now: show() returns at once, and the selection may change before OK.
    Node *const successor = currentNode();
    auto *dialog = new PredecessorDialog(*project(), *successor, this);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    // The task may go while the dialog is open.
    connect(project(), &Project::nodeToBeRemoved, dialog, &QDialog::reject);
    connect(dialog, &KDialog::okClicked, this, [this, dialog, successor] {
        // Asked only at OK, and null if the link isn't possible by then.
        if (Node *predecessor = dialog->predecessor())
            document()->addCommand(new AddRelationCmd(project(), new Relation(predecessor, successor), i18nc("(qtundo-format)", "Add task dependency")));
    });
    dialog->show();
}
}
