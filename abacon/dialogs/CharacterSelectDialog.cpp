// SPDX-License-Identifier: LGPL-2.0-or-later
#include "CharacterSelectDialog.h"

#include <KCharSelect>
#include <KLocalizedString>

using namespace Orvanta::Abacon;

CharacterSelectDialog::CharacterSelectDialog(QWidget *parent, const QString &name, const QString &fontFamily, QChar character, bool modal)
    : KDialog(parent)
{
    setObjectName(name);
    setCaption(i18n("Select Character"));
    setModal(modal);
    setButtons(User1 | Close);
    setDefaultButton(User1);
    setButtonText(User1, i18n("&Insert"));
    setButtonToolTip(User1, i18n("Insert the selected character in the text"));

    m_table = new KCharSelect(nullptr, KCharSelect::AllGuiElements);
    m_table->setCurrentChar(character);
    m_table->setCurrentFont(QFont(fontFamily));
    m_offeredFont = selectedFontFamily();
    m_table->setMinimumSize(m_table->sizeHint());
    setMainWidget(m_table);
    m_table->setFocus();

    connect(m_table, &KCharSelect::charSelected, this, &CharacterSelectDialog::slotUser1);
    connect(this, &KDialog::user1Clicked, this, &CharacterSelectDialog::slotUser1);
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
    Q_EMIT insertChar(selectedCharacter(), selectedFontFamily() == m_offeredFont ? QString() : selectedFontFamily());
}
