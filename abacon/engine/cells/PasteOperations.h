// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "Number.h"
#include "Paste.h"
#include "abaconodf_export.h"

#include <KLocalizedString>

#include <QVector>

namespace Orvanta::Abacon
{
/// How a pasted value is combined with the one that a cell holds.
struct PasteOperation {
    Paste::Operation operation;
    const char *name; ///< of its button in the dialog
    KLocalizedString text;
    const char *sign; ///< between the two, if one of them is a formula
    Number (*calculate)(Number old, Number pasted);
};

/// All that can be chosen, in the order in which they are offered.
ABACONODF_EXPORT const QVector<PasteOperation> &pasteOperations();
}
