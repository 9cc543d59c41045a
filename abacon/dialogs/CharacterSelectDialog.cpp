// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CharacterSelectDialog.h"

#include <KCharSelect>
#include <KLocalizedString>
#include <KStandardGuiItem>

#include <QPointer>
#include <QScreen>

using namespace Orvanta::Abacon;

// Puts a KCharSelect table into a dialog that works in two ways. This constructor serves
// selectCharacter(), which runs the dialog with Ok and Cancel and reads the choice afterwards; the
// other one makes a dialog that stays open and emits insertChar() for a choice. Both end in
// addTable(), and the compiler tells them apart by the order of character and font.
CharacterSelectDialog::CharacterSelectDialog(QWidget *parent, const QString &name, QChar character, const QString &fontFamily, bool modal)
    : KDialog(parent)
    , m_table(new KCharSelect(nullptr, KCharSelect::AllGuiElements))
{
    setObjectName(name);
    setCaption(i18n("Select Character"));
    setModal(modal);
    setButtons(Ok | Cancel);
    setDefaultButton(Ok);
    KGuiItem insert = KStandardGuiItem::ok();
    insert.setText(i18n("&Insert"));
    insert.setWhatsThis(i18n("Insert the selected character in the text"));
    setButtonGuiItem(Ok, insert);
    addTable(fontFamily, character);
}

// Insert is a User1 button here, which, unlike Ok, doesn't close a KDialog: slotUser1() sends the
// signal and the dialog waits for the next choice.
CharacterSelectDialog::CharacterSelectDialog(QWidget *parent, const QString &name, const QString &fontFamily, QChar character, bool modal)
    : KDialog(parent)
    , m_table(new KCharSelect(nullptr, KCharSelect::AllGuiElements))
{
    setObjectName(name);
    setCaption(i18n("Select Character"));
    setModal(modal);
    setButtons(User1 | Close);
    setDefaultButton(User1);
    setButtonText(User1, i18n("&Insert"));
    setButtonToolTip(User1, i18n("Insert the selected character in the text"));
    connect(this, &KDialog::user1Clicked, this, &CharacterSelectDialog::slotUser1);
    addTable(fontFamily, character);
}

void CharacterSelectDialog::addTable(const QString &fontFamily, QChar character)
{
    m_table->setCurrentChar(character);
    m_table->setCurrentFont(QFont(fontFamily));
    // Read back after the font is set, since slotUser1() compares it with the table's later
    // answer, not with the name given.
    m_offeredFont = selectedFontFamily();
    m_table->setMinimumSize(m_table->sizeHint().boundedTo(screen()->availableSize() * 0.8));
    setMainWidget(m_table);
    m_table->setFocus();
    connect(m_table, &KCharSelect::charSelected, this, &CharacterSelectDialog::slotDoubleClicked);
}

bool CharacterSelectDialog::selectCharacter(QString &fontFamily, QChar &character, QWidget *parent, const char *name)
{
    const QPointer<CharacterSelectDialog> dialog = new CharacterSelectDialog(parent, name, character, fontFamily, true);
    // exec() runs an event loop in which the dialog may be deleted along with its parent. The
    // QPointer is then null, so it is tested after exec() and before the getters.
    const bool isAccepted = dialog->exec() == Accepted && dialog;
    if (isAccepted) {
        fontFamily = dialog->selectedFontFamily();
        character = dialog->selectedCharacter();
    }
    delete dialog;
    return isAccepted;
}

QChar CharacterSelectDialog::selectedCharacter() const
{
    return m_table->currentChar();
}

QString CharacterSelectDialog::selectedFontFamily() const
{
    return m_table->currentFont().family();
}

void CharacterSelectDialog::slotUser1()
{
    // Choosing another font and then going back to the first one sends an empty name again.
    Q_EMIT insertChar(selectedCharacter(), selectedFontFamily() == m_offeredFont ? QString() : selectedFontFamily());
}

void CharacterSelectDialog::slotDoubleClicked()
{
    slotUser1();
}
