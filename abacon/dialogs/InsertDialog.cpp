// SPDX-License-Identifier: LGPL-2.0-or-later
#include "InsertDialog.h"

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
    AbstractRegionCommand *command = nullptr;
    if (m_rows->isChecked()) {
        command = new InsertDeleteRowManipulator;
    } else if (m_columns->isChecked()) {
        command = new InsertDeleteColumnManipulator;
    } else {
        auto *const shift = new ShiftManipulator;
        shift->setDirection(m_sideways->isChecked() ? ShiftManipulator::ShiftRight : ShiftManipulator::ShiftDown);
        command = shift;
    }
    command->setSheet(m_selection->activeSheet());
    command->setReverse(m_mode == RemoveCells);
    command->add(*m_selection);
    if (!command->execute(m_selection->canvas()) && !command->isHandedOver())
        delete command;
    accept();
}
