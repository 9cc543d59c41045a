// SPDX-License-Identifier: LGPL-2.0-or-later
#include "SpecialPasteDialog.h"

#include "CarryOut.h"
#include "PasteCommand.h"
#include "Selection.h"

#include <PasteOperations.h>
#include <Sheet.h>

#include <KLocalizedString>

#include <QButtonGroup>
#include <QClipboard>
#include <QGroupBox>
#include <QGuiApplication>
#include <QHBoxLayout>
#include <QRadioButton>

using namespace Orvanta::Abacon;

// Turns two sets of radio buttons, what to take from the clipboard and how to combine it with the
// cells already there, into one PasteCommand for the marked range. The enum values serve as button
// ids, so slotOk can cast the checked ids straight back to Paste::Mode and Paste::Operation. A
// change of content runs slotToggled, which switches the group of operations on or off.
SpecialPasteDialog::SpecialPasteDialog(QWidget *parent, Selection *selection)
    : Dialog(parent)
    , m_selection(selection)
    , m_modes(new QButtonGroup(this))
    , m_operations(new QButtonGroup(this))
{
    setObjectName("SpecialPasteDialog");
    setCaption(i18n("Special Paste"));
    auto *const page = new QWidget;
    auto *const layout = new QHBoxLayout(page);
    layout->addWidget(addGroup(i18n("Content"),
                               {{"everything", i18n("Everything"), Paste::Everything},
                                {"text", i18n("Text"), Paste::Text},
                                {"format", i18n("Format"), Paste::Format},
                                {"comment", i18n("Comment"), Paste::Comment},
                                {"result", i18n("Result"), Paste::Result},
                                {"noBorder", i18n("Everything without border"), Paste::NoBorder}},
                               m_modes));
    QList<Choice> operations;
    for (const PasteOperation &each : pasteOperations())
        operations.append({each.name, each.text.toString(), each.operation});
    layout->addWidget(addGroup(i18n("Operation"), operations, m_operations));
    setMainWidget(page);
    m_modes->checkedButton()->setFocus();
    connect(m_modes, &QButtonGroup::idToggled, this, &SpecialPasteDialog::slotToggled);
    connect(this, &KDialog::okClicked, this, &SpecialPasteDialog::slotOk);
}

// The first choice becomes the checked one, so the list must not be empty. The value becomes the
// id in the group and has to differ from the others there; -1 would make QButtonGroup pick an id
// of its own.
QGroupBox *SpecialPasteDialog::addGroup(const QString &title, const QList<Choice> &choices, QButtonGroup *group)
{
    auto *const box = new QGroupBox(title);
    auto *const layout = new QVBoxLayout(box);
    for (const Choice &choice : choices) {
        auto *const button = new QRadioButton(choice.text);
        button->setObjectName(choice.name + QLatin1String("Button"));
        group->addButton(button, choice.value);
        layout->addWidget(button);
    }
    layout->addStretch();
    group->buttons().first()->setChecked(true);
    return box;
}

// Reads the state of the group instead of the signal's arguments, since idToggled comes both for
// the button that goes off and for the one that goes on.
void SpecialPasteDialog::slotToggled()
{
    // Disabling leaves the checked operation as it is, so the earlier choice is still there when
    // the content changes back.
    const bool canCalculate = m_modes->checkedId() != Paste::Format && m_modes->checkedId() != Paste::Comment;
    const QList<QAbstractButton *> operations = m_operations->buttons();
    for (QAbstractButton *operation : operations)
        operation->setEnabled(canCalculate);
}

void SpecialPasteDialog::slotOk()
{
    auto command = std::make_unique<PasteCommand>();
    command->setSelection(m_selection);
    command->setMode(Paste::Mode(m_modes->checkedId()));
    command->setOperation(Paste::Operation(m_operations->checkedId()));
    // If the command cannot use the clipboard's data it is dropped here, and the dialog closes all
    // the same.
    if (command->setMimeData(QGuiApplication::clipboard()->mimeData(), m_selection->activeSheet()->map()))
        carryOut(std::move(command), m_selection->marked());
    accept();
}
