// SPDX-License-Identifier: LGPL-2.0-or-later
#include "VyOdfWorkaround.h"

#include <QRegularExpression>
#include <QString>

void VyOdfWorkaround::fixBadFormulaHiddenForStyleCellProtect(QString &value)
{
    // Seen as "Formula.hidden" and the like; the hyphen belongs there.
    static const QRegularExpression formulaHidden("formula[^a-z]?hidden", QRegularExpression::CaseInsensitiveOption);
    value.replace(formulaHidden, "formula-hidden");
}
