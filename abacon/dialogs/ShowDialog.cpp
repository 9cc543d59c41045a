// SPDX-License-Identifier: LGPL-2.0-or-later
#include "ShowDialog.h"

#include "CarryOut.h"
#include "Selection.h"
#include "ShowSheetCommand.h"

#include <Map.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QDialogButtonBox>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QVBoxLayout>

namespace Orvanta::Abacon
{
// Lists the hidden sheets of the workbook and brings back those that are selected. OK and a double
// click both end in accept(), which puts one ShowSheetCommand for each chosen sheet under a common
// parent and gives that parent to carryOut(). The list is filled once, when the dialog is built,
// so accept() looks the sheets up again by name.
ShowDialog::ShowDialog(QWidget *parent, Selection *selection)
    : QDialog(parent)
    , m_selection(selection)
    , m_sheets(new QListWidget)
{
    setObjectName("ShowDialog");
    setWindowTitle(i18n("Show Sheet"));
    resize(200, 150);
    m_sheets->setSelectionMode(QAbstractItemView::MultiSelection);
    m_sheets->addItems(selection->activeSheet()->map()->hiddenSheets());
    auto *buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel);
    buttons->button(QDialogButtonBox::Ok)->setEnabled(m_sheets->count() > 0);
    connect(buttons, &QDialogButtonBox::accepted, this, &ShowDialog::accept);
    connect(buttons, &QDialogButtonBox::rejected, this, &ShowDialog::reject);
    connect(m_sheets, &QListWidget::itemDoubleClicked, this, [this](QListWidgetItem *sheet) {
        sheet->setSelected(true); // the two clicks have toggled it twice
        accept();
    });

    auto *layout = new QVBoxLayout(this);
    layout->addWidget(new QLabel(i18n("Select hidden sheets to show:")));
    layout->addWidget(m_sheets);
    layout->addWidget(buttons);
    m_sheets->setFocus();
}

void ShowDialog::accept()
{
    // Returns without calling the base method, so OK with nothing selected leaves the dialog open.
    if (m_sheets->selectedItems().isEmpty())
        return;
    Map *map = m_selection->activeSheet()->map();
    auto command = std::make_unique<VyUndoCommand>(i18nc("(qtundo-format)", "Show Sheet"));
    // Goes through the rows instead of asking for the selected items, so the commands are made in
    // the order of the list and not in that of the clicks.
    for (int row = 0; row < m_sheets->count(); ++row) {
        // Null stands both for a row that is not selected and for a name the workbook does not
        // find; either is passed over.
        const Sheet *sheet = m_sheets->item(row)->isSelected() ? map->findSheet(m_sheets->item(row)->text()) : nullptr;
        if (sheet)
            new ShowSheetCommand(sheet, command.get());
    }
    carryOut(std::move(command), map);
    QDialog::accept();
}
}
