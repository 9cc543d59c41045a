// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PredecessorDialog.h"

#include "Project.h"
#include "TreeViewBase.h"

#include <KLocalizedString>
#include <QLineEdit>
#include <QSortFilterProxyModel>
#include <QVBoxLayout>

namespace Mondrel
{
// Lets the user search the task tree and pick a node that can be linked to the successor. Typing
// runs find(), which filters the tree and selects a match; a change of selection asks
// predecessor(), and its answer decides whether OK is enabled.
PredecessorDialog::PredecessorDialog(Project &project, const Node &successor, QWidget *parent)
    : KDialog(parent)
    , m_project(project)
    , m_successor(successor)
    , m_found(new QSortFilterProxyModel(this))
{
    setCaption(i18n("Predecessor of %1", successor.name()));
    setButtons(Ok | Cancel);
    enableButtonOk(false);
    m_nodes.setProject(&project);
    m_found->setSourceModel(&m_nodes);
    // Parents of a match stay visible, so a row on show needn't fit itself.
    m_found->setRecursiveFilteringEnabled(true);
    m_found->setFilterCaseSensitivity(Qt::CaseInsensitive);

    auto *page = new QWidget(this);
    auto *search = new QLineEdit(page);
    search->setPlaceholderText(i18n("Search..."));
    search->setClearButtonEnabled(true);
    auto *tree = new TreeViewBase(page);
    tree->setModel(m_found);
    tree->setSelectionMode(QAbstractItemView::SingleSelection);
    tree->setDefaultColumns({NodeModel::NodeName, NodeModel::NodeWBSCode});
    tree->setColumnWidth(NodeModel::NodeName, 260);
    tree->expandAll();
    m_tree = tree;
    auto *layout = new QVBoxLayout(page);
    layout->addWidget(search);
    layout->addWidget(tree);
    setMainWidget(page);
    resize(420, 480);
    search->setFocus();

    connect(search, &QLineEdit::textChanged, this, &PredecessorDialog::find);
    connect(tree->selectionModel(), &QItemSelectionModel::selectionChanged, this, [this] { enableButtonOk(predecessor()); });
    connect(tree, &QTreeView::doubleClicked, this, [this] {
        if (predecessor())
            accept();
    });
}

/// Selects the first that fits, so that Return takes it.
void PredecessorDialog::find(const QString &text)
{
    m_found->setFilterFixedString(text);
    // indexBelow() visits only expanded rows, and rows that return to the filter come back folded.
    m_tree->expandAll();
    m_tree->clearSelection();
    if (text.isEmpty())
        return;
    QModelIndex row = m_found->index(0, 0);
    // With "test" typed, Build is passed over if it is there only for its child Unit test. If no
    // row fits, the walk ends on an invalid index and nothing gets selected.
    while (row.isValid() && !(row.data().toString().contains(text, Qt::CaseInsensitive) && predecessorAt(row)))
        row = m_tree->indexBelow(row);
    m_tree->setCurrentIndex(row);
}

Node *PredecessorDialog::predecessor() const
{
    return predecessorAt(m_tree->selectionModel()->selectedRows().value(0));
}

Node *PredecessorDialog::predecessorAt(const QModelIndex &row) const
{
    // The row is the filter's, and m_nodes knows only its own indexes.
    Node *const node = m_nodes.node(m_found->mapToSource(row));
    return m_project.canLink(node, &m_successor) ? node : nullptr;
}
}
