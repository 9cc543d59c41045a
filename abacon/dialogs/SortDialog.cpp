// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SortDialog.h"

#include "CarryOut.h"
#include "CustomLists.h"
#include "Selection.h"
#include "SortManipulator.h"

#include <Cell.h>
#include <CellStorage.h>
#include <Limits.h>
#include <Map.h>
#include <Sheet.h>
#include <ValueConverter.h>

#include <KLocalizedString>

#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QHeaderView>
#include <QPushButton>
#include <QRadioButton>
#include <QShortcut>
#include <QStyledItemDelegate>
#include <QTableWidget>

#include <algorithm>

using namespace Orvanta::Abacon;

namespace
{
// Asks how to sort the last range of the selection and hands a SortManipulator to carryOut(). Each
// table row is a criterion, the topmost compared first. Its state is the Qt::UserRole data of its
// three cells: column or row number, order and case sensitivity; accept() reads that data, while
// text and icons just display it. freeIndexes() finds what can still be added, and the delegate
// and the Add button choose from it, so no column or row comes twice. A change of direction and
// Reset both rebuild the table through refillCriteria().
enum TableColumn {
    Item,
    SortOrder,
    CaseSensitivity,
};

/// Offers another column, or row, for a criterion: one that is free, or its own.
class CriterionDelegate : public QStyledItemDelegate
{
public:
    explicit CriterionDelegate(SortDialog *dialog)
        : QStyledItemDelegate(dialog), m_dialog(dialog) { }

    QWidget *createEditor(QWidget *parent, const QStyleOptionViewItem &, const QModelIndex &) const override
    {
        // Without an editor the cell keeps its value: if nothing is free, the criterion has no
        // other column or row to change to.
        return m_dialog->freeIndexes().isEmpty() ? nullptr : new QComboBox(parent);
    }
    void setEditorData(QWidget *editor, const QModelIndex &index) const override
    {
        const int own = index.data(Qt::UserRole).toInt();
        QList<int> choices = m_dialog->freeIndexes();
        // The criterion's own number is in use and so not among the free ones. It is put in at its
        // sorted place: own 3 with 2 and 5 free gives 2, 3, 5.
        choices.insert(std::lower_bound(choices.begin(), choices.end(), own), own);
        auto *const combo = static_cast<QComboBox *>(editor);
        for (int choice : qAsConst(choices))
            combo->addItem(m_dialog->criterionLabel(choice), choice);
        combo->setCurrentIndex(combo->findData(own));
    }
    void setModelData(QWidget *editor, QAbstractItemModel *model, const QModelIndex &index) const override
    {
        const auto *const combo = static_cast<const QComboBox *>(editor);
        // Text and number have to change together, as the text is what the user sees and the
        // number is what the sort and freeIndexes() go by.
        model->setData(index, combo->currentText(), Qt::DisplayRole);
        model->setData(index, combo->currentData(), Qt::UserRole);
    }

private:
    SortDialog *const m_dialog;
};

void showOrder(QTableWidgetItem *item, Qt::SortOrder order)
{
    const bool isAscending = order == Qt::AscendingOrder;
    item->setData(Qt::UserRole, order);
    item->setText(isAscending ? i18n("Ascending") : i18n("Descending"));
    item->setIcon(QIcon::fromTheme(isAscending ? "view-sort-ascending" : "view-sort-descending"));
}

// The check state must come first because each change calls itemChanged(), which takes the check
// mark as the truth. If the data were set to sensitive while the box was still unchecked,
// itemChanged() would see a mismatch and set the cell back to insensitive.
void showSensitivity(QTableWidgetItem *item, Qt::CaseSensitivity sensitivity)
{
    const bool isSensitive = sensitivity == Qt::CaseSensitive;
    item->setCheckState(isSensitive ? Qt::Checked : Qt::Unchecked); // first: the others follow it
    item->setData(Qt::UserRole, sensitivity);
    item->setText(isSensitive ? i18n("Case Sensitive") : i18n("Case Insensitive"));
}

/// The selected rows of the table, in order.
QList<int> selectedRows(const QTableWidget &table)
{
    QList<int> rows;
    const QModelIndexList indexes = table.selectionModel()->selectedRows();
    for (const QModelIndex &index : indexes)
        rows.append(index.row());
    // The selection model may list rows in the order they were picked. The callers need them
    // ascending: they remove from the end, look for blocks and use the first and last.
    std::sort(rows.begin(), rows.end());
    return rows;
}
}

SortDialog::SortDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
    , m_range(Region::normalized(selection->marked().lastRange()))
{
    setObjectName("SortDialog");
    setCaption(i18n("Sort"));
    setButtons(Ok | Cancel | Reset | Details);
    setMainWidget(buildMain());
    setDetailsWidget(buildDetails());
    // Needs the widgets built above, and comes before the connections below so that setting the
    // radio buttons and the header box does not run their slots. The table is filled once, at the
    // end of this call.
    initFromSelection();
    (isVertical() ? m_vertical : m_horizontal)->setFocus();

    connect(m_useHeader, &QCheckBox::toggled, this, &SortDialog::useHeaderChanged);
    // One of the two buttons is enough: they exclude each other, so each change of direction
    // toggles this one as well.
    connect(m_horizontal, &QRadioButton::toggled, this, &SortDialog::orientationChanged);
    connect(m_table, &QTableWidget::itemDoubleClicked, this, &SortDialog::itemActivated); // Return presses OK
    // Works while the table itself has the focus, so a space typed into an open editor is not
    // taken away from it.
    auto *const space = new QShortcut(Qt::Key_Space, m_table, nullptr, nullptr, Qt::WidgetShortcut);
    connect(space, &QShortcut::activated, this, [this] {
        if (QTableWidgetItem *const item = m_table->currentItem())
            itemActivated(item);
    });
    connect(m_table, &QTableWidget::itemChanged, this, &SortDialog::itemChanged);
    connect(m_table, &QTableWidget::itemSelectionChanged, this, &SortDialog::itemSelectionChanged);
    connect(m_add, &QPushButton::clicked, this, &SortDialog::addCriterion);
    connect(m_remove, &QPushButton::clicked, this, &SortDialog::removeCriterion);
    connect(m_up, &QPushButton::clicked, this, &SortDialog::moveCriterionUp);
    connect(m_down, &QPushButton::clicked, this, &SortDialog::moveCriterionDown);
    connect(this, &KDialog::okClicked, this, &SortDialog::accept);
}

QWidget *SortDialog::buildMain()
{
    auto *const direction = new QGroupBox(i18n("Direction"));
    m_horizontal = new QRadioButton(i18n("Sort data grouped in columns horizontally"));
    m_horizontal->setObjectName("m_sortHorizontal");
    m_horizontal->setToolTip(i18n("The columns change places. They are compared by the first of the rows given below; where that is equal, by the next."));
    m_vertical = new QRadioButton(i18n("Sort data grouped in rows vertically"));
    m_vertical->setObjectName("m_sortVertical");
    m_vertical->setToolTip(i18n("The rows change places. They are compared by the first of the columns given below; where that is equal, by the next."));
    auto *const directions = new QVBoxLayout(direction);
    for (QRadioButton *button : {m_horizontal, m_vertical}) {
        button->setWhatsThis(button->toolTip());
        directions->addWidget(button);
    }
    // Has no text yet: refillCriteria() sets it, since it speaks of the first row or the first
    // column depending on the direction.
    m_useHeader = new QCheckBox;
    m_useHeader->setObjectName("m_useHeader");

    auto *const page = new QWidget;
    auto *const layout = new QVBoxLayout(page);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(direction);
    layout->addWidget(m_useHeader);
    layout->addWidget(buildTable(), 1);
    return page;
}

QWidget *SortDialog::buildTable()
{
    m_table = new QTableWidget(0, 3);
    m_table->setObjectName("m_tableWidget");
    m_table->setMinimumSize(55 * fontMetrics().averageCharWidth(), 100);
    // A double click is left out here because it is connected to itemActivated(), which switches
    // order and case sensitivity. The Item cell opens its editor by a click on a selected row or
    // by the edit key.
    m_table->setEditTriggers(QAbstractItemView::SelectedClicked | QAbstractItemView::EditKeyPressed);
    m_table->setAlternatingRowColors(true);
    m_table->setSelectionBehavior(QAbstractItemView::SelectRows);
    m_table->setShowGrid(false);
    m_table->setTabKeyNavigation(false);
    // The labels go by position and have to keep the order of TableColumn.
    m_table->setHorizontalHeaderLabels({i18n("Item"), i18n("Sort Order"), i18n("Case Sensitivity")});
    m_table->verticalHeader()->hide();
    m_table->horizontalHeader()->setSectionResizeMode(QHeaderView::ResizeToContents);
    // Must follow the line above, which sets the mode of all columns and would undo the
    // stretching.
    m_table->horizontalHeader()->setSectionResizeMode(Item, QHeaderView::Stretch);
    m_table->setItemDelegateForColumn(Item, new CriterionDelegate(this));

    auto *const part = new QWidget;
    auto *const layout = new QHBoxLayout(part);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_table, 1);
    auto *const buttons = new QVBoxLayout;
    const auto add = [&](const char *name, const char *icon, const QString &text) {
        auto *const button = new QPushButton(QIcon::fromTheme(icon), text);
        button->setObjectName(name);
        // Otherwise a focused button would become the default one of the dialog, and Return would
        // press it instead of OK.
        button->setAutoDefault(false);
        buttons->addWidget(button);
        return button;
    };
    m_add = add("m_addButton", "list-add", i18n("Add"));
    m_remove = add("m_removeButton", "list-remove", i18n("Remove"));
    m_up = add("m_upButton", "go-up", i18n("Move Up"));
    m_down = add("m_downButton", "go-down", i18n("Move Down"));
    buttons->addStretch();
    layout->addLayout(buttons);
    return part;
}

QWidget *SortDialog::buildDetails()
{
    auto *const details = new QWidget;
    m_useCustomList = new QCheckBox(i18n("Use custom list"));
    m_useCustomList->setObjectName("m_useCustomLists");
    m_customList = new QComboBox;
    m_customList->setObjectName("m_customList");
    m_customList->setEnabled(false);
    m_customList->setMaximumWidth(30 * fontMetrics().averageCharWidth());
    const QList<QStringList> lists = CustomLists::builtIn() + CustomLists::load();
    // The joined text is for reading. The list itself goes along as data, so accept() does not
    // have to split the text, and an entry that contains a comma stays whole.
    for (const QStringList &list : lists)
        m_customList->addItem(list.join(", "), list);
    m_copyFormat = new QCheckBox(i18n("Copy cell formatting (Borders, Colors, Text Style)"));
    m_copyFormat->setObjectName("m_copyLayout");
    connect(m_useCustomList, &QCheckBox::toggled, m_customList, &QWidget::setEnabled);

    auto *const grid = new QGridLayout(details);
    grid->addWidget(m_useCustomList, 0, 0);
    grid->addWidget(m_customList, 0, 1);
    grid->addWidget(m_copyFormat, 1, 0, 1, 2);
    return details;
}

void SortDialog::initFromSelection()
{
    // A range as high as the sheet consists of whole columns, and for these sorting horizontally
    // is not offered.
    const bool hasWholeColumns = m_range.height() == lastRow;
    m_horizontal->setEnabled(!hasWholeColumns && m_range.width() > 1);
    m_vertical->setEnabled(m_range.height() > 1); // people sort whole rows, too
    // Takes the one direction that is possible or, if both are, goes by the shape: 3 columns by 10
    // rows sorts the rows, 10 by 3 the columns, and a square range the columns too. For a single
    // cell both buttons are disabled and the horizontal one is checked.
    const bool isVertical = m_vertical->isEnabled() && (!m_horizontal->isEnabled() || m_range.width() < m_range.height());
    (isVertical ? m_vertical : m_horizontal)->setChecked(true);
    // Depends on the direction just chosen and has to come before the refill, because the labels
    // of the criteria are taken from the header cells when this box is checked.
    m_useHeader->setChecked(SortManipulator::hasHeader(m_selection->activeSheet(), m_range, isVertical));
    refillCriteria();
}

// When true, rows change places and the criteria are columns; when false, columns change places
// and the criteria are rows. The number of a criterion is to be read accordingly throughout.
bool SortDialog::isVertical() const
{
    return m_vertical->isChecked();
}

QString SortDialog::plainLabel(int index) const
{
    return isVertical() ? i18n("Column %1", Cell::columnName(uint(index))) : i18n("Row %1", QString::number(index));
}

QString SortDialog::criterionLabel(int index) const
{
    if (!m_useHeader->isChecked())
        return plainLabel(index);
    // The index is a column or row number of the sheet, not an offset into the range. For a range
    // that starts in row 2, criterion 4 takes its name from D2 when sorting vertically.
    const Cell header(m_selection->activeSheet(), isVertical() ? QPoint(index, m_range.top()) : QPoint(m_range.left(), index));
    const QString text = header.sheet()->map()->converter()->asString(header.value()).asString();
    // An empty header cell gives the plain name in brackets, such as (Column D), which sets it
    // apart from a real header text.
    return text.isEmpty() ? '(' + plainLabel(index) + ')' : text;
}

// Returns, in ascending order, the columns or rows of the range that have content and are not in
// the table yet. With 2, 3 and 5 filled and 3 in use it gives 2 and 5.
QList<int> SortDialog::freeIndexes() const
{
    QSet<int> used;
    // Each row must have its Item cell by the time this runs, as the pointer is used unchecked.
    // appendCriterion() and moveRow() both put the cell in before they return.
    for (int row = 0; row < m_table->rowCount(); ++row)
        used.insert(m_table->item(row, Item)->data(Qt::UserRole).toInt());
    // Whole rows have thousands of columns with nothing to sort by.
    QSet<int> filled;
    m_selection->activeSheet()->cellStorage()->visitContent(m_range, [&](const Cell &cell) { filled.insert(isVertical() ? cell.column() : cell.row()); });
    // An empty range still offers its first column or row, so that the table does not start
    // without a criterion.
    if (filled.isEmpty())
        filled.insert(isVertical() ? m_range.left() : m_range.top());
    QList<int> result = (filled - used).values();
    // A set has no order of its own, while addCriterion() takes the first entry as the lowest and
    // the delegate searches the list by halves.
    std::sort(result.begin(), result.end());
    return result;
}

void SortDialog::refillCriteria()
{
    // Must come first: freeIndexes() leaves out what the table contains, so it returns all
    // candidates just when the table is empty.
    m_table->setRowCount(0);
    const QList<int> all = freeIndexes();
    for (int index : all)
        appendCriterion(index);
    // All candidates are now in the table, which leaves nothing to add, and the new rows are not
    // selected, so there is nothing to remove or move either.
    for (QPushButton *button : {m_add, m_remove, m_up, m_down})
        button->setEnabled(false);
    m_useHeader->setText(isVertical() ? i18n("&First row contains column headers") : i18n("&First column contains row headers"));
}

void SortDialog::addCriterion()
{
    const QList<int> free = freeIndexes();
    if (!free.isEmpty())
        appendCriterion(free.first());
    // The list was read before the criterion was added, so one of its entries is now taken: with
    // two free before, one is left and the button stays on.
    m_add->setEnabled(free.size() > 1);
}

void SortDialog::appendCriterion(int index)
{
    const int row = m_table->rowCount();
    m_table->insertRow(row);
    auto *const item = new QTableWidgetItem(criterionLabel(index));
    item->setData(Qt::UserRole, index);
    // Editable, unlike the two cells after it, so that the delegate can open its list here. Order
    // and case sensitivity are switched by itemActivated().
    item->setFlags(Qt::ItemIsSelectable | Qt::ItemIsEditable | Qt::ItemIsEnabled);
    m_table->setItem(row, Item, item);
    for (TableColumn column : {SortOrder, CaseSensitivity}) {
        auto *const choice = new QTableWidgetItem;
        choice->setFlags(Qt::ItemIsSelectable | Qt::ItemIsUserCheckable | Qt::ItemIsEnabled);
        m_table->setItem(row, column, choice);
    }
    // These two run after the cells have been put into the table, because they fetch them by
    // position. A new criterion is ascending and case sensitive.
    showOrder(m_table->item(row, SortOrder), Qt::AscendingOrder);
    showSensitivity(m_table->item(row, CaseSensitivity), Qt::CaseSensitive);
}

void SortDialog::removeCriterion()
{
    const QList<int> rows = selectedRows(*m_table);
    // Goes from the last row to the first, since removing a row renumbers those below it: with 1
    // and 3 selected, taking out 1 first would turn 3 into 2.
    for (auto row = rows.crbegin(); row != rows.crend(); ++row)
        m_table->removeRow(*row);
    m_add->setEnabled(!freeIndexes().isEmpty());
}

// The target is counted after the row has been taken out: moving row 0 of A, B, C to 2 leaves B, C
// and then gives B, C, A.
void SortDialog::moveRow(int from, int to)
{
    QList<QTableWidgetItem *> items;
    // Taking the cells out hands them over to this method, so removing the row does not delete
    // them. They keep their data, and setItem() gives them back to the table.
    for (int column = 0; column < m_table->columnCount(); ++column)
        items.append(m_table->takeItem(from, column));
    m_table->removeRow(from);
    m_table->insertRow(to);
    for (int column = 0; column < m_table->columnCount(); ++column)
        m_table->setItem(to, column, items[column]);
}

/// The row before each selected block goes behind it, or the other way round: the blocks stay selected.
void SortDialog::moveCriteria(int step)
{
    // Read once, before anything moves. The numbers stay right because a move changes just the
    // places of one block and the row next to it, not those of the blocks further down.
    const QList<int> rows = selectedRows(*m_table);
    const auto isSelected = [&](int row) { return rows.contains(row); };
    for (int row : rows) {
        // A block is handled at its first row, so its other rows are passed over.
        if (isSelected(row - 1))
            continue;
        int last = row;
        while (isSelected(last + 1))
            ++last;
        // Moves the neighbour instead of the block: with B and C selected in A, B, C, D, going up
        // takes A from row 0 to row 2 and gives B, C, A, D. A block that already touches the edge
        // stays where it is.
        if (step < 0 && row > 0)
            moveRow(row - 1, last);
        else if (step > 0 && last < m_table->rowCount() - 1)
            moveRow(last + 1, row);
    }
    // The same criteria are still selected but in other places, so the buttons are set here
    // instead of waiting for a change of selection.
    itemSelectionChanged();
}

void SortDialog::moveCriterionUp()
{
    moveCriteria(-1);
}

void SortDialog::moveCriterionDown()
{
    moveCriteria(1);
}

void SortDialog::itemSelectionChanged()
{
    const QList<int> rows = selectedRows(*m_table);
    m_remove->setEnabled(!rows.isEmpty());
    // The outermost selected row decides: with rows 0 and 3 selected, moving up is off although
    // row 3 has room above it.
    m_up->setEnabled(!rows.isEmpty() && rows.first() > 0);
    m_down->setEnabled(!rows.isEmpty() && rows.last() < m_table->rowCount() - 1);
}

void SortDialog::useHeaderChanged()
{
    const QSignalBlocker blocker(m_table->model()); // or the table measures all of them each time
    for (int row = 0; row < m_table->rowCount(); ++row) {
        QTableWidgetItem *const item = m_table->item(row, Item);
        item->setText(criterionLabel(item->data(Qt::UserRole).toInt()));
    }
    // The model was kept silent during the loop, so the view has not been told that the labels
    // changed and has to be repainted by hand.
    m_table->viewport()->update();
}

// The numbers in the table mean columns in one direction and rows in the other, so the criteria
// are built anew and changes made to them are dropped.
void SortDialog::orientationChanged()
{
    refillCriteria();
}

void SortDialog::itemActivated(QTableWidgetItem *item)
{
    // The Item cell falls through both tests: it is changed through its editor.
    if (item->column() == SortOrder)
        showOrder(item, item->data(Qt::UserRole).toInt() == Qt::DescendingOrder ? Qt::AscendingOrder : Qt::DescendingOrder);
    else if (item->column() == CaseSensitivity)
        showSensitivity(item, item->checkState() == Qt::Checked ? Qt::CaseInsensitive : Qt::CaseSensitive);
}

/// The check mark can be clicked by itself.
void SortDialog::itemChanged(QTableWidgetItem *item)
{
    const Qt::CaseSensitivity wanted = item->checkState() == Qt::Checked ? Qt::CaseSensitive : Qt::CaseInsensitive;
    // The comparison also ends the recursion: showSensitivity() changes the item and so comes back
    // here, and once the stored value agrees with the check mark nothing more is done. The column
    // is tested because the other cells carry different things in the same role.
    if (item->column() == CaseSensitivity && item->data(Qt::UserRole).toInt() != wanted)
        showSensitivity(item, wanted);
}

// Reset rebuilds the criteria alone; direction, header box and details keep their settings. The
// base class is called for each button, Reset included, so its own handling still takes place.
void SortDialog::slotButtonClicked(int button)
{
    if (button == Reset)
        refillCriteria();
    Dialog::slotButtonClicked(button);
}

void SortDialog::accept()
{
    auto command = std::make_unique<SortManipulator>();
    command->setSheet(m_selection->activeSheet());
    command->setSortRows(isVertical());
    command->setSkipFirst(m_useHeader->isChecked());
    command->setCopyFormat(m_copyFormat->isChecked());
    // The command gets criteria as offsets from the edge of the range: for a range that starts at
    // column C, which is 3, a criterion on column E, which is 5, is passed as 2.
    const int first = isVertical() ? m_range.left() : m_range.top();
    // Going from top to bottom passes the criteria in the order in which they are to be compared.
    for (int row = 0; row < m_table->rowCount(); ++row) {
        const auto choice = [&](TableColumn column) { return m_table->item(row, column)->data(Qt::UserRole).toInt(); };
        command->addCriterion(choice(Item) - first, Qt::SortOrder(choice(SortOrder)), Qt::CaseSensitivity(choice(CaseSensitivity)));
    }
    // The combo box holds a list even while the check box is off, so its content counts just when
    // the box is checked.
    if (m_useCustomList->isChecked()) {
        command->setUseCustomList(true);
        command->setCustomList(m_customList->currentData().toStringList());
    }
    command->add(m_range, m_selection->activeSheet());
    carryOut(std::move(command), m_selection->activeSheet()->map());
    m_selection->emitModified();
    Dialog::accept();
}
