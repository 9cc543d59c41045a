// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SubtotalDialog.h"

#include "CarryOut.h"
#include "ApplyFilterCommand.h"
#include "Selection.h"
#include "ShiftManipulator.h"
#include "StyleCommand.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Database.h>
#include <Filter.h>
#include <Formula.h>
#include <HeaderCells.h>
#include <Sheet.h>

#include <VyAsk.h>

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QListWidget>
#include <QPointer>

#include <algorithm>

using namespace Orvanta::Abacon;

namespace
{
/// The selected list grows with its lines, and shrinks when they are undone.
class ListSelection : public VyUndoCommand
{
public:
    // Remembers the sheet that is active now, because another may be active when the command is
    // undone or repeated.
    ListSelection(Selection *selection, const QRect &before, const QRect &after, VyUndoCommand *parent)
        : VyUndoCommand(parent), m_selection(selection), m_sheet(selection->activeSheet()), m_before(before), m_after(after) { }

    void redo() override { select(m_after); }
    void undo() override { select(m_before); }

private:
    void select(const QRect &list)
    {
        // Undo can come long after the dialog has closed. The selection is left alone if it no
        // longer exists, if another sheet is in front, or if references are being selected for
        // something else.
        if (m_selection && m_selection->activeSheet() == m_sheet && !m_selection->referenceSelection())
            m_selection->initialize(list, m_sheet);
    }

    const QPointer<Selection> m_selection;
    Sheet *const m_sheet;
    const QRect m_before;
    const QRect m_after;
};
}

/// Of whole columns, or the whole sheet, only what reaches to the last cell that holds something.
static QRect listIn(const Sheet *sheet, const QRect &range)
{
    // Starting from the first cell keeps the result valid for an empty range, which gives just
    // that cell. For the whole columns B to D with the last content in C20, the list is B1:C20.
    QRect list(range.topLeft(), QSize(1, 1));
    sheet->cellStorage()->visitContent(range, [&](const Cell &cell) { list |= QRect(cell.cellPosition(), QSize(1, 1)); });
    return list;
}

SubtotalDialog::SubtotalDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
    , m_list(listIn(selection->activeSheet(), selection->marked().lastRange()))
{
    setObjectName("SubtotalDialog");
    setCaption(i18n("Subtotals"));
    setButtons(Ok | Cancel | Details | User1);
    setButtonText(User1, i18n("Remove All"));
    buildForms();
    connect(this, &KDialog::okClicked, this, &SubtotalDialog::accept);
    connect(this, &KDialog::user1Clicked, this, &SubtotalDialog::slotUser1);
}

void SubtotalDialog::buildForms()
{
    m_column = new QComboBox;
    m_column->setObjectName("m_columnBox");
    m_columns = new QListWidget;
    m_columns->setObjectName("m_columnList");
    // Both lists get one entry for each column from the left, so an index plus m_list.left() is
    // the column. chosenColumns(), outerTotals(), contentsOf() and accept() rely on it.
    for (int column = m_list.left(); column <= m_list.right(); ++column) {
        const QString text = i18n("Column '%1' ", Cell::columnName(uint(column)));
        m_column->addItem(text);
        auto *const item = new QListWidgetItem(text, m_columns);
        item->setFlags(Qt::ItemIsUserCheckable | Qt::ItemIsEnabled | Qt::ItemIsSelectable);
        item->setCheckState(Qt::Unchecked);
    }
    m_function = new QComboBox;
    m_function->setObjectName("m_functionBox");
    // In the order of the codes that SUBTOTAL has for them
    m_function->addItems({i18n("Average"), i18n("Count"), i18n("CountA"), i18n("Max"), i18n("Min"), i18n("Product"), i18n("StDev"), i18n("StDevP"), i18n("Sum"),
                          i18n("Var"), i18n("VarP")});
    auto *const page = new QWidget;
    auto *const form = new QFormLayout(page);
    form->addRow(i18n("At each change in:"), m_column);
    form->addRow(i18n("Use function:"), m_function);
    form->addRow(i18n("Add Subtotal to:"), m_columns);
    setMainWidget(page);

    auto *const details = new QWidget;
    auto *const layout = new QVBoxLayout(details);
    const auto add = [&](const char *name, const QString &text, bool isChecked) {
        auto *const box = new QCheckBox(text);
        box->setObjectName(name);
        box->setChecked(isChecked);
        layout->addWidget(box);
        return box;
    };
    m_replace = add("m_replaceSubtotals", i18n("&Replace current Subtotals"), true);
    add("m_pageBreak", i18n("&Page break between groups"), false)->setEnabled(false);
    m_summaryBelow = add("m_summaryBelow", i18n("&Summary below data"), true);
    m_summaryOnly = add("m_summaryOnly", i18n("Summary &only"), false);
    m_ignoreEmpty = add("m_IgnoreBox", i18n("&Ignore empty cells when looking for changes"), true);
    setDetailsWidget(details);
}

// Works out where the new lines go, with row numbers that already count the lines inserted above
// them. The texts A, A, B from row 2 on give a result in row 4 for rows 2 to 3, one in row 6 for
// row 5 and, with SummaryBelow, the grand total in row 7 for rows 2 to 6. That range may include
// the other results, since SUBTOTAL leaves out nested subtotals.
QVector<SubtotalDialog::Line> SubtotalDialog::subtotalLines(const QStringList &texts, const QSet<int> &outerTotals, int firstRow, Options options)
{
    QVector<Line> lines;
    int row = firstRow; // of the next line, were one inserted now
    if (!(options & SummaryOnly)) {
        QString group;
        int groupStart = firstRow;
        const auto closeGroup = [&] {
            // Nothing has been collected yet, as before the first record or right after an outer
            // total, so there is no line to add.
            if (row == groupStart)
                return;
            lines.append({row, groupStart, row - 1, i18n("%1 Result", group)});
            ++row;
            groupStart = row;
        };
        for (int i = 0; i < texts.size(); ++i) {
            const QString &text = texts.at(i);
            if (outerTotals.contains(i)) {
                closeGroup();
                group.clear();
                // The next group starts below the total that is already there. closeGroup() may
                // have moved row, so this has to come after it.
                groupStart = row + 1;
            } else if (text != group && !(text.isEmpty() && (options & IgnoreEmpty))) {
                // With IgnoreEmpty an empty text does not get here, and its record stays in the
                // group above.
                closeGroup();
                group = text;
            }
            ++row;
        }
        closeGroup();
    } else {
        // The records are merely stepped over, so that a grand total lands below them.
        row += texts.size();
    }
    if (options & SummaryBelow)
        lines.append({row, firstRow, row - 1, i18n("Grand Total")});
    return lines;
}

/// Above records in which there is more than texts, titles are told apart even where no list of the workbook tells of them.
static bool hasTitles(const Sheet *sheet, const QRect &range)
{
    const QRect first(range.topLeft(), QSize(range.width(), 1));
    return knownHeader(sheet, range, Qt::Vertical).value_or(looksLikeHeader(sheet, first) && !looksLikeHeader(sheet, first.translated(0, 1)));
}

QList<int> SubtotalDialog::chosenColumns() const
{
    QList<int> columns;
    for (int i = 0; i < m_columns->count(); ++i) {
        if (m_columns->item(i)->checkState() == Qt::Checked)
            columns.append(m_list.left() + i);
    }
    return columns;
}

/// From the last one to the first.
QVector<int> SubtotalDialog::rowsWithSubtotals() const
{
    QVector<int> rows;
    const Sheet *const sheet = m_selection->activeSheet();
    // Counts on the cells being visited row by row. A row with several totals is recognised only
    // by comparing with the last one added, and accept() needs the result sorted for its binary
    // search.
    sheet->cellStorage()->visitContent(m_list, [&](const Cell &cell) {
        const bool isKnown = !rows.isEmpty() && rows.constLast() == cell.row();
        // Looks at the text of the formula, so a row in which SUBTOTAL was typed by hand counts as
        // well.
        if (!isKnown && cell.isFormula() && cell.userInput().contains("SUBTOTAL"))
            rows.append(cell.row());
    });
    std::reverse(rows.begin(), rows.end());
    return rows;
}

/// Of the lines with totals, those whose groups lie around the groups of a column: their labels stand further to the left, or
/// the column changes within a group that has its total.
QSet<int> SubtotalDialog::outerTotals(const QStringList &texts, const QSet<int> &totals, int firstRow) const
{
    // The totals are indexes into texts, not rows. With North, South, total the column changes
    // before a total comes, so the totals belong to a wider grouping and all count as outer. With
    // North, total, South, total nothing changes within a group, and the labels decide below.
    bool changesWithin = false;
    QString group;
    for (int i = 0; i < texts.size(); ++i) {
        if (totals.contains(i)) {
            // Forgets the group, so that a change from one side of a total to the other is not
            // taken for a change within.
            group.clear();
        } else if (!texts.at(i).isEmpty()) {
            changesWithin |= !group.isEmpty() && texts.at(i) != group;
            group = texts.at(i);
        }
    }
    if (changesWithin)
        return totals;

    QSet<int> outer;
    const int column = m_list.left() + m_column->currentIndex();
    for (int line : totals) {
        // For the first column of the list there is nothing further left, so no total is outer.
        for (int left = m_list.left(); left < column; ++left) {
            if (Cell(m_selection->activeSheet(), left, firstRow + line).value().isString())
                outer.insert(line);
        }
    }
    return outer;
}

// The rows are those after the insertion, so the contents fit only once change() has shifted the
// cells.
ContentsCommand::Contents SubtotalDialog::contentsOf(const QVector<Line> &lines) const
{
    const Sheet *const sheet = m_selection->activeSheet();
    const int labels = m_list.left() + m_column->currentIndex();
    const QList<int> columns = chosenColumns();
    ContentsCommand::Contents contents;
    Formula formula; // the same for all groups of the same size
    int height = 0;
    for (const Line &line : lines) {
        // Where the grouping column gets a total itself, the formula needs this cell and the label
        // is left out.
        if (!columns.contains(labels))
            contents.values.insert(labels, line.row, Value(line.label));
        for (int column : columns) {
            const Cell cell(sheet, column, line.row);
            // Each line stands directly below its range, so groups of equal height have the same
            // distances between formula and range. One parsed formula then serves them in all
            // columns, bound to each cell, and is made anew only when the height differs.
            if (formula.isEmpty() || height != line.lastRow - line.firstRow) {
                const QString name = Cell::columnName(uint(column));
                formula = Formula(cell.sheet(), cell);
                // The functions are listed in the order of their codes, which start at 1: Sum has
                // index 8 and gives 9.
                formula.setExpression(QString("=SUBTOTAL(%1; %2%3:%2%4)").arg(m_function->currentIndex() + 1).arg(name).arg(line.firstRow).arg(line.lastRow));
                height = line.lastRow - line.firstRow;
            }
            contents.formulas.insert(column, line.row, formula.boundTo(cell));
        }
    }
    return contents;
}

// Collects the steps as children of one command, in the order they depend on: the rows of lines
// are counted without the removed ones, so removal comes before insertion, and the contents go
// into the rows that the insertion opened.
void SubtotalDialog::change(const QVector<int> &removedRows, const QVector<Line> &lines)
{
    Sheet *const sheet = m_selection->activeSheet();
    auto group = std::make_unique<VyUndoCommand>();
    group->setText(i18nc("(qtundo-format)", "Subtotals"));

    // Rows that a filter hides would not move with their records.
    Database database = Cell(sheet, m_list.topLeft()).database();
    if (!database.isEmpty() && !database.filter().isEmpty()) {
        database.setFilter(Filter());
        auto *const showAll = new ApplyFilterCommand(group.get());
        showAll->setDatabase(database);
        showAll->setSheet(sheet);
        showAll->add(database.range().lastRange(), sheet);
    }
    const auto rowsOf = [&](const auto &lines, const auto &rowOf) {
        QVector<QRect> rows;
        // These strips are as wide as the list and no wider, so cells beside it stay where they
        // are.
        for (const auto &line : lines)
            rows.append(QRect(m_list.left(), rowOf(line), m_list.width(), 1));
        return Region::united(rows, sheet);
    };
    const auto shift = [&](const Region &rows, bool isRemoval) {
        // Adding no command for an empty region lets the check of childCount() below notice that
        // there is nothing to do.
        if (rows.isEmpty())
            return;
        auto *const command = new ShiftManipulator(group.get());
        command->setDirection(ShiftManipulator::ShiftDown);
        command->setReverse(isRemoval);
        command->setSheet(sheet);
        command->append(rows);
    };
    shift(rowsOf(removedRows, [](int row) { return row; }), true);
    shift(rowsOf(lines, [](const Line &line) { return line.row; }), false);

    // Labels and formulas are entered first, and the style then takes its cells from that command,
    // so the font changes just where something was written.
    if (!lines.isEmpty()) {
        const auto *const entered = new ContentsCommand(sheet, contentsOf(lines), group.get());
        auto *const look = new StyleCommand(group.get());
        look->setFontBold(true);
        look->setFontItalic(true);
        look->setFontUnderline(true);
        look->setSheet(sheet);
        look->append(*entered);
    }
    // Without a filter to lift and rows to remove or insert, no undo step is made.
    if (group->childCount() == 0)
        return;
    // The list ends lower by the lines added and higher by those removed: with three new and two
    // old ones it grows by one row.
    new ListSelection(m_selection, m_selection->marked().lastRange(), m_list.adjusted(0, 0, 0, lines.size() - removedRows.size()), group.get());
    carryOut(std::move(group), m_selection->activeSheet()->map());
}

void SubtotalDialog::slotUser1()
{
    // Without new lines this is a pure removal. The accept() of the base class closes the dialog,
    // as the one of this class would insert subtotals again.
    change(rowsWithSubtotals(), {});
    Dialog::accept();
}

void SubtotalDialog::accept()
{
    if (chosenColumns().isEmpty()) {
        VyAsk::tell(VyAsk::Sorry, i18n("You need to select at least one column for adding subtotals."), this);
        // Returns without closing, so the user can still tick a column.
        return;
    }
    const QVector<int> existing = rowsWithSubtotals();
    const QVector<int> removed = m_replace->isChecked() ? existing : QVector<int>();
    // A row of titles is no record and must not form a group, so the records start one row lower
    // if there is one.
    const int first = m_list.top() + int(hasTitles(m_selection->activeSheet(), m_list));
    QStringList texts;
    QSet<int> totals;
    for (int row = first; row <= m_list.bottom(); ++row) {
        // The rows run from last to first, while the search needs them ascending, hence the
        // reverse iterators.
        const bool isTotal = std::binary_search(existing.rbegin(), existing.rend(), row);
        // Totals that are kept stay among the texts, and the size before appending is their index.
        // Totals to be replaced are left out, so that the texts describe the list as it stands
        // after the removal, which is what the row numbers in subtotalLines() assume.
        if (isTotal && !m_replace->isChecked())
            totals.insert(texts.size());
        if (!isTotal || !m_replace->isChecked())
            texts.append(Cell(m_selection->activeSheet(), m_list.left() + m_column->currentIndex(), row).displayText());
    }
    Options options;
    options.setFlag(IgnoreEmpty, m_ignoreEmpty->isChecked());
    options.setFlag(SummaryBelow, m_summaryBelow->isChecked());
    options.setFlag(SummaryOnly, m_summaryOnly->isChecked());
    // The options and texts are read completely before anything in the sheet moves, because
    // change() shifts the very rows they come from.
    change(removed, subtotalLines(texts, outerTotals(texts, totals, first), first, options));
    Dialog::accept();
}
