// SPDX-License-Identifier: LGPL-2.0-or-later
#pragma once

#include "pellet_export.h"

class QString;

/// Mends what other programs are known to write wrongly.
class PELLET_EXPORT VyOdfWorkaround
{
public:
    /// Leaves valid values alone.
    static void fixBadFormulaHiddenForStyleCellProtect(QString &value);
};
