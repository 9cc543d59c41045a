// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ColumnSelector.h"

#include "TreeViewBase.h"

#include <KLocalizedString>
#include <QKeyEvent>
#include <QListWidget>

namespace Mondrel
{
ColumnSelector::ColumnSelector(TreeViewBase *tree, int firstColumn, QWidget *parent)
    : KActionSelector(parent)
    , m_tree(tree)
    , m_firstColumn(firstColumn)
{
    setAvailableLabel(i18n("Available columns:"));
    setSelectedLabel(i18n("Shown columns:"));
    show(tree->shownColumns());
    connect(this, &KActionSelector::added, this, &ColumnSelector::changed);
    connect(this, &KActionSelector::removed, this, &ColumnSelector::changed);
    connect(this, &KActionSelector::movedUp, this, &ColumnSelector::changed);
    connect(this, &KActionSelector::movedDown, this, &ColumnSelector::changed);
}

void ColumnSelector::show(const QList<int> &columns)
{
    availableListWidget()->clear();
    selectedListWidget()->clear();
    const auto add = [this](QListWidget *list, int column) {
        auto *item = new QListWidgetItem(m_tree->model()->headerData(column, Qt::Horizontal).toString(), list);
        item->setData(Qt::UserRole, column);
    };
    for (int column : columns) {
        if (column >= m_firstColumn)
            add(selectedListWidget(), column);
    }
    for (int column = m_firstColumn; column < m_tree->model()->columnCount(); ++column) {
        if (!columns.contains(column))
            add(availableListWidget(), column);
    }
    setButtonsEnabled();
}

void ColumnSelector::showDefaults()
{
    show(m_tree->defaultColumns());
    Q_EMIT changed();
}

void ColumnSelector::apply() const
{
    QList<int> columns;
    for (int column = 0; column < m_firstColumn; ++column)
        columns << column;
    for (int row = 0; row < selectedListWidget()->count(); ++row)
        columns << selectedListWidget()->item(row)->data(Qt::UserRole).toInt();
    if (!columns.isEmpty())
        m_tree->showColumns(columns);
}

/// By itself it would also take the keys it has no use for, as Escape, which closes the dialog.
void ColumnSelector::keyPressEvent(QKeyEvent *event)
{
    if (event->modifiers() & Qt::ControlModifier)
        KActionSelector::keyPressEvent(event);
    else
        event->ignore();
}
}
