// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShowColRow.h"

#include "CarryOut.h"
#include "HideShowManipulator.h"
#include "Selection.h"

#include <Cell.h>
#include <Limits.h>
#include <RowColumnFormat.h>
#include <RowFormatStorage.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QLabel>
#include <QListWidget>
#include <QVBoxLayout>

using namespace Orvanta::Abacon;

// Lists the hidden columns or rows of the active sheet and has the chosen ones shown again with
// one command. The numbers are collected into m_hidden while the members are initialized, by
// methods that read m_selection, so m_selection must stay declared before it. Row i of the list
// stands for m_hidden[i], which is how slotOk() gets from a selected row back to a line of the
// sheet. Sorting or filtering the list by itself would break that link.
ShowColRow::ShowColRow(QWidget *parent, Selection *selection, Kind kind)
    : Dialog(parent)
    , m_selection(selection)
    , m_kind(kind)
    , m_hidden(kind == Columns ? hiddenColumns() : hiddenRows())
{
    setCaption(kind == Columns ? i18n("Show Columns") : i18n("Show Rows"));
    m_list = new QListWidget;
    m_list->setObjectName("hiddenList");
    m_list->setSelectionMode(QAbstractItemView::MultiSelection);
    m_list->setUniformItemSizes(true);
    QStringList texts;
    texts.reserve(m_hidden.size());
    // Rows go by number in any case; columns do so when the sheet shows its column headings as
    // numbers, and by letters otherwise.
    const bool asNumbers = kind == Rows || selection->activeSheet()->getShowColumnNumber();
    for (int line : qAsConst(m_hidden)) {
        const QString name = asNumbers ? QString::number(line) : Cell::columnName(uint(line));
        texts.append(kind == Columns ? i18n("Column: %1", name) : i18n("Row: %1", name));
    }
    m_list->addItems(texts);
    enableButtonOk(!m_hidden.isEmpty());

    auto *const page = new QWidget;
    auto *const layout = new QVBoxLayout(page);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(new QLabel(kind == Columns ? i18n("Select hidden columns to show:") : i18n("Select hidden rows to show:")));
    layout->addWidget(m_list);
    setMainWidget(page);
    m_list->setFocus();

    connect(this, &KDialog::okClicked, this, &ShowColRow::slotOk);
    connect(m_list, &QListWidget::itemDoubleClicked, this, &ShowColRow::slotOk);
}

// Follows the chain of column formats from the first one on and keeps the hidden ones. The final
// sort gives ascending numbers whatever the order of the chain.
QVector<int> ShowColRow::hiddenColumns() const
{
    QVector<int> result;
    for (const ColumnFormat *format = m_selection->activeSheet()->firstCol(); format; format = format->next()) {
        if (format->isHidden())
            result.append(format->column());
    }
    std::sort(result.begin(), result.end());
    return result;
}

QVector<int> ShowColRow::hiddenRows() const
{
    QVector<int> result;
    const RowFormatStorage *const rows = m_selection->activeSheet()->rowFormats();
    // Goes by runs of rows, not by single rows: isHidden() also sets the last row of the run that
    // starts at the given one. With rows 3 to 5 hidden, the first call at row 1 sets 2, the next
    // at row 3 sets 5 and adds 3, 4 and 5, and the search goes on at row 6.
    for (int row = 1, last = 0; row <= lastRow; row = last + 1) {
        if (!rows->isHidden(row, &last))
            continue;
        for (int hidden = row; hidden <= last; ++hidden)
            result.append(hidden);
    }
    return result;
}

void ShowColRow::slotOk()
{
    QVector<Region> chosen;
    const QModelIndexList indexes = m_list->selectionModel()->selectedRows();
    for (const QModelIndex &index : indexes) {
        const int line = m_hidden[index.row()];
        // A column becomes a rectangle one cell wide over all rows, a row one that is one cell
        // high over all columns.
        chosen.append(Region(m_kind == Columns ? QRect(line, 1, 1, lastRow) : QRect(1, line, lastColumn, 1), m_selection->activeSheet()));
    }
    // With nothing chosen no command is made, and the dialog just closes.
    if (!chosen.isEmpty()) {
        auto command = std::make_unique<HideShowManipulator>();
        command->setSheet(m_selection->activeSheet());
        command->setColumns(m_kind == Columns);
        command->setRows(m_kind == Rows);
        command->setReverse(true);
        command->add(Region::united(chosen));
        carryOut(std::move(command), m_selection->activeSheet()->map());
    }
    accept();
}
