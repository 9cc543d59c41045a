// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "FormatPage.h"

class QCheckBox;

namespace Orvanta::Abacon
{
/// What a protected sheet hides and keeps from being changed, and what is never printed.
class CellFormatPageProtection : public FormatPage
{
    Q_OBJECT
public:
    explicit CellFormatPageProtection(CellFormatDialog *dialog);
    void writeTo(Style &changes) const override;

private:
    QCheckBox *m_hideAll;
    QCheckBox *m_isProtected;
    QCheckBox *m_hideFormula;
    QCheckBox *m_dontPrint;
};
}
