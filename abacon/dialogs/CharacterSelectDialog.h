// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Dialog.h"

class KCharSelect;

namespace Orvanta::Abacon
{
/// A table of characters. It stays open: each choice is told by a signal.
class ABACONCOMMON_EXPORT CharacterSelectDialog : public KDialog
{
    Q_OBJECT
public:
    CharacterSelectDialog(QWidget *parent, const QString &name, const QString &fontFamily, QChar character, bool modal);

    QChar selectedCharacter() const;
    QString selectedFontFamily() const;

public Q_SLOTS:
    void slotUser1();

Q_SIGNALS:
    void insertChar(QChar character, const QString &font); ///< the font is empty unless somebody has chosen another one

private:
    KCharSelect *m_table;
    QString m_offeredFont; ///< what the table made of the given one, which may not be installed
};
}
