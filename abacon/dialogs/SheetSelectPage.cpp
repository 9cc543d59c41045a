// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SheetSelectPage.h"

#include <KLocalizedString>

#include <QGridLayout>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>

#include <functional>

namespace Orvanta::Abacon
{
// Lets the user choose between all sheets, the active sheet and a list put together by hand.
// Sheets are copied from the left list to the right one with the buttons or by dragging, and the
// right list holds the order and the repeats. Changes to the radio buttons and to the rows of the
// right list are announced through choiceChanged(). A listener then asks choice() for the kind and
// selectedSheets() for the names, which are returned whichever radio button is on.
SheetSelectPage::SheetSelectPage(const QStringList &sheets, QWidget *parent)
    : QWidget(parent)
    , m_allSheets(new QRadioButton(i18n("All Sheets")))
    , m_activeSheet(new QRadioButton(i18n("Active Sheet")))
    , m_selectedSheets(new QRadioButton(i18n("Selected Sheets:")))
    , m_available(new QListWidget)
    , m_selected(new QListWidget)
{
    setWindowTitle(i18n("Sheets"));
    m_allSheets->setObjectName("allSheetsButton");
    m_activeSheet->setObjectName("activeSheetButton");
    m_selectedSheets->setObjectName("selectedSheetsButton");
    m_available->setObjectName("ListViewAvailable");
    m_selected->setObjectName("ListViewSelected");
    // Set before the signals are connected, so building the page announces nothing. The lists and
    // their buttons are disabled further down to match this choice.
    m_activeSheet->setChecked(true);
    m_available->addItems(sheets);
    m_available->setToolTip(i18n("Available sheets"));
    m_available->setWhatsThis(i18n("<b>List of all available sheets.</b><br>\nTo print a sheet you have to select one or more sheets in this list and use the "
                                   "buttons to insert the selected sheet(s) in the right-hand list, which lists all sheets that are printed.<br>\nYou can "
                                   "insert a sheet as often as you like, this way it will be printed multiple times. This is useful for dividers or title "
                                   "pages, for example."));
    m_selected->setToolTip(i18n("List of sheets to print in given order"));
    m_selected->setWhatsThis(i18n("<b>List of sheets to print.</b><br>\nOnly the sheets listed here will be printed in the order of listing. You can change the "
                                  "print order with the up and down buttons.<br>\nIt is even possible to print a sheet more than once. Just insert the desired "
                                  "sheet again and order the list to your needs."));
    // The left list gives away copies and accepts no drops, so it stays complete. The right list
    // accepts drops, and dragging within it moves a row instead of doubling it.
    m_available->setDragDropMode(QAbstractItemView::DragOnly);
    m_available->setDefaultDropAction(Qt::CopyAction);
    m_selected->setDragDropMode(QAbstractItemView::DragDrop);
    m_selected->setDefaultDropAction(Qt::MoveAction);
    // What is dropped comes between the others, and never takes the place of one.
    connect(m_selected->model(), &QAbstractItemModel::rowsInserted, this, [this](const QModelIndex &, int first, int last) {
        // Both ends of the range belong to the new rows. Changing the flags sends dataChanged and
        // not rowsInserted, so this handler does not set itself off again.
        for (int row = first; row <= last; ++row)
            m_selected->item(row)->setFlags(m_selected->item(row)->flags() & ~Qt::ItemIsDropEnabled);
    });

    auto *const layout = new QGridLayout(this);
    layout->addWidget(m_allSheets, 0, 0, 1, 4);
    layout->addWidget(m_activeSheet, 1, 0, 1, 4);
    layout->addWidget(m_selectedSheets, 2, 0, 1, 4);
    layout->addWidget(m_available, 3, 0, 6, 1);
    layout->addWidget(m_selected, 3, 2, 6, 1);

    // The lists span grid rows 3 to 8 in columns 0 and 2. The copying and removing buttons stand
    // between them in column 1, the moving ones to the right in column 3. Removing works by
    // deleting the items, as a list item takes itself out of its list when it is destroyed. The
    // move actions may pass a row outside the list, which moveSheet() ignores.
    const struct {
        const char *name;
        const char *icon;
        QString tip;
        int row, column;
        std::function<void()> action;
    } buttons[] = {
        {"ButtonSelectAll", "go-last", i18n("Select all sheets"), 4, 1, [this] { addSheets(false); }},
        {"ButtonSelect", "go-next", i18n("Select sheets"), 5, 1, [this] { addSheets(true); }},
        {"ButtonRemove", "go-previous", i18n("Remove sheets"), 6, 1, [this] { qDeleteAll(m_selected->selectedItems()); }},
        {"ButtonRemoveAll", "go-first", i18n("Clear Selection"), 7, 1, [this] { m_selected->clear(); }},
        {"ButtonMoveTop", "go-top", i18n("Move selected sheet to the top"), 4, 3, [this] { moveSheet(0); }},
        {"ButtonMoveUp", "go-up", i18n("Move selected sheet up"), 5, 3, [this] { moveSheet(m_selected->currentRow() - 1); }},
        {"ButtonMoveDown", "go-down", i18n("Move selected sheet down"), 6, 3, [this] { moveSheet(m_selected->currentRow() + 1); }},
        {"ButtonMoveBottom", "go-bottom", i18n("Move selected sheet to the bottom"), 7, 3, [this] { moveSheet(m_selected->count() - 1); }},
    };
    QList<QWidget *> dependent{m_available, m_selected};
    for (const auto &entry : buttons) {
        auto *const button = new QPushButton(QIcon::fromTheme(entry.icon), QString());
        button->setObjectName(entry.name);
        button->setToolTip(entry.tip);
        // The buttons show an icon without text, so the tip also serves as the name that screen
        // readers announce.
        button->setAccessibleName(entry.tip);
        // The connection keeps its own copy of the action, so the array may go when the
        // constructor ends.
        connect(button, &QPushButton::clicked, this, entry.action);
        layout->addWidget(button, entry.row, entry.column);
        dependent.append(button);
    }
    for (QWidget *widget : qAsConst(dependent)) {
        widget->setEnabled(false);
        connect(m_selectedSheets, &QRadioButton::toggled, widget, &QWidget::setEnabled);
    }
    // A switch makes one button go off and another go on, and both send toggled. Reporting just
    // the one that goes on gives a single choiceChanged() for each switch.
    for (const QRadioButton *button : {m_allSheets, m_activeSheet, m_selectedSheets})
        connect(button, &QRadioButton::toggled, this, [this](bool isOn) { isOn ? emit choiceChanged() : void(); });
    // A move by button takes a row out and puts it in again, so it is announced twice, and at the
    // first signal the moved sheet is missing from selectedSheets().
    for (const auto change : {&QAbstractItemModel::rowsInserted, &QAbstractItemModel::rowsRemoved})
        connect(m_selected->model(), change, this, &SheetSelectPage::choiceChanged);
    // Clearing the list resets its model without sending rowsRemoved, so it needs this extra
    // connection.
    connect(m_selected->model(), &QAbstractItemModel::modelReset, this, &SheetSelectPage::choiceChanged);
}

// The child widgets are destroyed by the QWidget base, after this class's own part has gone but
// before Qt drops the connections. A signal from the list at that point would reach an object that
// is no longer a SheetSelectPage.
SheetSelectPage::~SheetSelectPage()
{
    m_selected->model()->disconnect(this); // the list is emptied once more
}

SheetSelectPage::Choice SheetSelectPage::choice() const
{
    return m_allSheets->isChecked() ? AllSheets : (m_activeSheet->isChecked() ? ActiveSheet : SelectedSheets);
}

QStringList SheetSelectPage::selectedSheets() const
{
    QStringList sheets;
    for (int row = 0; row < m_selected->count(); ++row)
        sheets.append(m_selected->item(row)->text());
    return sheets;
}

/// At the top, in the order of the workbook.
void SheetSelectPage::addSheets(bool onlyHighlighted)
{
    // Runs backwards because each sheet is put in at row 0: for A, B, C it inserts C, then B, then
    // A, which leaves A, B, C above what was there before.
    for (int row = m_available->count() - 1; row >= 0; --row) {
        const QListWidgetItem *const sheet = m_available->item(row);
        if (!onlyHighlighted || sheet->isSelected())
            m_selected->insertItem(0, sheet->text());
    }
}

// The target is the row where the sheet ends up. With A, B, C and A current, target 1 takes A out,
// leaving B, C, and puts it back at 1 for B, A, C.
void SheetSelectPage::moveSheet(int target)
{
    const int row = m_selected->currentRow();
    // The row is -1 when no sheet is current. Up from the first row asks for -1 and down from the
    // last asks for the count; both leave the list as it is.
    if (row < 0 || target < 0 || target >= m_selected->count())
        return;
    m_selected->insertItem(target, m_selected->takeItem(row));
    // Keeps the moved sheet current, so that repeated clicks carry the same one further.
    m_selected->setCurrentRow(target);
}
}
