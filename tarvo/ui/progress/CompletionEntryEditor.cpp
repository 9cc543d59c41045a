// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CompletionEntryEditor.h"

#include "CompletionEntryItemModel.h"
#include "DateTimeCalendarDelegate.h"
#include "DurationSpinBoxDelegate.h"
#include "TaskCompleteDelegate.h"

#include <QHeaderView>

namespace Mondrel
{
CompletionEntryEditor::CompletionEntryEditor(QWidget *parent)
    : TypingView(parent)
{
    verticalHeader()->hide();
    horizontalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents);
    horizontalHeader()->setStretchLastSection(true);
    setSelectionBehavior(SelectRows);
    setTabKeyNavigation(false);
    setItemDelegate(new DurationSpinBoxDelegate(this)); // of most columns
    setCompletionModel(new CompletionEntryItemModel(this));
}

void CompletionEntryEditor::setCompletion(Completion *completion)
{
    m_model->setCompletion(completion);
}

void CompletionEntryEditor::setCompletionModel(CompletionEntryItemModel *model)
{
    if (m_model)
        m_model->disconnect(this);
    m_model = model;
    setModel(model);
    setItemDelegateForColumn(CompletionEntryItemModel::Date, new DateTimeCalendarDelegate(this));
    setItemDelegateForColumn(CompletionEntryItemModel::Completed, new TaskCompleteDelegate(this));
    connect(model, &CompletionEntryItemModel::changed, this, &CompletionEntryEditor::changed);
    connect(model, &CompletionEntryItemModel::modelReset, this, &CompletionEntryEditor::scrollToBottom, Qt::QueuedConnection); // the last days matter
    connect(selectionModel(), &QItemSelectionModel::selectionChanged, this, &CompletionEntryEditor::selectedChanged);
}

void CompletionEntryEditor::showPeople()
{
    m_model->showPeople();
    for (int column = CompletionEntryItemModel::PlannedEffort + 1, place = CompletionEntryItemModel::UsedEffort; column < m_model->columnCount(); ++column, ++place)
        horizontalHeader()->moveSection(horizontalHeader()->visualIndex(column), place);
}

void CompletionEntryEditor::addEntry()
{
    const QDate day = m_model->nextDay();
    QModelIndex added = m_model->addRow(day);
    if (!added.isValid())
        added = m_model->rowOf(day);
    if (!added.isValid())
        return;
    horizontalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents); // again: it doesn't see new rows
    const QModelIndex completed = added.sibling(added.row(), CompletionEntryItemModel::Completed);
    setCurrentIndex(completed);
    scrollTo(added);
    setFocus();
    edit(completed);
}

void CompletionEntryEditor::removeEntry()
{
    QList<int> rows;
    const auto selected = selectionModel()->selectedRows();
    for (const QModelIndex &row : selected)
        rows << row.row();
    std::sort(rows.begin(), rows.end(), std::greater<int>());
    for (int row : qAsConst(rows))
        m_model->removeRow(row);
}
}
