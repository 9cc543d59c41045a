// SPDX-License-Identifier: LGPL-2.0-or-later
#include "FormatPage.h"

#include <QAbstractSpinBox>
#include <QLineEdit>

using namespace Orvanta::Abacon;

// Marks a key as touched when the user types into a spin box's field.
void FormatPage::touchBy(QAbstractSpinBox *box, Style::Key key)
{
    connect(box->findChild<QLineEdit *>(), &QLineEdit::textEdited, this, [=] { touch(key); });
}
