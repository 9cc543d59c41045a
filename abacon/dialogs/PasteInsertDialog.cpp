// SPDX-License-Identifier: LGPL-2.0-or-later
#include "PasteInsertDialog.h"

#include "CarryOut.h"
#include "PasteCommand.h"
#include "Selection.h"

#include <Sheet.h>

#include <KLocalizedString>

#include <QClipboard>
#include <QDialogButtonBox>
#include <QGroupBox>
#include <QGuiApplication>
#include <QRadioButton>
#include <QVBoxLayout>

using namespace Orvanta::Abacon;

// Lets the user choose where existing cells go and pastes the clipboard into the gap. The
// constructor builds the two choices and connects the buttons; slotOk turns the checked choice
// into the insertion mode of a PasteCommand and passes it to carryOut with the marked region. The
// selection is a plain pointer that the dialog doesn't own, so it has to outlive the dialog.
PasteInsertDialog::PasteInsertDialog(QWidget *parent, Selection *selection)
    : QDialog(parent)
    , m_selection(selection)
{
    setObjectName("PasteInsertDialog");
    setWindowTitle(i18n("Paste Inserting Cells"));
    auto *const group = new QGroupBox(i18n("Insert"), this);
    m_right = new QRadioButton(i18n("Move towards right"), group);
    m_right->setChecked(true);
    auto *const choices = new QVBoxLayout(group);
    choices->addWidget(m_right);
    // Needs no member: radio buttons with the same parent exclude each other, so an unchecked
    // m_right means this one.
    choices->addWidget(new QRadioButton(i18n("Move towards bottom"), group));

    auto *const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
    connect(buttons, &QDialogButtonBox::accepted, this, &PasteInsertDialog::slotOk);
    connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto *const layout = new QVBoxLayout(this);
    layout->addWidget(group);
    layout->addWidget(buttons);
}

void PasteInsertDialog::slotOk()
{
    auto command = std::make_unique<PasteCommand>();
    command->setSelection(m_selection);
    command->setInsertionMode(m_right->isChecked() ? PasteCommand::PasteShiftRight : PasteCommand::PasteShiftDown);
    // If the command can't take the clipboard data, it is dropped without running, and the dialog
    // closes all the same.
    if (command->setMimeData(QGuiApplication::clipboard()->mimeData(), m_selection->activeSheet()->map()))
        carryOut(std::move(command), m_selection->marked());
    accept();
}
