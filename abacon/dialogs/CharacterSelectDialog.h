// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class KCharSelect;

namespace Orvanta::Abacon
{
/// A table of characters. It returns one, or stays open and tells each choice by a signal.
class ABACONCOMMON_EXPORT CharacterSelectDialog : public KDialog
{
    Q_OBJECT
public:
    /// For one character.
    CharacterSelectDialog(QWidget *parent, const QString &name, QChar character, const QString &fontFamily, bool modal);
    /// Stays open.
    CharacterSelectDialog(QWidget *parent, const QString &name, const QString &fontFamily, QChar character, bool modal);

    QChar selectedCharacter() const;
    QString selectedFontFamily() const;
    /// Asks for a character, beginning at the given one. False, and nothing is changed, if none is chosen.
    static bool selectCharacter(QString &fontFamily, QChar &character, QWidget *parent, const char *name = nullptr);

public Q_SLOTS:
    void slotUser1();
    void slotDoubleClicked();

Q_SIGNALS:
    void insertChar(QChar character, const QString &font); ///< the font is empty unless somebody has chosen another one

private:
    void addTable(const QString &fontFamily, QChar character);

    KCharSelect *const m_table;
    QString m_offeredFont; ///< what the table made of the given one, which may not be installed
};
}
