// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InsertDialog.h"

#include "CarryOut.h"
#include "InsertDeleteColumnManipulator.h"
#include "InsertDeleteRowManipulator.h"
#include "Selection.h"
#include "ShiftManipulator.h"

#include <KLocalizedString>

#include <QDialogButtonBox>
#include <QGroupBox>
#include <QRadioButton>
#include <QVBoxLayout>

using namespace Orvanta::Abacon;

InsertDialog::InsertDialog(QWidget *parent, Selection *selection, Mode mode)
    : QDialog(parent)
    , m_selection(selection)
    , m_mode(mode)
{
    const bool inserts = mode == InsertCells;
    setWindowTitle(inserts ? i18n("Insert Cells") : i18n("Remove Cells"));
    auto *const group = new QGroupBox(inserts ? i18n("Insert") : i18n("Remove"), this);
    m_sideways = new QRadioButton(inserts ? i18n("Move towards right") : i18n("Move towards left"), group);
    m_vertically = new QRadioButton(inserts ? i18n("Move towards bottom") : i18n("Move towards top"), group);
    m_rows = new QRadioButton(inserts ? i18n("Insert rows") : i18n("Remove rows"), group);
    m_columns = new QRadioButton(inserts ? i18n("Insert columns") : i18n("Remove columns"), group);
    m_sideways->setChecked(true);
    auto *const choices = new QVBoxLayout(group);
    for (QRadioButton *button : {m_sideways, m_vertically, m_rows, m_columns})
        choices->addWidget(button);

    auto *const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    connect(buttons, &QDialogButtonBox::accepted, this, &InsertDialog::slotOk);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(group);
    layout->addWidget(buttons);
}

void InsertDialog::slotOk()
{
    std::unique_ptr<AbstractRegionCommand> command;
    if (m_rows->isChecked()) {
        command = std::make_unique<InsertDeleteRowManipulator>();
    } else if (m_columns->isChecked()) {
        command = std::make_unique<InsertDeleteColumnManipulator>();
    } else {
        auto shift = std::make_unique<ShiftManipulator>();
        shift->setDirection(m_sideways->isChecked() ? ShiftManipulator::ShiftRight : ShiftManipulator::ShiftDown);
        command = std::move(shift);
    }
    command->setReverse(m_mode == RemoveCells);
    carryOut(std::move(command), m_selection->marked());
    accept();
}
